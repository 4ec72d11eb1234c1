#include <initializer_list>

#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Begin Dialog ... End Dialog and the Dialog statement. The number of a control keyword is its kind.

using Kind = orxDialogDefinitions::Kind;

static orxSavedOperand* Saved(orxParser& parser, int k) {
    return parser.Value(k).Item<orxSavedOperand>();
}

static void Begin(orxParser& parser) {
    parser.dialogs.ClearDialogType();
    parser.words.EnableKeywordGroups(orxKeywordsDialog);
}

static void Head(orxParser& parser) {
    parser.result.item = parser.dialogs.BeginDialogType(parser.Value(2).name);
}

// Positions of the symbols in the rule; 0 for what it leaves out.
template <int x, int y, int width, int height, int title, int functionAt>
static void Geometry(orxParser& parser) {
    auto saved = [&parser](int k) { return k ? Saved(parser, k) : nullptr; };
    orxDialogLine frame{.kind = 0,
                           .x = saved(x),
                           .y = saved(y),
                           .width = saved(width),
                           .height = saved(height),
                           .text = saved(title)};
    parser.dialogs.BeginDialogCode(parser.Value(1).Item<orxDialogType>(), frame,
                                   parser.Value(functionAt).name);
}

template <ORX_DATATYPE type>
static void SaveNumber(orxParser& parser) {
    parser.operands.Coerce(parser.result, type);
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

static void SaveText(orxParser& parser) {
    parser.access.LoadNameOperand(parser.result);
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

static void StartStatement(orxParser& parser) {
    parser.code.EmitStatement(parser.LineOffset());
}

static void Add(orxParser& parser, const orxDialogLine& control, std::initializer_list<uint32_t> kinds) {
    for (uint32_t kind : kinds)
        if (kind == control.kind) return parser.dialogs.DialogControl(control);
    parser.dialogs.DialogControlError(control.kind);
}

static orxDialogLine ControlAt(orxParser& parser) {
    return {.kind = uint32_t(parser.Value(1).number),
            .x = Saved(parser, 2),
            .y = Saved(parser, 4),
            .width = Saved(parser, 6),
            .height = Saved(parser, 8)};
}

static void PlacedControl(orxParser& parser) {
    Add(parser, ControlAt(parser), {Kind::okButton, Kind::cancelButton});
}

static void ControlWithText(orxParser& parser) {
    orxDialogLine control = ControlAt(parser);
    control.text = Saved(parser, 10);
    Add(parser, control, {Kind::text, Kind::optionButton, Kind::groupBox, Kind::button});
}

static void ControlWithValue(orxParser& parser) {
    orxDialogLine control = ControlAt(parser);
    control.text = Saved(parser, 10);
    control.value = Saved(parser, 12);
    Add(parser, control, {Kind::picture});
}

// It ends the line, and the grammar's rule for it has no action that would keep it.
static const char* FieldName(const orxParser& parser) {
    return parser.words.CurrentName();
}

static void ControlWithField(orxParser& parser) {
    orxDialogLine control = ControlAt(parser);
    control.field = FieldName(parser);
    Add(parser, control, {Kind::textBox, Kind::textBox | Kind::noEcho, Kind::okButton, Kind::cancelButton});
}

static void ControlWithTextAndField(orxParser& parser) {
    orxDialogLine control = ControlAt(parser);
    control.text = Saved(parser, 10);
    control.field = FieldName(parser);
    Add(parser, control,
        {Kind::text, Kind::optionButton, Kind::checkBox, Kind::groupBox, Kind::listBox, Kind::comboBox,
         Kind::button, Kind::comboBox | Kind::dropList, Kind::comboBox | Kind::staticCombo});
}

static void ControlWithValueAndField(orxParser& parser) {
    orxDialogLine control = ControlAt(parser);
    control.text = Saved(parser, 10);
    control.value = Saved(parser, 12);
    control.field = FieldName(parser);
    Add(parser, control, {Kind::picture});
}

static void TextAlone(orxParser& parser) {
    Add(parser, {.kind = uint32_t(parser.Value(1).number), .text = Saved(parser, 2)}, {Kind::caption});
}

static void Group(orxParser& parser) {
    Add(parser, {.kind = uint32_t(parser.Value(1).number), .field = FieldName(parser)},
        {Kind::optionGroup, Kind::buttonGroup});
}

static void UnknownControl(orxParser& parser) {
    parser.errors.RaiseError(-2255);
    parser.StartRecovery();
}

static void ComboBox(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    bool isStatic = parser.instance.HasFlag(ORX_INSTANCE_WORD_UNITS);
    parser.result.number = isStatic ? Kind::comboBox | Kind::staticCombo : Kind::comboBox;
}

template <uint32_t kind>
static void Control(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.result.number = int32_t(kind);
}

template <int valueAt>
static void Take(orxParser& parser) {
    parser.result = parser.Value(valueAt);
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {76, Begin},
    {77, StartStatement},
    {78, SaveText},
    {80, StartStatement},
    {81, PlacedControl},
    {82, ControlWithText},
    {83, ControlWithValue},
    {274, [](orxParser& parser) { parser.dialogs.DialogControlError(uint32_t(parser.Value(1).number)); }},
    {275, TextAlone},
    {276, Group},
    {277, ControlWithField},
    {278, ControlWithValueAndField},
    {279, ControlWithTextAndField},
    {280, Report<-2253>},
    {281, [](orxParser& parser) { parser.dialogs.EndDialog(); }},
    {282, Geometry<2, 4, 6, 8, 10, 11>},
    {283, Geometry<0, 0, 2, 4, 6, 7>},
    {284, Geometry<0, 0, 2, 4, 0, 5>},
    {285, Geometry<2, 4, 6, 8, 0, 9>},
    {286, Report<-2254>},
    {287, Take<4>},
    {288, SaveNumber<ORX_DATATYPE_INTEGER>},
    {289, SaveNumber<ORX_DATATYPE_LONG>},
    {290, Head},
    {291, Report<-2252>},
    {292, [](orxParser& parser) { parser.words.DisableKeywordGroups(orxKeywordsDialog); }},
    {293, Report<-2250>},
    {294, [](orxParser& parser) { parser.dialogs.ShowDialog(parser.Value(2).name, nullptr); }},

    {85, Control<Kind::textBox>},
    {256, Control<Kind::buttonGroup>},
    {257, Control<Kind::optionGroup>},
    {258, Control<Kind::caption>},
    {259, Control<Kind::textBox | Kind::noEcho>},
    {260, Control<Kind::text>},
    {261, Control<Kind::button>},
    {262, Control<Kind::picture>},
    {263, Control<Kind::optionButton>},
    {264, Control<Kind::groupBox>},
    {265, Control<Kind::comboBox | Kind::staticCombo>},
    {266, Control<Kind::comboBox>},
    {267, ComboBox},
    {268, Control<Kind::comboBox | Kind::dropList>},
    {269, Control<Kind::listBox>},
    {270, Control<Kind::checkBox>},
    {271, Control<Kind::cancelButton>},
    {272, Control<Kind::okButton>},
    {273, UnknownControl},
};
