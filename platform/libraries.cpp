/*
 * Loads shared libraries, finds functions in them and tells where libraries lie, by asking the
 * dynamic linker. What openLibrary returns is to be given to closeLibrary, and functions found in
 * it must not be called after that.
 */
#include "platform/libraries.h"

#include <dlfcn.h>

#include <filesystem>
#include <memory>

namespace platform {

// RTLD_NOW makes a library with unresolved functions fail here instead of at a later call.
// RTLD_LOCAL keeps its symbols out of the search for libraries loaded afterwards.
void* openLibrary(const std::string& name) {
    // The empty name would open the program itself.
    return name.empty() ? nullptr : dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL);
}

void closeLibrary(void* library) {
    dlclose(library);
}

Function findFunction(void* library, const std::string& name) {
    return reinterpret_cast<Function>(dlsym(library, name.c_str()));
}

std::string libraryFolderOf(Function function) {
    Dl_info library;
    if (!dladdr(reinterpret_cast<void*>(function), &library)) return {};
    return std::filesystem::weakly_canonical(library.dli_fname).parent_path();
}

std::vector<std::string> libraryFolders() {
    std::unique_ptr<void, int (*)(void*)> program(dlopen(nullptr, RTLD_LAZY), dlclose);
    Dl_serinfo size;
    if (!program || dlinfo(program.get(), RTLD_DI_SERINFOSIZE, &size) != 0) return {};
    std::unique_ptr<char[]> block(new char[size.dls_size]);
    auto* found = reinterpret_cast<Dl_serinfo*>(block.get());
    // The second request needs the size and count from the first one in its block before it fills
    // in the folders.
    found->dls_size = size.dls_size;
    found->dls_cnt = size.dls_cnt;
    if (dlinfo(program.get(), RTLD_DI_SERINFO, found) != 0) return {};
    std::vector<std::string> folders;
    for (unsigned i = 0; i < found->dls_cnt; i++) folders.emplace_back(found->dls_serpath[i].dls_name);
    return folders;
}

}  // namespace platform
