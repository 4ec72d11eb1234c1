/*
 * Shows the chosen control of a design in fields and turns what the user enters into steps that
 * change the design. The panel has only a const reference: it emits each step with wanted, and the
 * receiver applies it. Refresh goes the other way and copies the design into the fields, hiding
 * rows that don't fit the kind of control. Texts are taken when a field is left or Return is
 * pressed, and the modified marks of the fields tell which of them hold something new.
 */
#include "editor/dialog_editor/properties_panel.h"

#include <QApplication>
#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QSignalBlocker>
#include <QSpinBox>
#include <algorithm>
#include <utility>
#include <vector>

#include "windows/engine_text.h"

static constexpr const char* measureNames[] = {"&X:", "&Y:", "&Width:", "&Height:"};

PropertiesPanel::PropertiesPanel(const DialogDesign& shownDesign)
    : design(shownDesign), form(new QFormLayout(this)), kinds(new QComboBox) {
    kinds->setObjectName("kinds");
    form->addRow("&Kind:", kinds);
    // activated comes only from the user's choice, so filling the list in ShowKinds causes no
    // step.
    connect(kinds, &QComboBox::activated, this, [this](int index) {
        const ControlKind& kind = controlKinds()[kinds->itemData(index).toULongLong()];
        Q_EMIT wanted([&kind](DialogDesign& changed) { return changed.SetKind(kind); });
    });
    name = AddLine("&Name:", "name", &DialogDesign::SetName);
    text = AddLine("&Text:", "text", &DialogDesign::SetText);
    AddItems();
    array = AddLine("or A&rray:", "array", &DialogDesign::SetArray);
    array->setToolTip("The name of a String array, which the macro fills before the dialog's lines");
    function = AddLine("F&unction:", "function", &DialogDesign::SetFunction);
    function->setToolTip("A Function of the macro that is called for all that happens in the dialog");
    AddMeasures();
    WatchKeys();
}

// Ties a field to the setter of its property. TakeTexts goes through these pairs in the order in
// which they were added.
QLineEdit* PropertiesPanel::AddLine(const char* label, const char* objectName, SetText set) {
    auto* line = new QLineEdit;
    line->setObjectName(objectName);
    form->addRow(label, line);
    textLines.emplace_back(line, set);
    // Also emitted when the field merely loses the focus; TakeTexts then skips it unless it was
    // modified.
    connect(line, &QLineEdit::editingFinished, this, &PropertiesPanel::TakeTexts);
    connect(line, &QLineEdit::returnPressed, this, [this] {
        if (TakeTexts()) Q_EMIT finished();
    });
    return line;
}

// The items without line ends behind the last one: "a\nb\n\n" gives "a\nb", while empty lines
// between items stay.
static QString itemsIn(const QPlainTextEdit& field) {
    QString items = field.toPlainText();
    while (items.endsWith('\n')) items.chop(1);  // behind the last item
    return items;
}

void PropertiesPanel::AddItems() {
    items = new QPlainTextEdit;
    items->setObjectName("items");
    items->setTabChangesFocus(true);
    items->setPlaceholderText("a line for each");
    items->setToolTip("Ctrl+Return goes back to the dialog");
    items->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // the panel keeps its width
    items->setMinimumHeight(items->fontMetrics().lineSpacing() * 3);     // on a small screen
    items->setMaximumHeight(items->fontMetrics().lineSpacing() * 6);
    form->addRow("Ite&ms:", items);
}

void PropertiesPanel::AddMeasures() {
    for (int i = 0; i < 4; i++) {
        QSpinBox* box = measures[i] = new QSpinBox;
        box->setRange(-9999, 9999);
        // Without this, typing 120 would emit a step for 1, for 12 and for 120.
        box->setKeyboardTracking(false);
        box->setObjectName(QString(measureNames[i]).remove('&').remove(':').toLower());
        form->addRow(measureNames[i], box);
        connect(box, &QSpinBox::valueChanged, this, [this, i](int value) {
            Q_EMIT wanted([=](DialogDesign& changed) { return changed.SetMeasure(Measure(i), value); });
        });
        // A spin box has no signal for Return, but the line edit inside it has.
        connect(box->findChild<QLineEdit*>(), &QLineEdit::returnPressed, this, &PropertiesPanel::finished);
    }
}

