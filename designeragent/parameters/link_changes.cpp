/*
 * Edits the links of a universe in a private copy with a command history of its own. The copy
 * starts as a snapshot of the document's universe, and PutInto restores it into a universe when
 * the history holds a change. Places count within Links(), not within the definition's full list,
 * and a place out of range throws.
 */
#include "designeragent/parameters/link_changes.h"

#include <algorithm>
#include <iterator>

#include "designeragent/structure/structure_drawing.h"
#include "reporting/universe/linked_universes.h"

using namespace reporting;

LinkChanges::LinkChanges(const UniverseDocument& ofDocument, const std::string& chosenConnectionText)
    : document(ofDocument), connectionText(chosenConnectionText) {
    changed.Restore(document.Universe().TakeSnapshot());
}

std::vector<LinkedUniverse> LinkChanges::Links() const {
    std::vector<LinkedUniverse> links;
    // The number 0 in broughtBy marks a link of this universe itself.
    std::ranges::copy_if(changed.Definition().links, std::back_inserter(links),
                         [](const LinkedUniverse& link) { return has(link.broughtBy, 0); });
    return links;
}

bool LinkChanges::IsNew(std::size_t place) const {
    const std::vector<LinkedUniverse>& present = document.Universe().Definition().links;
    return std::ranges::count(present, Links().at(place).file, &LinkedUniverse::file) == 0;
}

std::unique_ptr<UniverseFile> LinkChanges::Open(const std::string& path) const {
    // The file is opened against the connection text as it stands in the dialog now, which the
    // copy's definition doesn't have yet.
    UniverseDefinition chosen = changed.Definition();
    chosen.connectionText = connectionText;
    return openToLink(document.File(), path, chosen);
}

void LinkChanges::Add(const std::string& path) {
    const std::string file = linkName(document.File(), path);
    const std::vector<LinkedUniverse> links = Links();
    if (std::ranges::find(links, file, &LinkedUniverse::file) != links.end()) return;
    // Command names carry the file name, so the last command shows whether this call would just
    // reverse it.
    if (history.UndoName() == "Remove " + file) return history.DropLast();
    // Opened before the command runs, so a file that can't be linked leaves the history as it was.
    const std::unique_ptr<UniverseFile> linked = Open(path);
    history.Run("Add " + file,
                [&] { addLink(changed, file, linked->Universe(), distanceOfLinked(changed)); });
}

void LinkChanges::Remove(std::size_t place) {
    // A copy, because Links() returns a temporary list.
    const LinkedUniverse link = Links().at(place);
    if (history.UndoName() == "Add " + link.file) return history.DropLast();
    history.Run("Remove " + link.file, [&] { removeLink(changed, link.number); });
}

void LinkChanges::Adopt(std::size_t place) {
    history.Run("Keep", [&] { adoptLink(changed, Links().at(place).number); });
}

bool LinkChanges::IsOtherUniverse(std::size_t place, const std::string& path) const {
    return originOf(UniverseFile(path).Universe()) != Links().at(place).origin;
}

void LinkChanges::Replace(std::size_t place, const std::string& path) {
    const LinkedUniverse link = Links().at(place);
    const std::string file = linkName(document.File(), path);
    if (file == link.file) return;
    const std::unique_ptr<UniverseFile> linked = Open(path);
    history.Run("Change", [&] { replaceLink(changed, link.number, file, linked->Universe()); });
}

void LinkChanges::PutInto(Universe& universe) const {
    if (HasChanges()) universe.Restore(changed.TakeSnapshot());
}
