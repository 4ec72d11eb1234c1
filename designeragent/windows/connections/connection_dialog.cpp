#include "designeragent/windows/connections/connection_dialog.h"

#include <QFileDialog>
#include <QPushButton>
#include <algorithm>
#include <tuple>

#include "designeragent/windows/connections/connection_manager.h"
#include "designeragent/windows/connections/connection_question.h"
#include "designeragent/windows/connections/ui_connection_dialog.h"
#include "reporting/connections/connection_passwords.h"

namespace reporting {

ConnectionDialog::ConnectionDialog(QWidget* parent, ConnectionList& ofConnections,
                                   const QString& connectionName)
    : QDialog(parent),
      controls(std::make_unique<Ui::ConnectionDialog>()),
      connections(ofConnections),
      formerName(connectionName.toStdString()),
      drivers(installedDrivers()) {
    controls->setupUi(this);
    setWindowTitle(formerName.empty() ? "New Connection" : "Connection " + connectionName);
    for (const std::string& driver : drivers) Offer(driver);
    for (const std::string& source : dataSources()) Offer("", source);

    const NamedConnection* present = formerName.empty() ? nullptr : connections.Find(formerName);
    if (present) {
        ConnectionEdit edit(*present);
        controls->name->setText(QString::fromStdString(edit.name));
        ShowDriverOf(edit);
        controls->file->setText(QString::fromStdString(edit.file));
        controls->server->setText(QString::fromStdString(edit.server));
        controls->port->setText(QString::fromStdString(edit.port));
        controls->database->setText(QString::fromStdString(edit.database));
        controls->user->setText(QString::fromStdString(edit.user));
        controls->password->setText(QString::fromStdString(edit.password));
        controls->keepsPassword->setChecked(edit.keepsPassword);
        controls->attributes->setText(QString::fromStdString(edit.attributes));
        controls->parameters->setPlainText(QString::fromStdString(edit.parameters));
    }
    controls->problem->hide();
    connect(controls->choose, &QPushButton::clicked, this, [this] {
        QString chosen = QFileDialog::getOpenFileName(this, "Database File", controls->file->text());
        if (!chosen.isEmpty()) controls->file->setText(chosen);
    });
    connect(controls->test, &QPushButton::clicked, this, &ConnectionDialog::Test);
    connect(controls->ends, &QDialogButtonBox::accepted, this, &ConnectionDialog::accept);
    connect(controls->ends, &QDialogButtonBox::rejected, this, &ConnectionDialog::reject);
    if (ConnectionManager::onNewDialog) ConnectionManager::onNewDialog(*this, "Connection");
}

ConnectionDialog::~ConnectionDialog() = default;

QString ConnectionDialog::Name() const {
    return controls->name->text().trimmed();
}

void ConnectionDialog::Offer(const std::string& driver, const std::string& dataSource) {
    offered.emplace_back(driver, dataSource);
    controls->driver->addItem(
        QString::fromStdString(dataSource.empty() ? driver : dataSource + " (data source)"));
}

// It may be gone from the machine, which is said at OK.
void ConnectionDialog::ShowDriverOf(const ConnectionEdit& edit) {
    auto present = std::pair(edit.driver, edit.dataSource);
    if (std::ranges::find(offered, present) == offered.end()) Offer(edit.driver, edit.dataSource);
    controls->driver->setCurrentIndex(int(std::ranges::find(offered, present) - offered.begin()));
}

ConnectionEdit ConnectionDialog::Edited() const {
    ConnectionEdit edit;
    edit.name = controls->name->text().toStdString();
    if (int choice = controls->driver->currentIndex(); choice >= 0)
        std::tie(edit.driver, edit.dataSource) = offered[std::size_t(choice)];
    edit.file = controls->file->text().toStdString();
    edit.server = controls->server->text().toStdString();
    edit.port = controls->port->text().toStdString();
    edit.database = controls->database->text().toStdString();
    edit.user = controls->user->text().toStdString();
    edit.password = controls->password->text().toStdString();
    edit.keepsPassword = controls->keepsPassword->isChecked();
    edit.attributes = controls->attributes->text().toStdString();
    edit.parameters = controls->parameters->toPlainText().toStdString();
    return edit;
}

void ConnectionDialog::ShowProblem(const std::string& text) {
    controls->problem->setText(QString::fromStdString(text));
    controls->problem->show();
    resize(size().expandedTo({0, layout()->totalHeightForWidth(width())}));
}

void ConnectionDialog::Test() {
    try {
        ConnectionEdit edit = Edited();
        if (edit.name.empty()) edit.name = "test";
        edit.keepsPassword = true;
        ShowProblem(testInWindow(edit.Result(drivers)));
    } catch (const std::runtime_error& failure) {
        ShowProblem(failure.what());
    }
}

void ConnectionDialog::accept() {
    try {
        ConnectionEdit edit = Edited();
        NamedConnection edited = edit.Result(drivers);
        connections.Store(formerName, edited);
        if (!edit.keepsPassword && !edit.password.empty()) givenPasswords()[edited.text] = edit.password;
        QDialog::accept();
    } catch (const std::runtime_error& failure) {
        ShowProblem(failure.what());
    }
}

}  // namespace reporting
