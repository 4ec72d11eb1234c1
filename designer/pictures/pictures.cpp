/*
 * Brings the main frame to a fixed size and selection, then writes pictures of it, of the active
 * universe's dialogs and of the frame's own dialogs into one folder. The frame comes first,
 * because the groups after it open dialogs and change the selection.
 */
#include "designer/pictures/pictures.h"

#include <QCoreApplication>
#include <QTreeView>

#include "designer/main_frame.h"
#include "designer/options_sheet.h"
#include "designer/pictures/dialog_pictures.h"
#include "designer/tool_bars_dialog.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/find/find_dialog.h"
#include "windows/pictures.h"

bool saveDesignerPictures(DesignerMainFrame& frame, const QString& folder) {
    frame.resize(1000, 720);
    frame.show();
    if (UniverseWindows* universe = frame.ActiveUniverse()) {
        ClassTree& tree = universe->Classes().Tree();
        universe->Classes().View().expandAll();
        TreeItems::Items items = tree.Items().InOrder();
        // With a single item, the selection stays as it is.
        if (items.size() > 1) tree.Select(items[1]);
    }
    QCoreApplication::processEvents();  // the menus follow once the program is idle
    bool areSaved = savePictures(frame, folder, "frame");
    // areSaved stands last, so a failed picture of the frame doesn't keep these groups from
    // running. Among themselves, the first group that fails ends the chain.
    if (UniverseWindows* universe = frame.ActiveUniverse())
        areSaved = saveCreationPictures(frame, folder) && saveDrawingPictures(*universe, folder) &&
                   saveCheckPictures(*universe, folder) && saveStructurePictures(*universe, folder) &&
                   saveItemPictures(*universe, folder) && areSaved;
    OptionsSheet options(frame, frame.ActiveUniverse());
    areSaved = savePagePictures(options, folder, "options") && areSaved;
    areSaved = savePictures(*std::make_unique<FindDialog>(frame), folder, "find") && areSaved;
    ToolBarsDialog toolBars(&frame, ToolBarLook::Usual(), frame.Actions());
    return savePictures(toolBars, folder, "tool-bars") && areSaved;
}
