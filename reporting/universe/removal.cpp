#include "reporting/universe/removal.h"

#include <map>
#include <string>
#include <type_traits>
#include <utility>

#include "reporting/universe/consistency.h"
#include "reporting/universe/lost_values.h"
#include "reporting/universe/names.h"

namespace reporting {

namespace {

template <class Values>
const ElementList<Values>& listOf(const Universe& universe) {
    const ElementList<Values>* found = nullptr;
    universe.VisitLists([&]<class Other>(ElementKind, const ElementList<Other>& list) {
        if constexpr (std::is_same_v<Values, Other>) found = &list;
    });
    return *found;
}

template <class Values>
bool isNameTaken(const ElementList<Values>& list, const Values& values) {
    const Element<Values>* other = nullptr;
    if constexpr (requires { values.classId; })
        other = list.FindByName(values.name, values.classId);
    else if constexpr (requires { values.name; })
        other = list.FindByName(values.name);
    return other && other->IsOwn();
}

template <class Values>
bool takeBackIn(ElementList<Values>& list, const ElementList<Values>& whole,
                const ElementList<Values>& left) {
    for (std::size_t place = 0; place < whole.Count(); place++) {
        const Element<Values>& element = whole[place];
        const ElementId id = element.Id();
        const Element<Values>*remaining = left.Find(id), *present = list.Find(id);
        if (!remaining) {
            if (present || isNameTaken(list, *element)) return false;
            list.Add(*element, id);
            list.Move(id, place);
        } else if (present && **remaining != *element) {
            Values values = **present;
            giveBackLost(values, *element, **remaining);
            list.Put(std::move(values), id);
        }
    }
    return true;
}

// Calls all elements what they are called now, in the classes where they stand, and the texts follow.
void takeNames(Universe& universe, const Universe& present) {
    std::map<ElementId, std::string> tables;
    for (const Table* table : present.Tables()) {
        const Table* former = universe.Tables().Find(table->Id());
        if (former && (*former)->name != (*table)->name) tables[table->Id()] = (*table)->name;
    }
    followTableNames(universe, tables);
    keepReferences(universe, [&] {
        universe.VisitLists([&]<class Values>(ElementKind, ElementList<Values>& list) {
            if constexpr (requires(Values values) { values.name; }) {
                for (const Element<Values>* element : listOf<Values>(present)) {
                    const Element<Values>* former = list.Find(element->Id());
                    if (!former) continue;
                    Values values = **former;
                    values.name = (*element)->name;
                    if constexpr (requires { values.classId; }) values.classId = (*element)->classId;
                    list.Put(std::move(values), element->Id());
                }
            }
        });
    });
}

}  // namespace

Selection withAllRemoved(const Universe& universe, const Selection& elements) {
    Universe left;
    left.Restore(universe.TakeSnapshot());
    left.Remove(elements);
    Selection removed;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list)
            if (!left.Exists({kind, element->Id()})) removed.insert({kind, element->Id()});
    });
    return removed;
}

bool takeBack(Universe& universe, const Removal& removal) {
    const UniverseSnapshot present = universe.TakeSnapshot();
    Universe whole, left;
    whole.Restore(removal.before);
    left.Restore(removal.before);
    left.Remove(removal.elements);
    // Classes that are new since may hold what texts name.
    for (const Class* added : universe.Classes()) {
        if (whole.Classes().Find(added->Id())) continue;
        for (Universe* former : {&whole, &left}) former->Classes().Add({}, added->Id());
    }
    for (Universe* former : {&whole, &left}) takeNames(*former, universe);
    bool isBack = true;
    universe.VisitLists([&]<class Values>(ElementKind, ElementList<Values>& list) {
        isBack = isBack && takeBackIn(list, listOf<Values>(whole), listOf<Values>(left));
    });
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        giveBackLost(definition, whole.Definition(), left.Definition());
    });
    isBack = isBack && isConsistent(universe);
    if (!isBack) universe.Restore(present);
    return isBack;
}

}  // namespace reporting
