/*
 * Keeps the content of a file in a database of its own, as named entries grouped into storages.
 * Opening copies the whole file into that database after checking what it is, and the entry
 * methods then work on the copy alone. Nothing reaches the disk until Save writes a complete new
 * file and puts it in place. After each successful opening or saving, version and knownPath
 * describe the file that the content belongs to. Failures of SQLite and of the system while
 * opening or saving become a FileError with a FileFault.
 */
#include "reporting/files/stored_file.h"

#include <system_error>

#include "platform/file_lock.h"
#include "platform/file_replacement.h"
#include "platform/files.h"
#include "reporting/files/file_error.h"

namespace fs = std::filesystem;

namespace reporting {

namespace {

// The codes are compared with portable conditions, so different system codes of the same meaning
// match. A file over the size limit counts as a full disk: in both cases there is no room for it.
FileFault faultOf(const std::error_code& failure) {
    if (failure == std::errc::no_such_file_or_directory) return FileFault::missing;
    if (failure == std::errc::read_only_file_system) return FileFault::writeProtected;
    if (failure == std::errc::permission_denied || failure == std::errc::operation_not_permitted)
        return FileFault::notPermitted;
    if (failure == std::errc::no_space_on_device || failure == std::errc::file_too_large)
        return FileFault::diskFull;
    return FileFault::other;
}

FileError openingFailed(const std::string& path, const FileFormat& format,
                        const platform::SqliteError& error) {
    switch (error.Fault()) {
        case platform::SqliteFault::damaged:
            return {FileFault::damaged, path + " is damaged or no " + format.name + "."};
        case platform::SqliteFault::unreadable:
            return {FileFault::notPermitted, path + " can't be read: " + error.what() + "."};
        case platform::SqliteFault::diskFull:
            return {FileFault::diskFull, "The disk has no room to open " + path + "."};
        default: return {FileFault::other, path + " can't be opened: " + error.what() + "."};
    }
}

}  // namespace

StoredFile::StoredFile(const FileFormat& fileFormat) : format(fileFormat) {
    database.Execute("PRAGMA application_id=" + std::to_string(format.mark) +
                     "; PRAGMA user_version=" + std::to_string(format.version) + R"(;
        CREATE TABLE storage(name TEXT PRIMARY KEY) WITHOUT ROWID;
        CREATE TABLE storage_entry(place INTEGER PRIMARY KEY, storage TEXT, name TEXT, content BLOB,
                                   UNIQUE(storage, name)))");
}

StoredFile::StoredFile(const FileFormat& fileFormat, const std::string& path) : format(fileFormat) {
    std::error_code failure;
    // Follows symbolic links, so a link to a regular file passes the checks below.
    fs::file_status status = fs::status(path, failure);
    if (!fs::exists(status)) throw FileError(FileFault::missing, "There is no file " + path + ".");
    if (fs::is_directory(status)) throw FileError(FileFault::other, path + " is a folder.");
    if (!fs::is_regular_file(status))  // reading a pipe could block
        throw FileError(FileFault::other, path + " is a device or pipe, not a " + format.name + ".");
    // Uses the real path, so that a link and its target mean the same lock. It is held until the
    // constructor ends and so covers the version as well as the copying.
    const platform::FileLock lock(platform::realPath(path), platform::FileLock::reading);
    try {
        version = platform::FileVersion(path);  // before reading, so that later changes are noticed
        knownPath = path;
        database.CopyFrom(path);
        // Inside the try block because its queries can fail with a SqliteError too. Its own
        // FileErrors pass the catch unchanged.
        RefuseOtherFormats(path);
    } catch (const platform::SqliteError& error) {
        throw openingFailed(path, format, error);
    }
}

void StoredFile::RefuseOtherFormats(const std::string& path) {
    bool isMarked = database.Number("PRAGMA application_id") == format.mark;
    // The version means something only under the right mark. It is checked before the tables,
    // since a newer format may have others and would then be called damaged. With a format version
    // of 2, a file of 3 is refused and one of 1 goes on to the next check.
    if (isMarked && database.Number("PRAGMA user_version") > format.version)
        throw FileError(FileFault::tooNew,
                        path + " was saved by a newer version of this program. Use that one.");
    if (!isMarked || !database.HasTable("storage") || !database.HasTable("storage_entry"))
        throw FileError(FileFault::damaged, path + " is damaged or no " + format.name + ".");
}

void StoredFile::Save(const std::string& path, const std::function<void()>& lastCheck) {
    // A file that doesn't exist yet skips this check. An existing one is asked explicitly, because
    // replacing a file can succeed even where writing into it is forbidden.
    if (fs::exists(path) && !platform::isWritable(path))
        throw FileError(FileFault::writeProtected, path + " is write-protected. Save it under another name.");
    platform::FileReplacement replacement(path);
    std::error_code failure;
    std::string reason;
    // With no path to write to, the copying is left out and the result of Commit decides.
    if (!replacement.PathToWrite().empty()) {
        try {
            database.CopyTo(replacement.PathToWrite());
        } catch (const platform::SqliteError& error) {
            // Turned into a system error so that one block below reports both kinds of failure.
            // io_error ends up as FileFault::other.
            failure = std::make_error_code(error.Fault() == platform::SqliteFault::diskFull
                                               ? std::errc::no_space_on_device
                                               : std::errc::io_error);
            reason = error.what();
        }
    }
    // Skipped after a failed copy, so an incomplete file never takes the place of the old one.
    if (!failure) failure = replacement.Commit(lastCheck);
    if (failure) {
        // The words of SQLite are kept only for failures other than a full disk; a failed Commit
        // left no words, so the platform gives them.
        if (reason.empty() || faultOf(failure) == FileFault::diskFull)
            reason = platform::whyNotSaved(failure);
        throw FileError(faultOf(failure), path + " can't be saved: " + reason + ".");
    }
    // Reached only on success: after a failed Save, both still describe the former file.
    version = platform::FileVersion(path);
    knownPath = path;
}

bool StoredFile::HasStorage(std::string_view storage) {
    // Asks the table of storages and not that of entries, so an empty storage exists too.
    platform::SqliteStatement found = database.Prepare("SELECT 1 FROM storage WHERE name = ?");
    found.Start(storage);
    return found.Next();
}

void StoredFile::CreateStorage(std::string_view storage) {
    // An existing storage is left alone, with its entries.
    database.Prepare("INSERT OR IGNORE INTO storage VALUES(?)").Run(storage);
}

void StoredFile::DeleteStorage(std::string_view storage) {
    // The tables aren't linked by a foreign key, so the entries have to be deleted explicitly, or
    // they would reappear with a new storage of that name.
    database.Prepare("DELETE FROM storage_entry WHERE storage = ?").Run(storage);
    database.Prepare("DELETE FROM storage WHERE name = ?").Run(storage);
}

std::vector<std::string> StoredFile::EntryNames(std::string_view storage) {
    std::vector<std::string> names;
    // An unknown storage gives an empty list, just as one without entries does.
    platform::SqliteStatement entries =
        database.Prepare("SELECT name FROM storage_entry WHERE storage = ? ORDER BY place");
    for (entries.Start(storage); entries.Next();) names.emplace_back(entries.Text(0));
    return names;
}

std::optional<std::string> StoredFile::ReadEntry(std::string_view storage, std::string_view name) {
    platform::SqliteStatement entry =
        database.Prepare("SELECT content FROM storage_entry WHERE storage = ? AND name = ?");
    entry.Start(storage, name);
    // A missing entry gives nullopt, an entry with empty content an empty string.
    if (!entry.Next()) return std::nullopt;
    return std::string(entry.Bytes(0));
}

void StoredFile::WriteEntry(std::string_view storage, std::string_view name, std::string_view content) {
    // Creates the storage if needed, so that no entry lies in one that HasStorage denies.
    CreateStorage(storage);
    // Writing to an existing name updates its row in place, so the entry keeps its position in
    // EntryNames; deleting and inserting it would move it to the end.
    database
        .Prepare(
            "INSERT INTO storage_entry(storage, name, content) VALUES(?, ?, ?) "
            "ON CONFLICT(storage, name) DO UPDATE SET content = excluded.content")
        .Run(storage, name, platform::SqliteBytes{content});
}

}  // namespace reporting
