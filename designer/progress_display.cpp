/*
 * Fills a status bar from a Progress object: the message at the left, and at the right the mouse
 * position, the operation, a progress bar and the keyboard indicators. The constructor sets two
 * callbacks on that object. One takes messages, the other passes each change to Show, which sets
 * its parts anew from the object's present values.
 */
#include "designer/progress_display.h"

#include <QGuiApplication>
#include <QLabel>
#include <QProgressBar>
#include <QStatusBar>

#include "designer/keyboard_indicators.h"

ProgressDisplay::ProgressDisplay(QStatusBar& statusBar, reporting::Progress& progress)
    : QObject(&statusBar), bar(statusBar), mouse(new QLabel), operation(new QLabel), range(new QProgressBar) {
    // Status tips of commands cover this message for a moment.
    auto* message = new QLabel;
    message->setObjectName("message");
    message->setTextFormat(Qt::PlainText);
    // Ignored keeps a long message from widening the window.
    message->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    message->setIndent(4);
    bar.addWidget(message, 1);
    range->setMaximumWidth(200);
    for (QWidget* part : std::initializer_list<QWidget*>{mouse, operation, range, new KeyboardIndicators})
        bar.addPermanentWidget(part);
    progress.onChange = [this](const reporting::Progress& changed) { Show(changed); };
    progress.onMessage = [message](const std::string& text) {
        message->setText(QString::fromStdString(text));
        message->setToolTip(message->text());  // shows a long text whole
    };
    Show(progress);
}

void ProgressDisplay::Show(const reporting::Progress& progress) {
    std::optional<reporting::Progress::Point> place = progress.Mouse();
    mouse->setText(place ? QString("%1,%2").arg(place->x).arg(place->y) : QString());
    QString title = progress.IsBusy() ? "Working..." : "Ready";
    // The title of a running operation takes the place of "Working...", which is left for being
    // busy without one.
    if (progress.IsRunning()) title = QString::fromStdString(progress.Title());
    operation->setText(title);
    // The range goes first, since QProgressBar ignores a value outside the range it has.
    range->setRange(progress.Low(), progress.High());
    range->setValue(progress.Position());
    range->setVisible(progress.IsRunning());
    if (std::exchange(hasWaitCursor, progress.IsBusy()) != hasWaitCursor) {
        if (hasWaitCursor)
            QGuiApplication::setOverrideCursor(Qt::WaitCursor);
        else
            QGuiApplication::restoreOverrideCursor();
    }
    // During an operation, Qt doesn't repaint by itself.
    if (progress.IsBusy() || progress.IsRunning()) bar.repaint();
}
