/*
 * Builds the wizard pages on which tables, columns or proposed objects are turned into classes,
 * objects and measures of a draft universe. DraftPage holds what both pages share: the tree of the
 * database, the tree of the draft, and the buttons, shortcuts and drags that lead to Add() or to
 * removal. The subclasses add their own buttons and then call Place(), which lays out the page.
 * Additions go through the wizard's draft, and what was added is usually selected in the tree on
 * the right. Each change of a selection runs ShowButtons(), which decides what can be done with
 * it.
 */
#include "designeragent/windows/class_pages.h"

#include <QDrag>
#include <QGridLayout>
#include <QLabel>
#include <QMimeData>
#include <QPushButton>
#include <QShortcut>
#include <QStackedWidget>
#include <algorithm>

#include "designeragent/tables/database_values.h"
#include "designeragent/windows/candidate_tree.h"
#include "designeragent/windows/creation_wizard.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/draft_tree.h"
#include "designeragent/windows/drop_from.h"

using namespace mavik;

static void startDrag(QWidget& source) {
    auto* drag = new QDrag(&source);
    // The drag carries no data. A drop starts the action of a DropFrom, which reads the selection
    // of the trees instead.
    drag->setMimeData(new QMimeData);
    drag->exec(Qt::CopyAction);
}

// ---- Both pages

DraftPage::DraftPage(CreationWizard& ofWizard)
    : wizard(ofWizard), database(new DatabaseTree), made(new DraftTree(ofWizard)) {
    database->setAccessibleName("Tables of the database");
    database->read = [this](const std::vector<CatalogueTable>& tables) {
        return readColumns(wizard, database->Contents(), tables);
    };
    // ShowButtons() uses the buttons that Place() creates, so a subclass has to call Place() in
    // its constructor, before a selection can change.
    connect(database, &QTreeWidget::itemSelectionChanged, this, [this] { ShowButtons(); });
    connect(database, &QTreeWidget::itemDoubleClicked, this, [this] { Add(); });
    connect(database, &DraggableTree::dragStarted, this, [this] { startDrag(*database); });
    connect(made, &DraftTree::selectionMoved, this, [this] { ShowButtons(); });
    // Dragging to the right adds, and dragging back to the left removes.
    new DropFrom(*database, *made, [this] { Add(); });
    new DropFrom(*made, *database, [this] { made->Remove(); });
    AddByEnterIn(*database);
}

// The shortcuts work just while the given widget has the focus, so Enter keeps its usual meaning
// elsewhere on the page.
void DraftPage::AddByEnterIn(QWidget& offers) {
    for (int key : {Qt::Key_Return, Qt::Key_Enter})
        enterKeys.push_back(new QShortcut(
            key, &offers, [this] { Add(); }, Qt::WidgetShortcut));
}

void DraftPage::EnableEnter(bool isEnabled) {
    for (QShortcut* key : enterKeys) key->setEnabled(isEnabled);
}

QPushButton* DraftPage::AddButton(const QString& text, const std::function<void()>& action) {
    auto* button = new QPushButton(text);
    connect(button, &QPushButton::clicked, this, action);
    // The buttons appear in the order of these calls. They have no parent until Place() puts them
    // into the layout.
    buttons.push_back(button);
    return button;
}

void DraftPage::Place(QWidget& offers) {
    // Added after the buttons of the subclass, so these two stand below them.
    remove = AddButton("< &Remove", [this] { made->Remove(); });
    values = AddButton("Show &Values", [this] { showChosenValues(wizard, *database); });
    auto* between = new QVBoxLayout;
    between->addStretch();
    for (QPushButton* button : buttons) between->addWidget(button);
    between->addStretch();
    auto* layout = new QGridLayout(this);
    layout->addWidget(new QLabel("Offered:"), 0, 0);
    layout->addWidget(new QLabel("In the universe:"), 0, 2);
    layout->addWidget(&offers, 1, 0);
    layout->addLayout(between, 1, 1);
    layout->addWidget(made, 1, 2);
    // Both trees share the spare width equally, and the column of buttons stays as narrow as it
    // can be.
    for (int column : {0, 2}) layout->setColumnStretch(column, 1);
}

