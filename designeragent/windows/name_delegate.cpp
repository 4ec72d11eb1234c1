#include "designeragent/windows/name_delegate.h"

#include <QLineEdit>
#include <algorithm>

#include "reporting/universe/names.h"

QWidget* NameDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                                    const QModelIndex& index) const {
    QWidget* editor = QStyledItemDelegate::createEditor(parent, option, index);
    int present = int(index.data(Qt::EditRole).toString().size());
    if (auto* line = qobject_cast<QLineEdit*>(editor))
        line->setMaxLength(std::max(int(reporting::longestName), present));
    return editor;
}
