#pragma once

#include <QTreeView>

// Shows classes with their items, which can be renamed, dragged and, in the window around it, opened.
class ItemTreeView : public QTreeView {
    Q_OBJECT

public:
    ItemTreeView();
    void setModel(QAbstractItemModel* shown) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
};
