#include "scriptagent/model/queries_object.h"

#include <algorithm>
#include <utility>

#include "scriptagent/model/conditions_object.h"
#include "scriptagent/model/results_object.h"
#include "scriptagent/model/sorts_object.h"
#include "scriptagent/values/script_values.h"

using mavik::RowsOperator;

std::vector<OrxRow> ZuQueries::Members() {
    return {
        OrxPropertyGet<&ZuQueries::Count>("Count"),
        OrxPropertyGet<&ZuQueries::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuQueries::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ZuQueries::Sorts>("Sorts"),
        OrxPropertyGet<&ZuQueries::Add>("Add"),
        OrxPropertyGet<&ZuQueries::ItemByValue>("Item").Default(),
    };
}

ZuQuery* ZuQueries::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

int32_t ZuQueries::Count(orxContext* context) {
    auto existing = Provider(context);
    return existing ? int32_t(existing->Definition().queries.size()) : 0;
}

ZuQuery* ZuQueries::ItemByName(const char* name, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    const std::vector<mavik::Query>& queries = existing->Definition().queries;
    auto found = std::ranges::find(queries, applicationText(name), &mavik::Query::name);
    if (found != queries.end()) return new ZuQuery(provider, std::size_t(found - queries.begin()));
    ReportScriptError(context, "Bad index ");
    return nullptr;
}

ZuQuery* ZuQueries::ItemByNumber(int32_t number, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    if (number > 0 && std::size_t(number) <= existing->Definition().queries.size())
        return new ZuQuery(provider, std::size_t(number) - 1);
    ReportScriptError(context, "Bad index ");
    return nullptr;
}

ZuSorts* ZuQueries::Sorts(orxContext*) {
    return new ZuSorts(provider);
}

ZuQuery* ZuQueries::Add(orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    std::vector<mavik::Query> queries = existing->Definition().queries;
    mavik::Query added;
    added.name += ' ' + std::to_string(queries.size() + 1);
    queries.push_back(std::move(added));
    std::size_t last = queries.size() - 1;
    existing->SetQueries(std::move(queries));
    return new ZuQuery(provider, last);
}

std::vector<OrxRow> ZuQuery::Members() {
    return {
        OrxPropertyGet<&ZuQuery::Name>("Name").Default(),   OrxPropertyGet<&ZuQuery::Results>("Results"),
        OrxPropertyGet<&ZuQuery::Conditions>("Conditions"), OrxPropertyGet<&ZuQuery::Operator>("Operator"),
        OrxPropertySet<&ZuQuery::SetOperator>("Operator"),
    };
}

OrxText ZuQuery::Name(orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    return query ? scriptText(query->name) : OrxText();
}

ZuResults* ZuQuery::Results(orxContext*) {
    return new ZuResults(provider, index);
}

ZuConditions* ZuQuery::Conditions(orxContext*) {
    return new ZuConditions(provider, index);
}

// Scripts have other numbers for the operators than files.
int32_t ZuQuery::Operator(orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    switch (query ? query->rowsOperator : RowsOperator::none) {
        case RowsOperator::unite: return 1;
        case RowsOperator::intersect: return 3;
        case RowsOperator::subtract: return 2;
        case RowsOperator::none: break;
    }
    return 0;
}

void ZuQuery::SetOperator(int32_t value, orxContext* context) {
    if (!FindQuery(index, context)) return;
    RowsOperator chosen = value == 0   ? RowsOperator::none
                          : value == 2 ? RowsOperator::subtract
                          : value == 3 ? RowsOperator::intersect
                                       : RowsOperator::unite;
    ChangeQuery(index, [&](mavik::Query& query) { query.rowsOperator = chosen; });
}
