/*
 * Opens the dialogs for joins, tables, candidates and contexts over the given universe and writes
 * a picture of each. One table is selected on the way and serves the dialogs that need one. The
 * loops come last, because their pictures need commands on the document that are undone again. A
 * failure is remembered in areSaved and reported at the end, while the dialogs after it still get
 * their turn.
 */
#include "designer/pictures/dialog_pictures.h"

#include <QDialog>

#include "designeragent/windows/catalogue/table_browser_dialog.h"
#include "designeragent/windows/joins/join_browser_dialog.h"
#include "designeragent/windows/loops/context_dialog.h"
#include "designeragent/windows/loops/detect_contexts_dialog.h"
#include "designeragent/windows/loops/loop_alias_dialog.h"
#include "designeragent/windows/loops/loop_resolution_dialog.h"
#include "designeragent/windows/sql/sql_editor.h"
#include "designeragent/windows/strategies/candidate_browser_dialog.h"
#include "designeragent/windows/tables/alias_dialog.h"
#include "designeragent/windows/tables/view_values_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/universe/join_text.h"
#include "windows/pictures.h"

// Adds loops to the shop for the pictures, and removes them again. Other universes stay as they are.
static bool saveLoopPictures(UniverseWindows& universe, const QString& folder) {
    UniverseDocument& document = universe.Document();
    // The same flag guards each Undo: in another universe addKeys does nothing, and Undo would
    // take back a command of the user.
    bool isShop = document.Universe().FindTable("supplier_country");
    auto addKeys = [&](std::initializer_list<const char*> keys) {
        if (!isShop) return;
        // The alias and its joins are one command, so a single Undo removes them all and the
        // second call can add the alias again.
        document.Run("New Joins", [&](reporting::Universe& changed) {
            changed.Tables().Add({.name = "returned", .aliasOf = changed.FindTable("orders")->Id()});
            for (const char* key : keys)
                changed.Joins().Add(reporting::makeJoin(changed, key, reporting::Cardinality::manyToOne));
        });
    };
    bool areSaved = true;
    // Each dialog is a temporary that ends with its statement, so none is left when Undo takes the
    // joins away.
    auto save = [&](QDialog&& dialog, const char* name) {
        areSaved = savePictures(dialog, folder, name) && areSaved;
    };
    addKeys({"supplier.country_code=country.country_code"});
    save(LoopAliasDialog(universe), "loop-aliases");
    save(LoopResolutionDialog(universe), "loops");
    if (isShop) document.Undo();
    addKeys({"returned.customer_id=customer.customer_id", "returned.employee_id=employee.employee_id"});
    save(DetectContextsDialog(universe), "contexts-for-loops");
    // The proposal comes from the universe with the added joins, so they are undone only after the
    // picture.
    ContextEdit context(document.Universe(), {});
    context.TakeNextProposal();
    save(ContextDialog(universe, context), "context");
    if (isShop) document.Undo();
    return areSaved;
}

// Shows the universe's own objects as proposals of a strategy.
static std::unique_ptr<QDialog> candidateBrowser(UniverseWindows& universe) {
    // An object City in the class Customer becomes a candidate with the classes {Customer} and
    // City's values.
    const reporting::Universe& shown = universe.Document().Universe();
    std::vector<reporting::Candidate> candidates;
    for (const reporting::Object* object : shown.Objects()) {
        const reporting::Class& holder = *shown.Classes().Find((*object)->classId);
        candidates.push_back({.classes = {holder->name}, .values = **object});
    }
    auto browser = std::make_unique<CandidateBrowserDialog>(universe);
    browser->Show(std::move(candidates));
    return browser;
}

bool saveStructurePictures(UniverseWindows& universe, const QString& folder) {
    universe.commands.Execute(DesignerCommand::showStructure);
    const StructureDialogs& dialogs = universe.Dialogs();
    bool areSaved = true;
    // A dialog passed with std::move goes into a temporary that ends after its picture.
    // savePictures stands before the &&, or one failure would skip all later dialogs.
    auto save = [&](const std::unique_ptr<QDialog>& dialog, const char* name) {
        areSaved = savePictures(*dialog, folder, name) && areSaved;
    };
    // One join is enough, so the loop ends in its first round; without joins it does nothing.
    for (const reporting::Join* join : universe.Document().Universe().Joins()) {
        save(dialogs.JoinDialog(join->Id()), "join");
        auto editor =
            std::make_unique<SqlEditor>(nullptr, universe.Document().Universe(),
                                        reporting::ElementReference{reporting::ElementKind::join, join->Id()},
                                        (*join)->text, "SQL of the Join", [](const std::string&) {});
        editor->show();
        save(std::move(editor), "join-sql");
        break;
    }
    save(dialogs.NewJoinDialog(), "new-join");
    const reporting::Universe& shown = universe.Document().Universe();
    // The fallback Tables()[0] needs at least one table. Ending here is no failure in itself.
    if (shown.Tables().Count() == 0) return areSaved;
    const reporting::Table* customer = shown.FindTable("customer");
    const reporting::ElementId table = customer ? customer->Id() : shown.Tables()[0].Id();
    // The rename and count dialogs are given no table, so the selection has to be made before they
    // are opened.
    universe.Document().Select({{reporting::ElementKind::table, table}});
    save(dialogs.RenameDialog(), "rename-table");
    save(dialogs.CountDialog(), "count-rows");
    auto values = std::make_unique<ViewValuesDialog>(universe, table, "");
    // If Load fails, the picture is left out, and that doesn't count as a failure.
    if (values->Load()) save(std::move(values), "values");
    auto tables = std::make_unique<TableBrowserDialog>(universe);
    if (tables->Load()) save(std::move(tables), "table-browser");
    save(candidateBrowser(universe), "candidate-browser");
    auto joins = std::make_unique<JoinBrowserDialog>(universe, std::vector{table});
    if (joins->Load()) save(std::move(joins), "join-browser");
    save(std::make_unique<AliasDialog>(nullptr, universe.Document(), "customer", true), "alias");
    return saveLoopPictures(universe, folder) && areSaved;
}
