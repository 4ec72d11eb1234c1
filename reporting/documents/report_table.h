#pragma once

#include "reporting/documents/document.h"
#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/formula.h"

namespace reporting {

// Finds the columns of a document for formulas. Without the name of a data provider, the first one that has
// such a column counts. Cells are those of the given row of the given data provider, for which others have
// none; without a data provider, those of the first row.
FormulaColumns formulaColumns(const Document& document, const DataProvider* provider = nullptr,
                              std::size_t row = 0);

// Shows only the rows for which the formula is true, in place of another filter on the same column; an empty
// formula only takes that away. Throws a FormulaError when the formula is wrong.
void filterReport(Document& document, Report& report, const ReportFilter& filter);

// "First 100 rows of Sales" where the universe allowed no more, so that nobody takes them for all.
std::string titleOfRows(const std::string& name, const DataProvider& provider);

// The rows that a report shows. Throws a FormulaError when one of its filters is wrong.
ExportTable reportTable(const Document& document, const Report& report);

}  // namespace reporting
