#pragma once

#include <string>
#include <vector>

#include "platform/file_version.h"
#include "reporting/files/stored_file.h"
#include "reporting/universe/universe.h"

namespace reporting {

// The file of a linked universe when its elements were last read.
struct LinkedFile {
    std::string path;
    platform::FileVersion version;
    std::string problem{};  // why its elements couldn't be updated; empty: they are up to date
};

// The folder to which paths in the universe are relative: that of the file itself, not of a symbolic link to
// it.
std::string folderOfUniverse(const std::string& path);

// A universe and its file. Opening and saving throw a FileError.
class UniverseFile {
public:
    UniverseFile();  // a new universe
    explicit UniverseFile(const std::string& universePath);
    UniverseFile(const UniverseFile&) = delete;
    UniverseFile& operator=(const UniverseFile&) = delete;

    reporting::Universe& Universe() { return universe; }
    const reporting::Universe& Universe() const { return universe; }
    const std::string& Path() const { return path; }  // empty: never saved
    std::string Folder() const { return folderOfUniverse(path); }
    // The definition with the absolute path of a database file, as the user's connections have it.
    UniverseDefinition DefinitionWithPath() const;

    bool CanBeWritten() const;
    bool HasChangedOnDisk() const { return stored.HasChangedOnDisk(); }
    const platform::FileVersion& Version() const { return stored.Version(); }
    void BeganWith(const platform::FileVersion& former) { stored.BeganWith(former); }

    // The universe belongs to the new path from then on. A failed save changes nothing.
    void Save(const std::string& newPath);

    std::vector<LinkedFile> linkedFiles;  // set by refreshLinks (universe_links.h)

private:
    void ReadElements();
    void ReadProperties();
    void Write(const UniverseRevision& revision);

    StoredFile stored;
    reporting::Universe universe;
    std::string path;
};

}  // namespace reporting
