#pragma once

#include <memory>
#include <string>
#include <vector>

#include "reporting/application/application.h"
#include "reporting/documents/exports/export_file.h"

// Exports of reports and rows. Symbolic links in a folder of documents are never followed out of it, since
// they may have come with a document.
namespace reporting {

// Throws a FileError when `path` lies in `folder`, but a symbolic link leads out of it.
void refuseLinkOutOfFolder(const std::string& folder, const std::string& path);
void refuseLinkOutOfFolder(const Application& application,
                           const std::string& path);  // for the folders of its documents

// The functions of export_file.h with the application's value formats. The log names data providers that were
// never refreshed or whose last refresh failed. Throws a FileError when the failed refresh was the only one.
bool exportReports(const Application& application, const Document& document,
                   const std::vector<std::shared_ptr<Report>>& reports, ReportFormat format,
                   const std::string& path);
bool exportRows(const Application& application, const DataProvider& provider, RowsFormat format,
                ColumnNames names, const std::string& path);

}  // namespace reporting
