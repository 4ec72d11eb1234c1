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

static bool hasNumber(const QWidget& window) {
    return std::any_of(windows().begin(), windows().end(),
                       [&window](const auto& row) { return row.second == &window; });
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
    if (number == 0) return nullptr;
    // On Wayland, Qt numbers windows from 1, which is the number of the desktop too. The host's first window
    // has precedence.
    const QWidgetList all = QApplication::allWidgets();
    const auto found = std::find_if(all.begin(), all.end(), [number](const QWidget* widget) {
        return static_cast<ORX_WINDOW>(widget->internalWinId()) == number && !hasNumber(*widget);
    });
    return found == all.end() ? nullptr : *found;
}

bool isNumberOfWindowSystem(ORX_WINDOW number) {
    return number != 0 && !windows().contains(number);
}
