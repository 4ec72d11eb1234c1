/*
 * Connects formulas with the columns of a document's data providers, and uses this to set the
 * filters of reports and to compute the rows they show. formulaColumns makes the lookup that a
 * Formula calls for each name in it. filterReport tries a new formula with that lookup before it
 * stores the filter. reportTable starts with all rows and lets one filter after the other remove
 * some, so a row stays only if every filter is true for it.
 */
#include "reporting/documents/report_table.h"

#include "platform/lists_in_words.h"

namespace reporting {

namespace {

// The formula needn't mention the filter's column, so evaluating it wouldn't reveal that the
// column is gone.
void requireColumn(const DataProvider& provider, const ReportFilter& filter) {
    if (!provider.FindColumn(filter.column))
        throw FormulaError("There is no column [" + filter.column + "].");
}

void applyFilter(const Document& document, const DataProvider& provider, const ReportFilter& filter,
                 std::vector<std::size_t>& rows) {
    requireColumn(provider, filter);
    // Parsed once for all rows; only the lookup is made anew, since it carries the row number.
    // What is erased are row numbers, not the rows of the data provider.
    Formula formula(filter.formula);
    std::erase_if(rows,
                  [&](std::size_t row) { return !formula.IsTrue(formulaColumns(document, &provider, row)); });
}

}  // namespace

FormulaColumns formulaColumns(const Document& document, const DataProvider* provider, std::size_t row) {
    // Holds a reference to the document and a bare pointer to the data provider, so the lookup
    // must not outlive them.
    return [&document, provider, row](std::string_view providerName,
                                      std::string_view column) -> std::optional<FormulaCell> {
        auto cellOf = [&](const DataProvider& candidate) -> std::optional<FormulaCell> {
            // A column named without its data provider matches in any of them.
            bool isNamed = providerName.empty() || candidate.Definition().name == providerName;
            const ResultColumn* found = isNamed ? candidate.FindColumn(column) : nullptr;
            if (!found) return std::nullopt;
            // For row 7, a column of `provider` gives row 7 and true; one of another data provider
            // gives row 0 and false, since its rows don't correspond. Without a `provider`, no
            // column counts as another's.
            bool isOther = provider && &candidate != provider;
            return FormulaCell{found, isOther ? 0 : row, !isOther};
        };
        // Goes first so that a column name found in several data providers means the report's own.
        // After it, the first match in the order of the document wins.
        if (provider) {
            if (auto cell = cellOf(*provider)) return cell;
        }
        for (const std::shared_ptr<DataProvider>& candidate : document.DataProviders()) {
            if (auto cell = cellOf(*candidate)) return cell;
        }
        // Nothing was found, but the reason may be a data provider without columns so far, which
        // deserves another message than a wrong name. A bare name looked up for a given `provider`
        // doesn't blame the others.
        for (const std::shared_ptr<DataProvider>& candidate : document.DataProviders()) {
            const std::string& name = candidate->Definition().name;
            bool mayHaveColumn = providerName.empty() ? !provider : name == providerName;
            if (mayHaveColumn && candidate->Rows().columns.empty())
                throw FormulaError("The columns of [" + name + "] are known after its first refresh.");
        }
        return std::nullopt;
    };
}

void filterReport(Document& document, Report& report, const ReportFilter& filter) {
    std::shared_ptr<DataProvider> provider = document.FindDataProvider(report.dataProvider);
    if (!filter.formula.empty()) {
        // Parsed even when no columns are known yet, so that mistakes in the syntax show at once.
        Formula formula(filter.formula);
        if (provider && !provider->Rows().columns.empty()) {  // columns are known after the first refresh
            requireColumn(*provider, filter);
            // The result doesn't matter: evaluating one row brings up errors such as unknown names
            // before anything is changed.
            formula.IsTrue(formulaColumns(document, provider.get(), 0));
        }
    }
    // Changes go into a copy, and ChangeReport is called only if the filters differ. The order
    // counts: setting A again in [A, B] gives [B, A], a change, while in [B, A] it changes
    // nothing.
    Report changed = report;
    std::erase_if(changed.filters, [&](const ReportFilter& other) { return other.column == filter.column; });
    if (!filter.formula.empty()) changed.filters.push_back(filter);
    if (changed.filters != report.filters) document.ChangeReport(report, std::move(changed));
}

std::string titleOfRows(const std::string& name, const DataProvider& provider) {
    if (!provider.AreRowsCut()) return name;
    return "First " + platform::countText(provider.Rows().RowCount(), "row", "rows") + " of " + name;
}

ExportTable reportTable(const Document& document, const Report& report) {
    ExportTable table{report.name, {}, {}};
    std::shared_ptr<DataProvider> provider = document.FindDataProvider(report.dataProvider);
    if (!provider) return table;
    table = wholeTable(titleOfRows(report.name, *provider), provider->Rows().columns);
    for (const ReportFilter& filter : report.filters) applyFilter(document, *provider, filter, table.rows);
    // "First 100 rows of Sales" would promise 100 rows where filters left 40, so the title says
    // that it is filtered.
    if (provider->AreRowsCut() && table.rows.size() < provider->Rows().RowCount())
        table.title += ", filtered";
    return table;
}

}  // namespace reporting
