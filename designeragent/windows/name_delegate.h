#pragma once

#include <QStyledItemDelegate>
#include <functional>

class QAbstractItemView;
class QLineEdit;

// Opens a name that was refused once more, as it was typed. It counts as a change only when it is typed on.
void editNameAgain(QAbstractItemView& tree, const QModelIndex& index, const QString& typed);
// Opens one that was left while it was typed, or that is still to be typed. What is typed next goes on.
void typeNameOn(QAbstractItemView& tree, const QModelIndex& index, const QString& typed);

// Lets names be typed in a tree, no longer than they may be.
class NameDelegate : public QStyledItemDelegate {
    Q_OBJECT

public:
    explicit NameDelegate(QAbstractItemView& ofTree);

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override;
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;

    // Ctrl+Z right behind Esc types the name again, by this.
    std::function<void()> typeAgain;

Q_SIGNALS:
    void opened(QLineEdit* field) const;
    void cancelled(const QModelIndex& index, const QString& typed);  // by Esc, when something was typed

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool TypesAgain(QEvent& event);

    QAbstractItemView& tree;
    const QObject* const viewport;  // which sends its last events when the tree is gone
};
