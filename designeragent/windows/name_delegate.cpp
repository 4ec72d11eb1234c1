/*
 * Limits the length of names edited in item views and stores a name only if the user has edited
 * it. A refused name can be put back into a new editor; setting it by program leaves the field
 * unmodified, so closing that editor unchanged stores nothing.
 */
#include "designeragent/windows/name_delegate.h"

#include <QAbstractItemView>
#include <QLineEdit>
#include <algorithm>

#include "reporting/universe/names.h"

void editNameAgain(QAbstractItemView& tree, const QModelIndex& index, const QString& typed) {
    // The index may have become invalid or the view hidden since the name was typed.
    if (!index.isValid() || !tree.isVisible()) return;
    tree.setCurrentIndex(index);
    tree.edit(index);
    auto* field = qobject_cast<QLineEdit*>(tree.indexWidget(index));
    if (!field) return;
    field->setText(typed);
    field->selectAll();
}

QWidget* NameDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                                    const QModelIndex& index) const {
    QWidget* editor = QStyledItemDelegate::createEditor(parent, option, index);
    // A present name longer than the limit raises it, as the field would otherwise cut the name on
    // opening.
    int present = int(index.data(Qt::EditRole).toString().size());
    if (auto* line = qobject_cast<QLineEdit*>(editor))
        line->setMaxLength(std::max(int(reporting::longestName), present));
    return editor;
}

void NameDelegate::setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const {
    const auto* line = qobject_cast<const QLineEdit*>(editor);
    // Editors other than line edits are stored without this check.
    if (!line || line->isModified()) QStyledItemDelegate::setModelData(editor, model, index);
}
