/*
 * Finds universes by looking through a list of folders and stopping at the first one that has a
 * match. Find and FindIn return names, while Open returns the universe itself and goes by file
 * names alone. Both rest on filesNamed, which settles differences in letter case. OpenIn keeps
 * opened universes by path and shares them among callers until they are out of date.
 */
#include "reporting/application/universes.h"

#include <algorithm>
#include <filesystem>
#include <tuple>

#include "platform/files.h"
#include "platform/lists_in_words.h"
#include "platform/unicode_case.h"
#include "reporting/files/file_error.h"
#include "reporting/files/universe_links.h"

namespace reporting {

std::vector<std::string> Universes::FoldersFor(const std::string& documentFolder) const {
    std::error_code failure;
    std::string common = directories.Path(Directory::universes), own = documentFolder;
    std::vector<std::string> folders;
    // If the current folder can't be found out, its path is empty and is left out below. A
    // document without a folder puts the universes folder first.
    for (std::string folder : {own.empty() ? common : own, std::filesystem::current_path(failure).native(),
                               common, directories.Path(Directory::scripts)}) {
        // Without its last slash, "/a/" is recognized as the same folder as "/a". The root "/" has
        // to keep its slash.
        if (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
        bool isNew = std::ranges::find(folders, folder) == folders.end();
        if (isNew && !folder.empty()) folders.push_back(folder);
    }
    return folders;
}

std::vector<std::string> Universes::Find(const std::string& name, const std::string& documentFolder) {
    for (const std::string& folder : FoldersFor(documentFolder)) {
        std::vector<std::string> found = FindIn(folder, name);
        if (!found.empty()) return found;
    }
    return {};
}

std::vector<std::string> Universes::NamesFor(const std::string& documentFolder) {
    std::vector<std::string> names;
    for (const std::string& folder : FoldersFor(documentFolder)) {
        for (const std::string& file : namesOfKind(folder, FileKind::universe)) {
            // The file name is added before the file is opened, so a damaged universe is still
            // listed by it. A name can occur twice, for instance if file and universe are named
            // alike.
            names.push_back(file);
            try {
                names.push_back(OpenIn(folder, file)->Universe().Definition().name);
            } catch (const FileError&) {  // skip damaged files
            }
        }
    }
    return names;
}

// The files whose name is `name` in any letter case, with extension; an exact match stands alone. A name with
// a path matches nothing, so that a stranger's document can't lead to other folders.
static std::vector<std::string> filesNamed(const std::string& name, const std::string& folder) {
    const std::string lowerName = platform::toLowerUnicode(name);
    std::vector<std::string> files = platform::namesIn(folder);
    std::erase_if(files, [&](const std::string& file) {
        return kindOfFile(file) != FileKind::universe ||
               platform::toLowerUnicode(nameOfFile(file)) != lowerName;
    });
    // False sorts before true: first the file with exactly this name and the usual extension, then
    // those with exactly this name but another spelling of the extension, then the rest by name.
    std::ranges::sort(files, {}, [&](const std::string& file) {
        return std::tuple(file != withExtension(name, FileKind::universe), nameOfFile(file) != name, file);
    });
    // With files named "SALES" and "Sales", the name "Sales" finds the second alone, while "sales"
    // finds both.
    if (!files.empty() && nameOfFile(files.front()) == name) files.resize(1);
    return files;
}

std::vector<std::string> Universes::FindIn(const std::string& folder, const std::string& name) {
    std::vector<std::string> found;
    for (const std::string& file : filesNamed(name, folder)) found.push_back(nameOfFile(file));
    // The names inside the universes count only if no file name fits, as reading them means
    // opening every universe of the folder.
    if (!found.empty()) return found;
    const std::string lowerName = platform::toLowerUnicode(name);
    for (const std::string& file : namesOfKind(folder, FileKind::universe)) {
        try {
            if (platform::toLowerUnicode(OpenIn(folder, file)->Universe().Definition().name) == lowerName)
                found.push_back(file);
        } catch (const FileError&) {  // skip damaged files
        }
    }
    return found;
}

std::shared_ptr<const UniverseFile> Universes::Open(const std::string& name,
                                                    const std::string& documentFolder) {
    for (const std::string& folder : FoldersFor(documentFolder)) {
        // An ambiguous name or a damaged file throws here and ends the search, so that a later
        // folder can't silently provide another universe of that name.
        if (auto found = OpenIn(folder, name)) return found;
    }
    throw FileError(FileFault::missing, TextOfMissing(name, documentFolder));
}

std::string Universes::TextOfMissing(const std::string& name, const std::string& documentFolder) const {
    std::string searched;
    for (const std::string& folder : FoldersFor(documentFolder))
        searched += (searched.empty() ? "" : " or ") + folder;
    // "Save As" adjusts the relative path of a SQLite database, which copying the file wouldn't do.
    return "There is no universe \"" + name + "\" in the folder " + searched +
           ". To have it there, open it in plinth and choose File > Save As.";
}

// Null: the folder has none of that name.
std::shared_ptr<const UniverseFile> Universes::OpenIn(const std::string& folder, const std::string& name) {
    const std::vector<std::string> files = filesNamed(name, folder);
    if (files.empty()) return nullptr;
    if (files.size() > 1)
        throw FileError(FileFault::other, "The universe \"" + name + "\" may be each of the files " +
                                              platform::namesText(files) + " in the folder " + folder +
                                              ". Give one of them that name.");
    // A new entry is null until the universe is open. If opening throws, the entry stays as it
    // was, and the next call tries again. Callers that hold the former universe keep it when the
    // entry is replaced.
    std::shared_ptr<const UniverseFile>& file = open[folder + '/' + files.front()];
    if (!file || file->HasChangedOnDisk() || !hasCurrentLinks(*file))
        file = openWithLinks(folder + '/' + files.front());
    return file;
}

}  // namespace reporting
