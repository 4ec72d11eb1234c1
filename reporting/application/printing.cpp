#include "reporting/application/printing.h"

#include <filesystem>

#include "reporting/documents/exports/export_file.h"
#include "reporting/files/file_error.h"

namespace fs = std::filesystem;

namespace mavik {

namespace {

ReportFormat FormatOf(const std::string& path) {
    switch (kindOfFile(path)) {
        case FileKind::text: return ReportFormat::text;
        case FileKind::rtf: return ReportFormat::rtf;
        default: return ReportFormat::html;
    }
}

}  // namespace

bool printReports(Application& application, Document& document,
                  const std::vector<std::shared_ptr<Report>>& reports, const std::string& fileName) try {
    fs::path folder = application.directories.Path(Directory::documents);
    fs::path path = folder / fileName;
    if (fileName.empty()) {
        path = folder / "printed";
        std::error_code failure;
        fs::create_directories(path, failure);
        if (failure)
            throw FileError(FileFault::other,
                            "The folder " + path.native() + " can't be made: " + failure.message() + ".");
        path /= document.Name();
    }
    if (fileName.empty() || !path.has_extension()) path += extensionOf(FileKind::html);
    exportReports(document, reports, FormatOf(path), path, application.formatValue);
    document.NotePrinting();
    return true;
} catch (const std::runtime_error& error) {
    application.log.Write(error.what());
    return false;
}

}  // namespace mavik
