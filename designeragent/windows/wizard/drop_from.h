#pragma once

#include <QAbstractItemView>
#include <functional>

// Lets what is dragged out of one view be dropped on another one, wherever that is.
class DropFrom : public QObject {
    Q_OBJECT

public:
    DropFrom(QAbstractItemView& draggedFrom, QAbstractItemView& droppedOn, std::function<void()> dropAction);

protected:
    bool eventFilter(QObject* viewport, QEvent* event) override;

private:
    QAbstractItemView& source;
    std::function<void()> action;
};
