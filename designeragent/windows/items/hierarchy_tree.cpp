/*
 * Shows hierarchies and their objects as a tree of two levels. Each row stores its hierarchy key
 * and object id, with 0 as the object of a hierarchy's own row, so itemOf can turn a row into an
 * Item and Find can go back. Edited names and drops are only emitted as signals: the receiver has
 * to change its HierarchyEdit and call Show, which builds all rows anew.
 */
#include "designeragent/windows/items/hierarchy_tree.h"

#include <QDropEvent>

#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/name_delegate.h"

using namespace reporting;

constexpr int hierarchyRole = Qt::UserRole, objectRole = Qt::UserRole + 1;

static HierarchyEdit::Item itemOf(const QTreeWidgetItem* shown) {
    if (!shown) return {};
    return {shown->data(0, hierarchyRole).toInt(), shown->data(0, objectRole).toUInt()};
}

HierarchyTree::HierarchyTree(QWidget* parent) : QTreeWidget(parent) {
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(EditKeyPressed);
    setDragDropMode(DragDrop);
    setItemDelegate(new NameDelegate(this));
    // Deselects the objects of a collapsed hierarchy, so that they aren't deleted unseen.
    connect(this, &QTreeWidget::itemCollapsed, this, [](QTreeWidgetItem* closed) {
        for (int place = 0; place < closed->childCount(); place++) closed->child(place)->setSelected(false);
    });
    connect(itemDelegate(), &QAbstractItemDelegate::closeEditor, this, [this] {
        if (currentItem()) Q_EMIT nameEdited(Current().hierarchy, currentItem()->text(0));
    });
}

void HierarchyTree::Show(const HierarchyEdit& edit, const Universe& universe) {
    // Without it, clearing and filling would emit signals while the tree is half built.
    QSignalBlocker blocker(this);
    clear();
    auto add = [](auto* parent, HierarchyEdit::Item item, const std::string& name, const QIcon& icon) {
        auto* shown = new QTreeWidgetItem(parent, {QString::fromStdString(name)});
        shown->setIcon(0, icon);
        shown->setData(0, hierarchyRole, item.hierarchy);
        shown->setData(0, objectRole, item.object);
        return shown;
    };
    for (const HierarchyEdit::Hierarchy& hierarchy : edit.All()) {
        QTreeWidgetItem* parent = add(this, {hierarchy.key}, hierarchy.name, classIcon());
        // Rows aren't editable by default, so objects can't be renamed here.
        parent->setFlags(parent->flags() | Qt::ItemIsEditable);
        for (ElementId id : hierarchy.objects) {
            // Each id must belong to an object of `universe`, as the result is dereferenced at
            // once.
            const ObjectValues& object = **universe.Objects().Find(id);
            add(parent, {hierarchy.key, id}, object.name, objectIcon(object.qualification));
        }
        parent->setExpanded(true);
    }
}

QTreeWidgetItem* HierarchyTree::Find(HierarchyEdit::Item item) const {
    for (int place = 0; place < topLevelItemCount(); place++) {
        QTreeWidgetItem* hierarchy = topLevelItem(place);
        if (itemOf(hierarchy).hierarchy != item.hierarchy) continue;
        if (itemOf(hierarchy) == item) return hierarchy;
        for (int level = 0; level < hierarchy->childCount(); level++)
            if (itemOf(hierarchy->child(level)) == item) return hierarchy->child(level);
    }
    return nullptr;
}

void HierarchyTree::Select(const HierarchyEdit::Items& items) {
    clearSelection();
    for (HierarchyEdit::Item item : items) {
        QTreeWidgetItem* shown = Find(item);
        if (!shown) continue;
        // NoUpdate moves only the current row; otherwise the items selected before it could be
        // deselected.
        setCurrentItem(shown, 0, QItemSelectionModel::NoUpdate);
        shown->setSelected(true);
    }
}

HierarchyEdit::Items HierarchyTree::Selected() const {
    HierarchyEdit::Items items;
    for (const QTreeWidgetItem* shown : selectedItems()) items.push_back(itemOf(shown));
    return items;
}

HierarchyEdit::Item HierarchyTree::Current() const {
    return itemOf(currentItem());
}

void HierarchyTree::EditName(HierarchyEdit::Item hierarchy) {
    QTreeWidgetItem* shown = Find(hierarchy);
    if (!shown) return;
    setFocus();
    editNameAgain(*this, indexFromItem(shown), "");
}

void HierarchyTree::dropEvent(QDropEvent* event) {
    // Finds the row behind which the items go. Below all rows, it is the last object of the last
    // hierarchy, or that hierarchy if it is empty. On the upper edge of a row, it is the row
    // above, or none for the first row. With A, holding a and b, expanded above B, a drop on the
    // upper edge of B gives b.
    QTreeWidgetItem* target = itemAt(event->position().toPoint());
    if (!target && topLevelItemCount() > 0) {
        target = topLevelItem(topLevelItemCount() - 1);
        if (target->childCount() > 0) target = target->child(target->childCount() - 1);
    } else if (dropIndicatorPosition() == AboveItem) {
        target = itemAbove(target);
    }
    // After a move, the source would remove the dragged items.
    event->setDropAction(Qt::CopyAction);
    event->accept();
    Q_EMIT itemsDropped(event->source(), itemOf(target));
    // The base class isn't called, so the dragging state has to be ended here.
    setState(NoState);
}
