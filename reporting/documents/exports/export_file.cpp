#include "reporting/documents/exports/export_file.h"

#include "platform/file_replacement.h"
#include "reporting/documents/exports/dbase_export.h"
#include "reporting/documents/exports/html_export.h"
#include "reporting/documents/exports/rtf_export.h"
#include "reporting/documents/exports/workbook_export.h"
#include "reporting/documents/exports/worksheet_export.h"
#include "reporting/documents/report_table.h"
#include "reporting/files/file_error.h"
#include "reporting/files/file_kinds.h"

namespace mavik {

namespace {

void WriteFile(const std::string& path, const std::string& text) {
    if (!hasFileName(path)) throw FileError(FileFault::other, path + " has no file name.");
    std::error_code failure = platform::replaceFile(path, text);
    if (!failure) return;
    FileFault fault = failure == std::errc::no_space_on_device ? FileFault::diskFull : FileFault::other;
    throw FileError(fault, path + " can't be written: " + failure.message() + ".");
}

std::string TextOf(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format, const ValueFormatter& formatValue) {
    if (format == ReportFormat::html) {
        std::vector<HtmlReport> pages;
        for (const std::shared_ptr<Report>& report : reports) {
            pages.push_back({reportTable(document, *report), report->style});
            pages.back().table.formatValue = formatValue;
        }
        return exportAsHtml(document.About().title.empty() ? document.Name() : document.About().title, pages);
    }
    std::vector<ExportTable> tables;
    for (const std::shared_ptr<Report>& report : reports) {
        tables.push_back(reportTable(document, *report));
        tables.back().formatValue = formatValue;
    }
    if (format == ReportFormat::rtf) return exportAsRtf(tables);
    std::string text;
    for (const ExportTable& table : tables) text += (text.empty() ? "" : "\r\n") + exportAsText(table);
    return text;
}

std::string TextOf(const ExportTable& table, RowsFormat format, ColumnNames names) {
    switch (format) {
        case RowsFormat::tabs: return exportAsText(table, names);
        case RowsFormat::commas: return exportAsCsv(table, names);
        case RowsFormat::dbase: return exportAsDbase(table);  // always has names
        case RowsFormat::workbook: return exportAsWorkbook(table, names);
        case RowsFormat::worksheet: return exportAsWorksheet(table, names);
    }
    return {};
}

}  // namespace

void exportReports(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format, const std::string& path, const ValueFormatter& formatValue) {
    WriteFile(path, TextOf(document, reports, format, formatValue));
}

void exportRows(const DataProvider& provider, RowsFormat format, ColumnNames names, const std::string& path) {
    ExportTable table = wholeTable(provider.Definition().name, provider.Rows().columns);
    WriteFile(path, TextOf(table, format, names));
}

}  // namespace mavik
