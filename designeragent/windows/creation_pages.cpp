#include "designeragent/windows/creation_pages.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTreeWidget>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/creation_wizard.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_icons.h"
#include "outside/mavik/universe/join_graph.h"
#include "outside/mavik/universe/names.h"

using namespace mavik;

static constexpr int idRole = Qt::UserRole, kindRole = Qt::UserRole + 1;

// ---- Name and connection

ConnectionPage::ConnectionPage(CreationWizard& ofWizard)
    : wizard(ofWizard),
      name(new QLineEdit),
      connections(new QListWidget),
      edit(new QPushButton("&Edit...")),
      startsWizard(new QCheckBox("&Show this wizard when the program starts without a universe")) {
    setTitle("Name and Database");
    setSubTitle("A universe gives the columns of a database names that its users know.");
    name->setMaxLength(int(longestName));
    auto* create = new QPushButton("Ne&w...");
    auto* layout = new QGridLayout(this);
    auto* nameLabel = new QLabel("Na&me:");
    nameLabel->setBuddy(name);
    auto* connectionLabel = new QLabel("&Connection:");
    connectionLabel->setBuddy(connections);
    layout->addWidget(nameLabel, 0, 0);
    layout->addWidget(name, 0, 1, 1, 2);
    layout->addWidget(connectionLabel, 1, 0, Qt::AlignTop);
    layout->addWidget(connections, 1, 1, 3, 1);
    layout->addWidget(create, 1, 2);
    layout->addWidget(edit, 2, 2, Qt::AlignTop);
    layout->addWidget(startsWizard, 4, 0, 1, 3);
    layout->setRowStretch(3, 1);

    startsWizard->setChecked(wizard.frame.Settings().startsWizard);
    connect(create, &QPushButton::clicked, this, [this] {
        if (auto made = manager.New(this)) ShowConnections(*made);
    });
    connect(edit, &QPushButton::clicked, this, [this] {
        std::string selected = manager.connections.All()[std::size_t(connections->currentRow())].name;
        if (auto changed = manager.Edit(this, selected)) ShowConnections(*changed);
    });
    connect(connections, &QListWidget::currentRowChanged, this, [this](int row) {
        edit->setEnabled(row >= 0 &&
                         manager.connections.All()[std::size_t(row)].kind == dac::ConnectionKind::own);
    });
    ShowConnections("");
}

void ConnectionPage::ShowConnections(const std::string& selected) {
    connections->clear();
    for (const dac::NamedConnection& connection : manager.connections.All()) {
        connections->addItem(QString::fromStdString(connection.name));
        if (connection.name == selected) connections->setCurrentRow(connections->count() - 1);
    }
    if (connections->currentRow() < 0 && connections->count() > 0) connections->setCurrentRow(0);
    edit->setEnabled(connections->count() > 0 &&
                     manager.connections.All()[std::size_t(connections->currentRow())].kind ==
                         dac::ConnectionKind::own);
}

bool ConnectionPage::validatePage() {
    DesignerQuestions& ask = wizard.frame.Ask();
    std::string typed = withoutOuterBlanks(name->text().toStdString());
    if (typed.empty() || connections->currentRow() < 0) {
        ask.ShowMessage(typed.empty() ? "Give the universe a name."
                                      : "Choose a connection, or make a new one.");
        return false;
    }
    const dac::NamedConnection& chosen = manager.connections.All()[std::size_t(connections->currentRow())];
    UniverseDraft::Identity identity{typed, chosen.name, chosen.text, chosen.parameters};
    if (wizard.draft.LosesContentsBy(identity) &&
        !ask.Confirm("Another database has other tables: the classes that were made are lost. Change it?",
                     "Change"))
        return false;
    if (wizard.frame.Settings().startsWizard != startsWizard->isChecked()) {
        wizard.frame.Settings().startsWizard = startsWizard->isChecked();
        wizard.frame.Settings().Save();
    }
    return wizard.frame.Attempt([&] { wizard.draft.Begin(identity); }) && wizard.ReadContents();
}

