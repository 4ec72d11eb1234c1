/*
 * Shows the manager's connections in a list and passes the user's commands on to the manager.
 * After a connection is made, edited or deleted, the list is filled again with its signals
 * blocked, and the new selection is then announced explicitly. The buttons follow from the
 * selected connection's kind and the user's rights. Edit, Remove and Test rely on this, as they
 * use the selection without checking for null.
 */
#include "designeragent/windows/connections/connection_choice.h"

#include <QSignalBlocker>

#include "designeragent/windows/connections/connection_question.h"
#include "designeragent/windows/item_views.h"
#include "windows/question_box.h"

namespace reporting {

// With its origin, if it isn't the user's own.
static QString shownName(const NamedConnection& connection) {
    QString name = QString::fromStdString(connection.name);
    if (connection.kind == ConnectionKind::machine) return name + " (of this machine)";
    if (connection.kind == ConnectionKind::universe) return name + " (of the universe)";
    return name;
}

ConnectionChoice::ConnectionChoice(ConnectionManager& ofConnections, const NamedConnection* selected)
    : manager(ofConnections) {
    controls.setupUi(this);
    setFocusProxy(controls.connections);
    controls.remove->hide();
    connect(controls.add, &QPushButton::clicked, this, [this] { ShowChanged(manager.New(this)); });
    connect(controls.edit, &QPushButton::clicked, this, &ConnectionChoice::Edit);
    connect(controls.remove, &QPushButton::clicked, this, &ConnectionChoice::Remove);
    connect(controls.test, &QPushButton::clicked, this,
            [this] { controls.outcome->setText(QString::fromStdString(testWithAccount(*Selected()))); });
    // Comes before the next connect, so the initial selection isn't reported as a choice of the
    // user.
    Show(selected);
    connect(controls.connections, &QListWidget::currentRowChanged, this, [this] {
        ShowButtons();
        if (Selected()) Q_EMIT chosen(*Selected());
    });
}

const NamedConnection* ConnectionChoice::Selected() const {
    int row = controls.connections->currentRow();
    // Row n of the list is entry n of the manager's connections, as Show adds them in that order.
    // The pointer leads into the manager's list, so don't keep it across changes.
    return row < 0 ? nullptr : &manager.connections.All()[std::size_t(row)];
}

void ConnectionChoice::LimitChanges(RightLevel level) {
    changes = level;
    for (QPushButton* button : {controls.add, controls.edit}) button->setVisible(level != RightLevel::hidden);
    ShowButtons();
}

void ConnectionChoice::ManageAll() {
    controls.remove->show();
    if (!Selected()) controls.connections->setCurrentRow(0);
    // Reached with nothing selected only if the list is empty, as selecting row 0 then has no
    // effect.
    if (!Selected()) controls.add->setFocus();
    // A click on a disabled button does nothing, so opening a connection of the machine has no
    // effect.
    onItemOpened(*controls.connections, [this] { controls.edit->click(); });
}

void ConnectionChoice::Show(const NamedConnection* selected) {
    // Clearing and selecting would otherwise emit chosen in the middle of filling. ShowButtons is
    // called at the end because the blocked signal can't do it.
    QSignalBlocker isFilled(controls.connections);
    controls.connections->clear();
    for (const NamedConnection& connection : manager.connections.All()) {
        controls.connections->addItem(shownName(connection));
        // Compares addresses, so the argument must point into the manager's own list. An equal
        // copy would select nothing.
        if (&connection == selected) controls.connections->setCurrentRow(controls.connections->count() - 1);
    }
    ShowButtons();
}

void ConnectionChoice::ShowButtons() {
    const NamedConnection* selected = Selected();
    controls.add->setEnabled(changes == RightLevel::usable);
    controls.edit->setEnabled(changes == RightLevel::usable && selected &&
                              selected->kind != ConnectionKind::machine);
    controls.remove->setEnabled(selected && selected->kind == ConnectionKind::own);
    controls.test->setEnabled(selected);
    QString advice;
    if (manager.connections.All().empty()) advice = "There is no connection yet. New makes one.";
    if (selected && selected->kind == ConnectionKind::universe)
        advice =
            "The universe brings this connection along. Edit makes it your own, which can keep a password.";
    controls.outcome->setText(advice);
}

void ConnectionChoice::ShowChanged(const std::optional<std::string>& made) {
    if (!made) return;
    Show(manager.connections.Find(*made));
    setFocus();  // in the list, where Return goes on
    // Show has blocked the signals, and an edited connection may be in the same row as before, so
    // the choice is announced here.
    if (Selected()) Q_EMIT chosen(*Selected());
}

void ConnectionChoice::Edit() {
    ShowChanged(manager.Edit(this, *Selected()));
}

void ConnectionChoice::Remove() {
    // A copy, as the selected connection leaves the list before the name is last needed.
    const std::string name = Selected()->name;
    const QString question = "Delete the connection %1? Universes that use it keep a copy.";
    if (!confirmLoss(this, window()->windowTitle(), question.arg(QString::fromStdString(name)), "Delete"))
        return;
    try {
        manager.connections.Remove(name);
        Show(nullptr);
        // Show has left no row selected, so this counts as a change and also updates the buttons
        // and emits chosen. In an emptied list it does nothing.
        controls.connections->setCurrentRow(0);
    } catch (const std::runtime_error& failure) {
        controls.outcome->setText(failure.what());
    }
}

}  // namespace reporting
