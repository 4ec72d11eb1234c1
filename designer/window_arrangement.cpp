/*
 * Arranges the windows of the open universes in a cascade or in tiles, where the windows of one
 * universe share a cell. arrangeWindows collects the windows from front to back, measures the
 * area, lets cascadeWindows or tileWindows calculate the places, and then moves the windows. The
 * calculation knows only numbers and no widgets; its pairs stay in the order of the collected
 * universes, so that results can be matched by index.
 */
#include "designer/window_arrangement.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QStyle>
#include <algorithm>

#include "designeragent/windows/universe_windows.h"

// A window without its partner gets the whole cell. Otherwise the first one gets a quarter, or
// leastWidth if that is more, but leastWidth can't push it beyond half. With a leastWidth of 250,
// a cell of 1200 gives it 300, one of 800 gives 250, and one of 400 gives 200.
static void place(WindowPair& pair, const Rectangle& cell, int leastWidth) {
    pair.first = pair.second = cell;
    if (!pair.hasFirst || !pair.hasSecond) return;
    int width = std::max(cell.Width() / 4, std::min(leastWidth, cell.Width() / 2));
    pair.first.right = pair.second.left = cell.left + width;
}

void cascadeWindows(std::vector<WindowPair>& pairs, const ArrangedArea& area, int step) {
    int height = area.height - (area.hasMinimised ? area.captionHeight + 2 : 0);
    int count = int(pairs.size());
    // The steps may use about a third of the height: 600 with a step of 25 has 8 slots, or 3 if
    // there are just 3 pairs. The inner max keeps the range valid for clamp when there are no
    // pairs. The step must be above 0.
    int slots = std::clamp(height / (3 * step), 1, std::max(count, 1));
    for (int i = 0; i < count; i++) {
        int slot = i % slots;
        // With 3 slots and a step of 25, slot 0 starts at 0 and ends 50 before the right and lower
        // edges, while slot 2 starts at 50 and reaches them. So the cells of a cascade have the
        // same size.
        int behind = (slots - slot - 1) * step;
        Rectangle cell{slot * step, slot * step, area.width - behind, height - behind};
        // Places are given out from the back, so pairs[0], the foremost, gets the last one.
        place(pairs[std::size_t(count - 1 - i)], cell, area.leastWidth);
    }
}

void tileWindows(std::vector<WindowPair>& pairs, const ArrangedArea& area, TileDirection direction) {
    int count = int(pairs.size());
    int height = area.height - (area.hasMinimised ? area.captionHeight - 2 : 0);
    // Without pairs, a horizontal tiling would have 0 rows, and the remainder below would divide
    // by zero.
    if (count == 0 || area.width < 1 || height < 1) return;
    // The largest number whose square isn't above count. For 7 pairs it is 2: horizontal tiling
    // has 2 columns of 3 and 4 rows, vertical tiling has 3 columns of 2, 2 and 3.
    int root = 1;
    while ((root + 1) * (root + 1) <= count) root++;
    int columns = direction == TileDirection::horizontal ? root : count / root;
    int rows = direction == TileDirection::horizontal ? count / root : root;
    int extra = count % rows;  // the last columns have one row more
    std::size_t next = 0;
    for (int column = 0; column < columns; column++) {
        bool hasExtra = columns - column <= extra;
        int columnRows = rows + hasExtra;
        int cellWidth = area.width / columns;
        // Many rows may need more than the height: 4 rows in 160 with a leastHeight of 50 take
        // 200, and the last one goes beyond the lower edge.
        int cellHeight = std::max(height / columnRows, area.leastHeight);
        for (int row = 0; row < columnRows && next < pairs.size(); row++) {
            int left = column * cellWidth, top = row * cellHeight;
            place(pairs[next++], {left, top, left + cellWidth, top + cellHeight}, area.leastWidth);
        }
    }
}

namespace {

// The windows of one universe that take part; a null pointer is one that is minimised or wasn't
// found.
struct ArrangedUniverse {
    UniverseWindows* universe;
    QMdiSubWindow* first = nullptr;
    QMdiSubWindow* second = nullptr;
};

}  // namespace

// The windows must come from front to back. A universe is added when its first window turns up, so
// it stands where its foremost window does.
static std::vector<ArrangedUniverse> universesFromFront(const QList<QMdiSubWindow*>& windows,
                                                        const std::vector<UniverseWindows*>& universes) {
    std::vector<ArrangedUniverse> arranged;
    for (QMdiSubWindow* window : windows) {
        auto universe = std::ranges::find_if(universes, [&](const UniverseWindows* open) {
            return std::ranges::count(open->Windows(), window) > 0;
        });
        if (universe == universes.end() || window->isMinimized()) continue;
        // A maximised window has to become a normal one before it can take its place among the
        // others.
        if (window->isMaximized()) window->showNormal();
        auto pair = std::ranges::find(arranged, *universe, &ArrangedUniverse::universe);
        if (pair == arranged.end()) pair = arranged.insert(arranged.end(), {*universe});
        ((*universe)->Windows().front() == window ? pair->first : pair->second) = window;
    }
    return arranged;
}

// Each window moved is raised above those before it, so the order of calls decides the stacking.
static void move(QMdiSubWindow* window, const Rectangle& to) {
    if (!window) return;
    window->setGeometry(to.left, to.top, to.Width(), to.Height());
    window->raise();
}

void arrangeWindows(QMdiArea& area, const std::vector<UniverseWindows*>& universes, DesignerCommand command) {
    QList<QMdiSubWindow*> windows = area.subWindowList(QMdiArea::StackingOrder);
    // Qt lists the stacking order from the back, but the functions here expect the front first.
    std::ranges::reverse(windows);
    std::vector<ArrangedUniverse> arranged = universesFromFront(windows, universes);
    std::vector<WindowPair> pairs;
    for (const ArrangedUniverse& pair : arranged)
        pairs.push_back({pair.first != nullptr, pair.second != nullptr});

    ArrangedArea room{.width = area.viewport()->width(), .height = area.viewport()->height()};
    room.captionHeight = area.style()->pixelMetric(QStyle::PM_TitleBarHeight);
    // The widest need of the first windows counts for all pairs.
    for (const ArrangedUniverse& pair : arranged)
        if (pair.first) room.leastWidth = std::max(room.leastWidth, pair.first->minimumSizeHint().width());
    room.leastHeight = 2 * room.captionHeight;
    room.hasMinimised = std::ranges::any_of(windows, &QMdiSubWindow::isMinimized);
    // One step uncovers the caption and frame of the window behind.
    const int step = room.captionHeight + area.style()->pixelMetric(QStyle::PM_MdiSubWindowFrameWidth);
    if (command == DesignerCommand::cascade)
        cascadeWindows(pairs, room, step);
    else if (command == DesignerCommand::tileHorizontally)
        tileWindows(pairs, room, TileDirection::horizontal);
    else
        tileWindows(pairs, room, TileDirection::vertical);
    // From the back to the front, so that no universe comes between the windows of another.
    for (std::size_t i = pairs.size(); i-- > 0;) {
        // The first window is raised after the second, so that of the foremost universe ends on
        // top.
        move(arranged[i].second, pairs[i].second);
        move(arranged[i].first, pairs[i].first);
    }
}
