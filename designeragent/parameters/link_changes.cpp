#include "designeragent/parameters/link_changes.h"

#include <algorithm>
#include <map>
#include <type_traits>
#include <utility>

#include "designeragent/structure/linked_places.h"
#include "reporting/files/universe_links.h"
#include "reporting/universe/former_ids.h"
#include "reporting/universe/item_needs.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/links.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/universe_error.h"
#include "reporting/universe/waiting_elements.h"

using namespace reporting;

LinkChanges::LinkChanges(const UniverseDocument& ofDocument, const std::string& chosenConnectionText)
    : document(ofDocument), connectionText(chosenConnectionText) {
    for (const LinkedUniverse& link : document.Universe().Definition().links) {
        if (link.through == 0) links.push_back({link.number, link.name, link.file});
    }
}

std::shared_ptr<const UniverseFile> LinkChanges::Open(const std::string& path) const {
    ChosenParameters chosen{connectionText};
    for (const Change& change : changes) {
        if (change.kind != Kind::add) chosen.endedLinks.insert(change.link.number);
    }
    return document.OpenToLink(path, chosen);
}

void LinkChanges::Add(const std::string& path) {
    std::string file = document.LinkName(path);
    if (std::ranges::find(links, file, &Link::file) != links.end()) return;
    if (!changes.empty() && changes.back().kind == Kind::remove && changes.back().link.file == file) {
        links.push_back(changes.back().link);
        changes.pop_back();
        return;
    }
    std::shared_ptr<const UniverseFile> linked = Open(path);
    const UniverseDefinition& definition = linked->Universe().Definition();
    links.push_back({0, definition.name, file, definition.description});
    changes.push_back({Kind::add, links.back(), std::move(linked)});
}

// The change that brings the file of a link; null: the universe has it already.
LinkChanges::Change* LinkChanges::PendingFileOf(const Link& link) {
    auto found = std::ranges::find_if(changes, [&](const Change& change) {
        return change.linked && change.link.number == link.number && change.link.file == link.file;
    });
    return found == changes.end() ? nullptr : &*found;
}

void LinkChanges::Remove(std::size_t place) {
    Link link = links[place];
    links.erase(links.begin() + std::ptrdiff_t(place));
    if (link.number != 0)
        changes.push_back({Kind::remove, link});  // behind its new file, which stands again with the link
    else
        changes.erase(changes.begin() + (PendingFileOf(link) - changes.data()));
}

void LinkChanges::Adopt(std::size_t place) {
    Link link = links[place];
    links.erase(links.begin() + std::ptrdiff_t(place));
    if (link.number != 0)
        changes.push_back({Kind::adopt, link});
    else
        PendingFileOf(link)->isAdopted = true;
}

bool LinkChanges::IsOtherUniverse(std::size_t place, const std::string& path) const {
    return UniverseFile(path).Universe().Definition().name != links[place].name;
}

LinkChanges::Loss LinkChanges::LostBy(std::size_t place, const std::string& path) const {
    const Link& link = links[place];
    std::string file = document.LinkName(path);
    if (link.number == 0 || file == link.file) return {};
    return LostAfter(
        [&](Universe& changed) { replaceLink(changed, link.number, file, Open(path)->Universe()); });
}

LinkChanges::Loss LinkChanges::LostWith(std::size_t place) const {
    const Link& link = links[place];
    if (link.number == 0) return {};
    return LostAfter([&](Universe& changed) { removeLink(changed, link.number); });
}

static std::size_t countFound(const Universe& universe, const ItemText& text) {
    const std::vector<ItemReference> references = findReferences(universe, text.text);
    return text.tables.size() + tablesIn(universe, text.text).size() +
           std::size_t(std::ranges::count_if(
               references, [](const ItemReference& reference) { return reference.item.id != 0; }));
}

static std::vector<std::string> itemsThatBreak(const Universe& before, const Universe& after) {
    std::map<std::pair<ElementReference, bool>, std::size_t> left;
    visitQueriedTexts(after, [&](const ItemText& text) {
        left[{text.item, text.isWhere}] = countFound(after, text);
    });
    const Selection broken = itemsThatNeed(before, [&](const ItemText& text) {
        auto found = left.find({text.item, text.isWhere});
        return found != left.end() && found->second < countFound(before, text);
    });
    std::vector<std::string> names;
    for (ElementReference item : broken)
        if (isOwnElement(item.id) && after.Exists(item)) names.push_back(pathOfItem(before, item));
    return names;
}

LinkChanges::Loss LinkChanges::LostAfter(const std::function<void(Universe&)>& change) const {
    Universe present, changed;
    for (Universe* universe : {&present, &changed}) universe->Restore(document.Universe().TakeSnapshot());
    change(changed);
    Loss lost{.elements = {}, .users = itemsThatBreak(present, changed)};
    for (Universe* universe : {&present, &changed}) wakeWaiting(*universe);  // what may come back isn't lost
    present.VisitLists([&]<class Values>(ElementKind kind, const ElementList<Values>& list) {
        for (const Element<Values>* element : list) {
            ElementReference item{kind, element->Id()};
            if (changed.Exists({kind, presentId(changed, item)})) continue;
            if constexpr (std::is_same_v<Values, JoinValues>) {
                if (element->IsOwn()) lost.elements.push_back((*element)->text);
            } else if constexpr (std::is_same_v<Values, TableValues>) {
                if (element->IsOwn()) lost.elements.push_back((*element)->name);
            } else if (kind == ElementKind::object || kind == ElementKind::condition) {
                lost.elements.push_back(pathOfItem(present, item));
            }
        }
    });
    return lost;
}

void LinkChanges::Replace(std::size_t place, const std::string& path) {
    Link& link = links[place];
    std::string file = document.LinkName(path);
    if (file == link.file) return;
    if (std::ranges::find(links, file, &Link::file) != links.end())
        throw UniverseError("The universe " + file + " is linked already.");
    std::shared_ptr<const UniverseFile> linked = Open(path);
    const UniverseDefinition& definition = linked->Universe().Definition();
    Link changed{link.number, definition.name, file, definition.description};
    if (Change* pending = PendingFileOf(link)) {
        pending->link = changed;
        pending->linked = std::move(linked);
    } else {
        changes.push_back({Kind::replace, changed, std::move(linked)});
    }
    link = changed;
}

void LinkChanges::Apply(Universe& universe) const {
    std::map<std::uint32_t, std::uint32_t> replaced;  // the numbers that links got by another file
    for (const Change& change : changes) {
        auto present = replaced.find(change.link.number);
        std::uint32_t number = present == replaced.end() ? change.link.number : present->second;
        if (change.kind == Kind::add)
            number = addLink(universe, change.link.file, change.linked->Universe(),
                             distanceOfLinked(universe, change.linked->Universe()));
        if (change.kind == Kind::remove) removeLink(universe, number);
        if (change.kind == Kind::adopt || change.isAdopted) adoptLink(universe, number);
        if (change.kind == Kind::replace)
            replaced[change.link.number] =
                replaceLink(universe, number, change.link.file, change.linked->Universe());
    }
}
