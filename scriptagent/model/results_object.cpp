#include "scriptagent/model/results_object.h"

std::vector<OrxRow> ZuResults::Members() {
    return {
        OrxPropertyGet<&ZuResults::Count>("Count"),
        OrxPropertyGet<&ZuResults::Add>("Add"),
        OrxMethod<&ZuResults::Remove>("Remove"),
        OrxMethod<&ZuResults::RemoveByIndex>("RemoveByIndex"),
        OrxPropertyGet<&ZuResults::Item>("Item").Default(),
    };
}

std::vector<OrxRow> ZuResult::Members() {
    return {
        OrxPropertyGet<&ZuResult::Class>("Class"),
        OrxPropertyGet<&ZuResult::Object>("Object"),
    };
}

int32_t ZuResults::Count(orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    return query ? int32_t(query->results.size()) : 0;
}

ZuResult* ZuResults::Add(const char* ownerName, const char* name, orxContext* context) {
    auto universe = FindQuery(index, context) ? Universe(context) : nullptr;
    if (!universe) return nullptr;
    std::string owner = applicationText(ownerName), object = applicationText(name);
    const mavik::Object* found = universe->Universe().FindObject(owner, object);
    if (!found) {
        ReportScriptError(context, "Object does not exist in Universe ");
        return nullptr;
    }
    ChangeQuery(index, [&](mavik::Query& query) { query.results.push_back(found->Id()); });
    return new ZuResult(std::move(owner), std::move(object));
}

void ZuResults::RemoveAt(std::size_t place) {
    ChangeQuery(index, [&](mavik::Query& query) {
        query.results.erase(query.results.begin() + std::ptrdiff_t(place));
    });
}

void ZuResults::Remove(const char* ownerName, const char* name, orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    if (!query) return;
    std::string owner = applicationText(ownerName), object = applicationText(name);
    for (std::size_t place = 0; place < query->results.size(); place++) {
        ElementName found = NameOfObject(query->results[place], context);
        if (found.className == owner && found.name == object) return RemoveAt(place);
    }
    ReportScriptError(context, "Object does not exist in Query ");
}

void ZuResults::RemoveByIndex(int32_t number, orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    if (!query) return;
    if (number <= 0) return ReportScriptError(context, "Index must be > 0");
    if (std::size_t(number) > query->results.size()) return ReportScriptError(context, "Index > Count");
    RemoveAt(std::size_t(number) - 1);
}

ZuResult* ZuResults::Item(int32_t number, orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    if (!query) return nullptr;
    bool exists = number > 0 && std::size_t(number) <= query->results.size();
    if (!exists) {
        ReportScriptError(context, number <= 0 ? "Index must be > 0 " : "Object does not exist in Universe ");
        return nullptr;
    }
    ElementName found = NameOfObject(query->results[std::size_t(number) - 1], context);
    return new ZuResult(found.className, found.name);
}
