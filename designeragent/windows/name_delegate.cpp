#include "designeragent/windows/name_delegate.h"

#include <QAbstractItemView>
#include <QKeyEvent>
#include <QLineEdit>
#include <algorithm>
#include <utility>

#include "reporting/universe/names.h"

static QLineEdit* openName(QAbstractItemView& tree, const QModelIndex& index, const QString& typed) {
    if (!index.isValid() || !tree.isVisible()) return nullptr;
    // Without these flags, Ctrl that is still held from Ctrl+Z would take the item out of the selection.
    tree.selectionModel()->setCurrentIndex(index,
                                           QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    tree.edit(index);
    auto* field = qobject_cast<QLineEdit*>(tree.indexWidget(index));
    if (field) field->setText(typed);
    return field;
}

void editNameAgain(QAbstractItemView& tree, const QModelIndex& index, const QString& typed) {
    if (QLineEdit* field = openName(tree, index, typed)) field->selectAll();
}

void typeNameOn(QAbstractItemView& tree, const QModelIndex& index, const QString& typed) {
    QLineEdit* field = openName(tree, index, typed);
    if (field && !typed.isEmpty()) field->setModified(true);
}

NameDelegate::NameDelegate(QAbstractItemView& ofTree)
    : QStyledItemDelegate(&ofTree), tree(ofTree), viewport(ofTree.viewport()) {
    tree.installEventFilter(this);
    tree.viewport()->installEventFilter(this);
}

QWidget* NameDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                                    const QModelIndex& index) const {
    QWidget* editor = QStyledItemDelegate::createEditor(parent, option, index);
    int present = int(index.data(Qt::EditRole).toString().size());
    if (auto* line = qobject_cast<QLineEdit*>(editor)) {
        line->setMaxLength(std::max(int(reporting::longestName), present));
        Q_EMIT opened(line);
    }
    return editor;
}

void NameDelegate::setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const {
    const auto* line = qobject_cast<const QLineEdit*>(editor);
    if (!line || line->isModified()) QStyledItemDelegate::setModelData(editor, model, index);
}

// ---- Names that were left with Esc

bool NameDelegate::eventFilter(QObject* watched, QEvent* event) {
    if (watched == &tree || watched == viewport) return TypesAgain(*event);
    const auto* field = qobject_cast<const QLineEdit*>(watched);
    const bool isLeft = field && field->isModified() && event->type() == QEvent::KeyPress &&
                        static_cast<const QKeyEvent*>(event)->key() == Qt::Key_Escape;
    const QPersistentModelIndex index = isLeft ? tree.currentIndex() : QModelIndex();
    const QString typed = isLeft ? field->text() : QString();
    const bool isTaken = QStyledItemDelegate::eventFilter(watched, event);
    if (isLeft) Q_EMIT cancelled(index, typed);
    return isTaken;
}

// Whatever else the user does there comes first for Ctrl+Z.
bool NameDelegate::TypesAgain(QEvent& event) {
    if (event.type() == QEvent::MouseButtonPress || event.type() == QEvent::FocusOut) typeAgain = nullptr;
    if (!typeAgain || (event.type() != QEvent::ShortcutOverride && event.type() != QEvent::KeyPress))
        return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    const bool isModifier = key.key() >= Qt::Key_Shift && key.key() <= Qt::Key_Alt;
    if (!key.matches(QKeySequence::Undo)) {
        if (!isModifier) typeAgain = nullptr;
        return false;
    }
    // Accepting makes it a key of the tree, not of a command.
    event.accept();
    if (event.type() == QEvent::KeyPress) std::exchange(typeAgain, nullptr)();
    return true;
}
