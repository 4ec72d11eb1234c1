#include "editor/windows/change_value_dialog.h"

#include "ui_change_value_dialog.h"

static QString lineEndIn(const QString& value) {
    for (const char* end : {"\r\n", "\n", "\r"})
        if (value.contains(end)) return end;
    return "\r\n";
}

CChangeValueDialog::CChangeValueDialog(QWidget* parent, const QString& name, const QString& value)
    : QDialog(parent), lineEnd(lineEndIn(value)), ui(std::make_unique<Ui::ChangeValueDialog>()) {
    ui->setupUi(this);
    ui->name->setText(name);
    ui->value->setPlainText(value);
    ui->value->document()->setModified(false);
    ui->value->selectAll();
    ui->value->setFocus();
}

CChangeValueDialog::~CChangeValueDialog() = default;

bool CChangeValueDialog::HasChanged() const {
    return ui->value->document()->isModified();
}

QString CChangeValueDialog::Value() const {
    return ui->value->toPlainText().replace("\n", lineEnd);
}
