/*
 * Opens and refreshes the universes that another one links, and converts the paths between them.
 * For each linked file, LinkReader first refreshes that file's own links and then brings a copy of
 * its elements into the owner, so that changes travel up from the deepest universe. The outcome
 * stands in the owner's `linkedFiles`, which refreshLinks reports and hasCurrentLinks compares
 * with the disk. Files are compared by their real paths, as the links may be relative.
 */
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
#include "reporting/universe/linked_universes.h"
#include "reporting/universe/universe_error.h"

namespace fs = std::filesystem;

namespace reporting {

static fs::path wholePath(const UniverseFile& owner, const std::string& name) {
    // An absolute name replaces the folder: from "/data/", "base" becomes "/data/base", while
    // "/other/base" stays. Symbolic links are resolved after that.
    return platform::realPath(fs::path(owner.Folder()) / name);
}

// Empty: never saved.
static fs::path pathOf(const UniverseFile& universe) {
    return universe.Path().empty() ? fs::path() : wholePath(universe, universe.Path());
}

// The definition is passed separately because openToLink may ask about a chosen one that the
// universe doesn't have yet. Its paths are still relative to the universe's folder.
static bool links(const UniverseFile& universe, const UniverseDefinition& definition, const fs::path& file) {
    return std::ranges::any_of(
        definition.links, [&](const LinkedUniverse& link) { return wholePath(universe, link.file) == file; });
}

// Looks only at the direct links of `linked`. An owner that was never saved has no path that a
// link could name.
static void requireNoWayBack(const UniverseFile& owner, const UniverseFile& linked) {
    const fs::path own = pathOf(owner);
    if (!own.empty() && links(linked, linked.Universe().Definition(), own))
        throw UniverseError("The links of the universe " + pathOf(linked).stem().string() +
                            " lead back to this one.");
}

std::string linkName(const UniverseFile& owner, const std::string& path) {
    // A relative path counts from the owner's folder, not from the working directory.
    return platform::nameFromFolder(wholePath(owner, path), owner.Folder());
}

// To move a universe, call this with the old folder and then makePathsRelative with the new one.
void makePathsAbsolute(UniverseDefinition& definition, const std::string& folder) {
    ConnectionText connection(definition.connectionText);
    if (!connection.DatabaseFile().empty()) {
        connection.CompletePath(folder);
        definition.connectionText = connection.Text();
    }
    for (LinkedUniverse& link : definition.links) {
        link.file = platform::realPath(fs::path(folder) / link.file);
    }
}

void makePathsRelative(UniverseDefinition& definition, const std::string& folder) {
    ConnectionText connection(definition.connectionText);
    if (!connection.DatabaseFile().empty()) {
        connection.ShortenPath(folder);
        definition.connectionText = connection.Text();
    }
    // The paths should be absolute here, as makePathsAbsolute leaves them, since they are no
    // longer joined with their old folder.
    for (LinkedUniverse& link : definition.links) link.file = platform::nameFromFolder(link.file, folder);
}

std::vector<std::string> linkedFiles(const UniverseFile& owner) {
    std::vector<std::string> files;
    for (const LinkedUniverse& link : owner.Universe().Definition().links)
        files.push_back(wholePath(owner, link.file));
    return files;
}

namespace {

// Paths in the linked universe are relative to its folder, and become relative to that of the owner.
void nameFilesFor(const UniverseFile& owner, const UniverseFile& linked, Universe& universe) {
    // For an owner in "/data/" and a linked universe in "/data/shared/", the link "common" means
    // "/data/shared/common" and becomes "shared/common".
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links)
            link.file = linkName(owner, wholePath(linked, link.file));
    });
}

// The files are renamed in a copy, because LinkReader may hand the same linked universe to several
// owners in different folders.
std::unique_ptr<Universe> copyFor(const UniverseFile& owner, const UniverseFile& linked) {
    auto copy = std::make_unique<Universe>();
    copy->Restore(linked.Universe().TakeSnapshot());
    copy->revision = linked.Universe().revision;
    nameFilesFor(owner, linked, *copy);
    return copy;
}

// Reads each file once, even if several universes link it. In a circle of links, which files that were moved
// can form, the file where it closes keeps its saved elements.
class LinkReader {
public:
    explicit LinkReader(fs::path ownFile) : own(std::move(ownFile)) {}

    // Opens a file and refreshes its links. Throws a FileError.
    std::unique_ptr<UniverseFile> Take(const fs::path& path) {
        Read(path);
        // Read has thrown if there is no universe. The map keeps an empty pointer after this, so a
        // path can be taken only once from a reader.
        return std::move(files[path].universe);
    }
    void Refresh(UniverseFile& owner);

private:
    struct KnownFile {
        // Once the file was tried, either this or `failure` is set. A kept failure is thrown again
        // for each later owner, without reading the file anew.
        std::unique_ptr<UniverseFile> universe;
        std::optional<FileError> failure;
    };
    // With the paths that the owner has in its links.
    using ReadUniverses = std::vector<std::pair<std::string, std::unique_ptr<Universe>>>;

    const UniverseFile& Read(const fs::path& path);
    static void TakeOver(UniverseFile& owner, const ReadUniverses& read);

    // The file of the universe for which the reader was made; empty if that was never saved.
    fs::path own;
    std::map<fs::path, KnownFile> files;
};

