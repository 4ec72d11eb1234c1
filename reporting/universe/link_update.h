#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "reporting/universe/linked_elements.h"
#include "reporting/universe/linked_matches.h"
#include "reporting/universe/universe.h"

namespace reporting {

// Takes over what a linked universe says now, with what that one links. Elements keep their ids as long as
// the numbers there mean the same; else the link gets another number, and whoever names its elements finds
// them by what users call them.
class LinkUpdate {
public:
    LinkUpdate(Universe& updated, std::uint32_t linkNumber, const Universe& linkedUniverse)
        : universe(updated), number(linkNumber), linked(linkedUniverse) {}

    // Gives the number that the link has now. Without a distance, whatever is new gets no place in the
    // drawing.
    std::uint32_t Run(bool isOtherFile, std::optional<GridPoint> distance);

private:
    void FollowClassNames(const std::map<ElementId, std::string>& names);
    void FindLinks();
    std::uint32_t NumberOf(const LinkedUniverse& inner);
    void HandOver(LinkedUniverse& link) const;
    void FindElements(bool isOtherFile);
    Numbering NumberingOf(std::uint32_t there, bool isOtherFile) const;
    void Renumber(std::uint32_t there);
    void Take(LinkedElements& elements, std::optional<GridPoint> distance);
    void EmptyClasses(const Selection& gone, const Selection& taken);
    void RememberNames(const LinkedElements& elements, const Selection& taken);
    void TakeClasses(const LinkedElements& elements);
    void EndUnusedLinks();

    Universe& universe;
    std::uint32_t number;
    const Universe& linked;
    LinkedElements::Links links;
    std::map<ElementReference, ElementId> known;  // what came through the link until now, with the ids there
};

}  // namespace reporting
