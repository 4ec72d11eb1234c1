#pragma once

#include <QStyledItemDelegate>

class QAbstractItemView;

// Opens a name that was refused once more, as it was typed. It counts as a change only when it is typed on.
void editNameAgain(QAbstractItemView& tree, const QModelIndex& index, const QString& typed);

// Lets names be typed in a tree, no longer than they may be.
class NameDelegate : public QStyledItemDelegate {
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override;
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;
};
