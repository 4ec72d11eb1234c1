#pragma once

struct sqlite3;

namespace platform {

// Lets sum, total and avg round once, at their end, to 15 digits: a thousand times 0.1 is 100, not
// 99.9999999999986. They fail for a text that is no number.
void useExactTotals(sqlite3* database);

}  // namespace platform
