#pragma once

#include <QSplitter>

#include "designeragent/windows/structure/structure_canvas.h"

class StructureListArea;

// Divides the structure window: the drawing is below, and above it the lists, a second view of the drawing,
// or nothing.
class StructureViews : public QSplitter {
    Q_OBJECT

public:
    StructureViews(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings);

    void ReloadDrawing();                                // after the universe or the settings have changed
    StructureCanvas& Canvas() const { return *active; }  // the view that had the focus last
    std::vector<StructureCanvas*> Canvases() const;
    StructureListArea* Lists() const { return lists; }  // null: they aren't shown
    bool IsSplit() const { return upper; }

    void ShowLists(bool areShown);
    void Split(bool isSplit);

    void RestoreLayout();  // as the universe has it
    void StoreLayout();

Q_SIGNALS:
    void canvasAdded(StructureCanvas* canvas);
    void listsAdded(StructureListArea* lists);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void AddUpper(QWidget* widget);
    void AddCanvas(StructureCanvas* canvas);

    UniverseDocument& document;
    const DesignerSettings& settings;
    StructureDrawing drawing;
    StructureCanvas* lower;
    StructureCanvas* upper = nullptr;
    StructureCanvas* active;
    StructureListArea* lists = nullptr;
};