const UniverseFile& LinkReader::Read(const fs::path& path) {
    // The entry exists before the file's links are followed, which ends a circle. If B links C, C
    // links D and D links B, then D finds B here and takes its saved elements. References into a
    // std::map stay valid while the recursion adds entries.
    auto [place, isNew] = files.try_emplace(path);
    KnownFile& known = place->second;
    if (isNew) {
        try {
            known.universe = std::make_unique<UniverseFile>(path);
        } catch (const FileError& failure) {
            known.failure = failure;
        }
        // The owner's own file is opened like others if a circle leads to it, but not refreshed:
        // its universe in memory is being refreshed already.
        if (known.universe && path != own) Refresh(*known.universe);
    }
    if (known.failure) throw FileError(*known.failure);
    return *known.universe;
}

static const std::string asBefore = " What came through links is as it was before.";

// Updates all links or none, as several may bring elements of the same universe.
void LinkReader::TakeOver(UniverseFile& owner, const ReadUniverses& read) {
    Universe& universe = owner.Universe();
    // A refusal can come after some links were updated, so the state before the first one is
    // needed to undo them.
    const UniverseSnapshot before = universe.TakeSnapshot();
    const int passes =
        read.size() > 1 ? 2 : 1;  // texts of one link may contain names that another one changes
    try {
        for (int pass = 0; pass < passes; ++pass) {
            for (const auto& [file, linked] : read) {
                // The link is looked up anew in each step, as refreshLink changes the universe in
                // between.
                const auto link = std::ranges::find(universe.Definition().links, file, &LinkedUniverse::file);
                refreshLink(universe, link->number, *linked);
            }
        }
    } catch (const UniverseError& refusal) {
        universe.Restore(before);
        // The refusal concerns all links together and is reported once, at the first file. That
        // entry exists, since a refusal needs at least one universe that was read.
        owner.linkedFiles.front().problem = refusal.what() + asBefore;
    }
}

void LinkReader::Refresh(UniverseFile& owner) {
    ReadUniverses read;
    std::vector<LinkedFile> files, further;
    for (const LinkedUniverse& link : owner.Universe().Definition().links) {
        if (!has(link.broughtBy, 0)) continue;
        const fs::path path = wholePath(owner, link.file);
        // The entry starts as a failure and is replaced when reading succeeds, so every way out of
        // the loop leaves a fitting problem.
        files.push_back({path, {}, "The linked universe " + link.file + " can't be read." + asBefore});
        if (path == pathOf(owner)) continue;  // the owner was copied over the linked file
        try {
            const UniverseFile& linked = Read(path);
            requireNoWayBack(owner, linked);
            // This is the version that was opened, not the present one on disk, so that
            // hasCurrentLinks notices a change made in the meantime.
            files.back() = {path, linked.Version()};
            // Files linked further down are listed too, so that their problems and later changes
            // reach this owner.
            std::ranges::copy(linked.linkedFiles, std::back_inserter(further));
            read.emplace_back(link.file, copyFor(owner, linked));
        } catch (const UniverseError& refusal) {
            files.back().problem = refusal.what() + asBefore;
        } catch (const FileError&) {  // the problem is set already
        }
    }
    // Compared before further files are added, as only the owner's direct links count here. One
    // that failed keeps all the others from being updated.
    const bool areAllRead = read.size() == files.size();
    for (const LinkedFile& file : further) {
        if (std::ranges::count(files, file.path, &LinkedFile::path) == 0) files.push_back(file);
    }
    // Must come before TakeOver, which may write a problem into this list.
    owner.linkedFiles = std::move(files);
    if (areAllRead) TakeOver(owner, read);
}

}  // namespace

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path,
                                         const UniverseDefinition& chosen) {
    fs::path file = wholePath(owner, path);
    std::string name = file.stem();
    fs::path own = pathOf(owner);
    // Checks that need only the path come before the file is opened.
    if (file == own) throw UniverseError("A universe can't be linked to itself.");
    if (links(owner, chosen, file)) throw UniverseError("The universe " + name + " is linked already.");
    std::unique_ptr<UniverseFile> linked = LinkReader(own).Take(file);
    requireNoWayBack(owner, *linked);
    ConnectionText theirs = wholeConnection(linked->Universe().Definition().connectionText, linked->Folder());
    // Each connection is completed with its own folder first: the same relative database path in
    // two folders means two different files.
    if (!theirs.SaysTheSameAs(wholeConnection(chosen.connectionText, owner.Folder())))
        throw UniverseError(chosen.connectionText.empty()
                                ? "This universe has no connection. Choose the same one as that of " + name +
                                      " first, with Edit > Universe Parameters."
                                : "The universe " + name +
                                      " has another connection. Queries can't use both.");
    // Comes last, because the check for a way back reads these links relative to the linked
    // universe's own folder.
    nameFilesFor(owner, *linked, linked->Universe());
    return linked;
}

std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path) {
    return openToLink(owner, path, owner.Universe().Definition());
}

std::vector<std::string> refreshLinks(UniverseFile& owner) {
    // Each call uses a new reader, so nothing read earlier is reused.
    LinkReader(pathOf(owner)).Refresh(owner);
    std::vector<std::string> problems;
    for (const LinkedFile& file : owner.linkedFiles) {
        if (!file.problem.empty()) problems.push_back(file.problem);
    }
    return problems;
}

bool hasCurrentLinks(const UniverseFile& owner) {
    // A file with a problem is never current, so that it is tried again. Without linked files the
    // answer is true.
    return std::ranges::all_of(owner.linkedFiles, [](const LinkedFile& file) {
        return file.problem.empty() && file.version == platform::FileVersion(file.path);
    });
}

std::unique_ptr<UniverseFile> openWithLinks(const std::string& path) {
    auto file = std::make_unique<UniverseFile>(path);
    // The returned texts aren't needed here, as the problems stay in the file's `linkedFiles`.
    refreshLinks(*file);
    return file;
}

}  // namespace reporting
