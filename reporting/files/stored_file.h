#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/file_version.h"
#include "platform/sqlite/sqlite_database.h"

namespace reporting {

// What marks the files of one kind, beside their extension.
struct FileFormat {
    std::int32_t mark;
    std::int32_t version;  // files of a later one are refused
    const char* name;      // "document"
};

// A document or a universe while it is open: a private copy of its file, a SQLite database. Whoever owns some
// of its tables reads and changes them there; all others, also of later versions, stay in the file. Saving
// puts a whole new file in place of the old one. What fails throws a FileError.
//
// Sub-storages hold texts and other bytes by name, such as the scripts of a document.
class StoredFile {
public:
    explicit StoredFile(const FileFormat& fileFormat);  // a new one
    StoredFile(const FileFormat& fileFormat, const std::string& path);

    platform::SqliteDatabase& Database() { return database; }

    // What `lastCheck` throws just before the old file goes leaves this as it was.
    void Save(const std::string& path, const std::function<void()>& lastCheck = {});

    // Whether somebody else has saved or removed the file since it was opened or saved here.
    bool HasChangedOnDisk() const { return !knownPath.empty() && !version.IsIn(knownPath); }
    const platform::FileVersion& Version() const { return version; }
    // For contents that began with this version of the file, whatever it holds now.
    void BeganWith(const platform::FileVersion& former) { version = former; }

    bool HasStorage(std::string_view storage);
    void CreateStorage(std::string_view storage);
    void DeleteStorage(std::string_view storage);
    std::vector<std::string> EntryNames(std::string_view storage);  // in the order of their creation
    std::optional<std::string> ReadEntry(std::string_view storage, std::string_view name);
    void WriteEntry(std::string_view storage, std::string_view name, std::string_view content);

private:
    void RefuseOtherFormats(const std::string& path);

    FileFormat format;
    platform::SqliteDatabase database;
    std::string knownPath;
    platform::FileVersion version;
};

}  // namespace reporting
