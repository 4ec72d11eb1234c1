#include "reporting/databases/query/queried_object.h"

#include "reporting/databases/query/query_error.h"

namespace mavik {

namespace {

ValueType ValueTypeOf(ColumnType type) {
    switch (type) {
        case ColumnType::number: return ValueType::number;
        case ColumnType::date:
        case ColumnType::time: return ValueType::date;
        default: return ValueType::text;
    }
}

// The values of an element that a query names by its id.
template <class Values>
const Values& Existing(const Universe& universe, const ElementList<Values>& elements, ElementId id) {
    if (const Element<Values>* element = elements.Find(id)) return **element;
    throw QueryError("The universe \"" + universe.Definition().name +
                     "\" no longer has an object or condition of this query.");
}

template <class Values>
ItemSql SqlOf(const Universe& universe, const Values& values) try {
    return sqlOf(universe, values);
} catch (const UniverseError& error) {
    throw QueryError('"' + values.name + "\": " + error.what());
}

}  // namespace

QueriedObject queriedObject(const Universe& universe, ElementId id) {
    const ObjectValues& object = Existing(universe, universe.Objects(), id);
    QueriedObject queried{object.name, ValueTypeOf(object.type), SqlOf(universe, object), false};
    bool callsFunction = queried.sql.select.find('(') != std::string::npos;
    queried.isAggregated = object.qualification == Qualification::measure && callsFunction;
    return queried;
}

ItemSql queriedCondition(const Universe& universe, ElementId id) {
    return SqlOf(universe, Existing(universe, universe.Conditions(), id));
}

}  // namespace mavik
