#pragma once

#include <QTreeView>

// A tree of classes with their items, which can be renamed and dragged.
class ItemTreeView : public QTreeView {
    Q_OBJECT

public:
    ItemTreeView();
    void setModel(QAbstractItemModel* shown) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
};
