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
#include "windows/unknown_characters.h"

static constexpr const char* measureNames[] = {"&X:", "&Y:", "&Width:", "&Height:"};

PropertiesPanel::PropertiesPanel(const DialogDesign& shownDesign)
    : design(shownDesign), form(new QFormLayout(this)), kinds(new QComboBox) {
    kinds->setObjectName("kinds");
    form->addRow("&Kind:", kinds);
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

QLineEdit* PropertiesPanel::AddLine(const char* label, const char* objectName, SetText set) {
    auto* line = new QLineEdit;
    line->setObjectName(objectName);
    form->addRow(label, line);
    textLines.emplace_back(line, set);
    connect(line, &QLineEdit::textEdited, this, &PropertiesPanel::typed);
    connect(line, &QLineEdit::editingFinished, this, &PropertiesPanel::TakeTexts);
    connect(line, &QLineEdit::returnPressed, this, [this, line] {
        refused.erase(line);  // so that its reason is told again
        TakeTexts();
        if (!refused.contains(line)) Q_EMIT finished();
    });
    return line;
}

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
    connect(items, &QPlainTextEdit::textChanged, this, [this] { Q_EMIT typed(); });
}

void PropertiesPanel::AddMeasures() {
    for (int i = 0; i < 4; i++) {
        QSpinBox* box = measures[i] = new QSpinBox;
        box->setRange(-9999, 9999);
        box->setKeyboardTracking(false);
        box->setObjectName(QString(measureNames[i]).remove('&').remove(':').toLower());
        form->addRow(measureNames[i], box);
        connect(box, &QSpinBox::valueChanged, this, [this, i](int value) {
            Q_EMIT wanted([=](DialogDesign& changed) { return changed.SetMeasure(Measure(i), value); });
        });
    }
}

void PropertiesPanel::WatchKeys() {
    items->installEventFilter(this);
    for (QLineEdit* line : findChildren<QLineEdit*>()) line->installEventFilter(this);
    for (QSpinBox* box : measures) box->installEventFilter(this);
}

// The window undoes what the dialog has, and a field what was typed there since.
static bool hasOwnUndo(QObject* field, bool isRedo) {
    if (const auto* items = qobject_cast<QPlainTextEdit*>(field)) {
        const QTextDocument& typed = *items->document();
        return isRedo ? typed.isRedoAvailable() : typed.isModified() && typed.isUndoAvailable();
    }
    const auto* line = qobject_cast<QLineEdit*>(field);
    if (!line || qobject_cast<QSpinBox*>(line->parent())) return false;
    return isRedo ? line->isRedoAvailable() : line->isModified() && line->isUndoAvailable();
}

// On most desktops fields don't know the key that the menu has.
static bool isRedoKey(const QKeyEvent& key) {
    return key.matches(QKeySequence::Redo) || QKeySequence(key.keyCombination()) == QKeySequence("Ctrl+Y");
}

static void redoTyping(QObject* field) {
    if (auto* items = qobject_cast<QPlainTextEdit*>(field)) items->redo();
    if (auto* line = qobject_cast<QLineEdit*>(field)) line->redo();
}

// Undo has what was typed. False: nothing was.
bool PropertiesPanel::BringFormerTextBack(QObject* field) {
    if (auto* box = qobject_cast<QSpinBox*>(field)) {
        const QString typed = box->text();
        box->setValue(box->value());
        return box->text() != typed;
    }
    if (!std::ranges::count(WhatIsTyped(), field, &TypedText::field)) return false;
    const DialogDesign former = design;
    TakeTexts();
    refused.erase(field);
    Q_EMIT wanted([&](DialogDesign& changed) { return changed.BringBack(former); });
    return true;
}

bool PropertiesPanel::eventFilter(QObject* field, QEvent* event) {
    if (field == items && event->type() == QEvent::FocusOut) TakeTexts();
    if (event->type() == QEvent::KeyPress) return TakeKey(field, *static_cast<QKeyEvent*>(event));
    if (event->type() != QEvent::ShortcutOverride) return false;
    auto* key = static_cast<QKeyEvent*>(event);
    const bool isRedo = isRedoKey(*key);
    if (!isRedo && !key->matches(QKeySequence::Undo)) return false;
    event->setAccepted(hasOwnUndo(field, isRedo) || (!isRedo && refused.contains(field)));
    return true;
}

