/*
 * Pictures the sheets of the first class, object and condition, which it opens by selecting them
 * in the tree, and then the dialogs for formats, aggregates and hierarchies. Kinds of items that
 * the universe lacks are left out. A failed picture makes the result false but doesn't stop the
 * others. The universe is changed for the format pictures, and that change is undone.
 */
#include "designer/pictures/dialog_pictures.h"

#include <QPushButton>

#include "designeragent/format/format_selection.h"
#include "designeragent/items/list_of_values.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/format/format_dialog.h"
#include "designeragent/windows/items/hierarchy_editor_dialog.h"
#include "designeragent/windows/items/item_tables_dialog.h"
#include "designeragent/windows/items/list_of_values_dialog.h"
#include "designeragent/windows/items/object_names_dialog.h"
#include "designeragent/windows/sql/sql_editor.h"
#include "designeragent/windows/tables/aggregate_navigation_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "reporting/application/application.h"
#include "windows/pictures.h"

// The dialogs that the sheet of an object opens.
static bool saveObjectPictures(UniverseWindows& universe, const reporting::Object& object,
                               const QString& folder) {
    const reporting::Universe& shown = universe.Document().Universe();
    QString name = QString::fromStdString(object->name);
    // The editor gets a function that does nothing, so no SQL can come back from it into the
    // object.
    SqlEditor editor(nullptr, shown, {reporting::ElementKind::object, object.Id()}, object->select, "SELECT",
                     [](const std::string&) {});
    editor.show();
    bool areSaved = savePictures(editor, folder, "object-sql");
    ItemTablesDialog tables(nullptr, shown, ItemTables(shown, object->select, {}), name);
    areSaved = savePictures(tables, folder, "object-tables") && areSaved;
    ObjectNamesDialog periods(nullptr, {true, true, true},
                              {{{true, "Year"}, {false, "Quarter"}, {false, "Month"}}}, name);
    areSaved = savePictures(periods, folder, "object-periods") && areSaved;
    DatabaseValues values;
    // If the database can't be reached, values stays empty, and the dialog is pictured with an
    // empty list.
    universe.Frame().Attempt([&] {
        auto connection = universe.Document().Connect();
        values = readListOfValues(shown, *connection, object.Id(), *object, 100);
    });
    ListOfValuesDialog list(nullptr, std::move(values), name);
    return savePictures(list, folder, "object-values") && areSaved;
}

static bool saveFormatPictures(UniverseWindows& universe, const QString& folder) {
    std::vector<reporting::ElementId> objects;
    for (const reporting::Object* object : universe.Document().Universe().Objects()) {
        // The sample below has a number format, so objects of other types are left out.
        if ((*object)->type == reporting::ColumnType::number) objects.push_back(object->Id());
    }
    FormatSelection formats(universe.Document(), objects);
    // Changed before the dialog is made, so that its pages open with these values instead of plain
    // defaults.
    formats.Change({.numberFormat = "#,##0.00",
                    .horizontal = reporting::HorizontalAlignment::centre,
                    .fontSize = 14,
                    .isBold = true,
                    .background = reporting::Colour{204, 225, 245},
                    .bottomBorder = reporting::BorderStyle::thick});
    FormatDialog format(nullptr, "Display Format", formats, reporting::Application::Current()->formatter);
    bool areSaved = savePagePictures(format, folder, "format");
    // With no objects there was nothing to change, and Undo would take back an earlier step.
    if (!objects.empty()) universe.Document().Undo();
    return areSaved;
}

bool saveItemPictures(UniverseWindows& universe, const QString& folder) {
    ClassTreePane& pane = universe.Classes();
    // Asks for the sheet at each call, since another may have opened in the meantime. One must be
    // open, as the pointer is used without a test.
    auto save = [&](const char* name) { return savePictures(*pane.Sheets().Sheet(), folder, name); };
    bool areSaved = true;
    const reporting::Universe& shown = universe.Document().Universe();
    if (shown.Classes().Count() > 0) {
        pane.Tree().Select({reporting::ElementKind::classKind, shown.Classes()[0].Id()});
        pane.Sheets().Open();
        areSaved = save("class") && areSaved;
    }
    if (shown.Objects().Count() > 0) {
        pane.Tree().Select({reporting::ElementKind::object, shown.Objects()[0].Id()});
        pane.Sheets().Open();
        areSaved = savePagePictures(*pane.Sheets().Sheet(), folder, "object") && areSaved;
        areSaved = saveObjectPictures(universe, shown.Objects()[0], folder) && areSaved;
    }
    if (shown.Conditions().Count() > 0) {
        // The tree has to show conditions before one of them can be selected in it.
        pane.Tree().Show(TreeMode::conditions);
        pane.Tree().Select({reporting::ElementKind::condition, shown.Conditions()[0].Id()});
        pane.Sheets().Open();
        areSaved = save("condition") && areSaved;
    }
    // There is no sheet if the universe has no classes, objects or conditions.
    if (pane.Sheets().Sheet()) pane.Sheets().Sheet()->close();
    areSaved = saveFormatPictures(universe, folder) && areSaved;
    AggregateNavigationDialog aggregates(universe);
    // The button is found by its object name and used without a test, so the name has to match the
    // one in the dialog. The click comes first so that the picture shows its result.
    aggregates.findChild<QPushButton*>("detect")->click();
    areSaved = savePictures(aggregates, folder, "aggregates") && areSaved;
    HierarchyEditorDialog hierarchies(universe);
    hierarchies.findChild<QPushButton*>("add")->click();
    return savePictures(hierarchies, folder, "hierarchies") && areSaved;
}
