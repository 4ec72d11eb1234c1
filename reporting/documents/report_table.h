#pragma once

#include "reporting/documents/document.h"
#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/formula.h"

namespace reporting {

// Finds the columns that formulas name: in `provider` first, whose values are those of `row`, then in the
// other data providers of the document.
FormulaColumns formulaColumns(const Document& document, const DataProvider* provider = nullptr,
                              std::size_t row = 0);

// Sets the filter of a column, in place of its former one. An empty formula removes it. Throws a FormulaError
// when the formula is wrong.
void filterReport(Document& document, Report& report, const ReportFilter& filter);

// The name, or "First 100 rows of Sales" where the limit of the universe left out further rows.
std::string titleOfRows(const std::string& name, const DataProvider& provider);

// The rows that a report shows. Throws a FormulaError when one of its filters is wrong.
ExportTable reportTable(const Document& document, const Report& report);

}  // namespace reporting
