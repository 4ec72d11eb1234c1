#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "reporting/universe/universe.h"

namespace reporting {

// Updates the copies of a linked universe's elements, including those that it links itself. Elements keep
// their numbers. If a name is taken, the copy gets a number behind its name, and the copied texts follow.
class LinkUpdate {
public:
    LinkUpdate(Universe& updated, std::uint32_t linkNumber, const Universe& linkedUniverse)
        : universe(updated), linked(linkedUniverse), number(linkNumber) {}

    // Returns the number of the link, which may be a new one. `distance` moves the elements in the drawing;
    // without it, new tables get no place there.
    std::uint32_t Run(std::optional<GridPoint> distance);

private:
    void FindLinks();
    std::uint32_t NumberOf(UniverseDefinition& definition, const LinkedUniverse& now, std::uint32_t known);
    bool IsBrought(std::uint32_t link) const;
    [[noreturn]] void RefuseOtherVersion(const std::string& name) const;
    bool IsMine(ElementId here) const;
    ElementId IdOf(ElementId there) const;

    void FindStaying();
    const Table* FindOther(const std::string& tableName) const;
    std::string NameOfTable(const Table& table);
    void NameTables();
    template <class Values>
    void NameElements(ElementList<Values>& coming, const ElementList<Values>& present);
    void FollowTableNames();
    std::string TextHere(const std::string& sql) const;

    void Take(std::optional<GridPoint> distance);
    template <class Values>
    void TakeElement(ElementReference here, Values values, ElementList<Values>& list,
                     std::optional<GridPoint> distance);
    void MakeAliases();
    void ReplaceGone();
    void TakeUppermostClasses();

    Universe& universe;
    const Universe& linked;
    Universe named;  // the linked universe, with the names that elements have here
    std::uint32_t number;
    std::map<std::uint32_t, std::uint32_t> links;  // numbers here, by those there; 0: the linked universe
    std::map<ElementId, ElementId> bases;          // tables of new aliases, by the ids of the aliases there
    std::map<ElementId, std::string> tableNames;   // names that differ here, by the ids there
    Selection staying, taken;
};

}  // namespace reporting
