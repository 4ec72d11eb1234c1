/*
 * Presents the growing report of an integrity check to Qt's item views. The findings lie in one
 * flat vector of nodes, and the internal id of a model index is the position of its node. Add()
 * compares a report with the nodes that exist and appends the difference, while ShowProgress()
 * keeps an extra row below the groups that has no node. Each change of the rows is announced to
 * the views before it is made.
 */
#include "designeragent/windows/check/integrity_results_model.h"

#include <limits>
#include <utility>

#include "designeragent/windows/element_icons.h"

// The internal id of the progress row. It is the largest possible value, so it can't be the
// position of a node.
static constexpr auto progressNode = std::numeric_limits<quintptr>::max();

void IntegrityResultsModel::Clear() {
    beginResetModel();
    // The root stays, as GroupCount() and index() rely on node 0. Its list of children has to be
    // emptied separately, since it refers to nodes that are gone.
    nodes.resize(1);
    nodes[0].children.clear();
    task.clear();
    endResetModel();
}

// Only the last group of a report grows. Its text is final when the group is complete.
void IntegrityResultsModel::Add(const IntegrityReport& report) {
    for (std::size_t i = std::max<std::size_t>(GroupCount(), 1) - 1; i < report.groups.size(); i++) {
        const auto& [text, element, loop, findings] = report.groups[i];
        if (i == GroupCount()) {
            beginInsertRows({}, int(i), int(i));
            AddNode({.text = text}, 0);
            endInsertRows();
        }
        // Numbers instead of references, because AddNode() may reallocate the vector.
        std::size_t group = nodes[0].children[i], known = nodes[group].children.size();
        QModelIndex shown = index(int(i), 0);
        // An empty range may not be announced. With 2 known findings out of 5, the new rows are 2
        // to 4.
        if (known < findings.size()) {
            beginInsertRows(shown, int(known), int(findings.size()) - 1);
            for (std::size_t next = known; next < findings.size(); next++) AddNode(findings[next], group);
            endInsertRows();
        }
        // exchange() returns the old text, so the views hear of a change just when the text
        // differs.
        if (std::exchange(nodes[group].item.text, text) != text) Q_EMIT dataChanged(shown, shown);
    }
}

void IntegrityResultsModel::AddNode(const IntegrityResultItem& item, std::size_t parent) {
    std::size_t place = nodes.size();
    // The row is the number of siblings before this node is added to them. The item is stored
    // without its children, which become nodes of their own.
    nodes.push_back({{item.text, item.element, item.loop}, parent, int(nodes[parent].children.size())});
    nodes[parent].children.push_back(place);
    for (const IntegrityResultItem& child : item.children) AddNode(child, place);
}

void IntegrityResultsModel::ShowProgress(const QString& present) {
    int row = int(GroupCount());
    // Equal emptiness means that the number of rows stays the same. If both are empty, the index
    // is invalid and nothing is emitted.
    if (present.isEmpty() == task.isEmpty()) {
        task = present;
        QModelIndex shown = index(row, 0);
        if (shown.isValid()) Q_EMIT dataChanged(shown, shown);
    } else if (task.isEmpty()) {
        beginInsertRows({}, row, row);
        // rowCount() depends on whether the task is empty, so it has to change between the begin
        // and end calls.
        task = present;
        endInsertRows();
    } else {
        beginRemoveRows({}, row, row);
        task.clear();
        endRemoveRows();
    }
}

const IntegrityResultItem* IntegrityResultsModel::ItemAt(const QModelIndex& index) const {
    return index.isValid() && index.internalId() != progressNode ? &nodes[index.internalId()].item : nullptr;
}

QModelIndex IntegrityResultsModel::index(int row, int column, const QModelIndex& parent) const {
    // The progress row has no children, so as a parent it ends here and its id is never used to
    // look up a node.
    if (row < 0 || column != 0 || row >= rowCount(parent)) return {};
    const Node& node = nodes[parent.isValid() ? parent.internalId() : 0];
    // The one row that lies beyond the children of the root is the progress row.
    bool isNode = std::size_t(row) < node.children.size();
    return createIndex(row, 0, isNode ? quintptr(node.children[std::size_t(row)]) : progressNode);
}

QModelIndex IntegrityResultsModel::parent(const QModelIndex& index) const {
    // The progress row lies at the top level, so like an invalid index it has no parent.
    if (!ItemAt(index)) return {};
    std::size_t parent = nodes[index.internalId()].parent;
    return parent == 0 ? QModelIndex() : createIndex(nodes[parent].row, 0, quintptr(parent));
}

int IntegrityResultsModel::rowCount(const QModelIndex& parent) const {
    if (!parent.isValid()) return int(GroupCount()) + !task.isEmpty();
    return ItemAt(parent) ? int(nodes[parent.internalId()].children.size()) : 0;
}

QVariant IntegrityResultsModel::data(const QModelIndex& index, int role) const {
    const IntegrityResultItem* item = ItemAt(index);
    QString text = item ? QString::fromStdString(item->text) : task;
    if (role == Qt::ToolTipRole) return text;
    if (role == Qt::DisplayRole) return text.replace('\n', ' ');  // databases send messages of several lines
    if (role == Qt::DecorationRole && item) return IconOf(*item);
    return {};
}

QVariant IntegrityResultsModel::IconOf(const IntegrityResultItem& item) const {
    using reporting::ElementKind;
    ElementKind kind = item.element.kind;
    if (kind == ElementKind::join || !item.loop.empty()) return joinIcon();
    if (kind == ElementKind::table) return tableIcon(false);
    if (kind == ElementKind::condition) return conditionIcon();
    const reporting::Object* object = universe.Objects().Find(item.element.id);
    return object ? objectIcon((*object)->qualification) : QVariant();
}
