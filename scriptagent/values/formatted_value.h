#pragma once

#include "reporting/databases/value_formatter.h"

// Writes values as the routine Format of macros does: 1234.5 by "#,##0.00" is "1,234.50". For the main
// thread.
reporting::ValueFormatter scriptFormatter();
