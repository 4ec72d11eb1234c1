/*
 * Shows tables, joins and contexts in three lists that both follow the document's selection and
 * change it. Document changes call Refresh, which refills the lists and marks the selected rows; a
 * choice by the user calls Choose, which hands the new selection to the document. `isFollowing`
 * keeps marks set by Refresh from coming back as choices. The `rows` of a column and its text
 * model must have the same order, since a row number is the link from a line to its element.
 */
#include "designeragent/windows/structure/structure_list_area.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QListView>
#include <QStringListModel>
#include <QToolButton>
#include <algorithm>
#include <utility>

#include "designeragent/windows/item_views.h"

using reporting::ElementKind;

StructureListArea::StructureListArea(UniverseDocument& shownDocument, QWidget* parent)
    : QSplitter(Qt::Horizontal, parent),
      document(shownDocument),
      lists(document.Universe()),
      columns{AddColumn(ElementKind::table, "Tables"), AddColumn(ElementKind::join, "Joins"),
              AddColumn(ElementKind::context, "Contexts")},
      subscription(document.Listen([this](DocumentChange change) {
          if (change != DocumentChange::file) Refresh();
      })) {
    AddSwitch(columns[0], ListLink::tablesOfJoins, "Of joins", "List only the tables of the selected joins");
    AddSwitch(columns[1], ListLink::joinsOfTables, "Of tables", "List only the joins of the selected tables");
    AddSwitch(columns[1], ListLink::joinsOfContexts, "Of contexts",
              "List only the joins of the selected contexts");
    setChildrenCollapsible(false);
    constexpr int leastWidth = 50;
    for (int i = 0; i < count(); i++) widget(i)->setMinimumWidth(leastWidth);
    setSizes({100, 300, 100});  // proportions, which stay at any width
    // The listener reports changes only, so the first filling has to be done here.
    Refresh();
}

StructureListArea::Column StructureListArea::AddColumn(ElementKind kind, const QString& title) {
    auto* panel = new QWidget;
    // The splitter takes ownership of the panel, and through its layout the panel owns the label
    // and the view.
    addWidget(panel);
    auto* rows = new QVBoxLayout(panel);
    rows->setContentsMargins(2, 2, 2, 2);
    rows->setSpacing(2);
    auto* heading = new QHBoxLayout;
    auto* label = new QLabel(title);
    // As high as the headings with buttons, which get its room in a narrow column.
    label->setMinimumSize(1, QToolButton().sizeHint().height());
    heading->addWidget(label);
    heading->addStretch();
    rows->addLayout(heading);
    auto* view = new QListView;
    auto* model = new QStringListModel(view);
    // The view gets its selection model here, so the connection to selectionChanged has to come
    // later.
    view->setModel(model);
    view->setUniformItemSizes(true);
    view->setSelectionMode(QAbstractItemView::ExtendedSelection);
    view->setEditTriggers(QAbstractItemView::NoEditTriggers);
    view->setContextMenuPolicy(Qt::CustomContextMenu);
    view->setAccessibleName(title);
    label->setBuddy(view);
    rows->addWidget(view);
    // The slots keep an index, as the Column doesn't exist until this method has returned. The
    // first panel makes count() 1 and its place 0, which matches `columns` because they are added
    // in the same order.
    std::size_t place = std::size_t(count()) - 1;
    connect(view->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this, place] { Choose(columns[place]); });
    connect(view, &QListView::activated, this, [this, place](const QModelIndex& index) {
        Q_EMIT elementActivated(columns[place].rows[std::size_t(index.row())].element);
    });
    connect(view, &QListView::customContextMenuRequested, this, [this, view, kind](const QPoint& point) {
        Q_EMIT menuRequested(kind, view->viewport()->mapToGlobal(point));
    });
    view->installEventFilter(this);
    return {kind, heading, view, model, {}};
}

void StructureListArea::AddSwitch(Column& column, ListLink link, const QString& text, const QString& tip) {
    auto* button = new QToolButton;
    button->setText(text);
    button->setToolTip(tip);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::TabFocus);
    column.heading->addWidget(button);
    switches[std::size_t(link)] = button;
    // Uses clicked, which setChecked doesn't emit, so setting the buttons in Switch doesn't call
    // Switch again.
    connect(button, &QToolButton::clicked, this, [this, link](bool isOn) { Switch(link, isOn); });
}

void StructureListArea::Switch(ListLink link, bool isOn) {
    lists.Switch(link, isOn);
    // All buttons are set from `lists`, not just the clicked one, so they stay right if one link
    // affects another.
    for (std::size_t i = 0; i < switches.size(); i++) switches[i]->setChecked(lists.IsOn(ListLink(i)));
    Refresh();
}

bool StructureListArea::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusIn) {
        // The filter is installed on the three views only, so the search finds a column. The kind
        // is stored before entered() is emitted, so that its receivers see the new one.
        kindInUse = std::ranges::find(columns, watched, &Column::view)->kind;
        Q_EMIT entered();
    }
    return QSplitter::eventFilter(watched, event);
}

QListView& StructureListArea::ViewOf(ElementKind kind) const {
    // The kind must be one of the three listed; for another, this would dereference the end.
    return *std::ranges::find(columns, kind, &Column::kind)->view;
}

static void scrollToSelected(QListView& view) {
    std::vector<std::size_t> rows = selectedRows(view);
    if (!rows.empty()) view.scrollTo(view.model()->index(int(rows.front()), 0));
}

void StructureListArea::showEvent(QShowEvent* event) {
    QSplitter::showEvent(event);
    auto scroll = [this] {
        for (const Column& column : columns) scrollToSelected(*column.view);
    };
    QMetaObject::invokeMethod(this, scroll, Qt::QueuedConnection);  // once the lists have their height
}

void StructureListArea::Refresh() {
    // A nested call returns here and leaves the flag true for the outer call, which alone resets
    // it.
    if (std::exchange(isFollowing, true)) return;
    for (Column& column : columns) {
        std::vector<StructureLists::Row> rows = lists.Rows(column.kind);
        // setStringList resets the model, which loses marks and scroll position, so it is called
        // only when the rows differ.
        if (rows != column.rows) {
            QStringList texts;
            for (const StructureLists::Row& row : rows) texts << QString::fromStdString(row.text);
            column.rows = std::move(rows);
            column.model->setStringList(texts);
        }
        std::vector<std::size_t> selected;
        for (std::size_t i = 0; i < column.rows.size(); i++) {
            if (document.Universe().Selected().contains(column.rows[i].element)) selected.push_back(i);
        }
        // Equal marks are left alone, so a list doesn't scroll away under a user who has just
        // selected in it.
        if (selected == selectedRows(*column.view)) continue;
        selectRows(*column.view, selected);
        scrollToSelected(*column.view);
    }
    isFollowing = false;
}

void StructureListArea::Choose(const Column& column) {
    // The change of marks comes from Refresh and is already in the document.
    if (isFollowing) return;
    reporting::Selection chosen;
    // Collected as elements, not row numbers, since Select can lead to a Refresh that replaces the
    // rows.
    for (std::size_t row : selectedRows(*column.view)) chosen.insert(column.rows[row].element);
    try {
        document.Select(lists.SelectionWith(column.kind, chosen));
    } catch (const std::exception& refusal) {
        Q_EMIT failed(QString::fromUtf8(refusal.what()));
        // Puts the marks back to what the document still has selected, as the refused choice is
        // already visible in the list.
        return Refresh();
    }
    if (chosen.size() == 1) Q_EMIT elementChosen(*chosen.begin());
}
