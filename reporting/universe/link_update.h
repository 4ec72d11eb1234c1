#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "reporting/universe/universe.h"

namespace reporting {

// Takes over what a linked universe says now, with what that one links. Elements keep the numbers that they
// have there. Names that are taken here get a number behind them, and the texts that come follow.
class LinkUpdate {
public:
    LinkUpdate(Universe& updated, std::uint32_t linkNumber, const Universe& linkedUniverse)
        : universe(updated), linked(linkedUniverse), number(linkNumber) {}

    // Gives the number that the link has now. Without a distance, new tables get no place in the drawing.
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
    Universe named;  // the linked one with the names that its elements have here
    std::uint32_t number;
    std::map<std::uint32_t, std::uint32_t> links;  // their numbers here, by those there; 0: the linked one
    std::map<ElementId, ElementId> bases;          // of tables there that are aliases here, and of which
    std::map<ElementId, std::string> tableNames;   // that differ here, by the ids there
    Selection staying, taken;
};

}  // namespace reporting
