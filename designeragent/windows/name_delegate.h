#pragma once

#include <QStyledItemDelegate>

class QAbstractItemView;

// Opens the editor again with a name that was refused. The name is stored only after a further edit.
void editNameAgain(QAbstractItemView& tree, const QModelIndex& index, const QString& typed);

// Edits names in a tree, and limits their length.
class NameDelegate : public QStyledItemDelegate {
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override;
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;
};
