#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/files/universe_file.h"

// The files of linked universes.
namespace reporting {

// A universe that this one can link. A UniverseError says why it can't: it is the same file, is linked
// already, leads back here, or has another connection. What can't be read throws a FileError.
std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path);
// The same when the owner will have these links and this connection.
std::unique_ptr<UniverseFile> openToLink(const UniverseFile& owner, const std::string& path,
                                         const UniverseDefinition& chosen);

// As the universe keeps the name: relative when the file lies in its folder or below.
std::string linkName(const UniverseFile& owner, const std::string& path);

// Relative names count from the folder of their universe. Before it goes to another one they become whole:
// those of its database and of linked universes.
void nameFilesInFull(UniverseDefinition& definition, const std::string& folder);
// The reverse, for those in the folder or below it: they can be moved together with their universe.
void nameFilesFrom(UniverseDefinition& definition, const std::string& folder);

std::vector<std::string> linkedFiles(const UniverseFile& owner);  // whole paths

// Takes over what the linked files say now, and those that they link. What came from one that can't be read
// stays as it was saved. Gives texts that tell the user of these.
std::vector<std::string> refreshLinks(UniverseFile& owner);

// Whether refreshLinks would find the same again.
bool hasCurrentLinks(const UniverseFile& owner);

// A universe as it is today, for whoever asks it.
std::unique_ptr<UniverseFile> openWithLinks(const std::string& path);

}  // namespace reporting
