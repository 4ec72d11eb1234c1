/*
 * Pictures the dialogs for connections, the parameters of the active universe, and the creation
 * wizard, which it fills in and steps through like a user. The connection of the active universe
 * is first stored in the user's list, where the connection dialogs find it. There must be an
 * active universe, since the pointer to it is used without a test.
 */
#include "designer/pictures/dialog_pictures.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>

#include "designer/main_frame.h"
#include "designeragent/windows/connections/connection_dialog.h"
#include "designeragent/windows/connections/connection_manager_dialog.h"
#include "designeragent/windows/parameters/universe_parameters_sheet.h"
#include "designeragent/windows/wizard/creation_wizard.h"
#include "reporting/databases/connection_text.h"
#include "windows/pictures.h"

static constexpr const char* connectionName = "Shop";

// Adds a connection to the user's own, which are temporary while pictures are drawn.
static void storeConnection(const UniverseDocument& document) {
    reporting::ConnectionText text(document.Universe().Definition().connectionText);
    // The list isn't tied to the folder of a universe, so a path relative to that folder is
    // completed first.
    text.CompletePath(document.Folder());
    reporting::ConnectionList().Store("", {.name = connectionName, .text = text.Text()});
}

// Selects all tables, or the columns of the last one.
static void choose(QTreeWidget& offered, bool wantsColumns) {
    if (!wantsColumns) return offered.selectAll();
    QTreeWidgetItem* table = offered.topLevelItem(offered.topLevelItemCount() - 1);
    // Expanded before its children are counted, so that columns which are added on expanding are
    // selected too.
    table->setExpanded(true);
    for (int column = 0; column < table->childCount(); column++) table->child(column)->setSelected(true);
}

// Looks for controls by their type, so one function serves pages with different contents, and a
// page without any is left as it is.
static void fillPage(const CreationWizard& wizard) {
    const QWizardPage& page = *wizard.currentPage();
    if (auto* offersStrategies = page.findChild<QCheckBox*>()) offersStrategies->setChecked(true);
    if (auto* name = page.findChild<QLineEdit*>()) name->setText("Trade");
    for (auto* offered : page.findChildren<QTreeWidget*>()) {
        if (!offered->isVisible()) continue;
        choose(*offered, wizard.currentId() == CreationWizard::measuresPage);
        // Acts on the selection, so it is clicked after choose.
        page.findChild<QPushButton*>()->click();
    }
}

static bool saveWizardPictures(DesignerMainFrame& frame, const QString& folder) {
    CreationWizard wizard(frame, true);
    wizard.show();
    bool areSaved = true;
    // The names follow the order of the pages, because each pass takes one name and goes one page
    // on.
    for (const char* name : {"wizard-welcome", "wizard-connection", "wizard-strategies", "wizard-classes",
                             "wizard-measures", "wizard-summary"}) {
        fillPage(wizard);
        // The picture comes first in the condition, so a file that fails doesn't keep later ones
        // from being written.
        areSaved = savePictures(wizard, folder, name) && areSaved;
        int page = wizard.currentId();
        wizard.next();
        if (wizard.currentId() == page) break;  // the last one, or the database can't be reached
    }
    return areSaved;
}

bool saveCreationPictures(DesignerMainFrame& frame, const QString& folder) {
    UniverseWindows& universe = *frame.ActiveUniverse();
    storeConnection(universe.Document());
    // Made after the connection is stored, as the result of Find is used without a test, and
    // before the dialogs, so that it outlives them.
    reporting::ConnectionManager manager;
    reporting::ConnectionManagerDialog connections(&frame, manager);
    reporting::ConnectionDialog connection(&frame, manager.connections,
                                           *manager.connections.Find(connectionName));
    bool areSaved =
        savePictures(connections, folder, "connections") && savePictures(connection, folder, "connection");
    UniverseParametersSheet parameters(universe);
    areSaved = savePagePictures(parameters, folder, "parameters") && areSaved;
    return saveWizardPictures(frame, folder) && areSaved;
}
