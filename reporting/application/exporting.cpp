/*
 * Writes reports or the rows of a data provider to a file, after checks that can stop the export
 * before anything is written. Both exports first refuse paths that a link leads out of a folder of
 * documents, then look at the state of the rows, then write, and at last notify the application.
 */
#include "reporting/application/exporting.h"

#include <algorithm>
#include <filesystem>

#include "platform/files.h"
#include "reporting/files/file_error.h"

namespace fs = std::filesystem;

namespace reporting {

// Compares the paths as text, without looking at the disk. From /a/b, /a/b/c is "c" and inside,
// /a/x is "../x" and outside. An empty result means that the paths can't be related, and it has no
// first part to read.
static bool isIn(const fs::path& folder, const fs::path& path) {
    const fs::path relative = path.lexically_relative(folder);
    return !relative.empty() && *relative.begin() != "..";
}

void refuseLinkOutOfFolder(const std::string& folder, const std::string& path) {
    const std::string place = folder.empty() ? "." : folder, written = platform::absolutePath(path),
                      target = platform::realPath(path);
    // A path that is outside as written passes, since the caller named that place openly. With
    // /docs/out leading to /tmp, /docs/out/a.txt is inside as written but resolves to /tmp/a.txt,
    // and is refused.
    if (!isIn(platform::absolutePath(place), written) || isIn(platform::realPath(place), target)) return;
    throw FileError(FileFault::other, written + " leads to " + target +
                                          ", out of the folder that it lies in. Remove that link first.");
}

void refuseLinkOutOfFolder(const Application& application, const std::string& path) {
    refuseLinkOutOfFolder(application.directories.Path(Directory::documents), path);
    for (const std::shared_ptr<Document>& document : application.documents.All()) {
        // A document that was never saved has no folder to check.
        if (!document->Path().empty()) refuseLinkOutOfFolder(document->Folder(), path);
    }
}

// Throws a FileError when there are no rows because the refresh failed. Logs why rows are missing or old.
static void checkRows(const Application& application, const DataProvider& provider) {
    const std::string start = "Data provider \"" + provider.Definition().name + "\": ";
    // A failed refresh stops the export only if no earlier execution has left rows; otherwise the
    // old rows are written and the log says so.
    if (provider.HasRefreshFailed() && !provider.LastExecution())
        throw FileError(FileFault::other,
                        start + "Its refresh failed, so there are no rows, and nothing is written.");
    if (provider.HasRefreshFailed())
        application.log.Write(start + "Its refresh failed, so what is written has its earlier rows.");
    else if (!provider.LastExecution())
        application.log.Write(start +
                              "It was never refreshed, so its rows are missing in what is written. Call " +
                              "ActiveDocument.Refresh first.");
}

bool exportReports(const Application& application, const Document& document,
                   const std::vector<std::shared_ptr<Report>>& reports, ReportFormat format,
                   const std::string& path) {
    refuseLinkOutOfFolder(application, path);
    for (const std::shared_ptr<DataProvider>& provider : document.DataProviders()) {
        auto showsIt = [&](const auto& report) { return report->dataProvider == provider->Definition().id; };
        // Only providers that one of the chosen reports shows are checked, so a failed one
        // elsewhere in the document doesn't stop the export.
        if (std::ranges::any_of(reports, showsIt)) checkRows(application, *provider);
    }
    // The first argument, a Document, selects another overload, so this is no recursion.
    const bool hasAllCharacters = exportReports(document, reports, format, path, application.formatter);
    application.NotifyFileWritten(path);
    return hasAllCharacters;
}

bool exportRows(const Application& application, const DataProvider& provider, RowsFormat format,
                ColumnNames names, const std::string& path) {
    refuseLinkOutOfFolder(application, path);
    checkRows(application, provider);
    const bool hasAllCharacters = exportRows(provider, format, names, path, application.formatter);
    // Reached only when writing hasn't thrown, so the application hears of finished files only.
    application.NotifyFileWritten(path);
    return hasAllCharacters;
}

}  // namespace reporting
