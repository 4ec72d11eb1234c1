/*
 * Presents the class tree to Qt's item views without storing rows of its own: each call looks the
 * item up in the tree items and the universe, which it only references. An index carries the kind
 * and id of its item, from which ItemAt rebuilds the reference, while IndexOf computes the present
 * row. Whoever changes the tree must therefore call Refresh or Reset afterwards, or views go on
 * with outdated rows.
 */
#include "designeragent/windows/classes/item_tree_model.h"

#include <QApplication>
#include <QFont>
#include <QPalette>

#include "designeragent/windows/element_icons.h"

using namespace reporting;

// The kind takes the upper 32 bits and the id the lower ones, so kind 2 with id 5 gives
// 0x200000005. This needs 64-bit pointers.
static quintptr keyOf(ElementReference item) {
    return quintptr(item.kind) << 32 | item.id;
}

ElementReference ItemTreeModel::ItemAt(const QModelIndex& index) const {
    if (!index.isValid()) return TreeItems::root;
    return {ElementKind(index.internalId() >> 32), ElementId(index.internalId())};
}

QModelIndex ItemTreeModel::IndexOf(ElementReference item) const {
    if (!items.Contains(item)) return {};
    return createIndex(int(items.IndexOf(item)), 0, keyOf(item));
}

// Persistent indexes, such as those of expanded classes, move with their items.
void ItemTreeModel::Refresh() {
    // Views note their state in answer to this signal, so the persistent indexes can be listed
    // only after it. ItemAt still understands the old indexes, as it reads the id and not the row.
    // An item that is gone gets an invalid index, which keeps both lists equally long.
    Q_EMIT layoutAboutToBeChanged();
    QModelIndexList before = persistentIndexList(), after;
    for (const QModelIndex& index : before) after << IndexOf(ItemAt(index));
    changePersistentIndexList(before, after);
    Q_EMIT layoutChanged();
}

void ItemTreeModel::Reset() {
    beginResetModel();
    endResetModel();
}

QModelIndex ItemTreeModel::index(int row, int column, const QModelIndex& parent) const {
    const TreeItems::Items& children = items.ChildrenOf(ItemAt(parent));
    if (row < 0 || std::size_t(row) >= children.size() || column != 0) return {};
    return createIndex(row, 0, keyOf(children[std::size_t(row)]));
}

QModelIndex ItemTreeModel::parent(const QModelIndex& index) const {
    return index.isValid() ? IndexOf(items.ParentOf(ItemAt(index))) : QModelIndex();
}

int ItemTreeModel::rowCount(const QModelIndex& parent) const {
    return int(items.ChildrenOf(ItemAt(parent)).size());
}

static QIcon iconOf(const Universe& universe, ElementReference item) {
    switch (item.kind) {
        case ElementKind::object: return objectIcon((*universe.Objects().Find(item.id))->qualification);
        case ElementKind::condition: return conditionIcon();
        default: return classIcon();
    }
}

static QFont italicFont() {
    QFont font;
    font.setItalic(true);
    return font;
}

QVariant ItemTreeModel::data(const QModelIndex& index, int role) const {
    ElementReference item = ItemAt(index);
    // An index can outlive its item until the next refresh.
    if (!universe.Exists(item)) return {};
    switch (role) {
        case Qt::DisplayRole:
        case Qt::EditRole: return QString::fromStdString(nameOf(universe, item));
        case Qt::DecorationRole: return iconOf(universe, item);
        case Qt::ForegroundRole:
            if (isHidden(universe, item))
                return QApplication::palette().brush(QPalette::Disabled, QPalette::Text);
            return {};
        case Qt::FontRole:  // the colour doesn't show in a selected item
            if (isHidden(universe, item)) return italicFont();
            return {};
        case Qt::ToolTipRole: return QString::fromStdString(descriptionOf(universe, item));
        default: return {};
    }
}
