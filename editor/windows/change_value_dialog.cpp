/*
 * Edits a value as plain text and hands it to take as engine text. The constructor notes the line
 * end and whether the value has characters that do not fit the engine, as both decide how the text
 * is converted back. Closing goes through accept(), which skips take for an unchanged value.
 */
#include "editor/windows/change_value_dialog.h"

#include <QKeyEvent>

#include "editor/windows/ui_change_value_dialog.h"
#include "windows/engine_text.h"

// "\r\n" is looked for first because it contains both others. A value without line ends gets
// "\r\n".
static QString lineEndIn(const QString& value) {
    for (const char* end : {"\r\n", "\n", "\r"})
        if (value.contains(end)) return end;
    return "\r\n";
}

ChangeValueDialog::ChangeValueDialog(QWidget* parent, const QString& name, const QString& value)
    : QDialog(parent),
      lineEnd(lineEndIn(value)),
      hasForeignCharacters(!platform::fitsEngine(value.toStdString())),
      ui(std::make_unique<Ui::ChangeValueDialog>()) {
    ui->setupUi(this);
    ui->name->setText(name);
    ui->value->setPlainText(value);
    // HasChanged reads this flag, so it must be clear once the value is filled in.
    ui->value->document()->setModified(false);
    ui->value->selectAll();
    ui->value->setFocus();
    ui->value->installEventFilter(this);
}

ChangeValueDialog::~ChangeValueDialog() = default;

// Enter ends the dialog, Shift+Enter begins a line.
bool ChangeValueDialog::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::KeyPress) {
        const auto& key = static_cast<QKeyEvent&>(*event);
        bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        if (isEnter && !(key.modifiers() & Qt::ShiftModifier)) {
            accept();
            return true;
        }
    }
    return QDialog::eventFilter(watched, event);
}

bool ChangeValueDialog::HasChanged() const {
    return ui->value->document()->isModified();
}

QString ChangeValueDialog::Value() const {
    return ui->value->toPlainText().replace("\n", lineEnd);
}

void ChangeValueDialog::accept() {
    const std::string value = hasForeignCharacters ? toEngineName(Value()) : toEngineText(Value());
    if (!HasChanged() || take(value)) return QDialog::accept();
    activateWindow();  // needed without a window manager
}
