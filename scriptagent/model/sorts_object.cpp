/*
 * Lets scripts count, read, add and remove the sorts of a query. The methods look up query 0 at
 * each call, and changes go through ChangeQuery. The sort objects handed out are copies, so later
 * changes to the query don't reach them. Numbers from scripts start at 1.
 */
#include "scriptagent/model/sorts_object.h"

std::vector<OrxRow> SortsObject::Members() {
    return {
        OrxPropertyGet<&SortsObject::Count>("Count"),
        OrxPropertyGet<&SortsObject::Item>("Item").Default(),
        OrxMethod<&SortsObject::Remove>("Remove"),
        OrxPropertyGet<&SortsObject::Add>("Add"),
    };
}

std::vector<OrxRow> SortObject::Members() {
    return {
        OrxPropertyGet<&SortObject::Class>("Class"),
        OrxPropertyGet<&SortObject::Object>("Object"),
        OrxPropertyGet<&SortObject::Ascending>("Ascending"),
    };
}

int32_t SortsObject::Count(orxContext* context) {
    const reporting::Query* query = FindQuery(0, context);
    return query ? int32_t(query->sorts.size()) : 0;
}

SortObject* SortsObject::Item(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(0, context);
    const auto place = query ? PlaceOf(number, query->sorts.size(), context) : std::nullopt;
    if (!place) return nullptr;
    reporting::Sort sort = query->sorts[*place];
    ElementName found = NameOfObject(sort.object, context);
    return new SortObject(found.className, found.name, sort.isAscending);
}

void SortsObject::Remove(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(0, context);
    if (!query) return;
    if (number <= 0) return ReportScriptError(context, "Index must be > 0 ");
    // A number past the end is ignored without an error, unlike one below 1. With 3 sorts, 3
    // erases the element at place 2 and 4 does nothing.
    if (std::size_t(number) > query->sorts.size()) return;
    ChangeQuery(
        0, [&](reporting::Query& changed) { changed.sorts.erase(changed.sorts.begin() + (number - 1)); });
}

SortObject* SortsObject::Add(const char* ownerName, const char* name, int32_t isAscending,
                             orxContext* context) {
    // The object is looked up only if there is a query.
    auto found = FindQuery(0, context) ? FindObject(ownerName, name, context) : std::nullopt;
    if (!found) return nullptr;
    // The sort goes last, even if its object is sorted already.
    ChangeQuery(0, [&](reporting::Query& query) { query.sorts.push_back({found->id, isAscending != 0}); });
    return new SortObject(found->name.className, found->name.name, isAscending != 0);
}
