#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/arithmetic.h"
#include "core/values/date_parser.h"
#include "core/values/descriptor.h"
#include "core/values/string.h"
#include "core/values/value_text.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"
#include "interp/ops/variants.h"

// Conversions from and to Strings and Variants.

template <typename T, ORX_VARTYPE type>
static void toText(orxStack& stack) {
    T value = stack.Pop<T>();
    orxTextBuffer text;
    orxAppendValue(text, type, &value, stack.interpreter.instance);
    SetStringDescrCtx(stack.interpreter.thread, stack.Descriptor(), text.Text());
}

template <typename T>
static void textToNumber(orxStack& stack) {
    double value = orxTextToNumber(orxTextOf(*stack.PopAddress<ORX_DESCR>()), stack.interpreter.instance);
    if constexpr (std::is_integral_v<T>)
        stack.Push<T>(orxArithmetic::roundTo<T>(value));
    else if constexpr (std::is_same_v<T, float>)
        stack.Push<float>(orxArithmetic::toSingle(value));
    else
        stack.Push<double>(value);
}

static void textToCurrency(orxStack& stack) {
    std::string_view text = orxTextOf(*stack.PopAddress<ORX_DESCR>());
    stack.Push<ORX_CURRENCY>(orxTextToAmount(text, stack.interpreter.instance));
}

// A number as text counts as a date in a Variant only.
static void textToDate(orxStack& stack) {
    std::string_view text = orxTextOf(*stack.PopAddress<ORX_DESCR>());
    ORX_DATE date;
    if (!orxParseDate(text, orxTextRules::Of(stack.interpreter.instance), orxDateOrder::Settings, date))
        throw orxError(Message::TypeMismatch);
    stack.Push<ORX_DATE>(date);
}

// ---- Variants

static void variantToText(orxStack& stack) {
    ORX_VARIANT value = stack.Pop<ORX_VARIANT>();
    orxInterpreter& interpreter = stack.interpreter;
    if (value.type == ORX_VT_STRING) {
        SetStringDescrCtx(interpreter.thread, stack.Descriptor(), orxTextOf(value.asString));
        return;
    }
    orxScopedVariant text(interpreter.thread);
    text.variant = orxConvertVariant(interpreter, value, ORX_VT_STRING);
    SetStringDescrCtx(interpreter.thread, stack.Descriptor(), orxTextOf(text.variant.asString));
}

static void textToVariant(orxStack& stack) {
    std::string_view text = orxTextOf(*stack.PopAddress<ORX_DESCR>());
    ORX_BSTR string = orxMakeString(text);
    if (!string && !text.empty()) throw orxError(Message::OutOfMemory);
    ORX_VARIANT& variable = *stack.Frame<ORX_VARIANT>(stack.SignedWord());
    ClearVariant(stack.interpreter.thread, variable);
    variable.type = ORX_VT_STRING;
    variable.asString = string;
}

static constexpr orxRoutine intoText(orxOpcode opcode, uint8_t pops, void (*run)(orxStack& stack)) {
    return {opcode, pops, 0, run, nullptr, orxResultPlace::Descriptor};
}

static const orxRoutines family{
    intoText(orxOpcode::CVT_I_STR, 1, toText<int16_t, ORX_VT_INTEGER>),
    intoText(orxOpcode::CVT_L_STR, 1, toText<int32_t, ORX_VT_LONG>),
    intoText(orxOpcode::CVT_F_STR, 1, toText<float, ORX_VT_SINGLE>),
    intoText(orxOpcode::CVT_D_STR, 2, toText<double, ORX_VT_DOUBLE>),
    intoText(orxOpcode::CVT_C_STR, 2, toText<ORX_CURRENCY, ORX_VT_CURRENCY>),
    intoText(orxOpcode::CVT_DT_STR, 2, toText<ORX_DATE, ORX_VT_DATE>),
    intoText(orxOpcode::CVT_V_STR, 4, variantToText),
    {orxOpcode::CVT_STR_I, 1, 1, textToNumber<int16_t>},
    {orxOpcode::CVT_STR_L, 1, 1, textToNumber<int32_t>},
    {orxOpcode::CVT_STR_F, 1, 1, textToNumber<float>},
    {orxOpcode::CVT_STR_D, 1, 2, textToNumber<double>},
    {orxOpcode::CVT_STR_C, 1, 2, textToCurrency},
    {orxOpcode::CVT_STR_DT, 1, 2, textToDate},
    {orxOpcode::CVT_STR_V, 1, 0, textToVariant, nullptr, orxResultPlace::VariantValue},
};
