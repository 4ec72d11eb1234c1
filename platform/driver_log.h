#pragma once

namespace platform {

// PostgreSQL's driver leaves a file for each process that was logged in, in the folder for temporary files,
// which tells nothing but that. One with more in it, as a user may have wanted it, stays.
void removeDriverLog();

}  // namespace platform
