/*
 * Lets scripts count, look up and add the queries of a data provider, and read or set how the rows
 * of a query are combined. Both objects hold a weak reference to the provider rather than the
 * queries themselves, and a query object also holds a place in the list. Names, counts and
 * operators are read from the provider's present definition, and changes go back to it through
 * SetQueries or ChangeQuery. A lookup that finds no query gives null.
 */
#include "scriptagent/model/queries_object.h"

#include <algorithm>
#include <utility>

#include "scriptagent/model/conditions_object.h"
#include "scriptagent/model/element_names.h"
#include "scriptagent/model/results_object.h"
#include "scriptagent/model/sorts_object.h"
#include "scriptagent/values/script_values.h"

using reporting::RowsOperator;

// Item takes a text, a number or a Variant as its index. Add is registered as a property too, so
// merely reading it adds a query.
std::vector<OrxRow> QueriesObject::Members() {
    return {
        OrxPropertyGet<&QueriesObject::Count>("Count"),
        OrxPropertyGet<&QueriesObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&QueriesObject::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&QueriesObject::Sorts>("Sorts"),
        OrxPropertyGet<&QueriesObject::Add>("Add"),
        OrxPropertyGet<&QueriesObject::ItemByValue>("Item").Default(),
    };
}

QueryObject* QueriesObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

// Zero also when the provider is gone, so a loop from 1 to Count then does nothing.
int32_t QueriesObject::Count(orxContext* context) {
    auto existing = Provider(context);
    return existing ? int32_t(existing->Definition().queries.size()) : 0;
}

QueryObject* QueriesObject::ItemByName(const char* name, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    const std::vector<reporting::Query>& queries = existing->Definition().queries;
    // The script's spelling is first matched to an existing name, so the search below can compare
    // exactly. Where two queries share a name, the first one is found.
    std::string meant = nameMeant(applicationText(name), queries, &reporting::Query::name);
    auto found = std::ranges::find(queries, meant, &reporting::Query::name);
    if (found != queries.end()) return new QueryObject(provider, std::size_t(found - queries.begin()));
    ReportScriptError(context, "Bad index ");
    return nullptr;
}

QueryObject* QueriesObject::ItemByNumber(int32_t number, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    // Scripts count from 1: of three queries, number 3 is place 2. Without the test for more than
    // 0, a 0 would pass the comparison with the size and then wrap round to a huge place.
    if (number > 0 && std::size_t(number) <= existing->Definition().queries.size())
        return new QueryObject(provider, std::size_t(number) - 1);
    ReportScriptError(context, "Bad index ");
    return nullptr;
}

// Sorts belong to the whole provider, so no place of a query is handed on.
SortsObject* QueriesObject::Sorts(orxContext*) {
    return new SortsObject(provider);
}

QueryObject* QueriesObject::Add(orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    // A copy is extended, because the provider takes its list of queries as a whole.
    std::vector<reporting::Query> queries = existing->Definition().queries;
    reporting::Query added;
    // The number follows the default name: the third query gets that name with " 3" behind it.
    added.name += ' ' + std::to_string(queries.size() + 1);
    queries.push_back(std::move(added));
    // Taken before the list is moved away, after which its size would mean nothing.
    std::size_t last = queries.size() - 1;
    existing->SetQueries(std::move(queries));
    return new QueryObject(provider, last);
}

// Name has no setter here, so scripts can't rename a query through this object.
std::vector<OrxRow> QueryObject::Members() {
    return {
        OrxPropertyGet<&QueryObject::Name>("Name").Default(),
        OrxPropertyGet<&QueryObject::Results>("Results"),
        OrxPropertyGet<&QueryObject::Conditions>("Conditions"),
        OrxPropertyGet<&QueryObject::Operator>("Operator"),
        OrxPropertySet<&QueryObject::SetOperator>("Operator"),
    };
}

OrxText QueryObject::Name(orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    return query ? scriptText(query->name) : OrxText();
}

ResultsObject* QueryObject::Results(orxContext*) {
    return new ResultsObject(provider, index);
}

ConditionsObject* QueryObject::Conditions(orxContext*) {
    return new ConditionsObject(provider, index);
}

// The numbers of operators in scripts differ from those in files.
int32_t QueryObject::Operator(orxContext* context) {
    // A missing query is treated like one without an operator and gives 0.
    const reporting::Query* query = FindQuery(index, context);
    switch (query ? query->rowsOperator : RowsOperator::none) {
        case RowsOperator::unite: return 1;
        case RowsOperator::intersect: return 3;
        case RowsOperator::subtract: return 2;
        case RowsOperator::none: break;
    }
    return 0;
}

void QueryObject::SetOperator(int32_t value, orxContext* context) {
    // Reports a missing query here, as ChangeQuery gets no context to report it with.
    if (!FindQuery(index, context)) return;
    // Stays for 1 and for each number that isn't handled below, such as 7.
    RowsOperator chosen = RowsOperator::unite;
    if (value == 0) chosen = RowsOperator::none;
    if (value == 2) chosen = RowsOperator::subtract;
    if (value == 3) chosen = RowsOperator::intersect;
    ChangeQuery(index, [&](reporting::Query& query) { query.rowsOperator = chosen; });
}
