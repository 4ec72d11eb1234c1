/*
 * Lets scripts read and change the list of objects that a query returns. The query stores ids,
 * while scripts work with a class name and an object name, so the members translate between the
 * two. Reading goes through FindQuery and changes go through ChangeQuery, both with the index of
 * the query.
 */
#include "scriptagent/model/results_object.h"

std::vector<OrxRow> ResultsObject::Members() {
    return {
        OrxPropertyGet<&ResultsObject::Count>("Count"),
        OrxPropertyGet<&ResultsObject::Add>("Add"),
        OrxMethod<&ResultsObject::Remove>("Remove"),
        OrxMethod<&ResultsObject::RemoveByIndex>("RemoveByIndex"),
        OrxPropertyGet<&ResultsObject::Item>("Item").Default(),
    };
}

std::vector<OrxRow> ResultObject::Members() {
    return {
        OrxPropertyGet<&ResultObject::Class>("Class"),
        OrxPropertyGet<&ResultObject::Object>("Object"),
    };
}

int32_t ResultsObject::Count(orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    return query ? int32_t(query->results.size()) : 0;
}

ResultObject* ResultsObject::Add(const char* ownerName, const char* name, orxContext* context) {
    // The object is looked up only if the query exists.
    auto found = FindQuery(index, context) ? FindObject(ownerName, name, context) : std::nullopt;
    if (!found) return nullptr;
    // The id goes to the end of the list, even if it is in there already.
    ChangeQuery(index, [&](reporting::Query& query) { query.results.push_back(found->id); });
    return new ResultObject(found->name.className, found->name.name);
}

// The place must lie below the number of results, as erasing at the end is undefined. Both callers
// make sure of it.
void ResultsObject::RemoveAt(std::size_t place) {
    ChangeQuery(index, [&](reporting::Query& query) {
        query.results.erase(query.results.begin() + std::ptrdiff_t(place));
    });
}

void ResultsObject::Remove(const char* ownerName, const char* name, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    auto universe = query ? Universe(context) : nullptr;
    if (!universe) return;
    auto [owner, object] = NameMeant(universe->Universe(), ownerName, name);
    for (std::size_t place = 0; place < query->results.size(); place++) {
        // Results are compared by their present names. Only the first match is removed, and the
        // loop ends there because the list it walks has changed.
        ElementName found = NameOfObject(query->results[place], context);
        if (found.className == owner && found.name == object) return RemoveAt(place);
    }
    ReportScriptError(context, "Object does not exist in Query ");
}

void ResultsObject::RemoveByIndex(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    if (!query) return;
    // Tested before the conversion to size_t, which would make a negative number huge. Number 1 is
    // the first result, at place 0.
    if (number <= 0) return ReportScriptError(context, "Index must be > 0");
    if (std::size_t(number) > query->results.size()) return ReportScriptError(context, "Index > Count");
    RemoveAt(std::size_t(number) - 1);
}

ResultObject* ResultsObject::Item(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    const auto place = query ? PlaceOf(number, query->results.size(), context) : std::nullopt;
    if (!place) return nullptr;
    ElementName found = NameOfObject(query->results[*place], context);
    return new ResultObject(found.className, found.name);
}
