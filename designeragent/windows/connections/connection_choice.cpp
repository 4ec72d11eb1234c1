#include "designeragent/windows/connections/connection_choice.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QSignalBlocker>

#include "designeragent/windows/connections/connection_question.h"

namespace reporting {

QString shownName(const NamedConnection& connection) {
    QString name = QString::fromStdString(connection.name);
    if (connection.kind == ConnectionKind::machine) return name + " (of this machine)";
    if (connection.kind == ConnectionKind::universe) return name + " (of the universe)";
    return name;
}

QString adviceAbout(const ConnectionList& connections, const NamedConnection* selected) {
    if (connections.All().empty()) return "There is no connection yet. New makes one.";
    return selected && selected->kind == ConnectionKind::universe
               ? "The universe brings this connection along. Edit makes it your own, which can keep a "
                 "password."
               : "";
}

bool canBeEdited(const NamedConnection* selected) {
    return selected && selected->kind != ConnectionKind::machine;
}

ConnectionChoice::ConnectionChoice(ConnectionManager& ofConnections, const NamedConnection* selected)
    : manager(ofConnections),
      list(new QListWidget),
      create(new QPushButton("Ne&w...")),
      edit(new QPushButton("&Edit...")),
      test(new QPushButton("&Test")),
      outcome(new QLabel) {
    list->setAccessibleName("Connections");
    outcome->setWordWrap(true);
    setFocusProxy(list);
    setFocusPolicy(Qt::StrongFocus);  // needed for the mnemonic of a label
    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(list, 0, 0, 4, 1);
    layout->addWidget(create, 0, 1);
    layout->addWidget(edit, 1, 1);
    layout->addWidget(test, 2, 1);
    layout->addWidget(outcome, 4, 0, 1, 2);
    layout->setRowStretch(3, 1);
    connect(create, &QPushButton::clicked, this, [this] { ShowChanged(manager.New(this)); });
    connect(edit, &QPushButton::clicked, this, [this] { ShowChanged(manager.Edit(this, *Selected())); });
    connect(test, &QPushButton::clicked, this,
            [this] { outcome->setText(QString::fromStdString(testWithAccount(*Selected()))); });
    Show(selected);
    connect(list, &QListWidget::currentRowChanged, this, [this] {
        SelectionChanged();
        if (Selected()) Q_EMIT chosen(*Selected());
    });
}

const NamedConnection* ConnectionChoice::Selected() const {
    int row = list->currentRow();
    return row < 0 ? nullptr : &manager.connections.All()[std::size_t(row)];
}

void ConnectionChoice::LimitChanges(RightLevel level) {
    changes = level;
    for (QPushButton* button : {create, edit}) button->setVisible(level != RightLevel::hidden);
    create->setEnabled(level == RightLevel::usable);
    SelectionChanged();
}

void ConnectionChoice::Show(const NamedConnection* selected) {
    QSignalBlocker isFilled(list);
    list->clear();
    for (const NamedConnection& connection : manager.connections.All()) {
        list->addItem(shownName(connection));
        if (&connection == selected) list->setCurrentRow(list->count() - 1);
    }
    SelectionChanged();
}

void ConnectionChoice::SelectionChanged() {
    edit->setEnabled(changes == RightLevel::usable && canBeEdited(Selected()));
    test->setEnabled(Selected());
    outcome->setText(adviceAbout(manager.connections, Selected()));
}

void ConnectionChoice::ShowChanged(const std::optional<std::string>& made) {
    if (!made) return;
    Show(manager.connections.Find(*made));
    if (Selected()) Q_EMIT chosen(*Selected());
}

}  // namespace reporting
