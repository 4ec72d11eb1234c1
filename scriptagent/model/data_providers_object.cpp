#include "scriptagent/model/data_providers_object.h"

#include "scriptagent/model/data_provider_object.h"
#include "scriptagent/values/script_values.h"

static constexpr const char* noDocument = "Invalid object";

std::vector<OrxRow> ZuDataProviders::Members() {
    return {
        OrxPropertyGet<&ZuDataProviders::Count>("Count"),
        OrxPropertyGet<&ZuDataProviders::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuDataProviders::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ZuDataProviders::AddQueryTechnique>("AddQueryTechnique"),
        OrxPropertyGet<&ZuDataProviders::AddFromRepository>("AddQueryTechnique"),
        OrxPropertyGet<&ZuDataProviders::ItemByValue>("Item").Default(),
    };
}

ZuDataProvider* ZuDataProviders::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

ZuDataProviders::ZuDataProviders(const std::shared_ptr<mavik::Document>& owner)
    : document(owner), providers(owner->DataProviders().begin(), owner->DataProviders().end()) {}

int32_t ZuDataProviders::Count(orxContext*) {
    return int32_t(providers.size());
}

ZuDataProvider* ZuDataProviders::ItemByName(const char* name, orxContext* context) {
    for (const std::weak_ptr<mavik::DataProvider>& provider : providers) {
        auto existing = provider.lock();
        if (existing && existing->Definition().name == applicationText(name))
            return ZuDataProvider::Activated(existing, context);
    }
    ReportScriptError(context, "Invalid DataProvider name");
    return nullptr;
}

ZuDataProvider* ZuDataProviders::ItemByNumber(int32_t number, orxContext* context) {
    if (number > 0 && std::size_t(number) <= providers.size()) {
        auto existing = Existing(providers[std::size_t(number) - 1], context, noDocument);
        return existing ? ZuDataProvider::Activated(existing, context) : nullptr;
    }
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

ZuDataProvider* ZuDataProviders::AddQueryTechnique(const char* universe, orxContext* context) {
    return Add(universe, "No Universe with this name", context);
}

// There is one repository, the folder of universes.
ZuDataProvider* ZuDataProviders::AddFromRepository(const char* universe, const char* repository,
                                                   orxContext* context) {
    constexpr const char* problem = "No Universe with this name and Repository";
    std::string asked = repository;
    if (asked.empty() || asked == ".") return Add(universe, problem, context);
    ReportScriptError(context, problem);
    return nullptr;
}

ZuDataProvider* ZuDataProviders::Add(const char* universe, const char* problem, orxContext* context) {
    auto existing = Existing(document, context, noDocument);
    mavik::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return nullptr;
    std::vector<std::string> files = application->universes.Find(applicationText(universe), existing->Folder());
    if (files.size() != 1) {
        ReportScriptError(context, files.empty() ? problem : "Multiple Universe, Select a Repository");
        return nullptr;
    }
    auto added = existing->AddDataProvider(files.front(), files.front());
    providers.push_back(added);
    return ZuDataProvider::Activated(added, context);
}