void DraftPage::initializePage() {
    // Fills the trees again just when the number of readings has changed. Coming back to the page
    // without a new reading leaves them as they are.
    if (shownProposals != wizard.ProposalsRead()) ShowProposals();
    shownProposals = wizard.ProposalsRead();
    ShowButtons();
    // The wizard gives the keyboard to a button of its own when it shows a page.
    auto focusOffers = [this] {
        for (DraggableTree* tree : findChildren<DraggableTree*>()) {
            // The classes page has two trees on the left, of which the stack shows one at a time.
            if (tree->isVisible()) tree->setFocus();
        }
    };
    // Queued, so that it runs after the wizard has given away the focus. A direct call would be
    // overridden.
    QMetaObject::invokeMethod(this, focusOffers, Qt::QueuedConnection);
}

void DraftPage::ShowProposals() {
    database->Show(wizard.Contents());
}

bool DraftPage::validatePage() {
    // False keeps the wizard on this page.
    return made->CloseSheet();
}

void DraftPage::cleanupPage() {
    // Qt doesn't let a page refuse the way back, so the result has no use here.
    made->CloseSheet();
}

void DraftPage::ShowButtons() {
    remove->setEnabled(!made->Tree().Selected().empty());
    // The button is hidden without measures or without the right to see values. If it is visible,
    // it still needs a usable right and a suitable selection.
    values->setVisible(wizard.HasMeasures() && rightToSeeValues() != RightLevel::hidden);
    values->setEnabled(database->ChosenValues() && rightToSeeValues() == RightLevel::usable);
}

std::vector<DraftTable> DraftPage::ChosenTables() {
    std::vector<DatabaseTree::Choice> chosen = database->Chosen();
    std::vector<CatalogueTable> read;
    for (const DatabaseTree::Choice& choice : chosen) read.push_back(choice.table);
    // Asks for the columns of all chosen tables in one call, so that ColumnsOf() can find them
    // below. A table whose columns are still missing is left out of the result.
    database->ReadColumns(read);
    std::vector<DraftTable> tables;
    for (DatabaseTree::Choice& choice : chosen) {
        if (const DatabaseTree::Columns* columns = database->ColumnsOf(choice.table))
            tables.push_back(
                {database->Contents().NameOf(choice.table), *columns, std::move(choice.columns)});
    }
    return tables;
}

// ---- Classes

ClassesPage::ClassesPage(CreationWizard& ofWizard)
    : DraftPage(ofWizard), offers(new QStackedWidget), candidates(new CandidateTree) {
    setTitle("Classes");
    made->setAccessibleName("Classes and objects");
    candidates->setAccessibleName("Proposed objects");
    connect(candidates, &QTreeWidget::itemSelectionChanged, this, [this] { ShowButtons(); });
    connect(candidates, &QTreeWidget::itemDoubleClicked, this, [this] { Add(); });
    connect(candidates, &DraggableTree::dragStarted, this, [this] { startDrag(*candidates); });
    new DropFrom(*candidates, *made, [this] { Add(); });
    new DropFrom(*made, *candidates, [this] { made->Remove(); });
    AddByEnterIn(*candidates);
    add = AddButton("&Add >", [this] { Add(); });
    // The order matters: ShowProposals() uses a bool as the index, so false shows the database and
    // true the candidates.
    offers->addWidget(database);
    offers->addWidget(candidates);
    Place(*offers);
}

void ClassesPage::ShowProposals() {
    DraftPage::ShowProposals();
    candidates->Show(wizard.Candidates());
    bool isByStrategy = wizard.ProposesObjects();
    offers->setCurrentIndex(isByStrategy);
    setSubTitle(
        isByStrategy
            ? "The strategy proposes these classes and objects. Add those that users need."
            : "A table becomes a class with an object for each column. Single columns can be added too.");
}

