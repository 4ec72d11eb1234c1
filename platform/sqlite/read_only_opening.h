#pragma once

struct sqlite3;

namespace platform {

// What the present thread opens through a driver of SQLite while this exists can only be read: SQLite itself
// refuses whatever changes a database, reaches another file or loads a library. Databases that are opened
// elsewhere, or later, aren't touched.
class ReadOnlyOpening {
public:
    // Libraries that the user has the driver load may bring functions; else only SQLite's own ones run.
    explicit ReadOnlyOpening(bool hasLibraries);
    ~ReadOnlyOpening();
    ReadOnlyOpening(const ReadOnlyOpening&) = delete;
    ReadOnlyOpening& operator=(const ReadOnlyOpening&) = delete;

    bool HasHeld() const { return hasHeld; }  // false: the driver uses another SQLite, which nothing keeps

private:
    static int Hold(sqlite3* database, const char** error, const void* functions);

    const bool mayUseLibraries;
    bool hasHeld = false;
};

}  // namespace platform
