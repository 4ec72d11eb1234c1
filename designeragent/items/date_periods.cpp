#include "designeragent/items/date_periods.h"

#include <algorithm>
#include <array>
#include <utility>

#include "reporting/databases/database_product.h"
#include "reporting/universe/item_sql.h"

using namespace reporting;

static std::string textFor(const DatabaseProduct& product, const Universe& universe, Period period,
                           ElementId date) {
    constexpr std::array functions = {"YEAR", "QUARTER", "MONTH"};
    const std::string select = "@Select(" + pathOfItem(universe, {ElementKind::object, date}) + ')';
    std::string sql(product.periods[std::size_t(period)]);
    if (sql.empty()) return std::string("{fn ") + functions[std::size_t(period)] + '(' + select + ")}";
    return sql.replace(sql.find('?'), 1, select);
}

std::string periodText(const Universe& universe, Period period, ElementId date) {
    return textFor(productOf(universe.Definition()), universe, period, date);
}

void rewritePeriods(Universe& universe) {
    const DatabaseProduct& unknown = productNamed("");
    if (&productOf(universe.Definition()) == &unknown) return;  // it may understand what is there
    std::vector<std::pair<ElementId, std::string>> rewritten;
    for (const Object* object : universe.Objects()) {
        const ObjectValues& values = **object;
        if (!object->IsOwn() || !universe.Objects().Find(values.derivedFrom)) continue;
        const bool isUnchanged = std::ranges::any_of(  // all but SQLite have the functions of ODBC
            std::array{&productNamed("sqlite"), &unknown}, [&](const DatabaseProduct* former) {
                return values.select == textFor(*former, universe, values.period, values.derivedFrom);
            });
        if (isUnchanged)
            rewritten.emplace_back(object->Id(), periodText(universe, values.period, values.derivedFrom));
    }
    for (const auto& [id, text] : rewritten)
        universe.Objects().Modify(id, [&](ObjectValues& values) { values.select = text; });
}
