#pragma once

#include <string>
#include <vector>

#include "platform/file_version.h"
#include "reporting/files/stored_file.h"
#include "reporting/universe/universe.h"

namespace reporting {

// The file of a linked universe, as it was when its elements were last wanted.
struct LinkedFile {
    std::string path;
    platform::FileVersion version;
    std::string problem{};  // why its elements are still the former ones; empty: they are its present ones
};

// From which relative names in the universe count: that of the file itself, not of a link to it.
std::string folderOfUniverse(const std::string& path);

// A universe with the file that it was read from or is saved to. What fails throws a FileError.
class UniverseFile {
public:
    UniverseFile();  // a new universe, which no file has yet
    explicit UniverseFile(const std::string& universePath);
    UniverseFile(const UniverseFile&) = delete;
    UniverseFile& operator=(const UniverseFile&) = delete;

    reporting::Universe& Universe() { return universe; }
    const reporting::Universe& Universe() const { return universe; }
    const std::string& Path() const { return path; }  // empty: never saved
    std::string Folder() const { return folderOfUniverse(path); }

    bool CanBeWritten() const;
    bool HasChangedOnDisk() const { return stored.HasChangedOnDisk(); }
    const platform::FileVersion& Version() const { return stored.Version(); }
    void BeganWith(const platform::FileVersion& former) { stored.BeganWith(former); }

    // From then on the universe belongs to this file and counts as unmodified. When it can't be saved, all
    // stays as it was.
    void Save(const std::string& newPath);

    std::vector<LinkedFile> linkedFiles;  // whose elements it has, since refreshLinks (universe_links.h)

private:
    void ReadElements();
    void ReadProperties();
    void Write(const UniverseRevision& revision);

    StoredFile stored;
    reporting::Universe universe;
    std::string path;
};

}  // namespace reporting
