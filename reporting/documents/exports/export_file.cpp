/*
 * Runs the writer of the chosen format on a new file and lets that file replace the old one only
 * after writing succeeded. exportReports and exportRows first gather their tables and then pass a
 * function to writeFile, which opens a stream for it, or, for workbooks, directly to replaceFile,
 * which hands over a path. Failures of streams and of the system end up as one FileError, and the
 * result for missing characters comes back through a captured variable.
 */
#include "reporting/documents/exports/export_file.h"

#include <cerrno>
#include <fstream>
#include <functional>
#include <system_error>
#include <utility>

#include "platform/file_replacement.h"
#include "reporting/documents/exports/dbase_export.h"
#include "reporting/documents/exports/html_export.h"
#include "reporting/documents/exports/pdf_export.h"
#include "reporting/documents/exports/rtf_export.h"
#include "reporting/documents/exports/workbook_export.h"
#include "reporting/documents/exports/worksheet_export.h"
#include "reporting/documents/report_table.h"
#include "reporting/files/file_error.h"
#include "reporting/files/file_kinds.h"

namespace reporting {

namespace {

// `write` gets the path of a new file, which takes the place of the old one when it is whole.
void replaceFile(const std::string& path, const std::function<void(const std::string& newPath)>& write) {
    if (!hasFileName(path)) throw FileError(FileFault::other, path + " has no file name.");
    platform::FileReplacement replacement(path);
    std::error_code failure;
    // Without a path there is nothing to write to, and the result of Commit decides.
    if (!replacement.PathToWrite().empty()) {
        try {
            write(replacement.PathToWrite());
        } catch (const std::ios_base::failure&) {
            failure = {errno, std::generic_category()};
        } catch (const std::system_error& error) {
            failure = error.code();
        }
    }
    // Reached without a noted failure. Other exceptions, such as the length_error of dBASE or a
    // FormulaError, aren't caught here and leave before the old file is replaced.
    if (!failure) failure = replacement.Commit();
    if (!failure) return;
    FileFault fault = failure == std::errc::no_space_on_device ? FileFault::diskFull : FileFault::other;
    throw FileError(fault, path + " can't be written: " + failure.message() + ".");
}

// An error such as a full disk ends the export at once.
void writeFile(const std::string& path, const std::function<void(std::ostream&)>& write) {
    auto writeNew = [&](const std::string& newPath) {
        std::ofstream file;
        // Set before opening, so that a file that can't be opened throws as well.
        file.exceptions(std::ios::badbit | std::ios::failbit);
        // With `in`, the file has to exist: it may have been removed because the program is ending.
        file.open(newPath, std::ios::in | std::ios::out | std::ios::binary);
        write(file);
        // Writes what is still in the buffer. The destructor would close the file too, but would
        // swallow an error such as a full disk.
        file.close();
    };
    replaceFile(path, writeNew);
}

// The table at an index belongs to the report at the same index, so both lists need the same order
// and length.
std::vector<HtmlReport> pagesOf(const std::vector<std::shared_ptr<Report>>& reports,
                                std::vector<ExportTable> tables) {
    std::vector<HtmlReport> pages;
    for (std::size_t i = 0; i < reports.size(); ++i)
        pages.push_back({std::move(tables[i]), reports[i]->style});
    return pages;
}

// False can come from dBASE and worksheets alone; the other formats count as complete.
bool write(std::ostream& output, const ExportTable& table, RowsFormat format, ColumnNames names) {
    switch (format) {
        case RowsFormat::tabs: exportAsText(output, {table}, names); break;
        case RowsFormat::commas: exportAsCsv(output, table, names); break;
        case RowsFormat::dbase: return exportAsDbase(output, table);
        case RowsFormat::workbook: break;  // not written to a stream
        case RowsFormat::worksheet: return exportAsWorksheet(output, table, names);
    }
    return true;
}

}  // namespace

bool exportReports(const Document& document, const std::vector<std::shared_ptr<Report>>& reports,
                   ReportFormat format, const std::string& path, const ValueFormatter& formatter) {
    std::vector<ExportTable> tables;
    for (const std::shared_ptr<Report>& report : reports) {
        tables.push_back(reportTable(document, *report));
        tables.back().formatter = formatter;
    }
    // Documents without a title of their own go by their name.
    std::string title = document.About().title.empty() ? document.Name() : document.About().title;
    bool hasAllCharacters = true;
    auto write = [&](std::ostream& output) {
        switch (format) {
            case ReportFormat::text: return exportAsText(output, tables);
            // Moves the tables away, so `write` may run just once and nothing may use them
            // afterwards.
            case ReportFormat::html: return exportAsHtml(output, title, pagesOf(reports, std::move(tables)));
            case ReportFormat::rtf: return exportAsRtf(output, tables);
            // The other formats give no result here, and hasAllCharacters stays true for them.
            case ReportFormat::pdf: hasAllCharacters = exportAsPdf(output, title, tables);
        }
    };
    writeFile(path, write);
    return hasAllCharacters;
}

bool exportRows(const DataProvider& provider, RowsFormat format, ColumnNames names, const std::string& path,
                const ValueFormatter& formatter) {
    ExportTable table =
        wholeTable(titleOfRows(provider.Definition().name, provider), provider.Rows().columns);
    table.formatter = formatter;
    bool hasAllCharacters = true;
    // A workbook is written by its path and not through a stream, so it skips writeFile and the
    // stream that this would open.
    if (format == RowsFormat::workbook)
        replaceFile(path, [&](const std::string& newPath) { exportAsWorkbook(newPath, table, names); });
    else
        writeFile(path,
                  [&](std::ostream& output) { hasAllCharacters = write(output, table, format, names); });
    return hasAllCharacters;
}

}  // namespace reporting
