#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/documents/document.h"
#include "reporting/documents/exports/text_export.h"

// Exports into files. An existing file is replaced when the new one is complete. Throws a FileError when the
// file can't be written, and a FormulaError when the filter of a report is wrong.
namespace reporting {

enum class ReportFormat { text, html, rtf, pdf };

// Writes reports one after the other. All formats but plain text use the number formats of the columns.
// False: the file was written, but the installed fonts lack some of its characters.
bool exportReports(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format, const std::string& path, const ValueFormatter& formatter = {});

enum class RowsFormat { tabs, commas, dbase, workbook, worksheet };

// False: the file was written, but its code page lacks some characters, which became question marks.
bool exportRows(const DataProvider& provider, RowsFormat format, ColumnNames names, const std::string& path,
                const ValueFormatter& formatter = {});

}  // namespace reporting
