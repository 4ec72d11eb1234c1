/*
 * Builds the pane around the class tree view and ties commands, drops, the mode buttons and the
 * status bar to the tree. Commands act on the tree or on a dialog; the view then reports the
 * selection it shows, and the pane brings the buttons and the status bar into line with it. An
 * open sheet may hold changes that aren't applied, so commands that add, delete, format or search
 * call sheets.MaybeApply first and stop if it returns false. Some commands are registered for the
 * whole universe, others for this pane alone.
 */
#include "designeragent/windows/classes/class_tree_pane.h"

#include <QContextMenuEvent>
#include <QHBoxLayout>
#include <QMainWindow>
#include <QRadioButton>
#include <QTimer>
#include <QVBoxLayout>

#include "designeragent/find/match_text.h"
#include "designeragent/format/format_selection.h"
#include "designeragent/items/item_tables.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/catalogue/catalogue_insertion.h"
#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/format/format_dialog.h"
#include "designeragent/windows/items/hierarchy_editor_dialog.h"
#include "designeragent/windows/strategies/candidate_data.h"
#include "designeragent/windows/strategies/candidate_insertion.h"
#include "designeragent/windows/tables/aggregate_navigation_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "platform/lists_in_words.h"
#include "reporting/application/application.h"
#include "reporting/universe/names.h"

using namespace reporting;

ClassTreePane::ClassTreePane(UniverseWindows& ofUniverse)
    : DesignerPane(ofUniverse),
      document(ofUniverse.Document()),
      view(new ClassTreeView(ofUniverse)),
      tree(view->Tree()),
      sheets(view->Sheets()),
      search(tree, document.Universe()) {
    view->setEditTriggers(QAbstractItemView::NoEditTriggers);  // F2 is a command
    view->setAccessibleName("Classes");
    // The buttons follow the tree at each shown selection, but the status bar is written just
    // while the pane is active, so that it doesn't overwrite the text of another pane.
    connect(view, &ClassTreeView::selectionShown, this, [this] {
        ShowMode();
        if (tree.ownsFormulaBar) ShowName();
    });
    ConnectDrops();
    objects = AddModeButton("Ob&jects", objectIcon(Qualification::dimension), TreeMode::objects);
    conditions = AddModeButton("Con&ditions", conditionIcon(), TreeMode::conditions);
    auto* modes = new QHBoxLayout;
    modes->addWidget(objects);
    modes->addWidget(conditions);
    modes->addStretch();
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(5, 5, 5, 5);
    rows->addWidget(view);
    rows->addLayout(modes);
    setFocusProxy(view);
    ShowMode();
    AddCommands();
    AddEditCommands();
    AddItemCommands();
    // This comes last because the handler connected above calls ShowMode, which needs both
    // buttons. An empty tree is left without a selection.
    const TreeItems::Items& classes = tree.Items().ChildrenOf(TreeItems::root);
    if (!classes.empty()) tree.Select(classes.front());  // not the last item that the wizard has made
}

// Drops that need the database or the user are handled after the drag has ended.
void ClassTreePane::ConnectDrops() {
    connect(&view->Model(), &ClassTreeModel::tablesDropped, this,
            [this](const DroppedTables& dropped, TreePlace place) {
                // The tables are copied into the inner function, because the reference ends with
                // the signal and the timer fires later.
                QTimer::singleShot(0, this, [this, place, dropped] {
                    insertDroppedTables(universe, dropped, {.inTree = place});
                });
            });
    connect(&view->Model(), &ClassTreeModel::candidatesDropped, this,
            [this](const CandidateData& dropped, ElementReference item) {
                QTimer::singleShot(0, this, [this, item, candidates = dropped.candidates] {
                    insertCandidates(universe, candidates, {.inTree = item});
                });
            });
}

