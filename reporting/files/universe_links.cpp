#include "reporting/files/universe_links.h"

#include <algorithm>
#include <filesystem>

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
static std::string connectionOf(const UniverseFile& file) {
    ConnectionText text(file.Universe().Definition().connectionText);
    text.CompletePath(file.Folder());
    return text.Text();
}

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path,
                                         const std::set<std::uint32_t>& endedLinks) {
    fs::path file = wholePath(owner, path);
    std::string name = file.stem();
    fs::path own = owner.Path().empty() ? fs::path() : wholePath(owner, owner.Path());
    if (file == own) throw UniverseError("A universe can't be linked to itself.");
    if (links(owner, file, endedLinks)) throw UniverseError("The universe " + name + " is linked already.");
    auto linked = std::make_unique<UniverseFile>(file);
    std::set<fs::path> seen;
    if (!own.empty() && leadsTo(*linked, own, seen))
        throw UniverseError("The links of the universe " + name + " lead back to this one.");
    if (connectionOf(*linked) != connectionOf(owner))
        throw UniverseError("The universe " + name + " has another connection. Queries can't use both.");
    return linked;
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
        if (link.through == 0) link.file = platform::realPath(fs::path(folder) / link.file);
    }
}

std::vector<std::string> linkedFiles(const UniverseFile& owner) {
    std::vector<std::string> files;
    for (const LinkedUniverse& link : owner.Universe().Definition().links) {
        if (link.through == 0) files.push_back(wholePath(owner, link.file));
    }
    return files;
}

std::vector<std::string> refreshLinks(UniverseFile& owner) {
    std::vector<std::string> unread;
    std::vector<LinkedUniverse> known = owner.Universe().Definition().links;
    for (const LinkedUniverse& link : known) {
        if (link.through != 0) continue;
        try {
            refreshLink(owner.Universe(), link.number, UniverseFile(wholePath(owner, link.file)).Universe());
        } catch (const FileError&) {
            unread.push_back(link.file);
        }
    }
    return unread;
}

}  // namespace reporting
