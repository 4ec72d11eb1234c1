/*
 * Lays out a wizard page as a tree of offers, a column of buttons and the tree of classes made so
 * far, and keeps the three in step. Double-click, Return and a drop on the right lead to Add(),
 * while a drop on the left or the Remove button takes things out again. A derived page adds its
 * own buttons first and then calls Place(), which creates the two common ones that ShowButtons()
 * needs. On entry the offers are refilled only if the wizard has read them anew, and on leaving
 * the page tries to close the property sheet.
 */
#include "designeragent/windows/wizard/draft_page.h"

#include <QDropEvent>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QShortcut>

#include "designeragent/tables/database_values.h"
#include "designeragent/windows/command_keys.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/wizard/creation_wizard.h"
#include "designeragent/windows/wizard/draft_tree.h"

using namespace reporting;

namespace {

// Runs an action when items of one view are dropped on another one.
class DropHandler : public QObject {
public:
    // The view that is dropped on owns the handler. The other view is only referred to and must
    // live as long as drags can arrive.
    DropHandler(QAbstractItemView& draggedFrom, QAbstractItemView& droppedOn,
                std::function<void()> dropAction)
        : QObject(&droppedOn), source(draggedFrom), action(std::move(dropAction)) {
        // Qt delivers the drag events of an item view to its viewport, so both the permission and
        // the filter belong there.
        droppedOn.viewport()->setAcceptDrops(true);
        droppedOn.viewport()->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        bool isDrag = event->type() == QEvent::DragEnter || event->type() == QEvent::DragMove;
        if (!isDrag && event->type() != QEvent::Drop) return false;
        auto& drop = static_cast<QDropEvent&>(*event);
        // Other drags go on to the view itself, so that classes can still be moved within their
        // own tree.
        if (drop.source() != &source) return false;
        drop.setDropAction(Qt::CopyAction);  // the source keeps its items
        drop.accept();
        // Queued, so that the drag has ended.
        if (!isDrag) QMetaObject::invokeMethod(this, action, Qt::QueuedConnection);
        // Keeps the event from the view, which would otherwise handle the drop in its own way too.
        return true;
    }

private:
    QAbstractItemView& source;
    std::function<void()> action;
};

}  // namespace

DraftPage::DraftPage(CreationWizard& ofWizard)
    : wizard(ofWizard), database(new DatabaseTree), made(new DraftTree(ofWizard)) {
    database->setAccessibleName("Tables of the database");
    database->takesAllOwners = true;
    database->read = [this](const std::vector<CatalogueTable>& tables) {
        return readColumns(wizard, database->Contents(), tables);
    };
    connect(made, &DraftTree::selectionShown, this, [this] { ShowButtons(); });
    AddFrom(*database);
    auto undoBy = [this](DesignerCommand command, void (UniverseDraft::*step)()) {
        for (const QKeySequence& keys : keysOf(command))
            new QShortcut(keys, this, [this, step] {
                // The sheet is closed first, as it may hold changes to something that the step
                // takes away. If it can't be closed, nothing is undone or redone.
                if (made->CloseSheet()) wizard.Frame().Attempt([&] { (wizard.Draft().*step)(); });
            });
    };
    undoBy(DesignerCommand::undo, &UniverseDraft::Undo);
    undoBy(DesignerCommand::redo, &UniverseDraft::Redo);
}

void DraftPage::AddFrom(QTreeWidget& offers) {
    connect(&offers, &QTreeWidget::itemSelectionChanged, this, [this] { ShowButtons(); });
    onItemOpened(offers, [this] { Add(); });
    // Neither action looks at what the drag carries: a drop on the right adds what is selected on
    // the left, and the reverse one removes what is selected on the right.
    new DropHandler(offers, *made, [this] { Add(); });
    new DropHandler(*made, offers, [this] { made->Remove(); });
}

QPushButton* DraftPage::AddButton(const QString& text, const std::function<void()>& action) {
    auto* button = new QPushButton(text);
    connect(button, &QPushButton::clicked, this, action);
    buttons.push_back(button);
    return button;
}

// The buttons stand in the order in which they were added, the common ones last. Until this has
// run, remove and values point to no button, so ShowButtons() must not be called before.
void DraftPage::Place(QWidget& offers) {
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
    for (int column : {0, 2}) layout->setColumnStretch(column, 1);
}

void DraftPage::initializePage() {
    // Both counts start at 0, so nothing is shown before the first reading. Coming back with the
    // same count leaves the tree as it was.
    if (shownProposals != wizard.ProposalsRead()) ShowProposals();
    shownProposals = wizard.ProposalsRead();
    ShowButtons();
    // Deferred, as the wizard gives the focus to one of its buttons when it shows a page.
    auto focusOffers = [this] {
        for (QTreeWidget* tree : findChildren<QTreeWidget*>()) {
            // A page may hold several trees of offers, of which only a visible one is of use for
            // the keyboard.
            if (tree->isVisible()) tree->setFocus();
        }
    };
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
    // Going back can't be refused here, so the result is not used.
    made->CloseSheet();
}

void DraftPage::ShowButtons() {
    remove->setEnabled(!made->Tree().Selected().empty());
    // A right between hidden and usable shows the button, but greyed.
    values->setVisible(wizard.HasMeasures() && rightToSeeValues() != RightLevel::hidden);
    values->setEnabled(database->ChosenValues() && rightToSeeValues() == RightLevel::usable);
}

std::vector<DraftTable> DraftPage::TablesOf(std::vector<DatabaseTree::Choice> chosen) {
    std::vector<CatalogueTable> read;
    for (const DatabaseTree::Choice& choice : chosen) read.push_back(choice.table);
    // One call reads all tables. Those that still have no columns afterwards are left out below,
    // so the result can be shorter than the choice.
    database->ReadColumns(read);
    std::vector<DraftTable> tables;
    for (DatabaseTree::Choice& choice : chosen) {
        if (const DatabaseTree::Columns* columns = database->ColumnsOf(choice.table))
            tables.push_back(
                {database->Contents().NameOf(choice.table), *columns, std::move(choice.columns)});
    }
    return tables;
}