void ClassesPage::ShowButtons() {
    DraftPage::ShowButtons();
    // Counts the selection of the visible tree. The hidden one may still have a selection, which
    // must not enable the button.
    bool hasChoice = wizard.ProposesObjects() ? !candidates->selectedItems().isEmpty()
                                              : !database->selectedItems().isEmpty();
    add->setEnabled(hasChoice);
    EnableEnter(hasChoice);
}

void ClassesPage::Add() {
    if (wizard.ProposesObjects()) return AddCandidates();
    std::vector<DraftTable> tables = ChosenTables();
    wizard.Frame().Attempt([&] { made->Select(wizard.Draft().AddTables(tables)); });
}

void ClassesPage::AddCandidates() {
    std::vector<ChosenCandidate> chosen = candidates->Chosen();
    // Taken before the draft changes, as the current element helps to decide which class is
    // filled.
    ElementReference current = made->Tree().Current();
    const Universe& universe = wizard.Draft().Universe();
    std::vector<std::string> knownClasses;
    wizard.Frame().Attempt([&] {
        std::vector<TableToInsert> tables;
        // The missing tables are read completely before the draft is touched. Without an answer
        // from the database, nothing is added.
        bool isAnswered = askDatabase(wizard.Document(), "Reading columns...",
                                      [&](const Universe& present, Connection& connection) {
                                          tables = missingTablesOf(chosen, present, connection);
                                      });
        if (isAnswered)
            knownClasses = wizard.Draft().AddCandidates(chosen, tables, classToFill(universe, current));
    });
    // Known classes are collected first and named in one message after the attempt, not in the
    // middle of it.
    if (!knownClasses.empty())
        wizard.Frame().Ask().ShowMessage(QString::fromStdString(textAboutKnownClasses(knownClasses)));
}

// ---- Measures

MeasuresPage::MeasuresPage(CreationWizard& ofWizard) : DraftPage(ofWizard) {
    setTitle("Measures");
    setSubTitle(
        "Measures are numbers that are computed for whatever a query asks: a sum, a count, an extreme.");
    made->setAccessibleName("Measures");
    // ShowButtons() turns the position of a button into a Measure, so this order has to match the
    // values of the enum.
    for (auto [text, measure] :
         {std::pair("&Count >", Measure::count), std::pair("&Sum >", Measure::sum),
          std::pair("S&mallest >", Measure::smallest), std::pair("&Largest >", Measure::largest)})
        measures.push_back(AddButton(text, [this, measure] { AddMeasures(measure); }));
    Place(*database);
}

void MeasuresPage::initializePage() {
    // Limits the tree on the right to the class for measures before the base class sets the
    // buttons, which depend on its selection.
    wizard.Frame().Attempt([this] { made->ShowOnly(wizard.Draft().MeasuresClass()); });
    DraftPage::initializePage();
}

void MeasuresPage::ShowButtons() {
    DraftPage::ShowButtons();
    bool hasColumn = false, hasNumber = false;
    // A selected table without chosen columns enables nothing. For a single text column, count,
    // smallest and largest are enabled, but sum isn't, as it needs a column of numbers.
    for (const DatabaseTree::Choice& choice : database->Chosen()) {
        for (std::size_t column : choice.columns) {
            hasColumn = true;
            hasNumber = hasNumber || database->ColumnsOf(choice.table)->at(column).type == ColumnType::number;
        }
    }
    EnableEnter(hasColumn);
    for (std::size_t i = 0; i < measures.size(); ++i)
        measures[i]->setEnabled(Measure(i) == Measure::sum ? hasNumber : hasColumn);
}

void MeasuresPage::AddMeasures(Measure measure) {
    std::vector<DraftTable> tables = ChosenTables();
    Selection added;
    wizard.Frame().Attempt([&] {
        for (const DraftTable& table : tables) {
            for (std::size_t column : table.chosen) {
                // The chosen values are positions in the table's columns. An id of 0 means that
                // there is no object to select.
                if (ElementId object = wizard.Draft().AddMeasure(measure, table, table.columns[column]))
                    added.insert({ElementKind::object, object});
            }
        }
    });
    made->Select(added);
}
