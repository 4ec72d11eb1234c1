/*
 * Shows the lines of a dialog that have a kind as a list, and turns the user's selection into a
 * step for the design. Each item carries the id of its line, with 0 for the dialog itself. The
 * list only reads the design: Choose emits the wanted change, and Refresh brings items and
 * selection in line with the design again.
 */
#include "editor/dialog_editor/control_list.h"

#include <QKeyEvent>
#include <QRegularExpression>
#include <QSignalBlocker>

#include "windows/engine_text.h"

ControlList::ControlList(const DialogDesign& shownDesign) : design(shownDesign) {
    setObjectName("controls");
    setAccessibleName("Controls in the order of Tab");
    setSelectionMode(ExtendedSelection);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    connect(this, &QListWidget::itemSelectionChanged, this, &ControlList::Choose);
    connect(this, &QListWidget::itemDoubleClicked, this, &ControlList::editing);
}

void ControlList::keyPressEvent(QKeyEvent* event) {
    // Handled here and not passed on, so that both keys do the same as a double click.
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return Q_EMIT editing();
    QListWidget::keyPressEvent(event);
}

void ControlList::Choose() {
    std::vector<int> chosen;
    // The dialog's id 0 is left out, so selecting only the dialog chooses no control.
    for (const QListWidgetItem* item : selectedItems())
        if (int control = item->data(Qt::UserRole).toInt()) chosen.push_back(control);
    if (currentItem() && currentItem()->isSelected()) {  // comes last, so that its properties are shown
        int last = currentItem()->data(Qt::UserRole).toInt();
        // Moves the current control to the end: with 2, 5 and 7 selected and 5 current, the order
        // becomes 2, 7, 5.
        std::erase(chosen, last);
        if (last) chosen.push_back(last);
    }
    // The step holds its own copy of the ids, as it may run after this method has returned.
    Q_EMIT wanted([chosen](DialogDesign& changed) {
        changed.Choose(chosen);
        return Refusal();
    });
}

// The line must have a kind. A list's text is its items, so it isn't shown as a caption.
static QString titleOf(const DialogLine& line) {
    const ControlKind& kind = *line.Kind();
    const bool isDialog = kind.form == ControlKind::dialog;
    QString title = isDialog ? "Dialog" : fromEngineText(kind.keyword);
    QString caption = kind.HasItems() ? "" : fromEngineText(line.Text().value_or(""));
    // Drops the mark of the mnemonic but keeps the character behind it: "&Name:" becomes "Name:",
    // and "A && B" becomes "A & B".
    caption.replace(QRegularExpression("&(.?)"), "\\1");
    QString name = fromEngineText(line.Name());
    if (!name.isEmpty()) title += " " + name;
    return caption.isEmpty() || isDialog ? title : title + " \"" + caption + '"';
}

// Updates the items in place, as the list may be emitting a signal about one of them.
void ControlList::ShowControls() {
    const DialogBlock& block = design.Block();
    int row = 0;
    // Stops before the line that ends the dialog. Lines without a kind get no item, so rows and
    // lines are counted separately.
    for (std::size_t line = 0; line < block.End(); line++) {
        const DialogLine& shown = block.Lines()[line];
        if (!shown.Kind()) continue;
        bool isInGroup = shown.Kind()->IsOption() && block.GroupOf(line);
        QString title = (isInGroup ? "    " : "") + titleOf(shown);
        if (row == count()) addItem(title);
        item(row)->setText(title);
        item(row)->setToolTip(title.trimmed());
        item(row++)->setData(Qt::UserRole, shown.id);
    }
    while (count() > row) delete takeItem(row);
}

void ControlList::Refresh() {
    // Without this, setSelected would emit itemSelectionChanged, and Choose would ask for a change
    // in answer to a mere update.
    QSignalBlocker blocker(this);
    ShowControls();
    const DialogSelection& selection = design.Selection();
    for (int row = 0; row < count(); row++) {
        int control = item(row)->data(Qt::UserRole).toInt();
        // NoUpdate moves only the current row; the next line alone decides what is selected. The
        // dialog's row is selected when no control is.
        if (control == selection.Last()) setCurrentRow(row, QItemSelectionModel::NoUpdate);
        item(row)->setSelected(control ? selection.Has(control) : selection.All().empty());
    }
}
