#include "designeragent/items/select_text.h"

#include <utility>

#include "reporting/databases/types/object_type.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_text.h"
#include "reporting/universe/totals.h"

using namespace reporting;

std::optional<Aggregate> aggregateFor(const Universe& universe, const std::string& select) {
    static constexpr std::pair<const char*, Aggregate> functions[] = {{"sum", Aggregate::sum},
                                                                      {"count", Aggregate::sum},
                                                                      {"max", Aggregate::maximum},
                                                                      {"min", Aggregate::minimum},
                                                                      {"avg", Aggregate::average}};
    std::string sql = expandIfWhole(universe, select);
    std::vector<Total> totals = findTotals(sql);
    if (totals.empty()) return std::nullopt;
    if (totals.size() > 1) return Aggregate::none;  // a ratio of totals doesn't add up
    SqlPiece function = cutSql(totals[0].In(sql)).front();
    for (auto [name, aggregate] : functions) {
        if (function.IsWord(name)) return aggregate;
    }
    return Aggregate::none;
}

// Whether a user has chosen the type. Files of earlier versions don't tell: there, a type that isn't the
// text's own counts as chosen, except for the types that these versions proposed wrongly, which are text for
// computed values and number for the latest date.
static bool hasChosenType(const Universe& universe, const ObjectValues& object) {
    if (object.isTypeChosen || !object.databaseFormat.empty()) return true;
    ColumnType own = typeOfText(universe, object).type;
    if (own == ColumnType::other || own == object.type) return false;
    bool isMeasure = object.qualification == Qualification::measure;  // which makes a number of any column
    if (cutSql(object.select).size() == 1) return !isMeasure || object.type != ColumnType::number;
    return object.type != ColumnType::text && (object.type != ColumnType::number || own != ColumnType::date);
}

void takeSelectText(const Universe& universe, ObjectValues& object, const std::string& text) {
    std::optional<Aggregate> before = aggregateFor(universe, object.select);
    object.isTypeChosen = hasChosenType(universe, object);
    object.select = text;
    std::optional<Aggregate> computed = aggregateFor(universe, text);
    if (computed && computed != before) {
        object.qualification = Qualification::measure;
        object.aggregate = *computed;
    } else if (before && !computed && object.qualification == Qualification::measure &&
               object.aggregate == before) {
        object.qualification = object.detailOf != 0 ? Qualification::detail : Qualification::dimension;
    }
    if (!object.isTypeChosen && !cutSql(text).empty()) object.type = typeOfText(universe, object).type;
}
