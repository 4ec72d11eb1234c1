/*
 * Adds renaming, selection ranges and drag and drop to ItemTreeModel. A drop takes one of two
 * paths: columns, elements and moves within the tree change the tree at once inside frame.Attempt,
 * while candidates and tables are announced by signals for a receiver to insert. A refused rename
 * is announced too, once its editor has closed. canDropMimeData and dropMimeData test the formats
 * in the same order, so a change to one needs the same change in the other.
 */
#include "designeragent/windows/classes/class_tree_model.h"

#include <QTimer>
#include <map>
#include <set>
#include <stdexcept>

#include "designeragent/windows/catalogue/table_data.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_clipboard.h"
#include "designeragent/windows/item_views.h"
#include "designeragent/windows/strategies/candidate_data.h"

using namespace reporting;

ClassTreeModel::ClassTreeModel(ClassTree& shownTree, const Universe& shownUniverse,
                               DesignerFrame& programFrame)
    : ItemTreeModel(shownTree.Items(), shownUniverse), tree(shownTree), frame(programFrame) {}

bool ClassTreeModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    if (role != Qt::EditRole) return false;
    try {
        return tree.Rename(ItemAt(index), value.toString().toStdString());
    } catch (const std::runtime_error& refusal) {
        // The message waits until the editor has closed. Above an open editor it would keep the focus for
        // good.
        auto tell = [this, item = ItemAt(index), typed = value.toString(), text = QString(refusal.what())] {
            frame.Ask().ShowMessage(text);
            Q_EMIT nameRefused(IndexOf(item), typed);
        };
        // The zero delay runs tell from the event loop, after this call has returned, and not at
        // all if the model is gone by then. tell keeps the item instead of the index, because rows
        // may shift in the meantime.
        QTimer::singleShot(0, this, tell);
        return false;
    }
}

Qt::ItemFlags ClassTreeModel::flags(const QModelIndex& index) const {
    // The empty area of the view has an invalid index and takes drops for the top level.
    if (!index.isValid()) return Qt::ItemIsDropEnabled;
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled;
    if (isOwnElement(ItemAt(index).id)) flags |= Qt::ItemIsEditable | Qt::ItemIsDropEnabled;
    return flags;
}

// A selection range in Qt covers rows under one parent, so the items are grouped by parent first.
// The set sorts the rows: 4, 2 and 3 under one class reach rangesOf as 2, 3, 4.
QItemSelection ClassTreeModel::RangesOf(const Selection& selected) const {
    std::map<ElementReference, std::set<std::size_t>> rows;  // by parent
    for (ElementReference item : selected)
        rows[tree.Items().ParentOf(item)].insert(tree.Items().IndexOf(item));
    QItemSelection ranges;
    for (const auto& [parent, places] : rows)
        ranges.append(rangesOf(*this, IndexOf(parent), {places.begin(), places.end()}));
    return ranges;
}

// ---- Drag and drop

QStringList ClassTreeModel::mimeTypes() const {
    return {ElementData::type, ColumnData::type, CandidateData::type, TableData::type};
}

QMimeData* ClassTreeModel::mimeData(const QModelIndexList&) const {
    return new ElementData(tree.Copy(), this);
}

bool ClassTreeModel::IsOwnMove(const QMimeData* data, Qt::DropAction action) const {
    auto* elements = qobject_cast<const ElementData*>(data);
    return action == Qt::MoveAction && elements && elements->source == this;
}

static DropPlace placeOf(ElementReference parent, int row) {
    return {parent, row < 0 ? std::nullopt : std::optional<std::size_t>(row)};
}

bool ClassTreeModel::canDropMimeData(const QMimeData* data, Qt::DropAction action, int row, int,
                                     const QModelIndex& parent) const {
    if (CandidateData::In(data) || data->hasFormat(TableData::type)) return true;
    // A column needs an item to land in, so the top level refuses it.
    if (data->hasFormat(ColumnData::type)) return ItemAt(parent) != TreeItems::root;
    if (!data->hasFormat(ElementData::type)) return false;
    return !IsOwnMove(data, action) || tree.CanMoveTo(placeOf(ItemAt(parent), row));
}

bool ClassTreeModel::dropMimeData(const QMimeData* data, Qt::DropAction action, int row, int,
                                  const QModelIndex& parent) {
    DropPlace place = placeOf(ItemAt(parent), row);
    if (const CandidateData* candidates = CandidateData::In(data)) {
        // The tree is still unchanged when this returns true. The row is left out: the receiver
        // learns just the item.
        Q_EMIT candidatesDropped(*candidates, place.item);
        return true;
    }
    if (data->hasFormat(TableData::type)) {
        Q_EMIT tablesDropped(TableData::In(*data), tree.TargetAt(place).classes);
        return true;
    }
    const bool isTaken = frame.Attempt([&] {
        if (data->hasFormat(ColumnData::type)) {
            ColumnData::Column column = ColumnData::In(*data);
            tree.AddObjectOf(column.table, column.name, place);
        } else if (IsOwnMove(data, action)) {
            tree.MoveTo(place);
        } else {
            tree.PasteAt(ElementData::BlockIn(data), place);
        }
    });
    // Sent after a column, a move or a paste that went through; candidates and tables have
    // returned above.
    if (isTaken) Q_EMIT dropTaken();
    return isTaken;
}
