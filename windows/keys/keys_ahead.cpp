/*
 * Catches keys typed into the program's other windows while a newly shown dialog isn't active yet,
 * and hands them to the dialog through sendKey. The filter sits on the whole application and
 * removes itself once the dialog is activated or hidden, or a mouse button is pressed.
 */
#include "windows/keys/keys_ahead.h"

#include <QApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QWindow>

#include "windows/keys/send_key.h"

namespace {

class KeysAhead : public QObject {
public:
    explicit KeysAhead(QDialog& keysOwner) : QObject(&keysOwner), dialog(keysOwner) {
        qApp->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        const QEvent::Type type = event->type();
        const bool hasKeyboard =
            receiver == &dialog && (type == QEvent::WindowActivate || type == QEvent::Hide);
        if (hasKeyboard || type == QEvent::MouseButtonPress) {  // or the user has gone elsewhere
            qApp->removeEventFilter(this);
            deleteLater();
            return false;
        }
        if (type != QEvent::KeyPress && type != QEvent::KeyRelease) return false;
        // A key event reaches the filter for its QWindow first and for widgets after that. Taking
        // it at the QWindow avoids sending it twice. What sendKey delivers comes through the
        // dialog's own window handle and has to pass, or it would be redirected again without end.
        if (!receiver->isWindowType() || receiver == dialog.windowHandle()) return false;
        const auto& key = static_cast<const QKeyEvent&>(*event);
        sendKey(dialog.windowHandle(), type, key.key(), key.modifiers(), key.text(), key.isAutoRepeat());
        return true;
    }

private:
    QDialog& dialog;
};

}  // namespace

// Qt does so once the dialog has the keyboard.
static void focusFirstField(const QDialog& dialog) {
    QWidget* field = dialog.nextInFocusChain();
    while (field != &dialog &&
           !(field->isVisible() && field->isEnabled() && field->focusPolicy() & Qt::TabFocus))
        field = field->nextInFocusChain();
    field->setFocus();
}

void showForKeys(QDialog& dialog) {
    dialog.show();
    dialog.raise();
    dialog.activateWindow();
    if (dialog.isActiveWindow()) return;
    if (!dialog.focusWidget()) focusFirstField(dialog);
    new KeysAhead(dialog);
}
