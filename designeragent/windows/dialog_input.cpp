/*
 * Finds out what the user has changed in a dialog by comparing its controls with an earlier record
 * of them. BeginAnew records what each control below a widget holds, and Entries later lists those
 * that differ. Text and choices are told apart: textIn and isTypedIn deal with text, where Qt's
 * own mark of a change decides, while choiceIn turns the state of other controls into words that
 * can be compared.
 */
#include "designeragent/windows/dialog_input.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QSpinBox>
#include <optional>

// Nothing: it holds no text of the user's own.
static std::optional<QString> textIn(const QWidget& control) {
    if (auto* lines = qobject_cast<const QPlainTextEdit*>(&control)) return lines->toPlainText();
    auto* line = qobject_cast<const QLineEdit*>(&control);
    // A spin box has a line edit inside. Its text is left out here because choiceIn reports the
    // number for the spin box itself, and it would otherwise be listed twice.
    const bool isNumber = line && qobject_cast<const QAbstractSpinBox*>(line->parent());
    return line && !isNumber ? std::optional(line->text()) : std::nullopt;
}

// Qt marks only what the user has changed.
static bool isTypedIn(const QWidget& control) {
    if (auto* lines = qobject_cast<const QPlainTextEdit*>(&control)) return lines->document()->isModified();
    auto* line = qobject_cast<const QLineEdit*>(&control);
    return line && line->isModified();
}

// Nothing: there is nothing to choose, or another radio button speaks for its group.
static std::optional<QString> choiceIn(const QWidget& control) {
    auto switchText = [](bool isOn) { return QString(isOn ? "on" : "off"); };
    // Only the checked button of a group has a choice, so moving from one to another gives one
    // entry and not two.
    if (auto* radio = qobject_cast<const QRadioButton*>(&control))
        return radio->isChecked() ? std::optional(switchText(true)) : std::nullopt;
    if (auto* box = qobject_cast<const QCheckBox*>(&control))
        return box->checkState() == Qt::PartiallyChecked ? "partly on" : switchText(box->isChecked());
    if (auto* group = qobject_cast<const QGroupBox*>(&control))
        return group->isCheckable() ? std::optional(switchText(group->isChecked())) : std::nullopt;
    // The text of an editable combo box is found in its line edit, which is a control of its own.
    if (auto* list = qobject_cast<const QComboBox*>(&control))
        return list->isEditable() ? std::nullopt : std::optional(list->currentText());
    if (auto* number = qobject_cast<const QAbstractSpinBox*>(&control)) return number->text();
    return {};
}

void DialogInput::BeginAnew(const QWidget& part) {
    for (const auto* control : part.findChildren<QWidget*>()) {
        // Every control gets a record, an empty one if it holds neither text nor a choice. An
        // unchecked radio button is such a case, so checking it later turns "" into "on".
        const auto text = textIn(*control);
        former[control] = text ? *text : choiceIn(*control).value_or(QString());
    }
}

std::vector<DialogInput::Entry> DialogInput::Entries() const {
    std::vector<Entry> entries;
    for (const auto* control : dialog.findChildren<QWidget*>()) {
        // Empty for a control that BeginAnew hasn't seen.
        const QString before = former.value(control);
        const auto text = textIn(*control), choice = choiceIn(*control);
        // Text that the program has set doesn't count, since setting it clears Qt's mark.
        if (text && isTypedIn(*control)) entries.push_back({control, before, *text, true});
        if (choice && *choice != before) entries.push_back({control, before, *choice, false});
    }
    return entries;
}
