#pragma once

#include <QTreeWidget>

// A tree that reports the start of a drag to its window, which provides the data.
class DraggableTree : public QTreeWidget {
    Q_OBJECT

public:
    using QTreeWidget::QTreeWidget;

Q_SIGNALS:
    void dragStarted();

protected:
    void startDrag(Qt::DropActions actions) override;
};
