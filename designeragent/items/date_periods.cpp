#include "designeragent/items/date_periods.h"

#include <array>

#include "reporting/universe/item_sql.h"

using namespace reporting;

std::string periodText(const Universe& universe, Period period, ElementId date) {
    constexpr std::array functions = {"YEAR", "QUARTER", "MONTH"};
    std::string select = "@Select(" + pathOfItem(universe, {ElementKind::object, date}) + ')';
    // PostgreSQL needs a cast from text to date, and can't cast an empty text.
    if (!(*universe.Objects().Find(date))->databaseFormat.empty())
        select = "CAST(NULLIF(CAST(" + select + " AS CHAR(10)), '') AS DATE)";
    return std::string("{fn ") + functions[std::size_t(period)] + '(' + select + ")}";
}
