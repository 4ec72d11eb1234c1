#include "designeragent/items/date_periods.h"

#include <algorithm>
#include <array>
#include <utility>

#include "reporting/databases/database_product.h"
#include "reporting/universe/item_sql.h"

using namespace reporting;

static std::string textFor(const DatabaseProduct& product, const Universe& universe, Period period,
                           ElementId date, bool isKeptAsText) {
    constexpr std::array functions = {"YEAR", "QUARTER", "MONTH"};
    std::string select = "@Select(" + pathOfItem(universe, {ElementKind::object, date}) + ')';
    std::string sql(product.periods[std::size_t(period)]);
    if (!sql.empty()) return sql.replace(sql.find('?'), 1, select);
    // PostgreSQL takes no date out of a text, and none out of an empty one at all.
    if (isKeptAsText) select = "CAST(NULLIF(CAST(" + select + " AS CHAR(10)), '') AS DATE)";
    return std::string("{fn ") + functions[std::size_t(period)] + '(' + select + ")}";
}

std::string periodText(const Universe& universe, Period period, ElementId date) {
    const bool isKeptAsText = !(*universe.Objects().Find(date))->databaseFormat.empty();
    return textFor(productOf(universe.Definition()), universe, period, date, isKeptAsText);
}

void rewritePeriods(Universe& universe) {
    const DatabaseProduct& unknown = productNamed("");
    if (&productOf(universe.Definition()) == &unknown) return;  // it may understand what is there
    std::vector<std::pair<ElementId, std::string>> rewritten;
    for (const Object* object : universe.Objects()) {
        const ObjectValues& values = **object;
        if (!object->IsOwn() || !universe.Objects().Find(values.derivedFrom)) continue;
        auto isTextOf = [&](const DatabaseProduct& former, bool wasKeptAsText) {
            return values.select ==
                   textFor(former, universe, values.period, values.derivedFrom, wasKeptAsText);
        };
        // All but SQLite have the functions of ODBC.
        const bool isUnchanged =
            isTextOf(productNamed("sqlite"), false) || isTextOf(unknown, false) || isTextOf(unknown, true);
        std::string text = periodText(universe, values.period, values.derivedFrom);
        if (isUnchanged && text != values.select) rewritten.emplace_back(object->Id(), std::move(text));
    }
    for (const auto& [id, text] : rewritten)
        universe.Objects().Modify(id, [&](ObjectValues& values) { values.select = text; });
}
