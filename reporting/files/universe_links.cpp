#include "reporting/files/universe_links.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <map>
#include <optional>
#include <utility>

#include "platform/files.h"
#include "platform/relative_name.h"
#include "reporting/databases/connection_text.h"
#include "reporting/files/file_error.h"
#include "reporting/universe/links.h"
#include "reporting/universe/universe_error.h"

namespace fs = std::filesystem;

namespace reporting {

static fs::path wholePath(const UniverseFile& owner, const std::string& name) {
    return platform::realPath(fs::path(owner.Folder()) / name);
}

// Empty: it was never saved.
static fs::path pathOf(const UniverseFile& universe) {
    return universe.Path().empty() ? fs::path() : wholePath(universe, universe.Path());
}

static bool links(const UniverseFile& universe, const fs::path& file,
                  const std::set<std::uint32_t>& ended = {}) {
    return std::ranges::any_of(universe.Universe().Definition().links, [&](const LinkedUniverse& link) {
        return !ended.contains(link.number) && wholePath(universe, link.file) == file;
    });
}

std::string linkName(const UniverseFile& owner, const std::string& path) {
    return platform::nameFromFolder(wholePath(owner, path), owner.Folder());
}

void nameFilesInFull(UniverseDefinition& definition, const std::string& folder) {
    ConnectionText connection(definition.connectionText);
    if (!connection.DatabaseFile().empty()) {
        connection.CompletePath(folder);
        definition.connectionText = connection.Text();
    }
    for (LinkedUniverse& link : definition.links) {
        link.file = platform::realPath(fs::path(folder) / link.file);
    }
}

void nameFilesFrom(UniverseDefinition& definition, const std::string& folder) {
    ConnectionText connection(definition.connectionText);
    if (!connection.DatabaseFile().empty()) {
        connection.ShortenPath(folder);
        definition.connectionText = connection.Text();
    }
    for (LinkedUniverse& link : definition.links) link.file = platform::nameFromFolder(link.file, folder);
}

std::vector<std::string> linkedFiles(const UniverseFile& owner) {
    std::vector<std::string> files;
    for (const LinkedUniverse& link : owner.Universe().Definition().links)
        files.push_back(wholePath(owner, link.file));
    return files;
}

namespace {

// The owner counts names of files from another folder.
void nameFilesFor(const UniverseFile& owner, const UniverseFile& linked, Universe& universe) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links)
            link.file = linkName(owner, wholePath(linked, link.file));
    });
}

std::unique_ptr<Universe> copyFor(const UniverseFile& owner, const UniverseFile& linked) {
    auto copy = std::make_unique<Universe>();
    copy->Restore(linked.Universe().TakeSnapshot());
    copy->revision = linked.Universe().revision;
    nameFilesFor(owner, linked, *copy);
    return copy;
}

// Reads each file once, by however many ways links lead there. Files that were moved may link each other: one
// that links lead back to brings what it was saved with.
class LinkReader {
public:
    explicit LinkReader(fs::path ownFile) : own(std::move(ownFile)) {}

    // A file with what it links. Throws a FileError.
    std::unique_ptr<UniverseFile> Take(const fs::path& path) {
        Read(path);
        return std::move(files[path].universe);
    }
    void Refresh(UniverseFile& owner);

private:
    struct KnownFile {
        std::unique_ptr<UniverseFile> universe;
        std::optional<FileError> failure;
    };
    struct ReadLink {
        std::uint32_t number;
        std::unique_ptr<Universe> linked;
        std::size_t file;  // its place among the owner's
    };
    const UniverseFile& Read(const fs::path& path);
    static void TakeOver(UniverseFile& owner, ReadLink& link);

    fs::path own;
    std::map<fs::path, KnownFile> files;
};

