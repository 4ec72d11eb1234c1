/*
 * Loads libraries for macros, finds their functions and frees them. A system name gets a handle
 * that only stands for it; other names go to the platform, by path or through its own search and
 * then the library folders. A start step enters the three functions in the callbacks of the
 * instance.
 */
#include <algorithm>
#include <optional>

#include "core/files/paths.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/libraries.h"
#include "platform/spelled_names.h"
#include "platform/text.h"

// How an instance reaches libraries as long as its host installs no hooks of its own.

namespace {

constexpr size_t longestName = 127;

// Macros may name these, but there is nothing behind them.
const char* const systemLibraries[] = {"USER", "KERNEL", "GDI"};

bool isSystemLibrary(ORX_LIBRARY library) {
    // The handle of a system library is the address of its row in the array, not of the text, so
    // comparing addresses is enough.
    return std::ranges::any_of(systemLibraries, [&](auto& row) { return library == &row; });
}

std::optional<std::string> existingFile(std::string_view name) {
    std::optional<std::string> path = nativePath(name);
    return path && platform::fileStatus(*path) ? path : std::nullopt;
}

ORX_LIBRARY loadLibrary(orxContext*, const char* nameText) {
    if (!nameText) return nullptr;
    // Longer names are cut to 127 characters, not refused.
    std::string_view name = std::string_view(nameText).substr(0, longestName);
    for (auto& row : systemLibraries)
        if (platform::equalNoCase(row, name)) return const_cast<const char**>(&row);
    // A name with a separator is a path: it is opened there or not at all, without a search in the
    // library folders.
    if (std::ranges::any_of(name, isSeparator)) {
        std::optional<std::string> path = existingFile(name);
        return path ? platform::openLibrary(*path) : nullptr;
    }
    if (ORX_LIBRARY library = platform::openLibrary(platform::toUtf8(name))) return library;
    // Reached only when the platform didn't find the bare name by itself. A file that exists but
    // doesn't open as a library doesn't end the search.
    for (const std::string& folder : platform::libraryFolders()) {
        std::optional<std::string> path =
            existingFile(platform::nameFromUtf8(folder) + '/' + std::string(name));
        if (ORX_LIBRARY library = path ? platform::openLibrary(*path) : nullptr) return library;
    }
    return nullptr;
}

ORX_ENTRY getProcedure(orxContext*, ORX_LIBRARY library, const char* name) {
    // The platform must not see the handle of a system library, since it points into the array
    // above. Macros get null for any function in it.
    return library && name && !isSystemLibrary(library) ? platform::findFunction(library, name) : nullptr;
}

void freeLibrary(orxContext*, ORX_LIBRARY library) {
    // Such a handle was never opened, so there is nothing to close.
    if (library && !isSystemLibrary(library)) platform::closeLibrary(library);
}

}  // namespace

static const InstanceStep start(InstanceMoment::StartLibraries, [](orxInstance& instance) {
    // The three belong together: only these versions of getProc and freeLibrary recognise the
    // system handles that loadLibrary gives out.
    instance.callbacks.loadLibrary = loadLibrary;
    instance.callbacks.getProc = getProcedure;
    instance.callbacks.freeLibrary = freeLibrary;
    return ORX_ERROR{0};
});
