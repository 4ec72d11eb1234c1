#pragma once

struct sqlite3;

namespace platform {

// What the present thread opens through a driver of SQLite while this exists can only be read: SQLite itself
// refuses whatever changes a database, reaches another file or loads a library. Databases that are opened
// elsewhere, or later, aren't touched.
class ReadOnlyOpening {
public:
    ReadOnlyOpening();
    ~ReadOnlyOpening();
    ReadOnlyOpening(const ReadOnlyOpening&) = delete;
    ReadOnlyOpening& operator=(const ReadOnlyOpening&) = delete;

    // To be called once the driver has opened its database. False: it uses another SQLite, which nothing
    // keeps from writing.
    bool End();

private:
    static int Hold(sqlite3* database, const char** error, const void* functions);

    sqlite3* opened = nullptr;
};

}  // namespace platform
