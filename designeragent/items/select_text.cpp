/*
 * Derives the aggregate, the qualification and the type of an object from its SELECT text.
 * takeSelectText does this for an edit without a database, and findTypeOfNewText asks one for
 * types that the text alone doesn't tell.
 */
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
    // The first token of a total is its function. A count maps to sum because partial counts add
    // up: 3 orders and 4 orders make 7. Functions outside the table give none.
    SqlToken function = tokenizeSql(totals[0].In(sql)).front();
    for (auto [name, aggregate] : functions) {
        if (function.IsWord(name)) return aggregate;
    }
    return Aggregate::none;
}

void takeSelectText(const Universe& universe, ObjectValues& object, const std::string& text) {
    // This has to be read before the new text replaces the old one.
    const std::optional<Aggregate> before = aggregateFor(universe, object.select);
    const std::optional<Aggregate> computed = aggregateFor(universe, text);
    object.select = text;
    // Only a different aggregate counts. Editing sum(a) into sum(b) keeps what the user has set
    // since, while avg(a) into sum(a) sets both values again.
    const bool becomesMeasure = computed && computed != before;
    if (becomesMeasure) {
        object.qualification = Qualification::measure;
        object.aggregate = *computed;
    }
    if (object.isTypeChosen) return;
    const ColumnType known = typeWithoutDatabase(universe, text);
    if (known != ColumnType::other)
        object.type = known;
    else if (becomesMeasure)
        object.type = ColumnType::number;
}

void findTypeOfNewText(const UniverseDocument& document, ObjectValues& object) {
    const bool isKnown = typeWithoutDatabase(document.Universe(), object.select) != ColumnType::other;
    // Without askDatabase nobody can be asked, and the type stays.
    if (isKnown || object.isTypeChosen || !document.askDatabase) return;
    document.askDatabase([&](const Universe& universe, Connection& connection) {
        const ColumnType found = typeInDatabase(universe, connection, object);
        if (found != ColumnType::other) object.type = found;
    });
}
