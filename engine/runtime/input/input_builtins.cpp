#include <cmath>
#include <limits>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/currency_text.h"
#include "core/values/descriptor.h"
#include "core/values/number_text.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/console/user_io.h"
#include "runtime/input/input_text.h"
#include "runtime/numbers/input_field.h"

// The compiler turns Input and Line Input into one call for the start, one for each variable and one for the
// end.

namespace {

// The running procedure keeps the text between the calls.
class InputStatement final : public orxPendingStatement {
public:
    explicit InputStatement(orxInputText inputText) : text(std::move(inputText)) {}
    void End(orxContext&) override {}

    orxInputText text;
};

std::unique_ptr<orxPendingStatement>& PlaceOfStatement(orxContext& context) {
    orxThread* thread = context.Thread();
    if (!thread) throw orxError(Message::InternalError);
    return thread->interpreter->activation->pending;
}

orxInputText& Running(orxContext& context) {
    auto* statement = dynamic_cast<InputStatement*>(PlaceOfStatement(context).get());
    if (!statement)
        throw orxError(Message::InternalError, "This routine works inside an Input statement only");
    return statement->text;
}

void BeginFileInput(orxContext& context, int16_t number) {
    PlaceOfStatement(context) = std::make_unique<InputStatement>(orxInputText(*context.Instance(), number));
}

void BeginUserInput(orxContext& context, const ORX_DESCR& prompt) {
    auto& place = PlaceOfStatement(context);
    orxThread& thread = *context.Thread();
    std::string reply;
    ORX_ERROR answer = orxUserIO(thread, orxTextOf(prompt), &reply);
    if (!orxIsInterrupted(thread, answer)) place = std::make_unique<InputStatement>(orxInputText(reply));
}

void EndInput(orxContext& context) {
    PlaceOfStatement(context).reset();
}

// ---- Variables

template <typename Number>
constexpr double greatest = std::numeric_limits<Number>::max();
// The greatest Single as it is written.
template <>
constexpr double greatest<float> = 3.4028235e38;

template <typename Number>
void ReadNumber(orxContext& context, orxTarget<Number> variable) {
    constexpr std::size_t longestNumber = 40;
    orxInputText& input = Running(context);
    double value = 0;
    if (input.BeginField()) {
        std::string field = input.TakeUntil(" \t,");
        orxReadDecimal(std::string_view(field).substr(0, longestNumber), value);
        input.SkipSeparator();
    }
    constexpr double lowest =
        std::is_integral_v<Number> ? std::numeric_limits<Number>::min() : -greatest<Number>;
    if (value < lowest || value > greatest<Number>) throw orxError(Message::Overflow);
    variable.Store(static_cast<Number>(value));
    input.EndField();
}

void ReadCurrency(orxContext& context, orxTarget<ORX_CURRENCY> variable) {
    orxInputText& input = Running(context);
    ORX_CURRENCY value = 0;
    if (input.BeginField()) {
        std::string field = input.TakeUntil(" \t,");
        int16_t error = orxParseCurrencyField(field, *context.Instance()->international, value);
        if (error == Message::Overflow) throw orxError(error);
        if (error) value = 0;
        input.SkipSeparator();
    }
    variable.Store(value);
    input.EndField();
}

std::string TakeQuoted(orxInputText& input) {
    input.Skip('"');
    std::string text = input.TakeThrough('"');
    input.SkipSeparator();
    return text;
}

std::string TakeText(orxInputText& input) {
    if (input.First() == '"') return TakeQuoted(input);
    std::string text = input.TakeUntil(",");
    if (!input.Skip(',')) input.SkipLineEnd();
    return text;
}

void ReadText(orxContext& context, ORX_DESCR& variable) {
    orxInputText& input = Running(context);
    SetStringDescrCtx(context, variable, "");
    if (input.BeginField()) SetStringDescrCtx(context, variable, TakeText(input));
    input.EndField();
}

// "#" opens a date or another marked value, which the next one closes.
ORX_VARIANT TakeMarked(orxInputText& input, const orxTextRules& rules) {
    input.Skip('#');
    std::string text = '#' + input.TakeUntil("#,");
    if (input.Skip('#')) {
        input.SkipSeparator();
        return orxInputToVariant(text + '#', rules);
    }
    if (!input.Skip(',')) input.SkipLineEnd();
    return orxStringVariant(text);
}

void ReadVariant(orxContext& context, ORX_VARIANT& variable) {
    orxInputText& input = Running(context);
    ClearVariant(context, variable);
    if (input.BeginField()) {
        orxTextRules rules = orxTextRules::Of(*context.Instance());
        variable = input.First() == '"'   ? orxStringVariant(TakeQuoted(input))
                   : input.First() == '#' ? TakeMarked(input, rules)
                                          : orxInputToVariant(TakeText(input), rules);
    }
    input.EndField();
}

void ReadLine(orxContext& context, ORX_DESCR& variable) {
    orxInputText& input = Running(context);
    SetStringDescrCtx(context, variable, input.TakeLine());
    input.EndField();
}

// ---- Input(count, #file)

std::string TakeBytes(orxContext& context, int16_t count, int16_t number) {
    if (count < 0) throw orxError(Message::IllegalFunctionCall);
    return orxInputText(*context.Instance(), number).TakeBytes(static_cast<std::size_t>(count));
}
ORX_DESCR Input(orxContext& context, int16_t count, int16_t number) {
    return NewStringDescr(context, TakeBytes(context, count, number));
}
ORX_VARIANT InputVariant(orxContext& context, int16_t count, int16_t number) {
    return orxStringVariant(TakeBytes(context, count, number));
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::FileInputInit, BeginFileInput>,
    orxHandler<orxBuiltinId::UserInputInit, BeginUserInput>,
    orxHandler<orxBuiltinId::InputTerm, EndInput>,

    orxHandler<orxBuiltinId::InputInteger, ReadNumber<int16_t>>,
    orxHandler<orxBuiltinId::InputLong, ReadNumber<int32_t>>,
    orxHandler<orxBuiltinId::InputSingle, ReadNumber<float>>,
    orxHandler<orxBuiltinId::InputDouble, ReadNumber<double>>,
    orxHandler<orxBuiltinId::InputCurrency, ReadCurrency>,
    orxHandler<orxBuiltinId::InputString, ReadText>,
    orxHandler<orxBuiltinId::InputVariantValue, ReadVariant>,
    orxHandler<orxBuiltinId::LineInput, ReadLine>,

    orxHandler<orxBuiltinId::Input, Input>,
    orxHandler<orxBuiltinId::InputVariant, InputVariant>,
    orxHandler<orxBuiltinId::InputB, Input>,
    orxHandler<orxBuiltinId::InputBVariant, InputVariant>,
};

}  // namespace
