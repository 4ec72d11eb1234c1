/*
 * Puts its own search and open functions before those of the engine, whose table is kept to do the
 * actual work. Searching tries the listed folders before the current one. Opening a procedure file
 * first converts it to a macro and then opens that instead, while other files go straight to the
 * engine.
 */
#include "scriptagent/agent/file_hooks.h"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/orx_file_search.h"
#include "platform/engine_paths.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "reporting/files/file_kinds.h"
#include "scriptagent/agent/procedure_conversion.h"

namespace {

constexpr ORX_ERROR notFound = 53;

// Filled by installFileHooks before the hooks are set, since both of them call through it.
ORX_FILE_SYSTEM_EX engineHooks;

// Finds a file regardless of letter case and kind of separator, and returns its full path.
bool findFile(orxInstance* instance, const std::string& name, char* result, uint16_t resultSize) {
    const char* const noExtension[] = {""};
    return engineHooks.searchPath(instance, ORX_IN_CURRENT_FOLDER, "", name.c_str(), 1, noExtension, result,
                                  resultSize) == 0;
}

// For the name "tools", the folders "a;b" and the extensions "spt" and "orb", this tries
// a/tools.spt, a/tools.orb, b/tools.spt and b/tools.orb. If the current folder is allowed, "tools"
// itself follows, then tools.spt and tools.orb.
ORX_ERROR search(orxInstance* instance, int16_t flags, const char* directories, const char* name,
                 uint16_t extensionCount, const char* const* extensions, char* result, uint16_t resultSize) {
    std::string_view file = name ? name : "";
    std::size_t start = platform::startOfFileName(file);
    // The dot is sought from the start of the file name, so that one in a folder's name, as in
    // "v1.2/tools", doesn't count as an extension.
    bool isPlaced = start > 0, hasExtension = file.find('.', start) != file.npos;

    auto isFound = [&](const std::string& path) { return findFile(instance, path, result, resultSize); };
    auto isFoundWithExtension = [&](const std::string& path) {
        return std::ranges::any_of(std::span(extensions, extensionCount),
                                   [&](const char* extension) { return isFound(path + '.' + extension); });
    };
    // The folders of scripts come first, as anybody may be able to write to the current one.
    std::string_view folders;
    if (!isPlaced && flags & ORX_IN_DIRECTORIES && directories) folders = directories;
    while (!folders.empty()) {
        std::string path(platform::takeUntil(folders, ";"));
        if (path.empty()) continue;
        // If the file name would start at the very end, the folder already ends with a separator.
        if (platform::startOfFileName(path) != path.size()) path += '/';
        path += file;
        if (hasExtension ? isFound(path) : isFoundWithExtension(path)) return 0;
    }
    // A name with a folder of its own skips the list, and is looked up whatever the flags say.
    if (!isPlaced && !(flags & ORX_IN_CURRENT_FOLDER)) return notFound;
    std::string path(file);
    return isFound(path) || (!hasExtension && isFoundWithExtension(path)) ? ORX_ERROR{0} : notFound;
}

ORX_FILE open(orxInstance* instance, const char* name, uint16_t mode) {
    if (!name || reporting::kindOfFile(name) != reporting::FileKind::procedure)
        return engineHooks.open(instance, name, mode);
    char procedure[4096];
    if (!findFile(instance, name, procedure, sizeof procedure)) return ORX_NO_FILE;
    std::string macro = platform::nameFromUtf8(convertProcedure(platform::toUtf8(procedure)));
    // An empty path, as after Cancel, is reported to the engine as a file that can't be opened.
    return macro.empty() ? ORX_NO_FILE : engineHooks.open(instance, macro.c_str(), mode);
}

}  // namespace

ORX_ERROR installFileHooks(orxInstance* engine) {
    if (ORX_ERROR error = OrxGetFileSystemEx(engine, &engineHooks, sizeof engineHooks)) return error;
    // A copy with two entries replaced, so the engine's other functions stay in place and
    // engineHooks keeps the originals.
    ORX_FILE_SYSTEM_EX hooks = engineHooks;
    hooks.searchPath = search;
    hooks.open = open;
    return OrxSetFileSystemEx(engine, &hooks, sizeof hooks);
}
