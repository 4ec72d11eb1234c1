#include "editor/windows/change_value_dialog.h"

#include "ui_change_value_dialog.h"

CChangeValueDialog::CChangeValueDialog(QWidget* parent, const QString& name, const QString& value)
    : QDialog(parent), ui(std::make_unique<Ui::ChangeValueDialog>()) {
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
    return ui->value->toPlainText().replace("\n", "\r\n");
}
