/*
 * Shows a class tree to Qt's item views as a one-column model and passes renames and drops on to
 * it. The model keeps no items of its own: an index carries the kind and id of its item, and the
 * name, icon and place are looked up in the tree and the universe on demand. After the tree has
 * changed, Refresh has to run so that the views fetch the new layout and held indexes get their
 * new rows. Changes that come from a view run inside frame.Attempt.
 */
#include "designeragent/windows/class_tree_model.h"

#include <QApplication>
#include <QPalette>

#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/element_icons.h"

using namespace mavik;

ClassTreeModel::ClassTreeModel(ClassTree& shownTree, const Universe& shownUniverse,
                               DesignerFrame& programFrame)
    : tree(shownTree), universe(shownUniverse), frame(programFrame) {}

// Packs kind and id into the key of an index, the kind above the id: kind value 2 with id 5 gives
// 0x200000005. The id must fit into the lower 32 bits, or it would run into the kind.
static quintptr keyOf(ElementReference item) {
    return quintptr(item.kind) << 32 | item.id;
}

ElementReference ClassTreeModel::ItemAt(const QModelIndex& index) const {
    if (!index.isValid()) return TreeItems::root;
    return {ElementKind(index.internalId() >> 32), ElementId(index.internalId())};
}

QModelIndex ClassTreeModel::IndexOf(ElementReference item) const {
    if (!tree.Items().Contains(item)) return {};
    return createIndex(int(tree.Items().PlaceOf(item)), 0, keyOf(item));
}

// Indexes that are held, such as those of open classes, follow their items to their new places.
void ClassTreeModel::Refresh() {
    Q_EMIT layoutAboutToBeChanged();
    // The tree has changed already, so the rows in these indexes are out of date, but ItemAt reads
    // just the key. An item that is gone gets an invalid index.
    QModelIndexList before = persistentIndexList(), after;
    for (const QModelIndex& index : before) after << IndexOf(ItemAt(index));
    changePersistentIndexList(before, after);
    Q_EMIT layoutChanged();
}

QModelIndex ClassTreeModel::index(int row, int column, const QModelIndex& parent) const {
    const TreeItems::Items& children = tree.Items().ChildrenOf(ItemAt(parent));
    // With three children, rows 0 to 2 pass, while -1 or 3 give an invalid index.
    if (row < 0 || std::size_t(row) >= children.size() || column != 0) return {};
    return createIndex(row, 0, keyOf(children[std::size_t(row)]));
}

QModelIndex ClassTreeModel::parent(const QModelIndex& index) const {
    return index.isValid() ? IndexOf(tree.Items().ParentOf(ItemAt(index))) : QModelIndex();
}

int ClassTreeModel::rowCount(const QModelIndex& parent) const {
    return int(tree.Items().ChildrenOf(ItemAt(parent)).size());
}

static QIcon iconOf(const Universe& universe, ElementReference item) {
    switch (item.kind) {
        case ElementKind::object: return objectIcon((*universe.Objects().Find(item.id))->qualification);
        case ElementKind::condition: return conditionIcon();
        default: return classIcon();
    }
}

QVariant ClassTreeModel::data(const QModelIndex& index, int role) const {
    ElementReference item = ItemAt(index);
    // A held index can outlive its element, and iconOf dereferences what Find returns without a
    // test, so this check has to come first.
    if (!universe.Exists(item)) return {};
    switch (role) {
        case Qt::DisplayRole:
        case Qt::EditRole: return QString::fromStdString(nameOf(universe, item));
        case Qt::DecorationRole: return iconOf(universe, item);
        case Qt::ForegroundRole:
            if (isHidden(universe, item))
                return QApplication::palette().brush(QPalette::Disabled, QPalette::Text);
            return {};
        case Qt::ToolTipRole: return QString::fromStdString(descriptionOf(universe, item));
        default: return {};
    }
}

bool ClassTreeModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (role != Qt::EditRole) return false;
    bool isRenamed = false;
    ElementReference item = ItemAt(index);
    // isRenamed stays false if Rename doesn't finish, so the view learns that the old name stands.
    frame.Attempt([&] { isRenamed = tree.Rename(item, value.toString().toStdString()); });
    return isRenamed;
}

Qt::ItemFlags ClassTreeModel::flags(const QModelIndex& index) const {
    if (!index.isValid()) return Qt::ItemIsDropEnabled;
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled;
    if (isOwnElement(ItemAt(index).id)) flags |= Qt::ItemIsEditable | Qt::ItemIsDropEnabled;
    return flags;
}

// ---- Drag and drop

QStringList ClassTreeModel::mimeTypes() const {
    return {ElementData::type};
}

// The indexes are ignored, as the content comes from tree.Copy(). The model passes itself as the
// source so that IsOwnMove can recognise the drag later.
QMimeData* ClassTreeModel::mimeData(const QModelIndexList&) const {
    return new ElementData(tree.Copy(), this);
}

// The cast gives null for mime data of another class, such as a drag from another program, which
// then counts as a paste.
bool ClassTreeModel::IsOwnMove(const QMimeData* data, Qt::DropAction action) const {
    auto* elements = qobject_cast<const ElementData*>(data);
    return action == Qt::MoveAction && elements && elements->source == this;
}

// Qt passes row -1 for a drop on the parent itself, which becomes no row at all. Row 2 stays 2,
// the gap in front of the third child.
static ClassTree::DropPlace placeOf(ElementReference parent, int row) {
    return {parent, row < 0 ? std::nullopt : std::optional<std::size_t>(row)};
}

bool ClassTreeModel::canDropMimeData(const QMimeData* data, Qt::DropAction action, int row, int,
                                     const QModelIndex& parent) const {
    if (!data->hasFormat(ElementData::type)) return false;
    return !IsOwnMove(data, action) || tree.CanMoveTo(placeOf(ItemAt(parent), row));
}

bool ClassTreeModel::dropMimeData(const QMimeData* data, Qt::DropAction action, int row, int,
                                  const QModelIndex& parent) {
    ClassTree::DropPlace place = placeOf(ItemAt(parent), row);
    return frame.Attempt([&] {
        if (IsOwnMove(data, action)) {
            tree.MoveTo(place);
        } else {
            tree.PasteAt(ElementData::BlockIn(data), place);
        }
    });
}
