/*
 * Builds five pages of fields from the definition of a universe and writes them back at OK. The
 * page methods run in the constructor and leave their widgets in members, which Store reads later.
 * Until then the universe stays as it is: links that are ended are merely noted in two sets.
 * accept checks the name and runs Store as one command of the document, so the changes are undone
 * together.
 */
#include "designeragent/windows/universe_parameters_dialog.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMainWindow>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTabWidget>

#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/strategy_fields.h"
#include "designeragent/windows/universe_windows.h"
#include "outside/mavik/universe/links.h"
#include "outside/mavik/universe/names.h"

using namespace mavik;

UniverseParametersDialog::UniverseParametersDialog(UniverseWindows& ofUniverse)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Unv Prm"), universe(ofUniverse) {
    setWindowTitle("Universe Parameters");
    auto* pages = new QTabWidget;
    pages->addTab(DefinitionPage(), "&Definition");
    pages->addTab(SummaryPage(), "&Summary");
    pages->addTab(StrategiesPage(), "Strate&gies");
    pages->addTab(QueriesPage(), "&Queries");
    pages->addTab(LinksPage(), "&Links");
    auto* ends = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(pages);
    layout->addWidget(ends);
    connect(ends, &QDialogButtonBox::accepted, this, &UniverseParametersDialog::accept);
    connect(ends, &QDialogButtonBox::rejected, this, &UniverseParametersDialog::reject);
}

QWidget* UniverseParametersDialog::DefinitionPage() {
    const UniverseDefinition& definition = universe.Document().Universe().Definition();
    name = new QLineEdit(QString::fromStdString(definition.name));
    description = new QLineEdit(QString::fromStdString(definition.description));
    connections = new QListWidget;
    // The universe may use a connection that the manager does not know. It is added to the list,
    // as otherwise it could be neither shown nor selected.
    if (!manager.connections.Find(definition.connectionName))
        manager.connections.AddOfUniverse(definition.connectionName, definition.connectionText);
    ShowConnections(definition.connectionName);
    auto* create = new QPushButton("Ne&w Connection...");
    connect(create, &QPushButton::clicked, this, [this] {
        // An empty result means that no connection was made, and the list keeps its selection.
        if (auto made = manager.New(this)) ShowConnections(*made);
    });
    auto* page = new QWidget;
    auto* fields = new QFormLayout(page);
    fields->addRow("&Name:", name);
    fields->addRow("Des&cription:", description);
    fields->addRow("Connec&tion:", connections);
    fields->addRow("", create);
    return page;
}

void UniverseParametersDialog::ShowConnections(const std::string& selected) {
    connections->clear();
    // The rows follow the order of All(), without gaps. Store uses the row number as an index into
    // it, so leaving out or sorting entries here would store the wrong connection.
    for (const dac::NamedConnection& connection : manager.connections.All()) {
        connections->addItem(QString::fromStdString(connection.name));
        if (connection.name == selected) connections->setCurrentRow(connections->count() - 1);
    }
}

QWidget* UniverseParametersDialog::SummaryPage() {
    const Universe& present = universe.Document().Universe();
    std::size_t aliases = 0;
    // IsAlias counts as 0 or 1. Of 12 tables with 3 aliases, the text gives 9 tables and 3
    // aliases.
    for (const Table* table : present.Tables()) aliases += (*table)->IsAlias();
    QString counts =
        QString(
            "%1 classes, %2 objects, %3 conditions\n%4 tables, %5 aliases, %6 joins, %7 contexts, "
            "%8 hierarchies")
            .arg(present.Classes().Count())
            .arg(present.Objects().Count())
            .arg(present.Conditions().Count())
            .arg(present.Tables().Count() - aliases)
            .arg(aliases)
            .arg(present.Joins().Count())
            .arg(present.Contexts().Count())
            .arg(present.Hierarchies().Count());
    auto made = [](const std::string& date, const std::string& user) {
        // Without a date the user is left out too, and a dash stands for both.
        return new QLabel(date.empty() ? "-" : QString::fromStdString(date + " by " + user));
    };
    const UniverseRevision& revision = present.revision;
    comments = new QPlainTextEdit(QString::fromStdString(present.Definition().comments));
    // Tab goes on to the next field here, where a plain text field would take it as a character.
    comments->setTabChangesFocus(true);
    auto* page = new QWidget;
    auto* fields = new QFormLayout(page);
    fields->addRow("Created:", made(revision.created, revision.createdBy));
    fields->addRow("Modified:", made(revision.modified, revision.modifiedBy));
    fields->addRow("Revision:", new QLabel(QString::number(revision.number)));
    fields->addRow("Contents:", new QLabel(counts));
    fields->addRow("Co&mments:", comments);
    return page;
}

QWidget* UniverseParametersDialog::StrategiesPage() {
    strategies = new StrategyFields(universe.Document().Universe().Definition());
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(strategies);
    layout->addStretch();
    return page;
}