// ---- Two trees with buttons between them

static QTreeWidget* newTree(const QString& title) {
    auto* tree = new QTreeWidget;
    tree->setHeaderLabel(title);
    tree->setAccessibleName(title);
    tree->setSelectionMode(QTreeWidget::ExtendedSelection);
    return tree;
}

static void placeTrees(QWizardPage& page, QTreeWidget& catalogue, const std::vector<QPushButton*>& buttons,
                       QTreeWidget& made) {
    auto* between = new QVBoxLayout;
    between->addStretch();
    for (QPushButton* button : buttons) between->addWidget(button);
    between->addStretch();
    auto* layout = new QHBoxLayout(&page);
    layout->addWidget(&catalogue, 1);
    layout->addLayout(between);
    layout->addWidget(&made, 1);
}

static void removeSelected(CreationWizard& wizard, const QTreeWidget& tree) {
    Selection items;
    for (const QTreeWidgetItem* item : tree.selectedItems())
        items.insert({ElementKind(item->data(0, kindRole).toInt()), item->data(0, idRole).toUInt()});
    if (!items.empty()) wizard.frame.Attempt([&] { wizard.draft.Remove(items); });
}

static void addObjects(const Universe& universe, const Class& ofClass, QTreeWidgetItem& item) {
    for (ElementId id : ofClass->objects) {
        const Object& object = *universe.Objects().Find(id);
        auto* child = new QTreeWidgetItem(&item, {QString::fromStdString(object->name)});
        child->setIcon(0, objectIcon(object->qualification));
        child->setData(0, idRole, id);
        child->setData(0, kindRole, int(ElementKind::object));
    }
}

// ---- Classes

ClassesPage::ClassesPage(CreationWizard& ofWizard)
    : wizard(ofWizard),
      catalogue(newTree("Tables of the database")),
      classes(newTree("Classes and objects")),
      add(new QPushButton("&Add >")),
      remove(new QPushButton("< &Remove")) {
    setTitle("Classes");
    setSubTitle("A table becomes a class with an object for each column. Single columns can be added too.");
    placeTrees(*this, *catalogue, {add, remove}, *classes);
    connect(catalogue, &QTreeWidget::itemExpanded, this,
            [this](QTreeWidgetItem* item) { wizard.ReadColumns(*item); });
    connect(catalogue, &QTreeWidget::itemSelectionChanged, this, &ClassesPage::ShowButtons);
    connect(classes, &QTreeWidget::itemSelectionChanged, this, &ClassesPage::ShowButtons);
    connect(catalogue, &QTreeWidget::itemDoubleClicked, this, &ClassesPage::Add);
    connect(add, &QPushButton::clicked, this, &ClassesPage::Add);
    connect(remove, &QPushButton::clicked, this, [this] {
        removeSelected(wizard, *classes);
        ShowClasses();
    });
}

void ClassesPage::initializePage() {
    wizard.FillCatalogue(*catalogue);
    ShowClasses();
}

void ClassesPage::Add() {
    wizard.frame.Attempt([this] {
        for (QTreeWidgetItem* item : catalogue->selectedItems()) {
            DraftTable table = wizard.TableOf(*item);
            if (item->parent())
                wizard.draft.AddColumn(table, item->text(0).toStdString());
            else
                wizard.draft.AddTable(table);
        }
    });
    ShowClasses();
}

void ClassesPage::ShowClasses() {
    classes->clear();
    const Universe& universe = wizard.draft.Universe();
    for (const Class* shown : universe.Classes()) {
        auto* item = new QTreeWidgetItem(classes, {QString::fromStdString((*shown)->name)});
        item->setIcon(0, classIcon());
        item->setData(0, idRole, shown->Id());
        item->setData(0, kindRole, int(ElementKind::classKind));
        addObjects(universe, *shown, *item);
    }
    ShowButtons();
}

