#include "windows/window_numbers.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>
#include <algorithm>
#include <map>

static std::map<ORX_WINDOW, QPointer<QWidget>>& windows() {
    static std::map<ORX_WINDOW, QPointer<QWidget>> numbered;
    return numbered;
}

ORX_WINDOW numberOfWindow(QWidget& window) {
    static ORX_WINDOW last = 0x80000000;
    std::erase_if(windows(), [](const auto& row) { return row.second.isNull(); });
    for (const auto& [number, known] : windows()) {
        if (known == &window) return number;
    }
    windows()[++last] = &window;
    return last;
}

QWidget* windowWithNumber(ORX_WINDOW number) {
    if (const auto row = windows().find(number); row != windows().end()) return row->second.data();
    if (number <= ORX_DESKTOP_WINDOW) return nullptr;
    const QWidgetList all = QApplication::allWidgets();
    const auto found = std::find_if(all.begin(), all.end(), [number](const QWidget* widget) {
        return widget->internalWinId() && static_cast<ORX_WINDOW>(widget->internalWinId()) == number;
    });
    return found == all.end() ? nullptr : *found;
}

bool isNumberOfWindowSystem(ORX_WINDOW number) {
    return number > ORX_DESKTOP_WINDOW && !windows().contains(number);
}
