#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// What a linked universe has, as it stands in the one that links it: with the ids that it has here, and under
// free names. Texts of the linked universe mean its own tables and classes, so they follow these names.
//
// A table of the database is the same for both universes, unless joins lead from one to the other already:
// then the one that comes has another role, as an alias has.
class LinkedElements {
public:
    struct Links {
        std::map<std::uint32_t, std::uint32_t>
            here{};                        // their numbers, by those there; 0 is the universe itself
        std::set<std::uint32_t> shared{};  // those here that another link brings as well
    };

    // `known` are the elements that came through the link until now, with their ids there.
    LinkedElements(Universe& ownUniverse, const Universe& linkedUniverse, Links linksHere,
                   const std::map<ElementReference, ElementId>& known);

    ElementId Here(ElementReference there) const;
    std::string NameOfTable(ElementId there) const;  // that it has here
    bool IsLikeAlias(ElementId tableThere) const { return roles.contains(tableThere); }
    std::string NameOfClass(ElementId there) const;
    // Those among these that have another name here.
    std::vector<NameThere> NamesThere(const Selection& taken) const;
    // Gives what it put into the universe.
    Selection Take(std::optional<GridPoint> distance);

private:
    using Names = std::map<ElementId, std::string>;

    bool IsShared(ElementId there) const { return links.shared.contains(links.here.at(linkNumber(there))); }
    bool IsForeign(ElementReference here) const;
    const Table* FindForeignTable(const std::string& name) const;
    void KeepJoinedTables(std::map<ElementId, ElementId>& equal);
    void FindSameTables();
    bool HadOtherName(const Table* known, const std::string& nameThere) const;
    void NameTables();
    template <class Values>
    void GiveNames(ElementKind kind, const ElementList<Values>& coming, const ElementList<Values>& present);
    bool IsGiven(const std::string& tableName) const;
    std::string FreeTableName(const std::string& name) const;
    std::string WithoutNamesakes(const std::string& sql) const;
    std::string TextHere(const std::string& sql) const;
    void FollowNames(auto& values) const;
    ElementId FindSameJoin(const JoinValues& join) const;

    Universe& universe;
    const Universe& linked;
    Links links;
    std::map<ElementReference, ElementId> formerIds;  // here, by those there
    Selection before;                                 // the same ones
    std::map<ElementReference, ElementId> same;       // elements of others here that are the same
    std::map<ElementId, ElementId> roles;  // tables there that are like an alias here, and of which
    Names tableNames;                      // that differ here
    std::map<ElementReference, std::string> givenNames;  // of classes, contexts and hierarchies, likewise
};

}  // namespace reporting
