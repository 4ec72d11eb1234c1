/*
 * Edits one connection through a ConnectionEdit, which Show spreads over the controls and Edited
 * collects again. The chosen driver decides which fields are enabled, and Edited treats disabled
 * ones as empty. Test and accept both turn the edit into a NamedConnection and first ask about
 * foreign attributes, but only accept stores it. Runtime errors on the way appear as a problem in
 * the dialog, which stays open.
 */
#include "designeragent/windows/connections/connection_dialog.h"

#include <QFileDialog>
#include <QPushButton>
#include <algorithm>
#include <tuple>

#include "designeragent/windows/connections/connection_question.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/databases/database_product.h"
#include "reporting/databases/installed_drivers.h"
#include "windows/question_box.h"

namespace reporting {

// Only a connection of the user's own sets the former name. One that came with a universe leaves
// it empty, so it is stored as a new connection.
ConnectionDialog::ConnectionDialog(QWidget* parent, ConnectionList& ofConnections,
                                   const NamedConnection& present)
    : DesignerDialog(parent, "Dsgn Connection"),
      connections(ofConnections),
      formerName(present.kind == ConnectionKind::own ? present.name : ""),
      isForeign(present.kind == ConnectionKind::universe),
      drivers(installedDrivers()) {
    controls.setupUi(this);
    setWindowTitle(present.name.empty() ? "New Connection"
                                        : "Connection " + QString::fromStdString(present.name));
    // Drivers are offered before data sources, so a position in drivers is also the position in
    // the combo box. TakeFile depends on that.
    for (const std::string& driver : drivers) Offer(driver);
    for (const std::string& source : dataSources()) Offer("", source);
    if (!present.name.empty()) Show(ConnectionEdit(present));
    ShowFieldsOfDriver();
    // Must follow ShowFieldsOfDriver, as Edited skips disabled fields. Taken earlier, it could
    // contain text that accept no longer finds, and an untouched connection would look changed.
    opened = Edited();
    if (isForeign && !opened.user.empty()) controls.password->setFocus();  // only that is missing
    connect(controls.driver, &QComboBox::currentIndexChanged, this, &ConnectionDialog::ShowFieldsOfDriver);
    connect(controls.choose, &QPushButton::clicked, this, [this] {
        QString chosen = QFileDialog::getOpenFileName(this, "Database File", controls.file->text());
        if (!chosen.isEmpty()) TakeFile(chosen);
    });
    connect(controls.test, &QPushButton::clicked, this, &ConnectionDialog::Test);
}

void ConnectionDialog::Show(const ConnectionEdit& edit) {
    controls.name->setText(QString::fromStdString(edit.name));
    ShowDriverOf(edit);
    controls.file->setText(QString::fromStdString(edit.file));
    controls.server->setText(QString::fromStdString(edit.server));
    controls.port->setText(QString::fromStdString(edit.port));
    controls.database->setText(QString::fromStdString(edit.database));
    controls.user->setText(QString::fromStdString(edit.user));
    controls.password->setText(QString::fromStdString(edit.password));
    controls.keepsPassword->setChecked(edit.keepsPassword);
    controls.attributes->setText(QString::fromStdString(edit.attributes));
    controls.parameters->setPlainText(QString::fromStdString(edit.parameters));
}

QString ConnectionDialog::Name() const {
    return controls.name->text().trimmed();
}

void ConnectionDialog::Offer(const std::string& driver, const std::string& dataSource) {
    offered.emplace_back(driver, dataSource);
    controls.driver->addItem(
        QString::fromStdString(dataSource.empty() ? driver : dataSource + " (data source)"));
}

// Lists the driver or data source also if it isn't installed here. OK then says so.
void ConnectionDialog::ShowDriverOf(const ConnectionEdit& edit) {
    auto present = std::pair(edit.driver, edit.dataSource);
    // The missing entry goes to the end, so the positions of the installed drivers stay valid.
    if (std::ranges::find(offered, present) == offered.end()) Offer(edit.driver, edit.dataSource);
    controls.driver->setCurrentIndex(int(std::ranges::find(offered, present) - offered.begin()));
}

// Empty: a data source is chosen, or no driver is installed.
std::string ConnectionDialog::Driver() const {
    int choice = controls.driver->currentIndex();
    return choice < 0 ? "" : offered[std::size_t(choice)].first;
}

// Only a server driver disables the file, and only a file driver disables the server fields and
// the account. With a place other than these two, both groups stay enabled.
void ConnectionDialog::ShowFieldsOfDriver() {
    DataPlace place = productNamed(Driver()).place;
    for (QWidget* field : std::initializer_list<QWidget*>{controls.fileLabel, controls.file})
        field->setEnabled(place != DataPlace::server);
    for (QWidget* field : std::initializer_list<QWidget*>{
             controls.serverLabel, controls.server, controls.portLabel, controls.port, controls.databaseLabel,
             controls.database, controls.userLabel, controls.user, controls.passwordLabel, controls.password,
             controls.keepsPassword})
        field->setEnabled(place != DataPlace::file);
    controls.problem->hide();  // it concerned another driver
}

// Also chooses a driver that reads the file, if there is one.
void ConnectionDialog::TakeFile(const QString& path) {
    auto suits = [file = path.toStdString()](const std::string& driver) { return suitsFile(driver, file); };
    auto fitting = std::ranges::find_if(drivers, suits);
    // A present driver that suits the file is kept, even if another one comes first. Otherwise the
    // change of index runs ShowFieldsOfDriver, which enables the file field for a file driver
    // before it is checked below. The problem has to be shown last, since that method hides it.
    if (!suits(Driver()) && fitting != drivers.end())
        controls.driver->setCurrentIndex(int(fitting - drivers.begin()));
    controls.file->setText(path);
    if (!controls.file->isEnabled()) ShowProblem("No driver on this machine reads such a file.");
}

// Leaves out fields that the driver doesn't use.
ConnectionEdit ConnectionDialog::Edited() const {
    // The text itself stays in the disabled field, so it is back when the user returns to the
    // former driver.
    auto textOf = [](const QLineEdit* field) {
        return field->isEnabled() ? field->text().toStdString() : "";
    };
    ConnectionEdit edit;
    edit.name = Name().toStdString();
    // Each offered pair has one empty half: a driver comes without a data source, and a data
    // source without a driver.
    if (int choice = controls.driver->currentIndex(); choice >= 0)
        std::tie(edit.driver, edit.dataSource) = offered[std::size_t(choice)];
    edit.file = textOf(controls.file);
    edit.server = textOf(controls.server);
    edit.port = textOf(controls.port);
    edit.database = textOf(controls.database);
    edit.user = textOf(controls.user);
    edit.password = textOf(controls.password);
    edit.keepsPassword = controls.keepsPassword->isChecked();
    edit.attributes = controls.attributes->text().toStdString();
    edit.parameters = controls.parameters->toPlainText().toStdString();
    return edit;
}

void ConnectionDialog::ShowProblem(const std::string& text) {
    controls.problem->setText(QString::fromStdString(text));
    controls.problem->show();
    // The message takes its room from the parameters. The window grows only if that isn't enough.
    resize(size().expandedTo({0, layout()->totalMinimumHeightForWidth(width())}));
}

void ConnectionDialog::Test() {
    try {
        ConnectionEdit edit = Edited();
        // The name and the password setting change only in this local copy, so a connection can be
        // tested before it has a name, and the controls stay as they are.
        if (edit.name.empty()) edit.name = "test";
        edit.keepsPassword = true;
        const NamedConnection edited = edit.Result(drivers);
        if (ConfirmTrust(edited)) ShowProblem(testInWindow(edited));
    } catch (const std::runtime_error& failure) {
        ShowProblem(failure.what());
    }
}

bool ConnectionDialog::ConfirmTrust(const NamedConnection& edited) {
    // The attributes are read back from the finished connection, with each on its own line:
    // "A=1;B=2" is shown as two lines. Without attributes there is no question.
    const QString attributes = QString::fromStdString(ConnectionEdit(edited).attributes).replace(';', '\n');
    if (!isForeign || attributes.isEmpty()) return true;
    const QString question =
        "This connection came with a universe, and may do more than lead to the data. Do you trust it?\n\n%1";
    constexpr int mostShown = 500;  // characters
    // Consent clears the mark, so Test followed by OK asks only once. After a refusal the mark
    // stays, and the next attempt asks again.
    isForeign = !confirmLoss(this, windowTitle(), question.arg(attributes.left(mostShown)), "Trust");
    return !isForeign;
}

bool ConnectionDialog::Store(const NamedConnection& edited) {
    try {
        // The first attempt doesn't force anything. If it reports that the stored connection has
        // changed meanwhile, the user decides, and only then does the second attempt replace it.
        // Other runtime errors pass through to accept.
        connections.Store(formerName, edited);
    } catch (const ConnectionWasChanged& change) {
        const QString question = QString::fromUtf8(change.what()) + " Replace what is stored there now?";
        if (!confirmLoss(this, windowTitle(), question, "Replace")) return false;
        connections.Store(formerName, edited, true);
    }
    return true;
}

void ConnectionDialog::accept() {
    try {
        ConnectionEdit edit = Edited();
        NamedConnection edited = edit.Result(drivers);
        // A connection without a former name is always stored, even if nothing was typed. An own
        // one that is unchanged closes the dialog without being written again.
        const bool isChanged = formerName.empty() || edit != opened;
        if (isChanged && (!ConfirmTrust(edited) || !Store(edited))) return;
        // A password that shouldn't be kept is remembered under the connection's text instead.
        // This comes after storing, so a cancelled question leaves no password behind.
        if (!edit.keepsPassword && !edit.password.empty()) givenPasswords()[edited.text] = edit.password;
        DesignerDialog::accept();
    } catch (const std::runtime_error& failure) {
        ShowProblem(failure.what());
    }
}

}  // namespace reporting