QWidget* UniverseParametersDialog::QueriesPage() {
    const UniverseDefinition& definition = universe.Document().Universe().Definition();
    auto* page = new QWidget;
    auto* fields = new QFormLayout(page);
    // Adds a check box and a number as one row. The unit says how much of the stored value makes
    // one of the shown number, and Store multiplies by it again.
    auto addLimit = [&](const char* text, Control control, int unit, const char* suffix) {
        Limit limit{control, unit, new QCheckBox(text), new QSpinBox};
        limit.value->setRange(1, 1'000'000);
        limit.value->setSuffix(suffix);
        // A stored 300 with a unit of 60 shows as 5 minutes. A stored 30 gives 0 in whole numbers
        // and is raised to 1, the lowest number that the field takes.
        limit.value->setValue(std::max(definition[control].value / unit, 1));
        limit.isOn->setChecked(definition[control].isOn);
        // The connection below reacts to later changes of the box, so the first state is set by
        // hand.
        limit.value->setEnabled(definition[control].isOn);
        // A check box stands where the label of the row would be, so the number needs a name of
        // its own for screen readers.
        limit.value->setAccessibleName(QString(text).remove('&'));
        connect(limit.isOn, &QCheckBox::toggled, limit.value, &QWidget::setEnabled);
        fields->addRow(limit.isOn, limit.value);
        // The copy shares its widgets with the page, which owns them. Store goes over this list.
        limits.push_back(limit);
    };
    constexpr int minute = 60;
    addLimit("At most so many &rows", Control::rows, 1, " rows");
    addLimit("At most so long &texts", Control::textLength, 1, " characters");
    addLimit("At most so long until the database &answers", Control::answerTime, minute, " minutes");
    addLimit("At most so long to &fetch the rows", Control::fetchTime, minute, " minutes");
    leavesOutRepeated = new QCheckBox("Leave out r&epeated rows");
    leavesOutRepeated->setChecked(definition.sqlOptions[0]);
    fields->addRow(leavesOutRepeated);

    return page;
}

QWidget* UniverseParametersDialog::LinksPage() {
    links = new QListWidget;
    links->setAccessibleName("Linked universes");
    for (const LinkedUniverse& link : universe.Document().Universe().Definition().links) {
        // A link with a through other than 0 is not offered here, so it cannot be ended by itself.
        if (link.through != 0) continue;
        auto* item = new QListWidgetItem(QString::fromStdString(link.name + "  (" + link.file + ")"), links);
        // EndLinks reads the number back from the item. The text is for the user alone.
        item->setData(Qt::UserRole, link.number);
    }
    auto* remove = new QPushButton("&Remove Link");
    auto* adopt = new QPushButton("&Keep What It Brought");
    remove->setToolTip("Ends the link. Its tables and classes go.");
    adopt->setToolTip("Ends the link. Its tables and classes become this universe's own.");
    // Both buttons do the same but for the set that they fill, which decides in Store what becomes
    // of the link's contents.
    connect(remove, &QPushButton::clicked, this, [this] { EndLinks(removedLinks); });
    connect(adopt, &QPushButton::clicked, this, [this] { EndLinks(adoptedLinks); });
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(links);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(remove);
    buttons->addWidget(adopt);
    layout->addLayout(buttons);
    return page;
}

// It happens at OK.
void UniverseParametersDialog::EndLinks(std::set<std::uint32_t>& ended) {
    // selectedItems returns a list of its own, so items can be deleted during the loop. Deleting
    // takes the item off the page, so that a link gets into one of the two sets and not into both.
    // After Cancel the sets go with the dialog.
    for (QListWidgetItem* item : links->selectedItems()) {
        ended.insert(item->data(Qt::UserRole).toUInt());
        delete item;
    }
}

void UniverseParametersDialog::Store(Universe& changed) const {
    // The links are ended on the universe itself, before the definition is opened for changes
    // below.
    for (std::uint32_t link : removedLinks) removeLink(changed, link);
    for (std::uint32_t link : adoptedLinks) adoptLink(changed, link);
    changed.ModifyDefinition([this](UniverseDefinition& definition) {
        definition.name = withoutOuterBlanks(name->text().toStdString());
        definition.description = description->text().toStdString();
        definition.comments = comments->toPlainText().toStdString();
        // Without a current row the universe keeps its connection.
        if (connections->currentRow() >= 0) {
            const dac::NamedConnection& chosen =
                manager.connections.All()[std::size_t(connections->currentRow())];
            // The text and parameters are replaced when another connection is chosen. Under the
            // same name the universe keeps its own, which may differ from those in the manager.
            if (chosen.name != definition.connectionName) {
                definition.connectionText = chosen.text;
                definition.connectionParameters = chosen.parameters;
            }
            definition.connectionName = chosen.name;
        }
        for (const Limit& limit : limits) {
            QueryControl& control = definition.controls[std::size_t(limit.control)];
            control.isOn = limit.isOn->isChecked();
            // A limit that is off keeps its stored number, so it is there again when the limit is
            // turned on. One of 5 minutes is stored as 5 * 60 = 300.
            if (control.isOn) control.value = limit.value->value() * limit.unit;
        }
        definition.sqlOptions[0] = leavesOutRepeated->isChecked();
        // The strategies page has its own fields and writes them into the same definition, so they
        // belong to the same command.
        strategies->Store(definition);
    });
}

void UniverseParametersDialog::accept() {
    // A name of blanks counts as none, since Store strips the outer blanks. The check comes before
    // the command, so the universe is still unchanged when it fails.
    if (name->text().trimmed().isEmpty()) {
        universe.Frame().Ask().ShowMessage("Give the universe a name.");
        return;
    }
    bool isStored = universe.Frame().Attempt([this] {
        universe.Document().Run("Universe Parameters", [this](Universe& changed) {
            Store(changed);
            return true;
        });
    });
    // If storing failed, the dialog stays open with what was typed.
    if (isStored) QDialog::accept();
}
