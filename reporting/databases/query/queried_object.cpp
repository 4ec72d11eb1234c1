/*
 * Resolves the objects and conditions that a query names by id into what writing SQL needs: names,
 * types, SQL texts, and whether they compute totals. Missing elements and errors in their SQL come
 * out as QueryErrors that name the universe or the element. Nothing is kept between calls, so each
 * call resolves the SQL again.
 */
#include "reporting/databases/query/queried_object.h"

#include "reporting/databases/query/query_error.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// The values of an element that a query names by its id.
template <class Values>
const Values& existing(const Universe& universe, const ElementList<Values>& elements, ElementId id) {
    if (const Element<Values>* element = elements.Find(id)) return **element;
    throw QueryError("The universe \"" + universe.Definition().name +
                     "\" no longer has an object or condition of this query.");
}

// The try block spans the whole function, so that an error of the universe gets the name of the
// element in front.
template <class Values>
ItemSql checkedSql(const Universe& universe, const Values& values) try {
    return sqlOf(universe, values);
} catch (const UniverseError& error) {
    throw QueryError('"' + values.name + "\": " + error.what());
}

// Refuses totals in a WHERE text and totals of totals, which no database computes.
void requireTotalsInPlace(const std::string& name, const ItemSql& sql) {
    if (!findTotals(sql.where).empty()) {
        throw QueryError("The WHERE text of \"" + name +
                         "\" computes totals, which single rows don't have. " +
                         "In the universe, make a condition of it.");
    }
    // In sum(max(line.price)), the text behind the first parenthesis still has the total max, so
    // it is refused. Without the cut, sum would be found in its own call.
    for (const Total& total : findTotals(sql.select)) {
        std::string_view call = total.In(sql.select);
        if (findTotals(call.substr(call.find('(') + 1)).empty()) continue;
        throw QueryError('"' + name + "\" computes a total of totals: " + std::string(call) +
                         ". Change its SELECT text in the universe.");
    }
}

// Times get no pattern, although their values count as dates too.
std::optional<DatePattern> patternOf(const ObjectValues& object) {
    if (object.type != ColumnType::date || object.databaseFormat.empty()) return std::nullopt;
    if (std::optional<DatePattern> pattern = DatePattern::From(object.databaseFormat)) return pattern;
    throw QueryError("The format of \"" + object.name + "\" in the database, " + object.databaseFormat +
                     ", has to name year, month and day, such as dd.mm.yyyy or yyyymmdd.");
}

}  // namespace

ValueType valueTypeOf(ColumnType type) {
    switch (type) {
        case ColumnType::number: return ValueType::number;
        case ColumnType::date:
        case ColumnType::time: return ValueType::date;
        default: return ValueType::text;
    }
}

QueriedObject queriedObject(const Universe& universe, ElementId id) {
    const ObjectValues& object = existing(universe, universe.Objects(), id);
    QueriedObject queried{
        object.name, valueTypeOf(object.type), object.type, checkedSql(universe, object), false, false};
    requireTotalsInPlace(object.name, queried.sql);
    queried.isTotal = !findTotals(queried.sql.select).empty();
    // Depends on isTotal, which has to be set first: a measure is either a total or listed row by
    // row.
    queried.isEachRow = !queried.isTotal && object.qualification == Qualification::measure;
    queried.dates = patternOf(object);
    return queried;
}

// Totals in the WHERE text are accepted here, unlike for objects, as comparesTotals() tells such
// conditions apart.
ItemSql queriedCondition(const Universe& universe, ElementId id) {
    return checkedSql(universe, existing(universe, universe.Conditions(), id));
}

bool comparesTotals(const Universe& universe, const QueryCondition& condition) {
    return condition.isPredefined ? !findTotals(queriedCondition(universe, condition.element).where).empty()
                                  : queriedObject(universe, condition.element).isTotal;
}

}  // namespace reporting