void ClassesPage::ShowButtons() {
    add->setEnabled(!catalogue->selectedItems().isEmpty());
    remove->setEnabled(!classes->selectedItems().isEmpty());
}

// ---- Measures

MeasuresPage::MeasuresPage(CreationWizard& ofWizard)
    : wizard(ofWizard), catalogue(newTree("Columns of the database")), measures(newTree("Measures")) {
    setTitle("Measures");
    setSubTitle(
        "Measures are numbers that are computed for whatever a query asks: a sum, a count, an extreme.");
    struct Choice {
        const char* text;
        Measure measure;
    };
    std::vector<QPushButton*> buttons;
    for (Choice choice : {Choice{"&Count >", Measure::count},
                          {"&Sum >", Measure::sum},
                          {"S&mallest >", Measure::smallest},
                          {"&Largest >", Measure::largest}}) {
        buttons.push_back(new QPushButton(choice.text));
        connect(buttons.back(), &QPushButton::clicked, this, [this, choice] { Add(choice.measure); });
    }
    buttons.push_back(new QPushButton("< &Remove"));
    connect(buttons.back(), &QPushButton::clicked, this, [this] {
        removeSelected(wizard, *measures);
        ShowMeasures();
    });
    connect(catalogue, &QTreeWidget::itemExpanded, this,
            [this](QTreeWidgetItem* item) { wizard.ReadColumns(*item); });
    placeTrees(*this, *catalogue, buttons, *measures);
}

void MeasuresPage::initializePage() {
    wizard.FillCatalogue(*catalogue);
    wizard.frame.Attempt([this] { wizard.draft.MeasuresClass(); });
    ShowMeasures();
}

void MeasuresPage::Add(Measure measure) {
    wizard.frame.Attempt([&] {
        for (QTreeWidgetItem* item : catalogue->selectedItems()) {
            if (!item->parent()) continue;
            DraftTable table = wizard.TableOf(*item);
            wizard.draft.AddMeasure(measure, table,
                                    table.columns[std::size_t(item->parent()->indexOfChild(item))]);
        }
    });
    ShowMeasures();
}

void MeasuresPage::ShowMeasures() {
    measures->clear();
    const Universe& universe = wizard.draft.Universe();
    addObjects(universe, *universe.Classes().Find(wizard.draft.MeasuresClass()),
               *measures->invisibleRootItem());
}

bool MeasuresPage::validatePage() {
    return wizard.frame.Attempt([this] {
        std::vector<JoinValues> joins;
        bool isAnswered = askDatabase(wizard.draft.Document(), "Joining the tables...",
                                      [&](const Universe& universe, Connection& connection) {
                                          joins = UniverseDraft::FindJoins(universe, connection);
                                      });
        if (!isAnswered) joins.clear();
        wizard.draft.Finish(joins);
    });
}

// ---- Summary

SummaryPage::SummaryPage(CreationWizard& ofWizard) : wizard(ofWizard), summary(new QLabel) {
    setTitle("Summary");
    setSubTitle("Finish opens the universe. It is written to a file when you save it.");
    setFinalPage(true);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(summary);
    layout->addStretch();
}

void SummaryPage::initializePage() {
    const Universe& universe = wizard.draft.Universe();
    QString text = QString("The universe has\n\n    %1 classes\n    %2 objects\n    %3 joins")
                       .arg(universe.Classes().Count())
                       .arg(universe.Objects().Count())
                       .arg(universe.Joins().Count());
    std::size_t loops = JoinGraph(universe).Loops().size();
    if (loops > 0)
        text += QString("\n\nIts joins form %1 loops. Structure > Aliases for Loops helps to end them.")
                    .arg(loops);
    summary->setText(text);
}

void SummaryPage::cleanupPage() {
    wizard.draft.TakeFinishBack();
}