QRadioButton* ClassTreePane::AddModeButton(const QString& text, const QIcon& icon, TreeMode mode) {
    auto* button = new QRadioButton(text);
    button->setIcon(icon);
    button->setFocusPolicy(Qt::TabFocus);  // a click leaves the focus in the tree
    // Qt emits clicked for the user's clicks but not for setChecked, so ShowMode can set a button
    // without starting Show again.
    connect(button, &QRadioButton::clicked, this,
            [this, mode] { universe.Frame().Attempt([&] { Show(mode); }); });
    return button;
}

// A click has checked its button before this runs. If the user clicks Conditions and MaybeApply
// returns false, the tree stays with the objects, and ShowMode moves the mark back to that button.
void ClassTreePane::Show(TreeMode mode) {
    if (sheets.MaybeApply()) tree.Show(mode);
    ShowMode();
}

// Checking one button is enough, as Qt unchecks the other radio button of the same parent.
void ClassTreePane::ShowMode() {
    (tree.Items().Mode() == TreeMode::objects ? objects : conditions)->setChecked(true);
}

// The flag is set before anything is shown, since the handler of selectionShown reads it too. A
// pane that becomes inactive clears its name from the status bar.
void ClassTreePane::SetActive(bool isActive) {
    tree.ownsFormulaBar = isActive;
    if (!isActive) return universe.Frame().ShowStatus("");
    tree.ShowFormula();
    ShowName();
}

// ---- Commands

void ClassTreePane::AddNew(DesignerCommand command, const std::function<bool()>& isEnabled,
                           const std::function<void()>& add) {
    // These are commands of the universe, so that they also work while another pane has the focus.
    universe.commands.AddWhen(command, isEnabled, [this, add] {
        // If this returns false, nothing is added and no sheet opens.
        if (!sheets.MaybeApply()) return;
        add();
        // The item was made a moment ago, and discarding this sheet deletes it again.
        sheets.Open(true);
    });
}

void ClassTreePane::AddCommands() {
    using enum DesignerCommand;
    auto always = [] { return true; };
    // A new class is possible at any time, but the other kinds need a place that can hold them.
    auto hasClass = [this] { return tree.CanHoldNewItems(); };
    AddNew(newClass, always, [this] { tree.NewClass(); });
    AddNew(newSubclass, hasClass, [this] { tree.NewSubclass(); });
    AddNew(newObject, hasClass, [this] { tree.NewObject(); });
    AddNew(newCondition, hasClass, [this] { tree.NewCondition(); });
    auto addMode = [this](DesignerCommand command, TreeMode mode) {
        auto isShown = [this, mode] { return tree.Items().Mode() == mode; };
        auto show = [this, mode, isShown] {
            Show(mode);
            // Show may have been refused, so the window is called up only if the mode has really
            // changed to the wanted one or was there already.
            if (isShown()) universe.Show();
        };
        universe.commands.Add(command, show, [isShown] { return CommandState{.isChecked = isShown()}; });
    };
    addMode(showObjects, TreeMode::objects);
    addMode(showConditions, TreeMode::conditions);
    universe.commands.Add(
        showOrHide, [this] { tree.ShowOrHide(); },
        [this] {
            // The first selected item decides the text: if it is hidden, the menu offers to show,
            // otherwise to hide.
            return CommandState{.isEnabled = !tree.Selected().empty(),
                                .menuText = tree.IsFirstHidden() ? "S&how" : "&Hide"};
        });
}