// Must run after all fields are there, as findChildren sees only those that exist. It finds the
// line edits inside the spin boxes too.
void PropertiesPanel::WatchKeys() {
    items->installEventFilter(this);
    for (QLineEdit* line : findChildren<QLineEdit*>()) line->installEventFilter(this);
    for (QSpinBox* box : measures) box->installEventFilter(this);
}

// Undo and Redo are commands of the window in all fields. Esc discards what is typed.
bool PropertiesPanel::eventFilter(QObject* field, QEvent* event) {
    // A QPlainTextEdit has no editingFinished, so losing the focus takes its part.
    if (field == items && event->type() == QEvent::FocusOut) TakeTexts();
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (event->type() == QEvent::ShortcutOverride) {
        // The field would accept Undo and Redo for itself. Ignoring the event and keeping it from
        // the field leaves the key to the window's shortcut.
        event->ignore();
        return key.matches(QKeySequence::Undo) || key.matches(QKeySequence::Redo);
    }
    const bool isEscape = key.key() == Qt::Key_Escape;
    const bool endsItems =
        field == items && key.key() == Qt::Key_Return && key.modifiers() & Qt::ControlModifier;
    // Comes before finished: it clears the modified marks, so that a loss of focus afterwards
    // doesn't take the discarded text.
    if (isEscape) Refresh();
    if (isEscape || endsItems) Q_EMIT finished();
    return isEscape || endsItems;
}

// ---- What the user enters

// QLineEdit shows pasted line ends as blanks.
static QString onOneLine(const QString& entered) {
    // Blanks around a line end go with it: "a \r\n b" becomes "a b". Line ends at the start or end
    // leave nothing behind.
    static const QRegularExpression lineEnds("\\s*[\\r\\n\\x{2028}\\x{2029}]\\s*");
    return entered.split(lineEnds, Qt::SkipEmptyParts).join(' ');
}

// Offers one text to the design and tells whether it was accepted. The step refers to local
// variables, so the receiver has to run it before the signal returns and must not keep it. If
// nobody runs it, the text counts as taken.
bool PropertiesPanel::Take(const QString& entered, SetText set) {
    bool isTaken = true;
    Q_EMIT wanted([&, text = toEngineText(entered)](DialogDesign& changed) {
        const Refusal refusal = (changed.*set)(text);
        isTaken = refusal.empty();
        return refusal;
    });
    return isTaken;
}

bool PropertiesPanel::TakeTexts() {
    bool areTaken = true;
    // A refused line doesn't stop the others from being tried, but the items below are taken only
    // if no line was refused.
    for (const auto& [line, set] : textLines)
        if (line->isModified()) areTaken &= Take(onOneLine(line->text()), set);
    if (!items->document()->isModified()) return areTaken;
    const QString typed = itemsIn(*items);
    // The items are empty while an array provides them. Taking that emptiness as a text would
    // replace the array.
    const bool keepsArray = typed.isEmpty() && !design.TextLine().Array().empty();
    return areTaken && (keepsArray || Take(typed, &DialogDesign::SetText));
}

bool PropertiesPanel::TakeWhatIsTyped() {
    // A number that is still being typed hasn't been reported yet, as keyboard tracking is off.
    // This makes the box emit it now.
    for (QSpinBox* box : measures) box->interpretText();
    return TakeTexts();
}

// Prefers the items, then the text, then the name. A field that is visible but disabled, as for an
// expression, is passed over.
void PropertiesPanel::EditText() {
    if (form->isRowVisible(items) && items->isEnabled()) {
        items->moveCursor(QTextCursor::End);
        return items->setFocus();
    }
    QLineEdit* line = form->isRowVisible(text) && text->isEnabled() ? text : name;
    line->setFocus();
    line->selectAll();
}

// ---- What is shown

static void showText(QLineEdit& line, const std::string& shown) {
    const QString text = fromEngineText(shown);
    // An unchanged field is left alone, which keeps its cursor and selection. A modified one is
    // set even to the same text, because setText clears the mark.
    if (line.text() != text || line.isModified()) line.setText(text);
}

static void showText(QPlainTextEdit& items, const std::string& shown) {
    // Items are joined by tabs in the macro and stand on lines here: "a\tb" becomes two lines.
    const QString lines = fromEngineText(shown).replace('\t', '\n');
    if (itemsIn(items) != lines) items.setPlainText(lines);
    items.document()->setModified(false);
}

