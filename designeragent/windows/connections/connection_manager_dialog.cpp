#include "designeragent/windows/connections/connection_manager_dialog.h"

#include "designeragent/windows/connections/connection_choice.h"
#include "designeragent/windows/connections/connection_question.h"
#include "designeragent/windows/connections/ui_connection_manager_dialog.h"
#include "designeragent/windows/item_views.h"
#include "windows/question_box.h"

namespace reporting {

ConnectionManagerDialog::ConnectionManagerDialog(QWidget* parent, ConnectionManager& ofConnections,
                                                 const NamedConnection* selected)
    : DesignerDialog(parent, "Dsgn Connections"),
      controls(std::make_unique<Ui::ConnectionManagerDialog>()),
      manager(ofConnections) {
    controls->setupUi(this);
    connect(controls->connections, &QListWidget::currentRowChanged, this,
            &ConnectionManagerDialog::ShowButtons);
    onItemOpened(*controls->connections, [this] { Edit(); });
    connect(controls->add, &QPushButton::clicked, this, [this] {
        if (auto name = manager.New(this)) ShowConnections(manager.connections.Find(*name));
    });
    connect(controls->edit, &QPushButton::clicked, this, &ConnectionManagerDialog::Edit);
    connect(controls->remove, &QPushButton::clicked, this, &ConnectionManagerDialog::Remove);
    connect(controls->test, &QPushButton::clicked, this, &ConnectionManagerDialog::Test);
    connect(controls->ends, &QDialogButtonBox::rejected, this, &ConnectionManagerDialog::reject);
    ShowConnections(selected);
}

ConnectionManagerDialog::~ConnectionManagerDialog() = default;

const NamedConnection* ConnectionManagerDialog::Selected() const {
    int row = controls->connections->currentRow();
    return row < 0 ? nullptr : &manager.connections.All()[std::size_t(row)];
}

void ConnectionManagerDialog::ShowConnections(const NamedConnection* selected) {
    controls->connections->clear();
    for (const NamedConnection& connection : manager.connections.All()) {
        controls->connections->addItem(shownName(connection));
        if (&connection == selected) controls->connections->setCurrentRow(controls->connections->count() - 1);
    }
    if (!Selected() && controls->connections->count() > 0) controls->connections->setCurrentRow(0);
    if (controls->connections->count() == 0) controls->add->setFocus();
    ShowButtons();
}

void ConnectionManagerDialog::ShowButtons() {
    const NamedConnection* selected = Selected();
    controls->edit->setEnabled(canBeEdited(selected));
    controls->remove->setEnabled(selected && selected->kind == ConnectionKind::own);
    controls->test->setEnabled(selected);
    controls->outcome->setText(adviceAbout(manager.connections, selected));
}

void ConnectionManagerDialog::Edit() {
    const NamedConnection* selected = Selected();
    if (!canBeEdited(selected)) return;
    if (auto name = manager.Edit(this, *selected)) ShowConnections(manager.connections.Find(*name));
}

void ConnectionManagerDialog::Remove() {
    std::string name = Selected()->name;
    QString question = QString("Delete the connection %1? Universes that use it keep a copy.");
    if (!confirmLoss(this, windowTitle(), question.arg(QString::fromStdString(name)), "Delete")) return;
    try {
        manager.connections.Remove(name);
        ShowConnections(nullptr);
    } catch (const std::runtime_error& failure) {
        controls->outcome->setText(failure.what());
    }
}

void ConnectionManagerDialog::Test() {
    controls->outcome->setText(QString::fromStdString(testWithAccount(*Selected())));
}

}  // namespace reporting