const UniverseFile& LinkReader::Read(const fs::path& path) {
    auto [place, isNew] = files.try_emplace(path);
    KnownFile& known = place->second;
    if (isNew) {
        try {
            known.universe = std::make_unique<UniverseFile>(path);
        } catch (const FileError& failure) {
            known.failure = failure;
        }
        if (known.universe && path != own) Refresh(*known.universe);
    }
    if (known.failure) throw FileError(*known.failure);
    return *known.universe;
}

void LinkReader::TakeOver(UniverseFile& owner, ReadLink& link) {
    UniverseSnapshot before = owner.Universe().TakeSnapshot();
    try {
        link.number = refreshLink(owner.Universe(), link.number, *link.linked);
    } catch (const UniverseError&) {  // the two can't be brought together
        owner.Universe().Restore(before);
        owner.linkedFiles[link.file].isRead = false;
    }
}

void LinkReader::Refresh(UniverseFile& owner) {
    std::vector<ReadLink> read;
    std::vector<LinkedFile> files, further;
    for (const LinkedUniverse& link : owner.Universe().Definition().links) {
        if (link.through != 0) continue;
        const fs::path path = wholePath(owner, link.file);
        files.push_back({path, {}, false});
        if (path == pathOf(owner)) continue;  // it was copied over the linked one
        try {
            const UniverseFile& linked = Read(path);
            files.back() = {path, linked.Version(), true};
            std::ranges::copy(linked.linkedFiles, std::back_inserter(further));
            read.push_back({link.number, copyFor(owner, linked), files.size() - 1});
        } catch (const FileError&) {  // what came from it stays as it was saved
        }
    }
    for (const LinkedFile& file : further) {
        if (std::ranges::count(files, file.path, &LinkedFile::path) == 0) files.push_back(file);
    }
    owner.linkedFiles = std::move(files);
    // What one of several no longer has may come with another, so all have to be here before the last word.
    for (std::size_t pass = 0; pass < std::min<std::size_t>(read.size(), 2); ++pass) {
        for (ReadLink& link : read) TakeOver(owner, link);
    }
}

}  // namespace

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path,
                                         const ChosenParameters& chosen) {
    fs::path file = wholePath(owner, path);
    std::string name = file.stem();
    fs::path own = pathOf(owner);
    if (file == own) throw UniverseError("A universe can't be linked to itself.");
    if (links(owner, file, chosen.endedLinks))
        throw UniverseError("The universe " + name + " is linked already.");
    std::unique_ptr<UniverseFile> linked = LinkReader(own).Take(file);
    if (!own.empty() && links(*linked, own))
        throw UniverseError("The links of the universe " + name + " lead back to this one.");
    ConnectionText theirs = wholeConnection(linked->Universe().Definition().connectionText, linked->Folder());
    if (!theirs.SaysTheSameAs(wholeConnection(chosen.connectionText, owner.Folder())))
        throw UniverseError(chosen.connectionText.empty()
                                ? "This universe has no connection. Choose the same one as that of " + name +
                                      " first, with Edit > Universe Parameters."
                                : "The universe " + name +
                                      " has another connection. Queries can't use both.");
    nameFilesFor(owner, *linked, linked->Universe());
    return linked;
}

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path) {
    return openToLink(owner, path, {owner.Universe().Definition().connectionText});
}

std::vector<std::string> refreshLinks(UniverseFile& owner) {
    LinkReader(pathOf(owner)).Refresh(owner);
    std::vector<std::string> unread;
    for (const LinkedFile& file : owner.linkedFiles) {
        if (!file.isRead) unread.push_back(linkName(owner, file.path));
    }
    return unread;
}

bool hasCurrentLinks(const UniverseFile& owner) {
    return std::ranges::all_of(owner.linkedFiles, [](const LinkedFile& file) {
        return file.isRead && file.version.IsIn(file.path);
    });
}

std::unique_ptr<UniverseFile> openWithLinks(const std::string& path) {
    auto file = std::make_unique<UniverseFile>(path);
    refreshLinks(*file);
    return file;
}

}  // namespace reporting
