#pragma once

#include <string>
#include <vector>

// Shared libraries of the system.
namespace platform {

using Function = void (*)();

// Null: it can't be loaded. A name without a folder is sought where the system keeps its libraries.
void* openLibrary(const std::string& name);
void closeLibrary(void* library);
Function findFunction(void* library, const std::string& name);  // null: there is none

std::string libraryFolderOf(Function function);  // where the library lies that the function belongs to

// Where names without a folder are sought.
std::vector<std::string> libraryFolders();

}  // namespace platform
