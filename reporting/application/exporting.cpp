#include "reporting/application/exporting.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "platform/files.h"
#include "reporting/files/file_error.h"

namespace fs = std::filesystem;

namespace reporting {

static bool isIn(const fs::path& folder, const fs::path& path) {
    const fs::path relative = path.lexically_relative(folder);
    return !relative.empty() && *relative.begin() != "..";
}

static std::string linkOutOf(const std::set<fs::path>& folders, const std::string& path) {
    fs::path reached;
    for (const fs::path& part : fs::path(platform::absolutePath(path))) {
        const fs::path place = reached / part;
        reached = platform::realPath(place);
        std::error_code isMissing;
        const bool isLink = fs::is_symlink(place, isMissing);
        auto isLeft = [&](const fs::path& folder) { return isIn(folder, place) && !isIn(folder, reached); };
        if (isLink && std::ranges::any_of(folders, isLeft))
            return place.native() + " leads to " + reached.native();
    }
    return "";
}

static void refuseLink(const std::string& link, const std::string& path) {
    if (!link.empty())
        throw FileError(FileFault::other, path + " isn't written: " + link +
                                              ", out of the folder that it lies in. Remove that link first.");
}

std::string linkOutOfFolder(const Application& application, const std::string& path) {
    std::set<fs::path> folders{platform::realPath(application.directories.Path(Directory::documents))};
    for (const std::shared_ptr<Document>& document : application.documents.All()) {
        if (!document->Path().empty()) folders.insert(platform::realPath(document->Folder()));
    }
    return linkOutOf(folders, path);
}

void refuseLinkOutOfFolder(const Application& application, const std::string& path) {
    refuseLink(linkOutOfFolder(application, path), path);
}

void refuseLinkOutOfFolder(const std::string& folder, const std::string& path) {
    refuseLink(linkOutOf({platform::realPath(folder.empty() ? "." : folder)}, path), path);
}

// A file without the rows that a refresh should have brought would look like a result.
static void checkRows(const Application& application, const DataProvider& provider) {
    const std::string start = "Data provider \"" + provider.Definition().name + "\": ";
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
                   const std::string& path, const FilePlacement& place) {
    refuseLinkOutOfFolder(application, path);
    for (const std::shared_ptr<DataProvider>& provider : document.DataProviders()) {
        auto showsIt = [&](const auto& report) { return report->dataProvider == provider->Definition().id; };
        if (std::ranges::any_of(reports, showsIt)) checkRows(application, *provider);
    }
    const bool hasAllLetters = exportReports(document, reports, format, path, application.formatter, place);
    if (!place) application.TellOfFile(path);
    return hasAllLetters;
}

bool exportRows(const Application& application, const DataProvider& provider, RowsFormat format,
                ColumnNames names, const std::string& path) {
    refuseLinkOutOfFolder(application, path);
    checkRows(application, provider);
    const bool hasAllLetters = exportRows(provider, format, names, path, application.formatter);
    application.TellOfFile(path);
    return hasAllLetters;
}

}  // namespace reporting
