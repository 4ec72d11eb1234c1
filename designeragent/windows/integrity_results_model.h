#pragma once

#include <QAbstractItemModel>
#include <deque>
#include <vector>

#include "designeragent/check/integrity_result_item.h"

// The report of an integrity check as a tree. Behind its groups stands what is checked at the moment.
class IntegrityResultsModel : public QAbstractItemModel {
    Q_OBJECT

public:
    void Clear();
    void AddGroup(const IntegrityResultItem& group);
    void ShowProgress(const QString& task);  // empty: the check has ended

    std::size_t GroupCount() const { return groups.size(); }
    const std::deque<IntegrityResultItem>& Groups() const { return groups; }
    const IntegrityResultItem* ItemAt(const QModelIndex& index) const;  // null: that is no result

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;

private:
    // Indexes name these by their places; 0 stands for the tree itself.
    struct Node {
        const IntegrityResultItem* item;
        std::size_t parent;
        int row;
        std::size_t firstChild;  // the others follow it
    };
    void AddChildren(std::size_t place);

    std::deque<IntegrityResultItem> groups;
    std::vector<Node> nodes{{nullptr, 0, 0, 0}};
    std::vector<std::size_t> groupNodes;
    QString progress;
};
