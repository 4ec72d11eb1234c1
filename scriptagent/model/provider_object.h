#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "reporting/files/universe_file.h"
#include "scriptagent/model/script_object.h"

// Base of the script objects for parts of a data provider, such as columns, queries and conditions. Each
// member uses the present state of the data provider.
class ProviderObject : public ScriptObject {
protected:
    explicit ProviderObject(const std::weak_ptr<reporting::DataProvider>& owner) : provider(owner) {}

    std::shared_ptr<reporting::DataProvider> Provider(orxContext* context) const {
        return Existing(provider, context);
    }

    // Null, and reported: there is no such query.
    const reporting::Query* FindQuery(std::size_t index, orxContext* context) const;
    // Stores the changed queries at once; a refresh then uses them.
    void ChangeQuery(std::size_t index, const std::function<void(reporting::Query&)>& change) const;

    std::shared_ptr<const reporting::UniverseFile> Universe(
        orxContext* context) const;  // null, and reported: none
    // The class and the name of an object or a condition of the universe; both empty when it is gone.
    struct ElementName {
        std::string className, name;
    };
    ElementName NameOfObject(std::uint32_t id, orxContext* context) const;
    ElementName NameOfCondition(std::uint32_t id, orxContext* context) const;
    // The element of the universe that a script names, where there is one.
    static ElementName NameMeant(const reporting::Universe& universe, const char* className,
                                 const char* name);
    struct NamedObject {
        reporting::ElementId id;
        ElementName name;
    };
    // Nothing, and reported: the universe has no such object.
    std::optional<NamedObject> FindObject(const char* className, const char* name, orxContext* context) const;
    // Scripts count from 1. Nothing, and reported: there aren't so many.
    static std::optional<std::size_t> PlaceOf(int32_t number, std::size_t count, orxContext* context);
    // Reports an unknown class or object with a list of those that exist.
    static void LogExistingNames(const reporting::Universe& universe, const ElementName& missing,
                                 orxContext* context);

    std::weak_ptr<reporting::DataProvider> provider;
};