bool PropertiesPanel::TakeKey(QObject* field, const QKeyEvent& key) {
    if (isRedoKey(key) && hasOwnUndo(field, true)) return redoTyping(field), true;
    if (key.matches(QKeySequence::Undo) && !hasOwnUndo(field, false) && refused.contains(field))
        return BringFormerTextBack(field);
    const bool isEscape = key.key() == Qt::Key_Escape;
    const bool endsItems =
        field == items && key.key() == Qt::Key_Return && key.modifiers() & Qt::ControlModifier;
    if (endsItems || (isEscape && !BringFormerTextBack(field))) Q_EMIT finished();
    return endsItems || isEscape;
}

// ---- What the user enters

static DialogStep stepWith(const QString& entered, Refusal (DialogDesign::*change)(const std::string&)) {
    const Refusal problem = problemWithCharactersIn(entered).toStdString();
    return [=, text = toEngineText(withKnownCharacters(entered))](DialogDesign& changed) {
        return problem.empty() ? (changed.*change)(text) : problem;
    };
}

// Fields show the line ends that were pasted with a text as blanks.
static QString onOneLine(const QString& entered) {
    static const QRegularExpression lineEnds("\\s*[\\r\\n\\x{2028}\\x{2029}]\\s*");
    return entered.split(lineEnds, Qt::SkipEmptyParts).join(' ');
}

std::vector<PropertiesPanel::TypedText> PropertiesPanel::WhatIsTyped() const {
    std::vector<TypedText> texts;
    for (const auto& [line, set] : textLines)
        if (line->isModified()) texts.push_back({line, line->text(), stepWith(onOneLine(line->text()), set)});
    if (!items->document()->isModified()) return texts;
    const QString present = itemsIn(*items);
    const DialogStep last = stepWith(present, &DialogDesign::SetText);
    const DialogStep take = [=](DialogDesign& changed) {
        const std::string formerArray = changed.TextLine().Array();
        return present.isEmpty() && !formerArray.empty() ? changed.SetArray(formerArray) : last(changed);
    };
    texts.push_back({items, items->toPlainText(), take});
    return texts;
}

void PropertiesPanel::TakeTexts() {
    for (const TypedText& typed : WhatIsTyped()) {
        const auto known = refused.find(typed.field);
        if (known != refused.end() && known->second == typed.text) continue;
        Q_EMIT wanted([&](DialogDesign& changed) {
            const Refusal refusal = typed.take(changed);
            refused.erase(typed.field);
            if (!refusal.empty()) refused[typed.field] = typed.text;
            return refusal;
        });
    }
}

void PropertiesPanel::TakeWhatIsTyped() {
    TakeTexts();
    for (QSpinBox* box : measures) box->interpretText();
}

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

// The window undoes from here on, so that the field forgets what it was before.
static void showText(QLineEdit& line, const std::string& shown) {
    const QString text = fromEngineText(shown);
    if (line.text() == text && !line.isModified()) return;
    const int caret = line.text() == text ? line.cursorPosition() : int(text.size());
    line.setText(text);
    line.setCursorPosition(caret);
}

static void showText(QPlainTextEdit& items, const std::string& shown) {
    const QSignalBlocker isNotTyped(items);
    const QString lines = fromEngineText(shown).replace('\t', '\n');
    if (itemsIn(items) != lines) items.setPlainText(lines);
    if (items.document()->isModified()) items.document()->clearUndoRedoStacks();
    items.document()->setModified(false);
}

// Or Undo and Redo would bring texts of the control that was shown before.
void PropertiesPanel::ForgetHistory() {
    for (const auto& [line, set] : textLines) line->setText(line->text());
    items->document()->clearUndoRedoStacks();
}