// These go into the commands of the pane, not of the universe as the ones above, since copy, paste
// or select all mean something else in another pane.
void ClassTreePane::AddEditCommands() {
    using enum DesignerCommand;
    auto hasSelection = [this] { return !tree.Selected().empty(); };
    commands.AddWhen(copy, hasSelection, [this] { copyElements(tree.Copy()); });
    auto canDelete = [this] { return tree.CanDelete(); };
    commands.AddWhen(cut, canDelete, [this] { DeleteAfterQuestion("Cut"); });
    commands.AddWhen(clear, canDelete, [this] { DeleteAfterQuestion("Delete"); });
    auto canPaste = [] { return clipboardHasElements() || CandidateData::OnClipboard(); };
    commands.AddWhen(paste, canPaste, [this] {
        // Candidates on the clipboard come before elements. They are inserted with no place given.
        if (const CandidateData* candidates = CandidateData::OnClipboard())
            return insertCandidates(universe, candidates->candidates, {});
        // Whether the current item is open is known to the view and not to the tree, so it is
        // passed along.
        tree.Paste(clipboardElements(), view->isExpanded(view->Model().IndexOf(tree.Current())));
    });
    commands.AddWhen(
        selectAll, [this] { return view->Model().rowCount() > 0; }, [this] { SelectAll(); });
    for (auto [command, step] : {std::pair(moveUp, TreeStep::up), std::pair(moveDown, TreeStep::down),
                                 std::pair(moveIn, TreeStep::in), std::pair(moveOut, TreeStep::out)}) {
        // Test and action each ask PlaceOfStep anew. The action dereferences the result without a
        // test, so it must run only while the command is enabled. The step is copied, as the loop
        // variable is gone by then.
        commands.AddWhen(
            command, [this, step = step] { return tree.PlaceOfStep(step).has_value(); },
            [this, step = step] { tree.MoveTo(*tree.PlaceOfStep(step)); });
    }
    // FindNext takes the front of the history, which must not be empty.
    commands.AddWhen(
        findNext, [this] { return !universe.Frame().Settings().findHistory.empty(); },
        [this] { FindNext(); });
    commands.AddWhen(
        renameItem, [this] { return tree.Current() != TreeItems::root; }, [this] { view->EditName(); });
}

void ClassTreePane::AddItemCommands() {
    using enum DesignerCommand;
    universe.commands.AddWhen(
        editItem, [this] { return tree.Current() != TreeItems::root; }, [this] { sheets.Open(); });
    universe.commands.AddWhen(
        aggregateNavigation, [this] { return document.Universe().Tables().Count() > 0; },
        [this] { AggregateNavigationDialog(universe).exec(); });
    // One object of this universe itself is enough. A selection with nothing but linked objects
    // leaves both format commands disabled.
    auto mayFormat = [this] { return std::ranges::any_of(SelectedObjects(), isOwnElement); };
    universe.commands.AddWhen(formatObjects, mayFormat, [this] { FormatObjects(); });
    universe.commands.AddWhen(clearFormat, mayFormat, [this] { ClearFormats(); });
    universe.commands.AddWhen(
        selectItemsOfTables,
        [this] {
            // This looks at the selection of the document, which can hold tables, and not at that
            // of the tree.
            return std::ranges::any_of(document.Universe().Selected(), [](ElementReference element) {
                return element.kind == ElementKind::table;
            });
        },
        [this] { SelectItemsOfTables(); });
    universe.commands.Add(editHierarchies, [this] { HierarchyEditorDialog(universe).exec(); });
}

// Classes and conditions are left out, and a selected class doesn't stand for the objects in it.
std::vector<ElementId> ClassTreePane::SelectedObjects() const {
    std::vector<ElementId> selected;
    for (ElementReference item : tree.Selected()) {
        if (item.kind == ElementKind::object) selected.push_back(item.id);
    }
    return selected;
}

void ClassTreePane::FormatObjects() {
    if (!sheets.MaybeApply()) return;
    // The selection is read after MaybeApply, which can change it by deleting a new item.
    FormatSelection formats(document, SelectedObjects());
    // Without a current application, the dialog works with a default formatter.
    Application* application = Application::Current();
    FormatDialog dialog(&universe.Frame().Window(), "Display Format", formats,
                        application ? application->formatter : ValueFormatter());
    dialog.exec();
}

// Asks first: the tree doesn't show formats, so a loss would go unnoticed until the next report.
void ClassTreePane::ClearFormats() {
    if (!sheets.MaybeApply()) return;
    FormatSelection formats(document, SelectedObjects());
    const std::vector<std::string> formatted = formats.NamesWithFormat();
    // With nothing to take away, a note in the status bar replaces the question.
    if (formatted.empty()) return universe.Frame().ShowStatus("No selected object has a format of its own.");
    const QString names = QString::fromStdString(platform::namesText(formatted));
    if (universe.Frame().Ask().Confirm("Take away the display format of " + names + '?', "Take Away"))
        formats.Clear();
}

