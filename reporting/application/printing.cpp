/*
 * Turns printing into an export to a file below the documents folder. With a file name, the
 * extension selects the format; without one, a new web page is created under a free name and then
 * filled. Either way the document notes the printing only after the export has returned, and
 * runtime errors end up in the log with false as the result.
 */
#include "reporting/application/printing.h"

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <stdexcept>
#include <system_error>

#include "platform/letter_case.h"
#include "reporting/application/exporting.h"
#include "reporting/files/file_error.h"

namespace fs = std::filesystem;

namespace reporting {

namespace {

struct PrintedFile {
    std::string_view extension;
    ReportFormat format;
};
constexpr PrintedFile printedFiles[] = {{".htm", ReportFormat::html},
                                        {".html", ReportFormat::html},
                                        {".pdf", ReportFormat::pdf},
                                        {".rtf", ReportFormat::rtf},
                                        {".txt", ReportFormat::text}};

// Compares without regard to case, so "sales.PDF" becomes a PDF file. An extension outside the
// table throws, and since this runs before the export is called, nothing has been written by then.
ReportFormat formatOf(const fs::path& path) {
    for (const PrintedFile& file : printedFiles) {
        if (platform::equalNoCase(path.extension().native(), file.extension)) return file.format;
    }
    throw FileError(FileFault::other, path.native() + " can't be printed: reports become files that end in " +
                                          ".pdf, .htm, .html, .rtf or .txt.");
}

// Creates the file for pages that are printed without a name: "printed/sales.htm", or the next free name such
// as "printed/sales (2).htm".
fs::path createPrintedFile(const Application& application, const fs::path& documents,
                           const std::string& name) {
    const fs::path folder = documents / "printed";
    // Comes before the folder is created or written to, so a link named "printed" can't lead the
    // pages elsewhere.
    refuseLinkOutOfFolder(application, folder);
    std::error_code failure;
    fs::create_directories(folder, failure);
    // A failure to create the folder skips the loop and is reported below. Otherwise the numbers
    // go up until a file can be created: if "sales.htm" and "sales (2).htm" exist, the third round
    // tries "sales (3).htm".
    for (int number = 1; !failure; ++number) {
        const std::string suffix = number == 1 ? "" : " (" + std::to_string(number) + ')';
        const fs::path path = folder / (name + suffix + std::string(extensionOf(FileKind::html)));
        // Checking and creating are one step here, so two programs that print at the same time
        // can't get the same name. The empty file holds the name until the export fills it.
        if (std::FILE* file = std::fopen(path.c_str(), "wx")) {  // fails if the file exists
            std::fclose(file);
            return path;
        }
        // A taken name leads to the next number. Another error, such as a full disk, would come
        // back for each number, so it ends the loop.
        if (errno != EEXIST) failure = {errno, std::generic_category()};
    }
    throw FileError(FileFault::other,
                    "Nothing can be printed into " + folder.native() + ": " + failure.message() + ".");
}

}  // namespace

bool printReports(Application& application, Document& document,
                  const std::vector<std::shared_ptr<Report>>& reports, const std::string& fileName) try {
    const fs::path documents = application.directories.Path(Directory::documents);
    if (fileName.empty()) {
        const fs::path path = createPrintedFile(application, documents, document.Name());
        try {
            exportReports(application, document, reports, ReportFormat::html, path);
        } catch (...) {
            // Otherwise a failed export would leave an empty or partial file behind that takes up
            // the name. The error code keeps a failed removal from replacing the exception that is
            // on its way.
            std::error_code ignored;
            fs::remove(path, ignored);
            throw;
        }
    } else {
        // An absolute file name replaces the documents folder in this expression, while a relative
        // one lies below it.
        fs::path path = documents / fileName;
        if (!hasExtension(path.native())) path += extensionOf(FileKind::html);
        // A false result still means that the file was written, so it is only logged and the
        // printing counts as done.
        if (!exportReports(application, document, reports, formatOf(path), path))
            application.log.Write(path.native() +
                                  " has boxes in place of some characters, since no font of this " +
                                  "machine has them. Install one that does, such as fonts-noto-cjk.");
    }
    document.NotePrinting();
    return true;
} catch (const std::runtime_error& error) {
    application.log.Write(error.what());
    return false;
}

}  // namespace reporting
