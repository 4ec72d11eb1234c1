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

// An open document or universe: a private copy of its file, which is a SQLite database. Saving replaces the
// whole file. Tables that this version doesn't know are kept. Opening and saving throw a FileError.
//
// Sub-storages hold named contents, such as the scripts of a document.
class StoredFile {
public:
    explicit StoredFile(const FileFormat& fileFormat);  // a new file
    StoredFile(const FileFormat& fileFormat, const std::string& path);

    platform::SqliteDatabase& Database() { return database; }

    // `lastCheck` runs just before the old file is replaced, and can throw to prevent that.
    void Save(const std::string& path, const std::function<void()>& lastCheck = {});

    // Whether another program has changed or removed the file since it was opened or saved here.
    bool HasChangedOnDisk() const {
        return !knownPath.empty() && version != platform::FileVersion(knownPath);
    }
    const platform::FileVersion& Version() const { return version; }
    // Treats an earlier version of the file as the one that was opened.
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
