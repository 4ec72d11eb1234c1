#include "designeragent/windows/classes/class_tree_pane.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QMainWindow>
#include <QMenu>
#include <QPointer>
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
      tree(document),
      search(tree, document.Universe()),
      model(tree, document.Universe(), ofUniverse.Frame()),
      view(new ItemTreeView),
      sheets(ofUniverse, tree, *this),
      subscription(document.Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) TreeChanged();
          if (change == DocumentChange::selection) ShowSelection();
          if (change != DocumentChange::file) sheets.ShowCurrent();
      })) {
    view->setModel(&model);
    view->setEditTriggers(QAbstractItemView::NoEditTriggers);  // F2 is a command
    view->setAccessibleName("Classes");
    connect(view->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &ClassTreePane::ViewSelectionChanged);
    connect(view, &QTreeView::collapsed, this, &ClassTreePane::ClassCollapsed);
    connect(view, &QTreeView::activated, this, [this] {
        if (isAsking)
            opensNext = true;
        else
            sheets.Open();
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

    tree.onModeChange = [this] {
        (tree.Items().Mode() == TreeMode::objects ? objects : conditions)->setChecked(true);
        TreeChanged();
    };
    objects->setChecked(true);
    AddCommands();
    AddEditCommands();
    AddItemCommands();
    const TreeItems::Items& classes = tree.Items().ChildrenOf(TreeItems::root);
    if (!classes.empty()) tree.Select(classes.front());  // not the last item that the wizard has made
}

// Drops that need the database or the user are handled after the drag has ended. The tree takes the focus, so
// that Ctrl+Z undoes the drop.
void ClassTreePane::ConnectDrops() {
    connect(
        &model, &ClassTreeModel::dropTaken, view, [this] { view->setFocus(); }, Qt::QueuedConnection);
    connect(&model, &ClassTreeModel::tablesDropped, this,
            [this](const DroppedTables& dropped, TreePlace place) {
                QTimer::singleShot(0, this, [this, place, dropped] {
                    insertDroppedTables(universe, dropped, {.inTree = place});
                });
            });
    connect(&model, &ClassTreeModel::candidatesDropped, this,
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
    connect(button, &QRadioButton::clicked, this,
            [this, mode] { universe.Frame().Attempt([&] { Show(mode); }); });
    return button;
}

void ClassTreePane::Show(TreeMode mode) {
    if (sheets.MaybeApply()) tree.Show(mode);
    (tree.Items().Mode() == TreeMode::objects ? objects : conditions)->setChecked(true);
}

void ClassTreePane::SetActive(bool isActive) {
    tree.ownsFormulaBar = isActive;
    if (!isActive) return universe.Frame().ShowStatus("");
    tree.ShowFormula();
    ShowName();
}

// ---- Commands

void ClassTreePane::AddNew(DesignerCommand command, void (ClassTree::*add)(),
                           const std::function<bool()>& isEnabled) {
    // These are commands of the universe, so that they also work while another pane has the focus.
    universe.commands.AddWhen(command, isEnabled, [this, add] {
        if (!sheets.MaybeApply()) return;
        (tree.*add)();
        sheets.Open(true);
    });
}

void ClassTreePane::AddCommands() {
    using enum DesignerCommand;
    auto always = [] { return true; };
    auto hasClass = [this] { return tree.CanHoldNewItems(); };
    AddNew(newClass, &ClassTree::NewClass, always);
    AddNew(newSubclass, &ClassTree::NewSubclass, hasClass);
    AddNew(newObject, &ClassTree::NewObject, hasClass);
    AddNew(newCondition, &ClassTree::NewCondition, hasClass);
    auto addMode = [this](DesignerCommand command, TreeMode mode) {
        auto isShown = [this, mode] { return tree.Items().Mode() == mode; };
        auto show = [this, mode, isShown] {
            Show(mode);
            if (isShown()) universe.Show();
        };
        universe.commands.Add(command, show, [isShown] { return CommandState{.isChecked = isShown()}; });
    };
    addMode(showObjects, TreeMode::objects);
    addMode(showConditions, TreeMode::conditions);
    universe.commands.Add(
        showOrHide, [this] { tree.ShowOrHide(); },
        [this] {
            return CommandState{.isEnabled = !tree.Selected().empty(),
                                .menuText = tree.IsFirstHidden() ? "S&how" : "&Hide"};
        });
}

void ClassTreePane::AddEditCommands() {
    using enum DesignerCommand;
    auto hasSelection = [this] { return !tree.Selected().empty(); };
    commands.AddWhen(copy, hasSelection, [this] { copyElements(tree.Copy()); });
    auto canDelete = [this] { return tree.CanDelete(); };
    commands.AddWhen(cut, canDelete, [this] { DeleteAfterQuestion("Cut"); });
    commands.AddWhen(clear, canDelete, [this] { DeleteAfterQuestion("Delete"); });
    auto canPaste = [] { return clipboardHasElements() || CandidateData::OnClipboard(); };
    commands.AddWhen(paste, canPaste, [this] {
        if (const CandidateData* candidates = CandidateData::OnClipboard())
            return insertCandidates(universe, candidates->candidates, {});
        QModelIndex current = model.IndexOf(tree.Current());
        tree.Paste(clipboardElements(), view->isExpanded(current));
    });
    commands.AddWhen(
        selectAll, [this] { return model.rowCount() > 0; }, [this] { SelectAll(); });
    for (auto [command, step] : {std::pair(moveUp, TreeStep::up), std::pair(moveDown, TreeStep::down),
                                 std::pair(moveIn, TreeStep::in), std::pair(moveOut, TreeStep::out)}) {
        commands.AddWhen(
            command, [this, step = step] { return tree.PlaceOfStep(step).has_value(); },
            [this, step = step] { tree.MoveTo(*tree.PlaceOfStep(step)); });
    }
    commands.AddWhen(
        findNext, [this] { return !universe.Frame().Settings().findHistory.empty(); },
        [this] { FindNext(); });
    commands.AddWhen(
        renameItem, [this] { return tree.Current() != TreeItems::root; }, [this] { EditName(); });
}

void ClassTreePane::AddItemCommands() {
    using enum DesignerCommand;
    universe.commands.AddWhen(
        editItem, [this] { return tree.Current() != TreeItems::root; }, [this] { sheets.Open(); });
    universe.commands.AddWhen(
        aggregateNavigation, [this] { return document.Universe().Tables().Count() > 0; },
        [this] { AggregateNavigationDialog(universe).exec(); });
    auto mayFormat = [this] { return std::ranges::any_of(SelectedObjects(), isOwnElement); };
    universe.commands.AddWhen(formatObjects, mayFormat, [this] { FormatObjects(); });
    universe.commands.AddWhen(clearFormat, mayFormat, [this] { ClearFormats(); });
    universe.commands.AddWhen(
        selectItemsOfTables,
        [this] {
            return std::ranges::any_of(document.Universe().Selected(), [](ElementReference element) {
                return element.kind == ElementKind::table;
            });
        },
        [this] { SelectItemsOfTables(); });
    universe.commands.Add(editHierarchies, [this] { HierarchyEditorDialog(universe).exec(); });
}

std::vector<ElementId> ClassTreePane::SelectedObjects() const {
    std::vector<ElementId> selected;
    for (ElementReference item : tree.Selected()) {
        if (item.kind == ElementKind::object) selected.push_back(item.id);
    }
    return selected;
}

void ClassTreePane::FormatObjects() {
    if (!sheets.MaybeApply()) return;
    FormatSelection formats(document, SelectedObjects());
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
    if (formatted.empty()) return universe.Frame().ShowStatus("No selected object has a format of its own.");
    const QString names = QString::fromStdString(platform::namesText(formatted));
    if (universe.Frame().Ask().Confirm("Take away the display format of " + names + '?', "Take Away"))
        formats.Clear();
}

void ClassTreePane::DeleteAfterQuestion(const std::string& commandName) {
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
    tree.Select(Selection(all.begin(), all.end()), tree.Current());
}

void ClassTreePane::SelectItemsOfTables() {
    if (!sheets.MaybeApply()) return;
    Selection items = itemsOfSelectedTables(document.Universe(), tree.Items().Mode() == TreeMode::objects
                                                                     ? ElementKind::object
                                                                     : ElementKind::condition);
    if (items.empty()) throw UniverseError("Nothing in the tree uses the selected tables.");
    universe.Show();
    tree.Select(items, *items.begin());
}

void ClassTreePane::FindNext() {
    DesignerFrame& frame = universe.Frame();
    const std::string& text = frame.Settings().findHistory.front();
    if (!sheets.MaybeApply()) return;
    if (auto found = search.FindNext(text, frame.Settings())) return sheets.ShowFound(*found);
    frame.Ask().ShowMessage(QString::fromStdString(
        textOfNothingFound({text, frame.Settings().matchesCase, frame.Settings().matchesWord}, "the tree")));
}

void ClassTreePane::EditName() {
    QModelIndex index = model.IndexOf(tree.Current());
    if (!index.isValid()) return;
    if (!isOwnElement(tree.Current().id))
        throw UniverseError("This comes from a linked universe and can be renamed only there.");
    view->setFocus();
    view->scrollTo(index);
    view->edit(index);
}

void ClassTreePane::StoreTypedName() {
    const QWidget* focused = QApplication::focusWidget();
    if (focused != view && view->isAncestorOf(focused)) view->setFocus();
}

void ClassTreePane::contextMenuEvent(QContextMenuEvent* event) {
    using enum DesignerCommand;
    // The menu shows the actions of the main window, with their present texts and states.
    bool showsObjects = tree.Items().Mode() == TreeMode::objects;
    std::vector<DesignerCommand> commands{showsObjects ? newObject : newCondition, newClass};
    if (tree.Current().kind == ElementKind::classKind) commands.push_back(newSubclass);
    commands.insert(commands.end(), {showCandidateBrowser, showOrHide, none, cut, copy, paste, clear, none,
                                     renameItem, editItem});
    if (!SelectedObjects().empty()) commands.insert(commands.end(), {formatObjects, clearFormat});
    universe.Frame().ShowMenu(commands, event->globalPos());
}

// ---- The view and the universe's selection

void ClassTreePane::TreeChanged() {
    bool before = std::exchange(isSelecting, true);
    view->selectionModel()->clearSelection();  // or Qt would move the selection row by row
    model.Refresh();
    isSelecting = before;
    ShowSelection();
}

void ClassTreePane::ShowSelection() {
    if (std::exchange(isSelecting, true)) return;
    view->selectionModel()->select(model.RangesOf(tree.Selected()), QItemSelectionModel::ClearAndSelect);
    QModelIndex current = model.IndexOf(tree.Current());
    view->selectionModel()->setCurrentIndex(current, QItemSelectionModel::NoUpdate);
    // Expands the classes around an item. The view itself doesn't do so during a drop.
    auto showAbove = [this](ElementReference item) {
        for (QModelIndex above = model.IndexOf(item).parent(); above.isValid(); above = above.parent())
            view->expand(above);
    };
    showAbove(tree.Current());
    const Selection selected = tree.Selected();
    for (ElementReference item : selected)
        if (IsHiddenAlone(item, selected)) showAbove(item);
    if (current.isValid()) view->scrollTo(current);
    isSelecting = false;
    if (tree.ownsFormulaBar) ShowName();
}

void ClassTreePane::ShowName() {
    ElementReference item = tree.Current();
    if (item == TreeItems::root) return universe.Frame().ShowStatus("");
    std::string name = nameOf(document.Universe(), item);
    for (item = tree.Items().ParentOf(item); item != TreeItems::root; item = tree.Items().ParentOf(item))
        if (item.kind == ElementKind::classKind) name = nameOf(document.Universe(), item) + '\\' + name;
    universe.Frame().ShowStatus(QString::fromStdString(name));
}

// Whether the item is out of sight in a collapsed class, unless that class is selected too. Commands must not
// change what the user doesn't see.
bool ClassTreePane::IsHiddenAlone(ElementReference item, const Selection& selected) const {
    bool isHidden = false;
    for (item = tree.Items().ParentOf(item); item != TreeItems::root; item = tree.Items().ParentOf(item)) {
        if (selected.contains(item)) {
            isHidden = false;
        } else if (!view->isExpanded(model.IndexOf(item))) {
            isHidden = true;
        }
    }
    return isHidden;
}

void ClassTreePane::ViewSelectionChanged() {
    if (isSelecting || isAsking) return;
    Selection selected;
    for (const QModelIndex& index : view->selectionModel()->selectedIndexes())
        selected.insert(model.ItemAt(index));
    std::erase_if(selected,
                  [this, all = selected](ElementReference item) { return IsHiddenAlone(item, all); });
    ElementReference current = model.ItemAt(view->currentIndex());
    // QTreeView changes the selection before the current index.
    if (selected.size() == 1) current = *selected.begin();
    SelectAfterApply(selected, current);
}

// Items in a collapsed class are deselected. The class becomes the current item if it hides that.
void ClassTreePane::ClassCollapsed(const QModelIndex& closed) {
    if (isSelecting || isAsking) return;
    const Selection before = tree.Selected();
    Selection selected = before;
    std::erase_if(selected, [&](ElementReference item) { return IsHiddenAlone(item, before); });
    const bool hidesCurrent = IsHiddenAlone(tree.Current(), {});
    if (selected == before && !hidesCurrent) return;
    const ElementReference holder = model.ItemAt(closed);
    if (selected.empty()) selected = {holder};
    SelectAfterApply(selected, hidesCurrent ? holder : tree.Current());
}

void ClassTreePane::SelectAfterApply(const Selection& selected, ElementReference current) {
    if (!sheets.HaveChanges()) return Select(selected, current);
    // The question opens only after the view has handled its event.
    isAsking = true;
    QMetaObject::invokeMethod(
        this,
        [this, selected, current] {
            bool maySelect = sheets.MaybeApply();
            if (maySelect)
                Select(selected, current);
            else
                ShowSelection();
            isAsking = false;
            if (std::exchange(opensNext, false) && maySelect) sheets.Open();
        },
        Qt::QueuedConnection);
}

void ClassTreePane::Select(const Selection& selected, ElementReference current) {
    bool before = std::exchange(isSelecting, true);
    universe.Frame().Attempt([&] { tree.Select(selected, current); });
    isSelecting = before;
    ShowSelection();
}
