/*
 * Gives scripts the data providers of a document by name or number, and adds new ones from a
 * universe. The list is copied when the object is made, and afterwards grows only by what Add
 * appends. Finding or adding a provider also makes it the active one, through
 * DataProviderObject::Activated. Both ways of adding end in Add, which goes on only if exactly one
 * universe file matches.
 */
#include "scriptagent/model/data_providers_object.h"

#include "platform/lists_in_words.h"
#include "platform/unicode_case.h"
#include "scriptagent/model/data_provider_object.h"
#include "scriptagent/model/element_names.h"
#include "scriptagent/values/script_values.h"

static constexpr const char* noDocument = "Invalid object";

// Item has three forms, for a text, a number and a variant, and AddQueryTechnique has two, with
// and without a repository.
std::vector<OrxRow> DataProvidersObject::Members() {
    return {
        OrxPropertyGet<&DataProvidersObject::Count>("Count"),
        OrxPropertyGet<&DataProvidersObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&DataProvidersObject::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&DataProvidersObject::AddQueryTechnique>("AddQueryTechnique"),
        OrxPropertyGet<&DataProvidersObject::AddFromRepository>("AddQueryTechnique"),
        OrxPropertyGet<&DataProvidersObject::ItemByValue>("Item").Default(),
    };
}

DataProviderObject* DataProvidersObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

// Copies weak pointers, so providers that are removed later keep their place in the list and the
// numbers of the others don't shift.
DataProvidersObject::DataProvidersObject(const std::shared_ptr<reporting::Document>& owner)
    : document(owner), providers(owner->DataProviders().begin(), owner->DataProviders().end()) {}

// Also counts providers that have gone since the list was made.
int32_t DataProvidersObject::Count(orxContext*) {
    return int32_t(providers.size());
}

DataProviderObject* DataProvidersObject::ItemByName(const char* name, orxContext* context) {
    auto nameOf = [](const std::weak_ptr<reporting::DataProvider>& provider) {
        auto existing = provider.lock();
        // A provider that is gone takes part with an empty name. The loop below skips it, so it
        // can't be returned.
        return existing ? existing->Definition().name : "";
    };
    std::string wanted = nameMeant(applicationText(name), providers, nameOf);
    for (const std::weak_ptr<reporting::DataProvider>& provider : providers) {
        auto existing = provider.lock();
        // If several providers have the same name, the first in the list wins.
        if (existing && existing->Definition().name == wanted)
            return DataProviderObject::Activated(existing, context);
    }
    ReportScriptError(context, "Invalid DataProvider name");
    return nullptr;
}

DataProviderObject* DataProvidersObject::ItemByNumber(int32_t number, orxContext* context) {
    // The sign is tested before the conversion to an unsigned type. With three providers, 3 reads
    // providers[2], while 0 and 4 are invalid.
    if (number > 0 && std::size_t(number) <= providers.size()) {
        auto existing = Existing(providers[std::size_t(number) - 1], context, noDocument);
        return existing ? DataProviderObject::Activated(existing, context) : nullptr;
    }
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

DataProviderObject* DataProvidersObject::AddQueryTechnique(const char* universe, orxContext* context) {
    return Add(universe, "No Universe with this name", context);
}

// There is one repository, the folder of universes.
DataProviderObject* DataProvidersObject::AddFromRepository(const char* universe, const char* repository,
                                                           orxContext* context) {
    constexpr const char* problem = "No Universe with this name and Repository";
    std::string asked = repository;
    // An empty repository or a dot means the one there is. Any other name fails before a universe
    // is looked for.
    if (asked.empty() || asked == ".") return Add(universe, problem, context);
    ReportScriptError(context, problem);
    return nullptr;
}

// Needs at least one file, since the first serves as the example.
static std::string textOfSeveral(const std::string& name, const std::vector<std::string>& files) {
    return "Several files have a universe with the name \"" + name + "\": " + platform::namesText(files) +
           ". Ask for one by the name of its file, such as AddQueryTechnique(\"" + files.front() + "\").";
}

DataProviderObject* DataProvidersObject::Add(const char* universe, const char* problem, orxContext* context) {
    auto existing = Existing(document, context, noDocument);
    reporting::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return nullptr;
    std::string name = applicationText(universe);
    // Only a name with a question mark is compared with the known names first. Others go to Find
    // as they are.
    if (name.find('?') != name.npos)
        name = nameMeant(name, application->universes.NamesFor(existing->Folder()), std::identity());
    std::vector<std::string> files = application->universes.Find(name, existing->Folder());
    // The script's error is short, so the log gets what the user needs to mend the call: what was
    // missing, or which files share the name.
    if (files.empty()) application->log.Write(application->universes.TextOfMissing(name, existing->Folder()));
    if (files.size() > 1) application->log.Write(textOfSeveral(name, files));
    if (files.size() != 1) {
        ReportScriptError(context, files.empty() ? problem : "Multiple Universe, Select a Repository");
        return nullptr;
    }
    // The name of its file may be cut short.
    const bool isFileAsked = platform::toLowerUnicode(name) == platform::toLowerUnicode(files.front());
    auto added = existing->AddDataProvider(isFileAsked ? files.front() : name, files.front());
    // Keeps the copied list in step with the document: after two providers the new one is counted
    // and is Item 3.
    providers.push_back(added);
    return DataProviderObject::Activated(added, context);
}
