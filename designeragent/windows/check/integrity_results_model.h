#pragma once

#include <QAbstractItemModel>
#include <vector>

#include "designeragent/check/integrity_report.h"

// The report of an integrity check as a tree, which grows during the check. Its last row names the present
// task.
class IntegrityResultsModel : public QAbstractItemModel {
    Q_OBJECT

public:
    explicit IntegrityResultsModel(const reporting::Universe& checkedUniverse) : universe(checkedUniverse) {}

    void Clear();
    void Add(const IntegrityReport& report);    // the findings that are new in it
    void ShowProgress(const QString& present);  // empty: the check has ended

    std::size_t GroupCount() const { return nodes[0].children.size(); }
    const IntegrityResultItem* ItemAt(const QModelIndex& index) const;  // null: the row of the present task

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;

private:
    // Indexes refer to nodes by number. Node 0 is the root.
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
