#include "windows/screen_room.h"

#include <QDialog>
#include <QEvent>
#include <QGuiApplication>
#include <QScreen>
#include <QStyle>
#include <QTabWidget>
#include <QVBoxLayout>
#include <QWindow>
#include <algorithm>

#include "windows/scrolled_page.h"

// Inside the frame and the title that the desktop draws.
static QRect roomOn(const QScreen& screen, const QWidget& window) {
    constexpr int frame = 4;  // of most desktops, at most
    int title = window.style()->pixelMetric(QStyle::PM_TitleBarHeight);
    return screen.availableGeometry().adjusted(frame, frame + title, -frame, -frame);
}

void keepOnScreen(QWidget& window) {
    if (window.isMaximized() || window.isFullScreen()) return;
    QRect place = window.geometry();
    const QScreen* screen = QGuiApplication::screenAt(place.center());
    QRect room = roomOn(screen ? *screen : *window.screen(), window);
    QSize size = place.size().boundedTo(room.size()).expandedTo(window.minimumSizeHint());
    if (size != place.size()) window.resize(size);
    if (!window.testAttribute(Qt::WA_Moved)) return;  // it gets its place when it opens
    QPoint corner(std::max(room.left(), std::min(place.left(), room.right() + 1 - size.width())),
                  std::max(room.top(), std::min(place.top(), room.bottom() + 1 - size.height())));
    if (corner != place.topLeft()) window.setGeometry(QRect(corner, size));
}

// Only the window of the desktop knows that it was maximized.
void showAgain(QWidget& window) {
    const QWindow* shown = window.windowHandle();
    if (shown && window.isMinimized())
        window.setWindowState(shown->windowStates() & ~Qt::WindowStates(Qt::WindowMinimized));
}

// All rows but the last, which holds the buttons.
static QWidget* rowsAboveButtons(QDialog& dialog, QVBoxLayout& rows) {
    auto* above = new QWidget(&dialog);
    auto* moved = new QVBoxLayout(above);
    moved->setContentsMargins(0, 0, 0, 0);
    while (rows.count() > 1) {
        int stretch = rows.stretch(0);
        QLayoutItem* row = rows.takeAt(0);
        if (row->layout()) {
            moved->addLayout(row->layout(), stretch);
        } else if (row->widget()) {
            moved->addWidget(row->widget(), stretch, row->alignment());
            delete row;
        } else {
            moved->addItem(row);
        }
    }
    rows.insertWidget(0, above);
    return above;
}

void letScrollOnLowScreen(QDialog& dialog) {
    auto* rows = qobject_cast<QVBoxLayout*>(dialog.layout());
    if (!rows || dialog.minimumSizeHint().height() <= roomOn(*dialog.screen(), dialog).height()) return;
    QWidget* focused = dialog.focusWidget();  // fields lose the focus when they move into another widget
    if (auto* pages = dialog.findChild<QTabWidget*>()) {
        for (int page = 0; page < pages->count(); page++) new ScrolledPage(*pages->widget(page));
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        pages->updateGeometry();  // hidden tabs don't hear that their pages may be lower now
        rows->activate();
    } else {
        new ScrolledPage(*rowsAboveButtons(dialog, *rows));
    }
    if (focused) focused->setFocus();
}
