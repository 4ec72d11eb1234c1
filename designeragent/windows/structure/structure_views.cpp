/*
 * Builds the split window around one StructureDrawing that is owned here and shared by its
 * canvases, so a reload or a scrolled table in one of them has to be passed on to the others. The
 * lower canvas is there from the start, while the list area and the upper canvas are created and
 * deleted on demand and exclude each other. The focus decides which canvas is the active one.
 * RestoreLayout announces the lower canvas, so whoever listens to canvasAdded and listsAdded must
 * be connected before it is called.
 */
#include "designeragent/windows/structure/structure_views.h"

#include <QEvent>
#include <utility>

#include "designeragent/document/window_placement.h"
#include "designeragent/structure/structure_layout.h"
#include "designeragent/windows/structure/structure_list_area.h"
#include "designeragent/windows/structure/structure_painter.h"

StructureViews::StructureViews(UniverseDocument& shownDocument, const DesignerSettings& drawingSettings)
    : QSplitter(Qt::Vertical),
      document(shownDocument),
      settings(drawingSettings),
      drawing(document.Universe(), settings,
              [this](std::string_view text) { return structureTextWidth(text, int(settings.gridUnit)); }),
      lower(new StructureCanvas(document, settings, drawing)),
      active(lower) {
    addWidget(lower);
    setChildrenCollapsible(false);
    document.KeepPlaces(drawing);
}

void StructureViews::ReloadDrawing() {
    drawing.Refresh();
    document.KeepPlaces(drawing);
    for (StructureCanvas* canvas : Canvases()) canvas->DrawingChanged();
}

std::vector<StructureCanvas*> StructureViews::Canvases() const {
    return upper ? std::vector{upper, lower} : std::vector{lower};
}

void StructureViews::AddCanvas(StructureCanvas* canvas) {
    canvas->installEventFilter(this);
    connect(canvas, &StructureCanvas::tableScrolled, this, [this] {
        document.SetView(int(UniverseView::firstColumns), drawing.FirstColumnsText());
        for (StructureCanvas* shown : Canvases()) shown->Repaint();
    });
    connect(canvas, &StructureCanvas::dragged, this, [this, canvas] {
        for (StructureCanvas* shown : Canvases()) {
            if (shown != canvas) shown->ShowDragOf(*canvas);
        }
    });
    Q_EMIT canvasAdded(canvas);
}

// The filter is installed on canvases only, which is what makes the cast valid. The event still
// goes on to the canvas, which shows its caret on it.
bool StructureViews::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusIn) {
        active = static_cast<StructureCanvas*>(watched);
        if (lists) lists->Leave();
    }
    return QSplitter::eventFilter(watched, event);
}

void StructureViews::AddUpper(QWidget* widget) {
    insertWidget(0, widget);
    // ShowLists sets its member before it calls this, or the comparison would fail. Of a height of
    // 800 the lists get 200, a second view 400.
    const int upperHeight = widget == lists ? height() / 4 : height() / 2;
    setSizes({upperHeight, height() - upperHeight});
}

void StructureViews::ShowLists(bool areShown) {
    if (areShown == bool(lists)) return;
    if (!areShown) {
        // The pointer is null before the destructor runs, so a focus event during the deletion
        // finds no lists to leave.
        delete std::exchange(lists, nullptr);
        return;
    }
    // This and the call of ShowLists in Split can't go round in circles, as each passes false and
    // returns from that branch.
    Split(false);
    lists = new StructureListArea(document);
    AddUpper(lists);
    connect(lists, &StructureListArea::entered, this, [this] { active->HideCaret(); });
    Q_EMIT listsAdded(lists);
}

void StructureViews::Split(bool isSplit) {
    if (isSplit == bool(upper)) return;
    if (!isSplit) {
        // Canvas() dereferences the active view, so it must not point to the upper one once that
        // is deleted.
        active = lower;
        delete std::exchange(upper, nullptr);
        return;
    }
    ShowLists(false);
    upper = new StructureCanvas(document, settings, drawing);
    upper->ShowView(lower->View());
    AddUpper(upper);
    AddCanvas(upper);
}

// ---- The layout in the universe

void StructureViews::RestoreLayout() {
    // Nobody can be connected to canvasAdded while the constructor runs, so the lower canvas is
    // announced here.
    AddCanvas(lower);
    const auto& views = document.Universe().view;
    auto textOf = [&](UniverseView view) {
        auto stored = views.find(int(view));
        return stored == views.end() ? "" : stored->second;
    };
    StructureLayout layout = StructureLayout::FromText(textOf(UniverseView::structureLayout));
    lower->ShowView(DrawingView::FromText(textOf(UniverseView::drawing)));
    if (layout.areListsShown) {
        ShowLists(true);
        if (layout.listWidths[0] > 0) lists->setSizes({layout.listWidths.begin(), layout.listWidths.end()});
    } else if (layout.upperHeight > 0) {
        Split(true);
        upper->ShowView(DrawingView::FromText(textOf(UniverseView::upperDrawing)));
    }
    if (count() > 1 && layout.upperHeight > 0) setSizes({layout.upperHeight, layout.lowerHeight});
}

void StructureViews::StoreLayout() {
    StructureLayout layout;
    layout.areListsShown = lists;
    if (count() > 1) {
        layout.upperHeight = sizes()[0];
        layout.lowerHeight = sizes()[1];
    }
    if (lists) std::ranges::copy(lists->sizes(), layout.listWidths.begin());
    document.SetView(int(UniverseView::structureLayout), layout.ToText());
    document.SetView(int(UniverseView::drawing), lower->View().ToText());
    // Without an upper canvas its last stored view stays in the universe.
    if (upper) document.SetView(int(UniverseView::upperDrawing), upper->View().ToText());
}
