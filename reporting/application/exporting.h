#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"
#include "reporting/documents/exports/export_file.h"

// Files that an application writes beside its documents. Links that came with a document are never followed
// out of its folder.
namespace reporting {

// Throws a FileError where a link leads a path in the folder out of it.
void refuseLinkOutOfFolder(const std::string& folder, const std::string& path);
void refuseLinkOutOfFolder(const Application& application,
                           const std::string& path);  // those of its documents

// As in export_file.h, but with the application's formats for values. The log tells which rows are missing
// since nobody has asked for them yet, or are old since the last refresh failed. Nothing is written, with a
// FileError, where the only refreshes failed.
bool exportReports(const Application& application, const Document& document,
                   const std::vector<std::shared_ptr<Report>>& reports, ReportFormat format,
                   const std::string& path, const FilePlacement& place = {});
bool exportRows(const Application& application, const DataProvider& provider, RowsFormat format,
                ColumnNames names, const std::string& path);

}  // namespace reporting
