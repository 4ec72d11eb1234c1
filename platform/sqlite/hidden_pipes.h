#pragma once

namespace platform {

// SQLite looks for journals beside each database, and would wait for ever for the other end of a named pipe
// that has such a name. From now on pipes are missing files to it, in the whole process.
void hidePipesFromSqlite();

}  // namespace platform
