#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/files/universe_file.h"

// The files of linked universes.
namespace reporting {

// Opens a universe that will be linked. Throws a UniverseError when it is the same file, is linked already,
// has a link back to the owner or another connection, and a FileError when it can't be read.
std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path);
// The same for an owner that will have the links and the connection of `chosen`.
std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path,
                                         const UniverseDefinition& chosen);

// The path as the universe keeps it: relative when the file lies in its folder or below.
std::string linkName(const UniverseFile& owner, const std::string& path);

// Makes the paths of the database and of linked universes absolute, before the universe is moved to another
// folder.
void makePathsAbsolute(UniverseDefinition& definition, const std::string& folder);
// Makes those in the folder or below it relative, so that they can be moved together with the universe.
void makePathsRelative(UniverseDefinition& definition, const std::string& folder);

std::vector<std::string> linkedFiles(const UniverseFile& owner);  // absolute paths

// Updates the elements that come from linked universes, also from those that these link. If a file can't be
// read, the saved elements stay. Returns the problems, as texts for the user.
std::vector<std::string> refreshLinks(UniverseFile& owner);

// Whether refreshLinks would find the same again.
bool hasCurrentLinks(const UniverseFile& owner);

// Opens a universe and refreshes its links.
std::unique_ptr<UniverseFile> openWithLinks(const std::string& path);

}  // namespace reporting
