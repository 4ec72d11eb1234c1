#pragma once

#include <deque>

#include "designeragent/check/integrity_result_item.h"
#include "designeragent/print/print_lines.h"

// The groups of a report as they are printed.
void printReport(const std::deque<IntegrityResultItem>& groups, PrintLines& lines);
