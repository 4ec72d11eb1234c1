// Qt 6.4 crashes when an empty clipboard is pasted into a text box. Delete this file with a later Qt.

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QTextEdit>

static bool isTextBox(const QObject* object) {
    return qobject_cast<const QPlainTextEdit*>(object) || qobject_cast<const QTextEdit*>(object);
}

static bool isEmpty(QClipboard::Mode mode) {
    const QMimeData* data = QApplication::clipboard()->mimeData(mode);
    return !data || data->formats().isEmpty();
}

namespace {

class EmptyPasteFilter : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() == QEvent::KeyPress)
            return static_cast<QKeyEvent*>(event)->matches(QKeySequence::Paste) && isTextBox(watched) &&
                   isEmpty(QClipboard::Clipboard);
        // The middle button pastes the primary selection.
        if (event->type() == QEvent::MouseButtonRelease)
            return static_cast<QMouseEvent*>(event)->button() == Qt::MiddleButton &&
                   isTextBox(watched->parent()) && isEmpty(QClipboard::Selection);
        return false;
    }
};

}  // namespace

static void filterEmptyPastes() {
    // A macro on another thread may have loaded this library.
    QMetaObject::invokeMethod(qApp, [] { qApp->installEventFilter(new EmptyPasteFilter(qApp)); });
}
Q_COREAPP_STARTUP_FUNCTION(filterEmptyPastes)
