#pragma once

#include <QAbstractItemModel>

#include "designeragent/classes/class_tree.h"

class DesignerFrame;

// The class tree for a QTreeView. Each index stands for the id of its item, so that it survives changes.
class ClassTreeModel : public QAbstractItemModel {
    Q_OBJECT

public:
    ClassTreeModel(ClassTree& shownTree, const mavik::Universe& shownUniverse, DesignerFrame& programFrame);

    QModelIndex IndexOf(mavik::ElementReference item) const;
    mavik::ElementReference ItemAt(const QModelIndex& index) const;  // an invalid one is the universe itself

    void Refresh();  // after a change of the universe or of the mode

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

    QStringList mimeTypes() const override;
    QMimeData* mimeData(const QModelIndexList& indexes) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction | Qt::MoveAction; }
    bool canDropMimeData(const QMimeData* data, Qt::DropAction action, int row, int column,
                         const QModelIndex& parent) const override;
    bool dropMimeData(const QMimeData* data, Qt::DropAction action, int row, int column,
                      const QModelIndex& parent) override;

private:
    bool IsOwnMove(const QMimeData* data, Qt::DropAction action) const;

    ClassTree& tree;
    const mavik::Universe& universe;
    DesignerFrame& frame;
};
