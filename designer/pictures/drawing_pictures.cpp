/*
 * Pictures the structure drawing in many states: line styles, notations, zoom steps, selections, a
 * linked universe, notes and split views. It works on the live settings and the open document
 * rather than on copies. So each step puts back what it has changed, by restoring settings or
 * undoing its change, before the next one begins; otherwise the later pictures would show
 * leftovers.
 */
#include "designer/pictures/dialog_pictures.h"

#include <QTemporaryDir>
#include <algorithm>
#include <utility>

#include "designeragent/tables/row_counts.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "designeragent/windows/universe_windows.h"
#include "windows/pictures.h"

namespace {

class DrawingPictures {
public:
    DrawingPictures(UniverseWindows& ofUniverse, const QString& pictureFolder)
        : universe(ofUniverse),
          document(universe.Document()),
          settings(universe.Frame().Settings()),
          views(universe.Structure()->Views()),
          folder(pictureFolder) {}

    bool Save() {
        SaveOptions();
        SaveZoomSteps();
        SaveSelections();
        SaveLinkedTables();
        SaveSurroundings();
        return areSaved;
    }

private:
    // The settings are changed directly, without telling the frame, so the drawing has to be
    // reloaded before its picture is taken.
    void SaveOne(const QString& name) {
        views.ReloadDrawing();
        areSaved = savePictures(views, folder, "drawing-" + name) && areSaved;
    }

    void SaveOptions() {
        // A copy, not a reference, because the fields below are overwritten in place.
        const DesignerSettings usual = settings;
        // The position of a name is the value of the setting: orthogonal is drawn with
        // joinLineStyle 2.
        const char* lineStyles[] = {"direct", "through-handles", "orthogonal", "cut-corners"};
        const char* notations[] = {"nothing", "crows-feet", "arrows", "texts"};
        for (std::uint32_t style = 0; style < std::size(lineStyles); style++) {
            settings.joinLineStyle = style;
            SaveOne(lineStyles[style]);
        }
        // The last line style, 3, stays in force for these pictures, and the last notation, 3, for
        // the one with all marks.
        for (std::uint32_t notation = 0; notation < std::size(notations); notation++) {
            settings.cardinalityNotation = notation;
            SaveOne(QString("with-") + notations[notation]);
        }
        document.Run("Count Rows", [&](reporting::Universe& changed) {
            RowCounts counts;
            // Made up from the id, so no database is needed and tables differ: id 7 gets 1207
            // rows.
            for (const reporting::Table* table : changed.Tables()) counts[table->Id()] = 1200 + table->Id();
            storeRowCounts(changed, counts);
        });
        settings.isRaised = false;
        settings.areColumnNamesCentred = settings.areColumnTypesShown = settings.areKeysUnderlined =
            settings.areRowCountsShown = true;
        settings.shownColumnCount = 3;
        SaveOne("all-marks");
        document.Undo();
        settings = usual;
    }

    void SaveZoomSteps() {
        StructureCanvas& canvas = views.Canvas();
        int usual = canvas.ZoomIndex();
        // largestZoom is itself a valid index, so it is included: with a value of 4 there would be
        // five pictures.
        for (int zoom = 0; zoom <= DrawingView::largestZoom; zoom++) {
            canvas.SetZoomIndex(zoom);
            SaveOne(QString("zoom-%1").arg(zoom));
        }
        canvas.SetZoomIndex(usual);
    }

    void SaveSelections() {
        const reporting::Universe& shown = document.Universe();
        if (shown.Joins().Count() == 0) return;
        std::uint32_t usual = std::exchange(settings.shownColumnCount, 3);
        auto save = [&](reporting::ElementReference element, const char* name) {
            document.Select({element});
            views.Canvas().ShowSelection();
            SaveOne(name);
        };
        save({reporting::ElementKind::join, shown.Joins()[0].Id()}, "selected-join");
        // Relies on the test for joins above: joins need tables, so there is an element to point
        // to. Of several tables with the most columns, the first is taken.
        const reporting::Table* longest = *std::ranges::max_element(
            shown.Tables(), {}, [](const reporting::Table* table) { return (*table)->columns.size(); });
        save({reporting::ElementKind::table, longest->Id()}, "selected-table");
        settings.shownColumnCount = usual;
        document.Select({});
    }

    void SaveLinkedTables() {
        QTemporaryDir linkedFolder;
        std::string path = linkedFolder.filePath("linked.universe").toStdString();
        // A second document is read from the same file and saved under another path, so that the
        // universe has something other than itself to link to.
        UniverseDocument linked(document.Path());
        linked.Save(path);
        document.Link(path);
        SaveOne("linked");
        // Undone while the temporary folder still exists; the folder is deleted when this method
        // returns.
        document.Undo();
    }

    void SaveSurroundings() {
        document.Run("Typing", [](reporting::Universe& changed) {
            changed.Notes().Add({.text = "Prices include taxes.\nSee also: discount", .place = {45, 19}});
        });
        StructureCanvas& canvas = views.Canvas();
        canvas.isGridShown = canvas.arePageBreaksShown = true;
        SaveOne("note-grid-pages");
        canvas.isGridShown = canvas.arePageBreaksShown = false;
        views.ShowLists(true);
        SaveOne("lists");
        views.ShowLists(false);
        views.Split(true);
        SaveOne("split");
        views.Split(false);
        // The note stays in the pictures of the lists and the split views, and goes here.
        document.Undo();
    }

    // Must stay the first member: document, settings and views are initialised through it, in the
    // order of declaration.
    UniverseWindows& universe;
    UniverseDocument& document;
    DesignerSettings& settings;
    StructureViews& views;
    QString folder;
    bool areSaved = true;
};

}  // namespace

bool saveDrawingPictures(UniverseWindows& universe, const QString& folder) {
    // Comes first, because the structure pane is used without a test from here on.
    universe.commands.Execute(DesignerCommand::showStructure);
    universe.Structure()->parentWidget()->resize(1330, 400);
    return DrawingPictures(universe, folder).Save();
}
