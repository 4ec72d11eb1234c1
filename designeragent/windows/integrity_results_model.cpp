/*
 * Presents the groups of a report as a tree by means of a flat table of nodes. The internal id of
 * an index is a place in that table, where the parent, the row and the first child are stored, so
 * moving through the tree needs no search. AddGroup only appends, so places stay valid until
 * Clear. The progress row has no node and follows the groups.
 */
#include "designeragent/windows/integrity_results_model.h"

#include <limits>

#include "designeragent/windows/element_icons.h"

namespace {

// The largest id can't be a place in `nodes`, so it marks the progress row.
constexpr auto progressNode = std::numeric_limits<quintptr>::max();

QVariant iconOf(const IntegrityResultItem& item) {
    using enum mavik::ElementKind;
    if (item.element.id == 0) return {};
    switch (item.element.kind) {
        case table: return tableIcon(true);
        case object: return objectIcon(mavik::Qualification::dimension);
        case condition: return conditionIcon();
        default: return {};
    }
}

}  // namespace

void IntegrityResultsModel::Clear() {
    beginResetModel();
    groups.clear();
    // Keeps the root at place 0, so the first group gets place 1 again.
    nodes.resize(1);
    groupNodes.clear();
    progress.clear();
    endResetModel();
}

void IntegrityResultsModel::AddGroup(const IntegrityResultItem& group) {
    int row = int(groups.size());
    beginInsertRows({}, row, row);
    // The nodes point to this copy and its children. A deque doesn't move its elements when it
    // grows at the end, as a vector would.
    groups.push_back(group);
    groupNodes.push_back(nodes.size());
    nodes.push_back({&groups.back(), 0, row, 0});
    // `nodes` grows during the loop, which so goes through the group level by level. If a first
    // group has two children and the first of these has one, they get places 1, then 2 and 3, then
    // 4.
    for (std::size_t place = nodes.size() - 1; place < nodes.size(); place++) AddChildren(place);
    endInsertRows();
}

void IntegrityResultsModel::AddChildren(std::size_t place) {
    nodes[place].firstChild = nodes.size();
    int row = 0;
    // The loop runs over the children of the item, not over `nodes`, so it stays valid when
    // push_back moves the table.
    for (const IntegrityResultItem& child : nodes[place].item->children)
        nodes.push_back({&child, place, row++, 0});
}

void IntegrityResultsModel::ShowProgress(const QString& task) {
    int row = int(groups.size());
    // The row neither comes nor goes: only its text changes, or there is none and the index is
    // invalid.
    if (task.isEmpty() == progress.isEmpty()) {
        progress = task;
        QModelIndex shown = index(row, 0);
        if (shown.isValid()) Q_EMIT dataChanged(shown, shown);
    } else if (progress.isEmpty()) {
        // `progress` is altered between the begin and end calls because rowCount depends on it.
        beginInsertRows({}, row, row);
        progress = task;
        endInsertRows();
    } else {
        beginRemoveRows({}, row, row);
        progress.clear();
        endRemoveRows();
    }
}

const IntegrityResultItem* IntegrityResultsModel::ItemAt(const QModelIndex& index) const {
    return index.isValid() && index.internalId() != progressNode ? nodes[index.internalId()].item : nullptr;
}

QModelIndex IntegrityResultsModel::index(int row, int column, const QModelIndex& parent) const {
    if (row < 0 || column != 0 || row >= rowCount(parent)) return {};
    // The progress row can't be the parent here: it has no children, so the test above has already
    // returned.
    if (parent.isValid())
        return createIndex(row, 0, quintptr(nodes[parent.internalId()].firstChild + std::size_t(row)));
    bool isGroup = std::size_t(row) < groups.size();
    return createIndex(row, 0, isGroup ? quintptr(groupNodes[std::size_t(row)]) : progressNode);
}

QModelIndex IntegrityResultsModel::parent(const QModelIndex& index) const {
    // Covers the progress row, which stands at the top level and has no node to look up.
    if (!ItemAt(index)) return {};
    std::size_t parent = nodes[index.internalId()].parent;
    return parent == 0 ? QModelIndex() : createIndex(nodes[parent].row, 0, quintptr(parent));
}

int IntegrityResultsModel::rowCount(const QModelIndex& parent) const {
    // The progress row counts as one more: two groups and a task make three rows.
    if (!parent.isValid()) return int(groups.size()) + !progress.isEmpty();
    const IntegrityResultItem* item = ItemAt(parent);
    return item ? int(item->children.size()) : 0;
}

QVariant IntegrityResultsModel::data(const QModelIndex& index, int role) const {
    const IntegrityResultItem* item = ItemAt(index);
    // An index without an item stands for the progress row.
    if (role == Qt::DisplayRole) return item ? QString::fromStdString(item->text) : progress;
    if (role == Qt::DecorationRole && item) return iconOf(*item);
    return {};
}