void PropertiesPanel::Refresh() {
    const DialogLine &chosen = design.Chosen(), &textLine = design.TextLine();
    const bool isOther = std::exchange(shownControl, chosen.id) != chosen.id;
    if (isOther) ForgetHistory();
    if (isOther) refused.clear();
    const std::optional<std::string> shownText = textLine.Text();
    const bool canHaveText = shownText || !textLine.Array().empty();
    ShowRows();
    ShowKinds();
    const auto show = [this](auto& field, const std::string& present) {
        if (!refused.contains(&field)) showText(field, present);
    };
    show(*name, chosen.Name());
    show(*text, shownText.value_or(""));
    show(*array, textLine.Array());
    show(*function, chosen.Function());
    show(*items, shownText.value_or(""));
    ShowRefused();
    for (QWidget* field :
         {static_cast<QWidget*>(text), static_cast<QWidget*>(items), static_cast<QWidget*>(array)})
        field->setEnabled(canHaveText);
    text->setPlaceholderText(canHaveText ? "" : "(an expression)");
    for (int i = 0; i < 4; i++) {
        QSignalBlocker blocker(measures[i]);
        std::optional<int> number = chosen.Number(Measure(i));
        measures[i]->setSpecialValueText(number ? "" : "(an expression)");  // beside the least number
        measures[i]->setValue(number.value_or(measures[i]->minimum()));
        measures[i]->setEnabled(number.has_value());
    }
    // What is typed next was meant for the former control, which may be gone.
    if (isOther && isAncestorOf(QApplication::focusWidget())) Q_EMIT finished();
}

void PropertiesPanel::ShowRefused() {
    for (const auto& [field, typed] : refused) {
        if (auto* line = qobject_cast<QLineEdit*>(field)) {
            if (line->text() != typed) line->setText(typed);  // else it can still undo and redo
            line->setModified(true);
        } else {
            const QSignalBlocker isNotTyped(items);
            if (items->toPlainText() != typed) items->setPlainText(typed);
            items->document()->setModified(true);
        }
    }
}

void PropertiesPanel::ShowRows() {
    const ControlKind* kind = design.Chosen().Kind();
    const bool isDialog = kind && kind->form == ControlKind::dialog;
    const bool hasItems = kind && kind->HasItems();
    const bool isPicture = kind && kind->form == ControlKind::picture;
    static_cast<QLabel*>(form->labelForField(text))
        ->setText(isPicture  ? "Fi&le:"
                  : isDialog ? "&Title:"
                             : "&Text:");

    std::vector<std::pair<QWidget*, bool>> rows = {{kinds, kind && kind->IsOnCanvas()},
                                                   {name, kind && kind->form != ControlKind::caption},
                                                   {text, kind && kind->HasText() && !hasItems},
                                                   {items, hasItems},
                                                   {array, hasItems},
                                                   {function, isDialog}};
    for (int i = 0; i < 4; i++) {
        bool isLeftOut = isDialog && !design.Chosen().Number(Measure(i)) && i < 2;
        rows.emplace_back(measures[i], kind && kind->HasPlace() && !isLeftOut);
    }
    // Those that go make room first: the window would grow for all of them.
    std::ranges::stable_sort(rows, {}, &std::pair<QWidget*, bool>::second);
    for (auto [field, isShown] : rows) form->setRowVisible(field, isShown);
}

void PropertiesPanel::ShowKinds() {
    const ControlKind* chosen = design.Chosen().Kind();
    kinds->clear();
    if (!chosen || !chosen->IsOnCanvas()) return;
    for (std::size_t i = 0; i < controlKinds().size(); i++) {
        const ControlKind& kind = controlKinds()[i];
        if (!kind.IsOnCanvas()) continue;
        kinds->addItem(fromEngineText(kind.keyword), qulonglong(i));
        bool isSame = kind.control == chosen->control && kind.flags == chosen->flags;
        if (&kind == chosen || (isSame && kinds->currentIndex() <= 0))
            kinds->setCurrentIndex(kinds->count() - 1);
    }
}
