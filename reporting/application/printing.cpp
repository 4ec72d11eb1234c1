#include "reporting/application/printing.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "platform/file_replacement.h"
#include "platform/files.h"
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

ReportFormat formatOf(const fs::path& path) {
    for (const PrintedFile& file : printedFiles) {
        if (platform::equalNoCase(path.extension().native(), file.extension)) return file.format;
    }
    throw FileError(FileFault::other, path.native() + " can't be printed: reports become files that end in " +
                                          ".pdf, .htm, .html, .rtf or .txt.");
}

// The folder that takes printed pages in place of a printer. Existing files stay.
class PrintedFolder {
public:
    explicit PrintedFolder(const fs::path& documents) : folder(documents / "printed") {
        std::error_code failure;
        fs::create_directories(folder, failure);
        if (failure)
            throw FileError(FileFault::other, "Nothing can be printed into " + folder.native() + ": " +
                                                  failure.message() + ".");
    }

    // Gives the file the name, or the next free one such as "sales (2).htm".
    std::error_code Add(const std::string& written, const std::string& name) {
        std::errc result = std::errc::file_exists;
        for (int number = 1; result == std::errc::file_exists; ++number) {
            std::string suffix = number == 1 ? "" : " (" + std::to_string(number) + ')';
            path = folder / (name + suffix + std::string(extensionOf(FileKind::html)));
            result = platform::renameFile(written, path);
        }
        return result == std::errc{} ? std::error_code() : std::make_error_code(result);
    }

    const fs::path folder;
    fs::path path;  // of the file that was added
};

}  // namespace

bool printReports(Application& application, Document& document,
                  const std::vector<std::shared_ptr<Report>>& reports, const std::string& fileName) try {
    fs::path documents = application.directories.Path(Directory::documents);
    if (fileName.empty()) {
        PrintedFolder printed(documents);
        auto place = [&](const platform::FileReplacement& written) {
            return printed.Add(written.PathToWrite(), document.Name());
        };
        exportReports(application, document, reports, ReportFormat::html, printed.folder / document.Name(),
                      place);
        application.NotifyFileWritten(printed.path);
    } else {
        fs::path path = documents / fileName;
        if (!hasExtension(path.native())) path += extensionOf(FileKind::html);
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
