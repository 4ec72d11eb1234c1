#include "reporting/universe/links.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "reporting/universe/drawing_moves.h"
#include "reporting/universe/element_references.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"

namespace reporting {

namespace {

std::uint32_t newLink(Universe& universe, LinkedUniverse link) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        auto isTaken = [&](const LinkedUniverse& other) { return other.number == link.number; };
        for (link.number = 1; std::ranges::any_of(definition.links, isTaken);) link.number++;
        if (link.number > largestElementNumber) throw UniverseError("A universe has at most 65535 links.");
        definition.links.push_back(link);
    });
    return link.number;
}

// The link and those that came through it.
std::set<std::uint32_t> withInnerLinks(const Universe& universe, std::uint32_t number) {
    std::set<std::uint32_t> numbers{number};
    for (const LinkedUniverse& link : universe.Definition().links) {
        if (link.through == number) numbers.insert(link.number);
    }
    return numbers;
}

Selection elementsOf(const Universe& universe, const std::set<std::uint32_t>& links) {
    Selection elements;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list) {
            if (links.contains(linkNumber(element->Id()))) elements.insert({kind, element->Id()});
        }
    });
    return elements;
}

void forgetLinks(Universe& universe, const std::set<std::uint32_t>& numbers) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        std::erase_if(definition.links,
                      [&](const LinkedUniverse& link) { return numbers.contains(link.number); });
    });
}

// The numbers that the links of a linked universe have here, by those that they have there. 0 is itself.
using NumbersHere = std::map<std::uint32_t, std::uint32_t>;

NumbersHere numbersHere(Universe& universe, std::uint32_t number, const Universe& linked) {
    NumbersHere numbers{{0, number}};
    for (const LinkedUniverse& inner : linked.Definition().links) {
        const std::vector<LinkedUniverse>& links = universe.Definition().links;
        auto known = std::ranges::find_if(links, [&](const LinkedUniverse& link) {
            return link.through == number && link.file == inner.file;
        });
        numbers[inner.number] =
            known != links.end() ? known->number : newLink(universe, {0, inner.name, inner.file, number});
    }
    return numbers;
}

// What is here already keeps its place. Without a distance, whatever is new gets none.
template <class Values>
void place(Values& values, const Element<Values>* present, std::optional<GridPoint> distance) {
    if constexpr (requires { values.TakeDrawing(values); }) {
        if (present) {
            values.TakeDrawing(**present);
        } else if (distance) {
            moveInDrawing(values, *distance);
        } else {
            values.TakeDrawing({});
        }
    }
}

ElementId idHere(const NumbersHere& numbers, ElementId id) {
    return numbers.at(linkNumber(id)) << 16 | elementNumber(id);
}

std::map<ElementId, std::string> changedTableNames(const Universe& universe, const Universe& linked,
                                                   const NumbersHere& numbers) {
    std::map<ElementId, std::string> names;
    for (const Table* table : linked.Tables()) {
        const Table* present = universe.Tables().Find(idHere(numbers, table->Id()));
        if (present && (*present)->name != (*table)->name) names[present->Id()] = (*table)->name;
    }
    return names;
}

void takeElements(Universe& universe, std::uint32_t number, const Universe& linked,
                  const NumbersHere& numbers, std::optional<GridPoint> distance) {
    auto here = [&](ElementId id) { return idHere(numbers, id); };
    Selection gone = elementsOf(universe, withInnerLinks(universe, number));
    linked.VisitLists([&]<class Values>(ElementKind kind, const ElementList<Values>& source) {
        if (kind == ElementKind::note) return;
        universe.VisitLists([&](ElementKind, auto& list) {
            if constexpr (std::is_same_v<decltype(list), ElementList<Values>&>) {
                for (const Element<Values>* element : source) {
                    Values values = **element;
                    mapReferences(values, [&](ElementReference other) { return here(other.id); });
                    place(values, list.Find(here(element->Id())), distance);
                    list.Put(std::move(values), here(element->Id()));
                    gone.erase({kind, here(element->Id())});
                }
            }
        });
    });
    universe.RemoveLinked(gone);
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (ElementId id : linked.Definition().classes) {
            if (std::ranges::find(definition.classes, here(id)) == definition.classes.end())
                definition.classes.push_back(here(id));
        }
    });
}

// The universe's own texts follow the names that have changed there.
void takeOver(Universe& universe, std::uint32_t number, const Universe& linked,
              std::optional<GridPoint> distance) {
    const NumbersHere numbers = numbersHere(universe, number, linked);
    followTableNames(universe, changedTableNames(universe, linked, numbers));
    keepReferences(universe, [&] { takeElements(universe, number, linked, numbers, distance); });
}

}  // namespace

std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance) {
    std::uint32_t number = newLink(universe, {0, linked.Definition().name, file, 0});
    takeOver(universe, number, linked, distance);
    return number;
}

void refreshLink(Universe& universe, std::uint32_t number, const Universe& linked) {
    takeOver(universe, number, linked, std::nullopt);
}

void replaceLink(Universe& universe, std::uint32_t number, const std::string& file, const Universe& linked) {
    universe.ModifyDefinition([&](UniverseDefinition& definition) {
        for (LinkedUniverse& link : definition.links) {
            if (link.number != number) continue;
            link.name = linked.Definition().name;
            link.file = file;
        }
    });
    refreshLink(universe, number, linked);
}

void removeLink(Universe& universe, std::uint32_t number) {
    std::set<std::uint32_t> numbers = withInnerLinks(universe, number);
    universe.RemoveLinked(elementsOf(universe, numbers));
    forgetLinks(universe, numbers);
}

namespace {

// What the universe has already: 0, or an element of its own that is the same.
ElementId sameOwnElement(const Universe& universe, const TableValues& linked) {
    const Table* table = universe.FindTable(linked.name);
    return table && table->IsOwn() ? table->Id() : 0;
}
ElementId sameOwnElement(const Universe& universe, const JoinValues& linked) {
    std::string key = joinKey(universe, linked.text);
    for (const Join* join : universe.Joins()) {
        if (join->IsOwn() && joinKey(universe, (*join)->text) == key) return join->Id();
    }
    return 0;
}
ElementId sameOwnElement(const Universe&, const auto&) {
    return 0;
}

}  // namespace

void adoptLink(Universe& universe, std::uint32_t number) {
    std::set<std::uint32_t> numbers = withInnerLinks(universe, number);
    Selection linked = elementsOf(universe, numbers);
    std::map<ElementReference, ElementId> newIds;
    universe.VisitLists([&](ElementKind kind, auto& list) {
        for (ElementReference element : linked) {
            if (element.kind != kind) continue;
            auto values = **list.Find(element.id);
            ElementId same = sameOwnElement(universe, values);
            newIds[element] = same != 0 ? same : list.Add(std::move(values)).Id();
        }
    });
    auto adopt = [&](auto& values) {
        mapReferences(values, [&](ElementReference element) {
            auto found = newIds.find(element);
            return found == newIds.end() ? element.id : found->second;
        });
    };
    universe.VisitLists([&](ElementKind, auto& list) {
        for (const auto* element : list) {
            if (element->IsOwn()) list.Modify(element->Id(), adopt);
        }
    });
    universe.ModifyDefinition(adopt);
    universe.RemoveLinked(linked);
    forgetLinks(universe, numbers);
}

}  // namespace reporting