// The command name appears in the question and also chooses the action: "Cut" puts the removed
// elements on the clipboard, and another name just deletes.
void ClassTreePane::DeleteAfterQuestion(const std::string& commandName) {
    // Remembered to notice a change by MaybeApply. If the sheet of a new object is discarded, the
    // object goes and the selection moves; without the comparison below, the command would then
    // hit an item that the user never chose for it.
    const Selection selected = tree.Selected();
    // A new item is deleted if its sheet is discarded.
    if (!sheets.MaybeApply() || tree.Selected() != selected) return;
    if (!universe.Frame().Ask().ConfirmDeletion(document.Universe(), selected, commandName)) return;
    if (commandName == "Cut")
        copyElements(tree.Cut());
    else
        tree.Delete();
}

// Includes the items of collapsed classes.
void ClassTreePane::SelectAll() {
    TreeItems::Items all = tree.Items().InOrder();
    // The current item is passed on unchanged, so selecting everything doesn't move it.
    tree.Select(Selection(all.begin(), all.end()), tree.Current());
}

void ClassTreePane::SelectItemsOfTables() {
    if (!sheets.MaybeApply()) return;
    // The search is for the kind that the present mode shows: objects in one mode, conditions in
    // the other.
    Selection items = itemsOfSelectedTables(document.Universe(), tree.Items().Mode() == TreeMode::objects
                                                                     ? ElementKind::object
                                                                     : ElementKind::condition);
    // Leaves before the selection is touched, and ensures that items.begin() below points to an
    // item.
    if (items.empty()) throw UniverseError("Nothing in the tree uses the selected tables.");
    universe.Show();
    tree.Select(items, *items.begin());
}

void ClassTreePane::FindNext() {
    DesignerFrame& frame = universe.Frame();
    const std::string& text = frame.Settings().findHistory.front();
    // Changes in the sheet are settled first, so that the search runs on the universe as it will
    // stay.
    if (!sheets.MaybeApply()) return;
    if (auto found = search.FindNext(text, frame.Settings())) return sheets.ShowFound(*found);
    frame.Ask().ShowMessage(QString::fromStdString(
        textOfNothingFound({text, frame.Settings().matchesCase, frame.Settings().matchesWord}, "the tree")));
}

void ClassTreePane::contextMenuEvent(QContextMenuEvent* event) {
    using enum DesignerCommand;
    // The menu shows the actions of the main window, with their present texts and states.
    bool showsObjects = tree.Items().Mode() == TreeMode::objects;
    // The first entry follows the mode, so the menu offers a new object or a new condition but not
    // both. Entries for a subclass and for formats join only when the current item or the
    // selection suits them.
    std::vector<DesignerCommand> commands{showsObjects ? newObject : newCondition, newClass};
    if (tree.Current().kind == ElementKind::classKind) commands.push_back(newSubclass);
    commands.insert(commands.end(), {showCandidateBrowser, showOrHide, none, cut, copy, paste, clear, none,
                                     renameItem, editItem});
    if (!SelectedObjects().empty()) commands.insert(commands.end(), {formatObjects, clearFormat});
    universe.Frame().ShowMenu(commands, event->globalPos());
}

void ClassTreePane::ShowName() {
    ElementReference item = tree.Current();
    if (item == TreeItems::root) return universe.Frame().ShowStatus("");
    std::string name = nameOf(document.Universe(), item);
    // Climbs to the root and puts each class in front: City in Town in Place grows from City to
    // Town\City to Place\Town\City. A parent of another kind is passed over, but the climb goes on
    // above it.
    for (item = tree.Items().ParentOf(item); item != TreeItems::root; item = tree.Items().ParentOf(item))
        if (item.kind == ElementKind::classKind) name = nameOf(document.Universe(), item) + '\\' + name;
    universe.Frame().ShowStatus(QString::fromStdString(name));
}
