#pragma once

#include <array>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// A switch that lets one list show only what belongs to the selection in another.
enum class ListLink { joinsOfTables, joinsOfContexts, tablesOfJoins };

// What the lists of tables, joins and contexts beside the drawing show, and what a choice there selects.
class StructureLists {
public:
    explicit StructureLists(const reporting::Universe& shownUniverse) : universe(shownUniverse) {}

    bool IsOn(ListLink link) const { return links[std::size_t(link)]; }
    void Switch(ListLink link, bool isOn);  // two lists never follow each other

    struct Row {
        reporting::ElementReference element;
        std::string text;

        bool operator==(const Row&) const = default;
    };
    // Tables are sorted by name, joins and contexts as in the universe.
    std::vector<Row> Rows(reporting::ElementKind kind) const;

    // The selection after these elements were chosen in the list of their kind. A context also selects its
    // joins.
    reporting::Selection SelectionWith(reporting::ElementKind kind, const reporting::Selection& chosen) const;

private:
    std::vector<Row> Tables() const;
    std::vector<Row> Joins() const;
    bool IsSelected(reporting::ElementKind kind, reporting::ElementId id) const {
        return universe.Selected().contains({kind, id});
    }

    const reporting::Universe& universe;
    std::array<bool, 3> links{};
};
