#include "reporting/files/universe_links.h"

#include <algorithm>
#include <filesystem>
#include <system_error>

#include "platform/files.h"
#include "reporting/databases/connection_text.h"
#include "reporting/files/file_error.h"
#include "reporting/universe/links.h"
#include "reporting/universe/universe_error.h"

namespace fs = std::filesystem;

namespace reporting {

static fs::path wholePath(const UniverseFile& owner, const std::string& name) {
    return platform::realPath(fs::path(owner.Folder()) / name);
}

static bool links(const UniverseFile& universe, const fs::path& file,
                  const std::set<std::uint32_t>& ended = {}) {
    return std::ranges::any_of(universe.Universe().Definition().links, [&](const LinkedUniverse& link) {
        return !ended.contains(link.number) && wholePath(universe, link.file) == file;
    });
}

// Whether its links, or those of linked universes, lead to the file.
static bool leadsTo(const UniverseFile& universe, const fs::path& file, std::set<fs::path>& seen) {
    return std::ranges::any_of(universe.Universe().Definition().links, [&](const LinkedUniverse& link) {
        fs::path linked = wholePath(universe, link.file);
        if (linked == file) return true;
        if (link.through != 0 || !seen.insert(linked).second) return false;
        try {
            return leadsTo(UniverseFile(linked), file, seen);
        } catch (const FileError&) {
            return false;
        }
    });
}

// Each universe may name the file of one database in its own way.
static ConnectionText wholeConnection(const std::string& connectionText, const std::string& folder) {
    ConnectionText text(connectionText);
    text.CompletePath(folder);
    return text;
}

std::string linkName(const UniverseFile& owner, const std::string& path) {
    fs::path file = wholePath(owner, path);
    fs::path relative = file.lexically_relative(platform::realPath(owner.Folder()));
    return relative.empty() || *relative.begin() == ".." ? file : relative;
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

std::vector<std::string> linkedFiles(const UniverseFile& owner) {
    std::vector<std::string> files;
    for (const LinkedUniverse& link : owner.Universe().Definition().links)
        files.push_back(wholePath(owner, link.file));
    return files;
}

namespace {

using Paths = std::set<fs::path>;

std::vector<std::string> refreshLinks(UniverseFile& owner, Paths& open);

// `open` are those that led here, as files that were moved may link each other.
std::unique_ptr<UniverseFile> readLinked(const UniverseFile& owner, const fs::path& path, Paths& open) {
    auto linked = std::make_unique<UniverseFile>(path);
    if (open.insert(path).second) {
        refreshLinks(*linked, open);
        open.erase(path);
    }
    linked->Universe().ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links)
            link.file = linkName(owner, wholePath(*linked, link.file));
    });
    return linked;
}

struct ReadLink {
    std::uint32_t number;
    std::unique_ptr<UniverseFile> linked;
    std::size_t file;  // its place among the owner's
};

void takeOver(UniverseFile& owner, ReadLink& link) {
    UniverseSnapshot before = owner.Universe().TakeSnapshot();
    try {
        link.number = refreshLink(owner.Universe(), link.number, link.linked->Universe());
    } catch (const UniverseError&) {  // the two can't be brought together
        owner.Universe().Restore(before);
        owner.linkedFiles[link.file].isRead = false;
    }
}

std::vector<std::string> refreshLinks(UniverseFile& owner, Paths& open) {
    std::vector<ReadLink> read;
    owner.linkedFiles.clear();
    for (const LinkedUniverse& link : owner.Universe().Definition().links) {
        if (link.through != 0) continue;
        fs::path path = wholePath(owner, link.file);
        std::error_code missing;
        owner.linkedFiles.push_back({path, fs::last_write_time(path, missing), false});
        std::size_t place = owner.linkedFiles.size() - 1;
        try {
            read.push_back({link.number, readLinked(owner, path, open), place});
        } catch (const FileError&) {
            continue;
        }
        owner.linkedFiles[place].isRead = true;
    }
    for (const ReadLink& link : read) {
        for (const LinkedFile& further : link.linked->linkedFiles) {
            bool isKnown = std::ranges::count(owner.linkedFiles, further.path, &LinkedFile::path) > 0;
            if (!isKnown) owner.linkedFiles.push_back(further);
        }
    }
    // What one of several no longer has may come with another, so all have to be here before the last word.
    for (std::size_t pass = 0; pass < std::min<std::size_t>(read.size(), 2); ++pass) {
        for (ReadLink& link : read) takeOver(owner, link);
    }
    std::vector<std::string> unread;
    for (const LinkedFile& file : owner.linkedFiles) {
        if (!file.isRead) unread.push_back(linkName(owner, file.path));
    }
    return unread;
}

}  // namespace

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path,
                                         const ChosenParameters& chosen) {
    fs::path file = wholePath(owner, path);
    std::string name = file.stem();
    fs::path own = owner.Path().empty() ? fs::path() : wholePath(owner, owner.Path());
    if (file == own) throw UniverseError("A universe can't be linked to itself.");
    if (links(owner, file, chosen.endedLinks))
        throw UniverseError("The universe " + name + " is linked already.");
    UniverseFile linked(file);
    std::set<fs::path> seen;
    if (!own.empty() && leadsTo(linked, own, seen))
        throw UniverseError("The links of the universe " + name + " lead back to this one.");
    ConnectionText theirs = wholeConnection(linked.Universe().Definition().connectionText, linked.Folder());
    if (!theirs.SaysTheSameAs(wholeConnection(chosen.connectionText, owner.Folder())))
        throw UniverseError("The universe " + name + " has another connection. Queries can't use both.");
    Paths open{own};
    return readLinked(owner, file, open);
}

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path) {
    return openToLink(owner, path, {owner.Universe().Definition().connectionText});
}

std::vector<std::string> refreshLinks(UniverseFile& owner) {
    Paths open;
    if (!owner.Path().empty()) open.insert(wholePath(owner, owner.Path()));
    return refreshLinks(owner, open);
}

bool hasCurrentLinks(const UniverseFile& owner) {
    return std::ranges::all_of(owner.linkedFiles, [](const LinkedFile& file) {
        std::error_code missing;
        return file.isRead && fs::last_write_time(file.path, missing) == file.time;
    });
}

std::unique_ptr<UniverseFile> openWithLinks(const std::string& path) {
    auto file = std::make_unique<UniverseFile>(path);
    refreshLinks(*file);
    return file;
}

}  // namespace reporting
