/*
 * Connects script objects with the queries of a data provider and with the universe behind them.
 * Names are looked up in both directions: from the ids in a query to the names that a script
 * reads, and from the names that it writes to ids. Reading a query works without the universe,
 * whereas the names need it. Queries are changed by replacing the provider's whole list.
 */
#include "scriptagent/model/provider_object.h"

#include <utility>

#include "platform/lists_in_words.h"
#include "reporting/files/file_error.h"
#include "scriptagent/model/element_names.h"

const reporting::Query* ProviderObject::FindQuery(std::size_t index, orxContext* context) const {
    auto existing = Provider(context);
    reporting::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return nullptr;
    try {
        // Has to come before the queries are read, or they could still show the old ids.
        application->UniverseOf(*existing);  // its objects may have other ids by now
    } catch (const reporting::FileError&) {  // queries can be looked at without it
    }
    const std::vector<reporting::Query>& queries = existing->Definition().queries;
    // Points into the provider's own list, so the pointer mustn't be kept beyond a change of the
    // queries.
    if (index < queries.size()) return &queries[index];
    ReportScriptError(context, "Cannot get this Query from DataProvider ");
    return nullptr;
}

void ProviderObject::ChangeQuery(std::size_t index,
                                 const std::function<void(reporting::Query&)>& change) const {
    // Without a provider nothing happens, and no error is reported.
    auto existing = provider.lock();
    if (!existing) return;
    std::vector<reporting::Query> queries = existing->Definition().queries;
    // Works on a copy, so the provider keeps its queries if the change throws. An index beyond the
    // list throws as well, so it has to be checked before.
    change(queries.at(index));
    existing->SetQueries(std::move(queries));
}

std::shared_ptr<const reporting::UniverseFile> ProviderObject::Universe(orxContext* context) const {
    auto existing = Provider(context);
    reporting::Application* application = existing ? CurrentApplication(context) : nullptr;
    if (!application) return nullptr;
    try {
        // Callers hold the shared pointer while they use elements of the universe, as these belong
        // to the file.
        return application->UniverseOf(*existing);
    } catch (const reporting::FileError& failure) {
        application->log.Write(failure.what());
        ReportScriptError(context, "Cannot get Queries from DataProvider ");
        return nullptr;
    }
}

// Gives the names of the class and of the element. Both are empty if the id wasn't found or its
// class no longer exists.
template <typename Element>
static std::pair<std::string, std::string> nameOf(const reporting::Universe& universe,
                                                  const Element* element) {
    const reporting::Class* owner = element ? universe.Classes().Find((*element)->classId) : nullptr;
    if (!owner) return {};
    return {(*owner)->name, (*element)->name};
}

ProviderObject::ElementName ProviderObject::NameOfObject(std::uint32_t id, orxContext* context) const {
    auto file = Universe(context);
    if (!file) return {};
    const reporting::Universe& universe = file->Universe();
    // An unknown id gives empty names without a script error. Only a universe that can't be had is
    // reported, by Universe.
    auto [className, name] = nameOf(universe, universe.Objects().Find(id));
    return {className, name};
}

ProviderObject::ElementName ProviderObject::NameOfCondition(std::uint32_t id, orxContext* context) const {
    auto file = Universe(context);
    if (!file) return {};
    const reporting::Universe& universe = file->Universe();
    auto [className, name] = nameOf(universe, universe.Conditions().Find(id));
    return {className, name};
}

ProviderObject::ElementName ProviderObject::NameMeant(const reporting::Universe& universe,
                                                      const char* className, const char* name) {
    auto nameIn = [](const auto* element) { return (*element)->name; };
    // The class is settled first, so that only names within it compete for the second one. The
    // same name in another class does no harm.
    std::string owner = nameMeant(applicationText(className), universe.Classes(), nameIn);
    const reporting::Class* found = universe.Classes().FindByName(owner);
    std::vector<std::string> names;
    auto addNames = [&](const auto& elements) {
        for (const auto* element : elements)
            if (found && (*element)->classId == found->Id()) names.push_back((*element)->name);
    };
    // Objects and conditions are put together: if one of each looks like the written name, it
    // stays as written. Without a class the list is empty, with the same result.
    addNames(universe.Objects());
    addNames(universe.Conditions());
    return {owner, nameMeant(applicationText(name), names, std::identity())};
}

std::optional<ProviderObject::NamedObject> ProviderObject::FindObject(const char* className, const char* name,
                                                                      orxContext* context) const {
    auto file = Universe(context);
    if (!file) return std::nullopt;
    ElementName meant = NameMeant(file->Universe(), className, name);
    // The result carries the names as the universe has them, not as the script wrote them.
    if (const reporting::Object* found = file->Universe().FindObject(meant.className, meant.name))
        return NamedObject{found->Id(), std::move(meant)};
    // The log tells which names exist, while the script gets only the short error.
    LogExistingNames(file->Universe(), meant, context);
    ReportScriptError(context, "Object does not exist in Universe ");
    return std::nullopt;
}

std::optional<std::size_t> ProviderObject::PlaceOf(int32_t number, std::size_t count, orxContext* context) {
    // Scripts count from 1: of five elements, number 5 gives place 4, while 0 and 6 are errors
    // with different texts.
    if (number > 0 && std::size_t(number) <= count) return std::size_t(number) - 1;
    ReportScriptError(context, number <= 0 ? "Index must be > 0 " : "Object does not exist in Universe ");
    return std::nullopt;
}

void ProviderObject::LogExistingNames(const reporting::Universe& universe, const ElementName& missing,
                                      orxContext* context) {
    const reporting::Class* owner = universe.Classes().FindByName(missing.className);
    std::vector<std::string> names;
    // With a known class its objects are listed, but not its conditions. Otherwise the classes are
    // listed, since the class name is what was wrong.
    if (owner) {
        for (reporting::ElementId object : (*owner)->objects)
            names.push_back((*universe.Objects().Find(object))->name);
    } else {
        for (const reporting::Class* existing : universe.Classes()) names.push_back((*existing)->name);
    }
    // Both texts lack their closing quote, which is added when the line is written.
    const std::string start = owner ? "The class \"" + (*owner)->name + "\" has no object \"" + missing.name
                                    : "The universe has no class \"" + missing.className;
    constexpr std::size_t mostNamed = 20;
    // Nothing is added if there are no names, so the line doesn't end in an empty list.
    const std::string present = names.empty() ? "" : " It has " + platform::namesText(names, mostNamed) + ".";
    if (reporting::Application* application = CurrentApplication(context))
        application->log.Write(start + "\"." + present);
}
