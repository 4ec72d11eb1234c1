#include <initializer_list>

#include "compiler/rules/rule_actions.h"

// Begin Dialog ... End Dialog. The number of a control keyword is its kind.

using Kind = DialogDefinitions::Kind;

void beginDialogDefinition(Parser& parser) {
    parser.dialogs.ClearDialogType();
    parser.words.EnableKeywordGroups(keywordsDialog);
}

ControlLine makeDialogLine(int32_t kind, const Operand& x, const Operand& y, const Operand& width,
                           const Operand& height, const Operand& text, const Operand& value) {
    return {.kind = uint32_t(kind),
            .x = x.Argument(),
            .y = y.Argument(),
            .width = width.Argument(),
            .height = height.Argument(),
            .text = text.Argument(),
            .value = value.Argument()};
}

void dialogFrame(Parser& parser, const Operand& type, const ControlLine& frame, const Operand& function) {
    parser.dialogs.BeginDialogCode(type.Item<DialogType>(), frame, function.name);
}

void saveControlNumber(Parser& parser, ORX_DATATYPE type) {
    parser.operands.Coerce(parser.result, type);
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

void saveControlText(Parser& parser) {
    parser.access.LoadNameOperand(parser.result);
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

static void add(Parser& parser, const ControlLine& control, std::initializer_list<uint32_t> kinds) {
    for (uint32_t kind : kinds)
        if (kind == control.kind) return parser.dialogs.DialogControl(control);
    parser.dialogs.DialogControlError(control.kind);
}

void placedControl(Parser& parser, const ControlLine& control) {
    add(parser, control, {Kind::okButton, Kind::cancelButton});
}

void controlWithText(Parser& parser, const ControlLine& control) {
    add(parser, control, {Kind::text, Kind::optionButton, Kind::groupBox, Kind::button});
}

void controlWithValue(Parser& parser, const ControlLine& control) {
    add(parser, control, {Kind::picture});
}

// The field's name ends the line; the grammar has no action of its own for it.
static ControlLine withField(const Parser& parser, ControlLine control) {
    control.field = parser.words.CurrentName();
    return control;
}

void controlWithField(Parser& parser, const ControlLine& control) {
    add(parser, withField(parser, control),
        {Kind::textBox, Kind::textBox | Kind::noEcho, Kind::okButton, Kind::cancelButton});
}

void controlWithTextAndField(Parser& parser, const ControlLine& control) {
    add(parser, withField(parser, control),
        {Kind::text, Kind::optionButton, Kind::checkBox, Kind::groupBox, Kind::listBox, Kind::comboBox,
         Kind::button, Kind::comboBox | Kind::dropList, Kind::comboBox | Kind::staticCombo});
}

void controlWithValueAndField(Parser& parser, const ControlLine& control) {
    add(parser, withField(parser, control), {Kind::picture});
}

void controlWithoutPlace(Parser& parser, const Operand& kind, const Operand& text) {
    add(parser, {.kind = uint32_t(kind.number), .text = text.Argument()}, {Kind::caption});
}

void controlGroup(Parser& parser, const Operand& kind) {
    add(parser, withField(parser, {.kind = uint32_t(kind.number)}), {Kind::optionGroup, Kind::buttonGroup});
}

void unknownControl(Parser& parser) {
    parser.errors.RaiseError(Message::UnknownControlType);
    parser.StartRecovery();
}

uint32_t comboBoxKind(const Parser& parser) {
    bool isStatic = parser.instance.HasFlag(ORX_INSTANCE_WORD_UNITS);
    return isStatic ? Kind::comboBox | Kind::staticCombo : Kind::comboBox;
}

void controlKind(Parser& parser, const Operand& keyword, uint32_t kind) {
    parser.CheckEnabled(keyword.keywordId);
    parser.result.number = int32_t(kind);
}
