#include "scriptagent/model/sorts_object.h"

std::vector<OrxRow> ZuSorts::Members() {
    return {
        OrxPropertyGet<&ZuSorts::Count>("Count"),
        OrxPropertyGet<&ZuSorts::Item>("Item").Default(),
        OrxMethod<&ZuSorts::Remove>("Remove"),
        OrxPropertyGet<&ZuSorts::Add>("Add"),
    };
}

std::vector<OrxRow> ZuSort::Members() {
    return {
        OrxPropertyGet<&ZuSort::Class>("Class"),
        OrxPropertyGet<&ZuSort::Object>("Object"),
        OrxPropertyGet<&ZuSort::Ascending>("Ascending"),
    };
}

int32_t ZuSorts::Count(orxContext* context) {
    const mavik::Query* query = FindQuery(0, context);
    return query ? int32_t(query->sorts.size()) : 0;
}

ZuSort* ZuSorts::Item(int32_t number, orxContext* context) {
    const mavik::Query* query = FindQuery(0, context);
    if (!query) return nullptr;
    bool exists = number > 0 && std::size_t(number) <= query->sorts.size();
    if (!exists) {
        ReportScriptError(context, number <= 0 ? "Index must be > 0 " : "Object does not exist in Universe ");
        return nullptr;
    }
    mavik::Sort sort = query->sorts[std::size_t(number) - 1];
    ElementName found = NameOfObject(sort.object, context);
    return new ZuSort(found.className, found.name, sort.isAscending);
}

void ZuSorts::Remove(int32_t number, orxContext* context) {
    const mavik::Query* query = FindQuery(0, context);
    if (!query) return;
    if (number <= 0) return ReportScriptError(context, "Index must be > 0 ");
    if (std::size_t(number) > query->sorts.size()) return;
    ChangeQuery(0, [&](mavik::Query& changed) { changed.sorts.erase(changed.sorts.begin() + (number - 1)); });
}

ZuSort* ZuSorts::Add(const char* ownerName, const char* name, int32_t isAscending, orxContext* context) {
    auto universe = FindQuery(0, context) ? Universe(context) : nullptr;
    if (!universe) return nullptr;
    std::string owner = applicationText(ownerName), object = applicationText(name);
    const mavik::Object* found = universe->Universe().FindObject(owner, object);
    if (!found) {
        ReportScriptError(context, "Object does not exist in Universe ");
        return nullptr;
    }
    ChangeQuery(0, [&](mavik::Query& query) { query.sorts.push_back({found->Id(), isAscending != 0}); });
    return new ZuSort(std::move(owner), std::move(object), isAscending != 0);
}
