#pragma once

struct sqlite3;

namespace platform {

// Makes the SQLite database read-only that this thread opens through a driver while the object exists. An
// authorizer refuses all that changes a database, reaches another file or loads a library. Other databases
// aren't affected.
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