// Copies the design into all fields, hidden ones included. The id of the control shown last tells
// whether another one was chosen in the meantime.
void PropertiesPanel::Refresh() {
    const DialogLine &chosen = design.Chosen(), &textLine = design.TextLine();
    const bool isOther = std::exchange(shownControl, chosen.id) != chosen.id;
    const std::optional<std::string> shownText = textLine.Text();
    // Neither a literal nor an array means another expression, which can't be edited here; its
    // fields are disabled below.
    const bool canHaveText = shownText || !textLine.Array().empty();
    ShowRows();
    ShowKinds();
    showText(*name, chosen.Name());
    showText(*text, shownText.value_or(""));
    showText(*array, textLine.Array());
    showText(*function, chosen.Function());
    showText(*items, shownText.value_or(""));
    for (QWidget* field :
         {static_cast<QWidget*>(text), static_cast<QWidget*>(items), static_cast<QWidget*>(array)})
        field->setEnabled(canHaveText);
    text->setPlaceholderText(canHaveText ? "" : "(an expression)");
    for (int i = 0; i < 4; i++) {
        // Otherwise setValue would emit valueChanged, and showing a number would ask for a change
        // of the design.
        QSignalBlocker blocker(measures[i]);
        std::optional<int> number = chosen.Number(Measure(i));
        measures[i]->setSpecialValueText(number ? "" : "(an expression)");  // shown in place of the minimum
        measures[i]->setValue(number.value_or(measures[i]->minimum()));
        measures[i]->setEnabled(number.has_value());
    }
    // Leaves the field: what is typed next was meant for the previous control.
    if (isOther && isAncestorOf(QApplication::focusWidget())) Q_EMIT finished();
}

void PropertiesPanel::ShowRows() {
    const ControlKind* kind = design.Chosen().Kind();
    const bool isDialog = kind && kind->form == ControlKind::dialog;
    const bool hasItems = kind && kind->HasItems();
    const bool isPicture = kind && kind->form == ControlKind::picture;
    const char* textLabel = isDialog ? "&Title:" : "&Text:";
    if (isPicture) textLabel = "Fi&le:";
    static_cast<QLabel*>(form->labelForField(text))->setText(textLabel);

    std::vector<std::pair<QWidget*, bool>> rows = {{kinds, kind && kind->IsOnCanvas()},
                                                   {name, kind && kind->form != ControlKind::caption},
                                                   {text, kind && kind->HasText() && !hasItems},
                                                   {items, hasItems},
                                                   {array, hasItems},
                                                   {function, isDialog}};
    for (int i = 0; i < 4; i++) {
        // A dialog without numbers for X and Y doesn't show these two rows. Width and height stay,
        // though disabled if they are expressions.
        bool isLeftOut = isDialog && !design.Chosen().Number(Measure(i)) && i < 2;
        rows.emplace_back(measures[i], kind && kind->HasPlace() && !isLeftOut);
    }
    // Hides rows before others are shown, so that the window doesn't grow for all of them.
    std::ranges::stable_sort(rows, {}, &std::pair<QWidget*, bool>::second);
    for (auto [field, isShown] : rows) form->setRowVisible(field, isShown);
}

void PropertiesPanel::ShowKinds() {
    const ControlKind* chosen = design.Chosen().Kind();
    kinds->clear();
    // The list stays empty for the dialog itself and for lines of no known kind.
    if (!chosen || !chosen->IsOnCanvas()) return;
    for (std::size_t i = 0; i < controlKinds().size(); i++) {
        const ControlKind& kind = controlKinds()[i];
        if (!kind.IsOnCanvas()) continue;
        // The index in controlKinds goes along as data, since skipped kinds make it differ from
        // the index in the list.
        kinds->addItem(fromEngineText(kind.keyword), qulonglong(i));
        bool isSame = kind.control == chosen->control && kind.flags == chosen->flags;
        // addItem makes the first entry current by itself, so 0 counts as not chosen yet. An entry
        // with equal control and flags is marked for the time being; the chosen kind itself takes
        // over when it comes later.
        if (&kind == chosen || (isSame && kinds->currentIndex() <= 0))
            kinds->setCurrentIndex(kinds->count() - 1);
    }
}
