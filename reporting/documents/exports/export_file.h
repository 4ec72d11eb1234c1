#pragma once

#include <functional>
#include <memory>
#include <string>
#include <system_error>
#include <vector>

#include "platform/file_replacement.h"
#include "reporting/documents/document.h"
#include "reporting/documents/exports/text_export.h"

// Exports into files. The new file takes the place of an old one only when it is whole. Throws a FileError
// when it can't be written, and a FormulaError when the filter of a report is wrong.
namespace reporting {

enum class ReportFormat { text, html, rtf, pdf };

// Gives the written file its name, where it isn't just to replace the old one.
using FilePlacement = std::function<std::error_code(const platform::FileReplacement& written)>;

// The reports stand below each other. All but plain texts show values by their formats. False: the file is
// there, but no font of this machine has all its letters.
bool exportReports(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format, const std::string& path, const ValueFormatter& formatter = {},
                   const FilePlacement& place = {});

enum class RowsFormat { tabs, commas, dbase, workbook, worksheet };

// False: the file is there, but its format lacks some letters, which became question marks.
bool exportRows(const DataProvider& provider, RowsFormat format, ColumnNames names, const std::string& path,
                const ValueFormatter& formatter = {});

}  // namespace reporting
