#pragma once

#include <QAbstractItemModel>
#include <vector>

#include "designeragent/check/integrity_report.h"

// The report of an integrity check as a tree, which grows while the check goes on. Behind its groups stands
// what is checked at the moment.
class IntegrityResultsModel : public QAbstractItemModel {
    Q_OBJECT

public:
    explicit IntegrityResultsModel(const reporting::Universe& checkedUniverse) : universe(checkedUniverse) {}

    void Clear();
    void Add(const IntegrityReport& report);    // what it has more than before
    void ShowProgress(const QString& present);  // empty: the check has ended

    std::size_t GroupCount() const { return nodes[0].children.size(); }
    const IntegrityResultItem* ItemAt(const QModelIndex& index) const;  // null: that is no result

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;

private:
    // Indexes name these by their places; 0 stands for the tree itself.
    struct Node {
        IntegrityResultItem item;  // without its children
        std::size_t parent;
        int row;
        std::vector<std::size_t> children{};
    };
    void AddNode(const IntegrityResultItem& item, std::size_t parent);
    QVariant IconOf(const IntegrityResultItem& item) const;

    const reporting::Universe& universe;
    std::vector<Node> nodes{{{}, 0, 0}};
    QString task;
};
