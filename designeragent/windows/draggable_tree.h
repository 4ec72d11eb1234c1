#pragma once

#include <QTreeWidget>

// A tree that leaves it to its window what is dragged out of it.
class DraggableTree : public QTreeWidget {
    Q_OBJECT

public:
    using QTreeWidget::QTreeWidget;

Q_SIGNALS:
    void dragStarted();

protected:
    void startDrag(Qt::DropActions actions) override;
};
