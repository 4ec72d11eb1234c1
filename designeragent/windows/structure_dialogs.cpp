/*
 * Registers the command for a new join and builds the join dialog, for a join that exists or one
 * yet to be made. Both ways hand a JoinEdit to an EditJoinDialog, with the ends ordered as their
 * tables stand in the drawing. That order comes from the structure pane; without a pane the given
 * order stays.
 */
#include "designeragent/windows/structure_dialogs.h"

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/edit_join_dialog.h"
#include "designeragent/windows/structure_pane.h"
#include "designeragent/windows/universe_windows.h"

using namespace mavik;

StructureDialogs::StructureDialogs(UniverseWindows& ofUniverse) : universe(ofUniverse) {
    AddCommands();
}

void StructureDialogs::AddCommands() {
    universe.commands.AddWhen(
        DesignerCommand::newJoin,
        [this] {
            const UniverseDocument& document = universe.Document();
            return document.Universe().Tables().Count() > 0 && !document.isReadOnly;
        },
        [this] { NewJoinDialog()->exec(); });
}

bool StructureDialogs::StandsLeftOf(ElementId table, ElementId other) const {
    StructurePane* pane = universe.Structure();
    const TableShape* one = pane ? pane->Canvas().Drawing().FindTable(table) : nullptr;
    const TableShape* two = pane ? pane->Canvas().Drawing().FindTable(other) : nullptr;
    // Compares x first and y only when x is equal: a table at (10, 20) stands left of one at (10,
    // 40). A table missing from the drawing gives false.
    return one && two && std::pair(one->x, one->y) < std::pair(two->x, two->y);
}

std::unique_ptr<QDialog> StructureDialogs::NewJoinDialog() const {
    const Universe& present = universe.Document().Universe();
    std::vector<ElementId> tables;
    for (ElementReference element : present.Selected()) {
        if (element.kind == ElementKind::table) tables.push_back(element.id);
    }
    // The lines below read two entries, so any other number of selected tables becomes a pair of
    // zeros.
    if (tables.size() != 2) tables = {0, 0};
    if (StandsLeftOf(tables[1], tables[0])) std::swap(tables[0], tables[1]);
    std::size_t comparison = universe.Frame().Settings().defaultJoinOperator;
    return std::make_unique<EditJoinDialog>(universe,
                                            JoinEdit(present, {}, comparison, tables[0], tables[1]));
}

std::unique_ptr<QDialog> StructureDialogs::JoinDialog(ElementId id) const {
    const Universe& present = universe.Document().Universe();
    // Dereferences what Find returns, so the id must belong to a join; EditJoin checks that first.
    const Join& join = *present.Joins().Find(id);
    bool isTurned = StandsLeftOf(join->ends[1].table, join->ends[0].table);
    std::size_t comparison = universe.Frame().Settings().defaultJoinOperator;
    return std::make_unique<EditJoinDialog>(universe, JoinEdit(present, {}, comparison, join, isTurned));
}

void StructureDialogs::EditJoin(ElementId id) {
    if (universe.Document().Universe().Joins().Find(id)) JoinDialog(id)->exec();
}
