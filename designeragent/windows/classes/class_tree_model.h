/*
 * Declares the model that lets a view rename, drag and drop the items of a class tree. Work that
 * can't be finished within a drop or an edit leaves the model through its signals, to which the
 * pane and the view connect.
 */
#pragma once

#include <QItemSelection>

#include "designeragent/classes/class_tree.h"
#include "designeragent/windows/classes/item_tree_model.h"

class CandidateData;
class DesignerFrame;
struct DroppedTables;

// The class tree, whose items can be renamed and dragged.
class ClassTreeModel : public ItemTreeModel {
    Q_OBJECT

public:
    ClassTreeModel(ClassTree& shownTree, const reporting::Universe& shownUniverse,
                   DesignerFrame& programFrame);

    QItemSelection RangesOf(const reporting::Selection& items) const;

    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

    QStringList mimeTypes() const override;
    QMimeData* mimeData(const QModelIndexList& indexes) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction | Qt::MoveAction; }
    bool canDropMimeData(const QMimeData* data, Qt::DropAction action, int row, int column,
                         const QModelIndex& parent) const override;
    bool dropMimeData(const QMimeData* data, Qt::DropAction action, int row, int column,
                      const QModelIndex& parent) override;

Q_SIGNALS:
    // The reference belongs to the running drag, so a slot that does its work later has to copy
    // what it needs.
    void candidatesDropped(const CandidateData& dropped, reporting::ElementReference item);
    void tablesDropped(const DroppedTables& dropped, reporting::TreePlace place);
    void dropTaken();
    void nameRefused(const QModelIndex& item, const QString& typed);  // after a message about the reason

private:
    bool IsOwnMove(const QMimeData* data, Qt::DropAction action) const;

    // The tree and the frame are held by reference and must outlive the model.
    ClassTree& tree;
    DesignerFrame& frame;
};
