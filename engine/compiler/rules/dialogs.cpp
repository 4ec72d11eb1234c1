#include <initializer_list>

#include "compiler/rules/rule_actions.h"

// Begin Dialog ... End Dialog. The number of a control keyword is its kind.

using Kind = orxDialogDefinitions::Kind;

void BeginDialogDefinition(orxParser& parser) {
    parser.dialogs.ClearDialogType();
    parser.words.EnableKeywordGroups(orxKeywordsDialog);
}

orxDialogLine MakeDialogLine(int32_t kind, const orxOperand& x, const orxOperand& y, const orxOperand& width,
                             const orxOperand& height, const orxOperand& text, const orxOperand& value) {
    return {.kind = uint32_t(kind),
            .x = x.Argument(),
            .y = y.Argument(),
            .width = width.Argument(),
            .height = height.Argument(),
            .text = text.Argument(),
            .value = value.Argument()};
}

void DialogFrame(orxParser& parser, const orxOperand& type, const orxDialogLine& frame,
                 const orxOperand& function) {
    parser.dialogs.BeginDialogCode(type.Item<orxDialogType>(), frame, function.name);
}

void SaveControlNumber(orxParser& parser, ORX_DATATYPE type) {
    parser.operands.Coerce(parser.result, type);
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

void SaveControlText(orxParser& parser) {
    parser.access.LoadNameOperand(parser.result);
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

static void Add(orxParser& parser, const orxDialogLine& control, std::initializer_list<uint32_t> kinds) {
    for (uint32_t kind : kinds)
        if (kind == control.kind) return parser.dialogs.DialogControl(control);
    parser.dialogs.DialogControlError(control.kind);
}

void PlacedControl(orxParser& parser, const orxDialogLine& control) {
    Add(parser, control, {Kind::okButton, Kind::cancelButton});
}

void ControlWithText(orxParser& parser, const orxDialogLine& control) {
    Add(parser, control, {Kind::text, Kind::optionButton, Kind::groupBox, Kind::button});
}

void ControlWithValue(orxParser& parser, const orxDialogLine& control) {
    Add(parser, control, {Kind::picture});
}

// The field's name ends the line, and the grammar's rule for it has no action that would keep it.
static orxDialogLine WithField(const orxParser& parser, orxDialogLine control) {
    control.field = parser.words.CurrentName();
    return control;
}

void ControlWithField(orxParser& parser, const orxDialogLine& control) {
    Add(parser, WithField(parser, control),
        {Kind::textBox, Kind::textBox | Kind::noEcho, Kind::okButton, Kind::cancelButton});
}

void ControlWithTextAndField(orxParser& parser, const orxDialogLine& control) {
    Add(parser, WithField(parser, control),
        {Kind::text, Kind::optionButton, Kind::checkBox, Kind::groupBox, Kind::listBox, Kind::comboBox,
         Kind::button, Kind::comboBox | Kind::dropList, Kind::comboBox | Kind::staticCombo});
}

void ControlWithValueAndField(orxParser& parser, const orxDialogLine& control) {
    Add(parser, WithField(parser, control), {Kind::picture});
}

void ControlWithoutPlace(orxParser& parser, const orxOperand& kind, const orxOperand& text) {
    Add(parser, {.kind = uint32_t(kind.number), .text = text.Argument()}, {Kind::caption});
}

void ControlGroup(orxParser& parser, const orxOperand& kind) {
    Add(parser, WithField(parser, {.kind = uint32_t(kind.number)}), {Kind::optionGroup, Kind::buttonGroup});
}

void UnknownControl(orxParser& parser) {
    parser.errors.RaiseError(Message::UnknownControlType);
    parser.StartRecovery();
}

uint32_t ComboBoxKind(const orxParser& parser) {
    bool isStatic = parser.instance.HasFlag(ORX_INSTANCE_WORD_UNITS);
    return isStatic ? Kind::comboBox | Kind::staticCombo : Kind::comboBox;
}

void ControlKind(orxParser& parser, const orxOperand& keyword, uint32_t kind) {
    parser.CheckEnabled(keyword.keywordId);
    parser.result.number = int32_t(kind);
}
