/*
 * Converts values to text and text to values, with the instance passed along to the formatting and
 * parsing functions. Numbers and dates are popped from the stack and pushed back onto it, whereas
 * a String result goes into the descriptor that the stack supplies and a Variant result into a
 * variable of the frame. For that reason the routines with such results are listed with 0 pushed
 * slots and a ResultPlace.
 */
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
static void toText(Stack& stack) {
    // T and type have to describe the same value, because appendValue gets a bare pointer and
    // relies on type to read it.
    T value = stack.Pop<T>();
    TextBuffer text;
    appendValue(text, type, &value, stack.interpreter.instance);
    setStringDescrCtx(stack.interpreter.thread, stack.Descriptor(), text.Text());
}

template <typename T>
static void convertText(Stack& stack) {
    // Each target type goes through a double first. Integers are then rounded to T and a Single is
    // narrowed, so a text with a fraction is accepted for an integer too.
    double value = textToNumber(textOf(*stack.PopAddress<ORX_DESCR>()), stack.interpreter.instance);
    if constexpr (std::is_integral_v<T>)
        stack.Push<T>(arithmetic::roundTo<T>(value));
    else if constexpr (std::is_same_v<T, float>)
        stack.Push<float>(arithmetic::toSingle(value));
    else
        stack.Push<double>(value);
}

static void textToCurrency(Stack& stack) {
    std::string_view text = textOf(*stack.PopAddress<ORX_DESCR>());
    // The text goes to textToAmount directly, without the double that convertText uses in between.
    stack.Push<ORX_CURRENCY>(textToAmount(text, stack.interpreter.instance));
}

// A text with a number is a date only in a Variant.
static void textToDate(Stack& stack) {
    std::string_view text = textOf(*stack.PopAddress<ORX_DESCR>());
    ORX_DATE date;
    // date has no value until parseDate succeeds, so the throw has to come before the push.
    if (!parseDate(text, ValueTextRules::Of(stack.interpreter.instance), DateOrder::Settings, date))
        throw orxError(Message::TypeMismatch);
    stack.Push<ORX_DATE>(date);
}

// ---- Variants

static void variantToText(Stack& stack) {
    ORX_VARIANT value = stack.Pop<ORX_VARIANT>();
    Interpreter& interpreter = stack.interpreter;
    if (value.type == ORX_VT_STRING) {
        // A String needs no conversion, so its text is handed over directly and no temporary
        // Variant is made.
        setStringDescrCtx(interpreter.thread, stack.Descriptor(), textOf(value.asString));
        return;
    }
    // Owns the converted string until the end of the routine. The descriptor has to be set before
    // that, while the characters still exist.
    ScopedVariant text(interpreter.thread);
    text.variant = convertVariant(interpreter, value, ORX_VT_STRING);
    setStringDescrCtx(interpreter.thread, stack.Descriptor(), textOf(text.variant.asString));
}

static void textToVariant(Stack& stack) {
    std::string_view text = textOf(*stack.PopAddress<ORX_DESCR>());
    // The new string is made before the variable is cleared. If this throws, the variable keeps
    // its old value.
    ORX_BSTR string = requiredString(text);
    ORX_VARIANT& variable = *stack.Frame<ORX_VARIANT>(stack.SignedWord());
    // The variable may still hold a value from an earlier pass through the same instruction, which
    // would leak if it were just overwritten.
    clearVariant(stack.interpreter.thread, variable);
    variable.type = ORX_VT_STRING;
    variable.asString = string;
}

// pops is the size of the source in slots: 1 for an Integer, 2 for a Double, 4 for a Variant.
static constexpr Routine intoText(Opcode opcode, uint8_t pops, void (*run)(Stack& stack)) {
    return {opcode, pops, 0, run, nullptr, ResultPlace::Descriptor};
}

static const Routines family{
    intoText(Opcode::CVT_I_STR, 1, toText<int16_t, ORX_VT_INTEGER>),
    intoText(Opcode::CVT_L_STR, 1, toText<int32_t, ORX_VT_LONG>),
    intoText(Opcode::CVT_F_STR, 1, toText<float, ORX_VT_SINGLE>),
    intoText(Opcode::CVT_D_STR, 2, toText<double, ORX_VT_DOUBLE>),
    intoText(Opcode::CVT_C_STR, 2, toText<ORX_CURRENCY, ORX_VT_CURRENCY>),
    intoText(Opcode::CVT_DT_STR, 2, toText<ORX_DATE, ORX_VT_DATE>),
    intoText(Opcode::CVT_V_STR, 4, variantToText),
    {Opcode::CVT_STR_I, 1, 1, convertText<int16_t>},
    {Opcode::CVT_STR_L, 1, 1, convertText<int32_t>},
    {Opcode::CVT_STR_F, 1, 1, convertText<float>},
    {Opcode::CVT_STR_D, 1, 2, convertText<double>},
    {Opcode::CVT_STR_C, 1, 2, textToCurrency},
    {Opcode::CVT_STR_DT, 1, 2, textToDate},
    {Opcode::CVT_STR_V, 1, 0, textToVariant, nullptr, ResultPlace::VariantValue},
};
