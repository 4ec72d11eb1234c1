/*
 * Writes pictures of the dialogs for joins, tables and aliases, filled from the given universe.
 * The structure is shown first, and a table is selected before the rename and count dialogs open,
 * since they are given none as an argument.
 */
#include "designer/structure_pictures.h"

#include <QDialog>

#include "designeragent/windows/alias_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "designeragent/windows/view_values_dialog.h"
#include "windows/pictures.h"

bool saveStructurePictures(UniverseWindows& universe, const QString& folder) {
    universe.commands.Execute(DesignerCommand::showStructure);
    const StructureDialogs& dialogs = universe.Dialogs();
    bool areSaved = true;
    auto save = [&](const std::unique_ptr<QDialog>& dialog, const char* name) {
        // savePictures comes before the &&, so a failure is remembered without skipping the later
        // dialogs.
        areSaved = savePictures(*dialog, folder, name) && areSaved;
    };
    for (const mavik::Join* join : universe.Document().Universe().Joins()) {
        save(dialogs.JoinDialog(join->Id()), "join");
        // The first join stands for all.
        break;
    }
    save(dialogs.NewJoinDialog(), "new-join");
    const mavik::Universe& shown = universe.Document().Universe();
    const mavik::Table* customer = shown.FindTable("customer");
    const mavik::ElementId table = customer ? customer->Id() : shown.Tables()[0].Id();
    universe.Document().Select({{mavik::ElementKind::table, table}});
    save(dialogs.RenameDialog(), "rename-table");
    save(dialogs.CountDialog(), "count-rows");
    auto values = std::make_unique<ViewValuesDialog>(universe, table, "");
    // If Load fails, this picture is left out and the result stays as it is.
    if (values->Load()) save(std::move(values), "values");
    save(std::make_unique<AliasDialog>(nullptr, universe.Document(), "customer", true), "alias");
    return areSaved;
}
