// Times the drawing of a universe with 5,000 tables and 6,000 joins: drawing_speed FOLDER
// Each line of its output has the seconds that something takes, its goal, and what it is.

#include <QApplication>
#include <QMouseEvent>
#include <QScrollBar>
#include <chrono>
#include <functional>
#include <iostream>

#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/structure/structure_views.h"
#include "reporting/universe/join_text.h"

namespace {

constexpr int tableCount = 5000, joinCount = 6000, rounds = 20;
constexpr double frameGoal = 1.0 / 60, changeGoal = 0.1, arrangingGoal = 1, openingGoal = 2;

void addTablesAndJoins(reporting::Universe& universe) {
    auto nameOf = [](int number) { return "table_" + std::to_string(number); };
    for (int i = 0; i < tableCount; i++) {
        reporting::TableValues table{.name = nameOf(i)};
        for (const char* column : {"id", "parent_id", "name", "size_", "day_"})
            table.columns.push_back({.name = column + std::to_string(i % 100)});
        universe.Tables().Add(std::move(table));
    }
    for (int i = 1; i <= joinCount; i++) {
        int from = i % tableCount, to = i < tableCount ? i / 10 : (i * 7) % tableCount;
        universe.Joins().Add(reporting::makeJoin(universe, nameOf(from) + ".parent_id" +
                                                               std::to_string(from % 100) + "=" + nameOf(to) +
                                                               ".id" + std::to_string(to % 100)));
    }
}

void saveLargeUniverse(const std::string& path) {
    UniverseDocument document;
    document.Run("Insert Tables", [&](reporting::Universe& universe) { addTablesAndJoins(universe); });
    document.Save(path);
}

double secondsOf(const std::function<void()>& action) {
    auto begin = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

void report(double seconds, double goal, const char* title) {
    std::cout << seconds << ' ' << goal << ' ' << title << std::endl;
}

// The slowest but one of several steps: the machine has other work too.
void reportFrames(const char* title, const std::function<void(int)>& step) {
    std::vector<double> times;
    for (int i = 0; i < rounds; i++) times.push_back(secondsOf([&] { step(i); }));
    std::ranges::sort(times);
    report(times[rounds - 2], frameGoal, title);
}

class Mouse {
public:
    explicit Mouse(StructureCanvas& moved) : canvas(moved) {}
    void Send(QEvent::Type type, const QPointF& place) {
        Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, place, canvas.viewport()->mapToGlobal(place), button, Qt::LeftButton, {});
        QApplication::sendEvent(canvas.viewport(), &event);
    }

private:
    StructureCanvas& canvas;
};

void measureViews(StructureCanvas& canvas) {
    auto scroll = [&](int) {
        canvas.verticalScrollBar()->setValue(canvas.verticalScrollBar()->value() + 40);
        canvas.viewport()->repaint();
    };
    reportFrames("scroll", scroll);
    reportFrames("zoom", [&](int step) {
        canvas.SetZoomIndex(step % (DrawingView::largestZoom + 1));
        canvas.viewport()->repaint();
    });
    canvas.SetZoomIndex(0);
    reportFrames("scroll at the smallest zoom", scroll);
    canvas.SetZoomIndex(DrawingView::usualZoom);
}

void measureDrag(const char* title, UniverseDocument& document, StructureCanvas& canvas,
                 reporting::Selection dragged) {
    document.Select(std::move(dragged));
    canvas.ShowSelection();
    const TableShape& first = canvas.Drawing().Tables().front();
    Mouse mouse(canvas);
    QPointF place = canvas.PlaceOf({first.x + 5, first.y + 5});
    mouse.Send(QEvent::MouseButtonPress, place);
    reportFrames(title, [&](int step) {
        mouse.Send(QEvent::MouseMove, place + QPointF(5 * step, 3 * step));
        canvas.viewport()->repaint();
    });
    mouse.Send(QEvent::MouseMove, place);
    mouse.Send(QEvent::MouseButtonRelease, place);
}

void measureBand(StructureCanvas& canvas) {
    canvas.SetZoomIndex(0);
    DrawingBox bounds = canvas.Drawing().Bounds();
    Mouse mouse(canvas);
    mouse.Send(QEvent::MouseButtonPress, canvas.PlaceOf({1, 1}));
    reportFrames("draw a band around all", [&](int step) {
        mouse.Send(QEvent::MouseMove, canvas.PlaceOf({bounds.right + step, bounds.bottom + step}));
        canvas.viewport()->repaint();
    });
    mouse.Send(QEvent::MouseButtonRelease, canvas.PlaceOf({1, 1}));
    canvas.SetZoomIndex(DrawingView::usualZoom);
}

void measureChanges(UniverseDocument& document, StructureViews& views) {
    StructureCanvas& canvas = views.Canvas();
    const TableShape& table = canvas.Drawing().Tables()[tableCount / 2];
    document.Select({{reporting::ElementKind::table, table.id}});
    auto repaint = [&] {
        views.ReloadDrawing();
        canvas.viewport()->repaint();
    };
    report(secondsOf([&] {
               document.Run("Move", [&](reporting::Universe& universe) {
                   moveElements(canvas.Drawing(), universe, universe.Selected(), {24, 24});
               });
               repaint();
           }),
           changeGoal, "move a table");
    report(secondsOf([&] {
               document.Undo();
               repaint();
           }),
           changeGoal, "undo it");
    report(secondsOf([&] {
               document.Redo();
               repaint();
           }),
           changeGoal, "redo it");
    report(secondsOf([&] {
               document.Run("Arrange Tables",
                            [&](reporting::Universe& universe) { arrangeAnew(canvas.Drawing(), universe); });
               repaint();
           }),
           arrangingGoal, "arrange all tables");
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "usage: drawing_speed FOLDER\n";
        return 3;
    }
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(count, arguments);
    const std::string path = std::string(arguments[1]) + "/large.universe";
    saveLargeUniverse(path);

    DesignerSettings settings;
    std::unique_ptr<UniverseDocument> document;
    std::unique_ptr<StructureViews> views;
    report(secondsOf([&] {
               document = std::make_unique<UniverseDocument>(path);
               views = std::make_unique<StructureViews>(*document, settings);
               views->RestoreLayout();
               views->resize(1600, 1000);
               views->show();
               QApplication::processEvents();
               views->grab();
           }),
           openingGoal, "open 5,000 tables and 6,000 joins");

    StructureCanvas& canvas = views->Canvas();
    measureViews(canvas);
    measureDrag("drag all tables", *document, canvas, canvas.Drawing().AllElements());
    const reporting::ElementId first = canvas.Drawing().Tables().front().id;
    measureDrag("drag a table", *document, canvas, {{reporting::ElementKind::table, first}});
    measureBand(canvas);
    measureChanges(*document, *views);
}
