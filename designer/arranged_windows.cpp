#include "designer/arranged_windows.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QStyle>
#include <algorithm>

#include "designeragent/windows/universe_windows.h"

namespace {

struct ArrangedUniverse {
    UniverseWindows* universe;
    QMdiSubWindow* first = nullptr;
    QMdiSubWindow* second = nullptr;
};

}  // namespace

static std::vector<ArrangedUniverse> universesFromFront(const QList<QMdiSubWindow*>& windows,
                                                        const std::vector<UniverseWindows*>& universes) {
    std::vector<ArrangedUniverse> arranged;
    for (QMdiSubWindow* window : windows) {
        auto universe = std::ranges::find_if(universes, [&](const UniverseWindows* open) {
            return std::ranges::count(open->Windows(), window) > 0;
        });
        if (universe == universes.end() || window->isMinimized()) continue;
        if (window->isMaximized()) window->showNormal();
        auto pair = std::ranges::find(arranged, *universe, &ArrangedUniverse::universe);
        if (pair == arranged.end()) pair = arranged.insert(arranged.end(), {*universe});
        ((*universe)->Windows().front() == window ? pair->first : pair->second) = window;
    }
    return arranged;
}

static void move(QMdiSubWindow* window, const Rectangle& to) {
    if (!window) return;
    window->setGeometry(to.left, to.top, to.Width(), to.Height());
    window->raise();
}

void arrangeWindows(QMdiArea& area, const std::vector<UniverseWindows*>& universes,
                    const ArrangementRule& rule) {
    QList<QMdiSubWindow*> windows = area.subWindowList(QMdiArea::StackingOrder);
    std::ranges::reverse(windows);
    std::vector<ArrangedUniverse> arranged = universesFromFront(windows, universes);
    std::vector<WindowPair> pairs;
    for (const ArrangedUniverse& pair : arranged)
        pairs.push_back({pair.first != nullptr, pair.second != nullptr});

    ArrangedArea place{.width = area.viewport()->width(), .height = area.viewport()->height()};
    place.captionHeight = area.style()->pixelMetric(QStyle::PM_TitleBarHeight);
    for (const ArrangedUniverse& pair : arranged)
        if (pair.first) place.leastWidth = std::max(place.leastWidth, pair.first->minimumSizeHint().width());
    place.leastHeight = 2 * place.captionHeight;
    place.hasMinimised = std::ranges::any_of(windows, &QMdiSubWindow::isMinimized);
    rule(pairs, place);
    // From the back to the front, so that no universe comes between the windows of another.
    for (std::size_t i = pairs.size(); i-- > 0;) {
        move(arranged[i].second, pairs[i].second);
        move(arranged[i].first, pairs[i].first);
    }
}
