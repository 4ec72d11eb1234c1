/*
 * Declares the function that puts an integrity report on printed pages.
 */
#pragma once

#include "designeragent/check/integrity_result_item.h"
#include "designeragent/print/print_lines.h"

void printReport(const IntegrityReport& report, PrintLines& lines);
