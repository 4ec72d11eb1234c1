/*
 * Turns reports or the rows of a data provider into the text of a chosen format and writes it to a
 * path. Both exported functions build the whole text first and hand it to WriteFile last, so a
 * format that throws leaves the target untouched. Failures to write reach the caller as a
 * FileError.
 */
#include "outside/mavik/documents/exports/export_file.h"

#include "outside/mavik/documents/exports/html_export.h"
#include "outside/mavik/documents/exports/rtf_export.h"
#include "outside/mavik/documents/report_table.h"
#include "outside/mavik/files/file_error.h"
#include "platform/file_replacement.h"

namespace mavik {

namespace {

void WriteFile(const std::string& path, const std::string& text) {
    std::error_code failure = platform::replaceFile(path, text);
    if (!failure) return;
    // A full disk gets a fault of its own, so callers can tell it from the other failures.
    FileFault fault = failure == std::errc::no_space_on_device ? FileFault::diskFull : FileFault::other;
    throw FileError(fault, path + " can't be written: " + failure.message() + ".");
}

std::string TextOf(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format) {
    if (format == ReportFormat::html) {
        std::vector<HtmlReport> pages;
        // Only HTML takes each report's style along; the other formats get the bare tables.
        for (const std::shared_ptr<Report>& report : reports) {
            pages.push_back({reportTable(document, *report), report->style});
        }
        // A document without a title goes out under its name.
        return exportAsHtml(document.About().title.empty() ? document.Name() : document.About().title, pages);
    }
    std::vector<ExportTable> tables;
    for (const std::shared_ptr<Report>& report : reports) tables.push_back(reportTable(document, *report));
    if (format == ReportFormat::rtf) return exportAsRtf(tables);
    std::string text;
    // The line break goes between tables: while the text is still empty, none is put before a
    // table.
    for (const ExportTable& table : tables) text += (text.empty() ? "" : "\r\n") + exportAsText(table);
    return text;
}

}  // namespace

void exportReports(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format, const std::string& path) {
    WriteFile(path, TextOf(document, reports, format));
}

void exportRows(const DataProvider& provider, RowsFormat format, ColumnNames names, const std::string& path) {
    // Takes the provider's whole result, whatever rows a report shows of it.
    ExportTable table = wholeTable(provider.Definition().name, provider.Rows().columns);
    WriteFile(path, format == RowsFormat::tabs ? exportAsText(table, names) : exportAsCsv(table, names));
}

}  // namespace mavik
