#include "windows/window_numbers.h"

#include <QPointer>
#include <QWidget>
#include <map>

static std::map<ORX_WINDOW, QPointer<QWidget>>& windows() {
    static std::map<ORX_WINDOW, QPointer<QWidget>> numbered;
    return numbered;
}

ORX_WINDOW numberOfWindow(QWidget& window) {
    static ORX_WINDOW last = ORX_DESKTOP_WINDOW;
    std::erase_if(windows(), [](const auto& row) { return row.second.isNull(); });
    for (const auto& [number, known] : windows()) {
        if (known == &window) return number;
    }
    windows()[++last] = &window;
    return last;
}

QWidget* windowWithNumber(ORX_WINDOW number) {
    const auto row = windows().find(number);
    return row == windows().end() ? nullptr : row->second.data();
}
