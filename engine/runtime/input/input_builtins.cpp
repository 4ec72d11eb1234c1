/*
 * Carries out the input statements as a series of builtin calls that share one InputText, kept in
 * the pending slot of the current activation. A begin call fills the slot, each read call finds
 * its text there through running and takes its part inside takeField, and the end call empties it.
 * A read before a begin call raises InternalError. The reads by byte count use no slot and build
 * an InputText for themselves.
 */
#include <cmath>
#include <limits>
#include <typeinfo>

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
class InputStatement final : public PendingStatement {
public:
    explicit InputStatement(InputText inputText) : text(std::move(inputText)) {}
    // Nothing is left to do here, because takeField has stored the file's position after each
    // variable.
    void End(orxContext&) override {}

    InputText text;
};

// Returns the slot by reference, so that callers can fill, test or empty it in place.
std::unique_ptr<PendingStatement>& placeOfStatement(orxContext& context) {
    orxThread* thread = context.Thread();
    if (!thread) throw orxError(Message::InternalError);
    return thread->interpreter->activation->pending;
}

// The typeid test asks for exactly InputStatement, which is what makes the static_cast valid. An
// empty slot and another kind of statement raise the same error.
InputText& running(orxContext& context) {
    PendingStatement* pending = placeOfStatement(context).get();
    if (!pending || typeid(*pending) != typeid(InputStatement))
        throw orxError(Message::InternalError, "This routine works inside an Input statement only");
    return static_cast<InputStatement&>(*pending).text;
}

// The InputText is complete before the slot is assigned, so a wrong number or mode raises and
// leaves the slot as it was.
void beginFileInput(orxContext& context, int16_t number) {
    placeOfStatement(context) = std::make_unique<InputStatement>(InputText(*context.Instance(), number));
}

void beginUserInput(orxContext& context, const ORX_DESCR& prompt) {
    auto& place = placeOfStatement(context);
    orxThread& thread = *context.Thread();
    std::string reply;
    ORX_ERROR answer = userIO(thread, textOf(prompt), &reply);
    // After an interrupted prompt the slot stays as it was, and the reply is dropped.
    if (!isInterrupted(thread, answer)) place = std::make_unique<InputStatement>(InputText(reply));
}

// Resetting an empty slot does nothing, so this needs no open statement.
void endInput(orxContext& context) {
    placeOfStatement(context).reset();
}

// ---- Variables

// Skips the field also after an error, so that a loop with On Error Resume Next reaches the end of the file.
template <typename Take>
void takeField(orxContext& context, Take&& take) {
    InputText& input = running(context);
    try {
        take(input);
    } catch (const orxError& error) {
        // Errors with a code of 0 or less leave the file's position where it was before this
        // field.
        if (error.code > 0) input.EndField();
        throw;
    }
    input.EndField();
}

template <typename Number>
constexpr double greatest = std::numeric_limits<Number>::max();
// The largest Single, as text.
template <>
constexpr double greatest<float> = 3.4028235e38;

template <typename Number>
void readNumber(orxContext& context, NumberTarget<Number> variable) {
    // Only the first 40 characters are read as a number, but the whole field is passed.
    constexpr std::size_t longestNumber = 40;
    double value = 0;
    takeField(context, [&](InputText& input) {
        // A reply with too few fields leaves value at 0, which is then stored.
        if (!input.BeginField()) return;
        // Blanks end a number too: "12 34" gives 12, the blank is skipped, and 34 is the next
        // field.
        std::string field = input.TakeUntil(" \t,");
        readDecimal(std::string_view(field).substr(0, longestNumber), value);
        input.SkipSeparator();
    });
    // For floating types numeric_limits::min is the smallest positive number, so the lower limit
    // is the negated greatest one.
    constexpr double lowest =
        std::is_integral_v<Number> ? std::numeric_limits<Number>::min() : -greatest<Number>;
    // Must come before the cast, which is undefined for values out of range. 40000 for an int16_t
    // raises Overflow here, with the field already passed and the variable unchanged.
    if (value < lowest || value > greatest<Number>) throw orxError(Message::Overflow);
    variable.Store(static_cast<Number>(value));
}

void readCurrency(orxContext& context, NumberTarget<ORX_CURRENCY> variable) {
    ORX_CURRENCY value = 0;
    takeField(context, [&](InputText& input) {
        if (!input.BeginField()) return;
        std::string field = input.TakeUntil(" \t,");
        input.SkipSeparator();
        int16_t error = parseCurrencyField(field, *context.Instance()->international, value);
        // Overflow leaves the variable unchanged, since Store comes after takeField. Other parse
        // errors give 0.
        if (error == Message::Overflow) throw orxError(error);
        if (error) value = 0;
    });
    variable.Store(value);
}

// Commas and line ends between the quotes belong to the text: from "a,b",7 this takes a,b and
// leaves 7. Without a closing quote it takes all the rest.
std::string takeQuoted(InputText& input) {
    input.Skip('"');
    std::string text = input.TakeThrough('"');
    input.SkipSeparator();
    return text;
}

// First reads without a test for the end, so callers need true from BeginField before this.
std::string takeText(InputText& input) {
    if (input.First() == '"') return takeQuoted(input);
    std::string text = input.TakeUntil(",");
    // Passes the comma or the line end, not both: after "a," at the end of a line, the next field
    // is empty.
    if (!input.Skip(',')) input.SkipLineEnd();
    return text;
}

void readText(orxContext& context, ORX_DESCR& variable) {
    takeField(context, [&](InputText& input) {
        // Emptied before BeginField, so that no old text remains when a reply has run out or the
        // file raises.
        setStringDescrCtx(context, variable, "");
        if (input.BeginField()) setStringDescrCtx(context, variable, takeText(input));
    });
}

// "#" opens a date or another marked value, which the next one closes.
ORX_VARIANT takeMarked(InputText& input, const ValueTextRules& rules) {
    input.Skip('#');
    std::string text = '#' + input.TakeUntil("#,");
    // With the second mark, the text goes to inputToVariant with both marks. If a comma or line
    // end comes first, the field stays a string: #1,5 gives the text #1 and leaves 5.
    if (input.Skip('#')) {
        input.SkipSeparator();
        return inputToVariant(text + '#', rules);
    }
    if (!input.Skip(',')) input.SkipLineEnd();
    return stringVariant(text);
}

void readVariant(orxContext& context, ORX_VARIANT& variable) {
    takeField(context, [&](InputText& input) {
        clearVariant(context, variable);
        if (!input.BeginField()) return;
        ValueTextRules rules = ValueTextRules::Of(*context.Instance());
        // The first character chooses the way: 12 in quotes stays a string, while a bare 12 is
        // left to inputToVariant.
        variable = input.First() == '"'   ? stringVariant(takeQuoted(input))
                   : input.First() == '#' ? takeMarked(input, rules)
                                          : inputToVariant(takeText(input), rules);
    });
}

// Without BeginField, leading blanks stay in the line, and a reply at its end raises as a file
// does.
void readLine(orxContext& context, ORX_DESCR& variable) {
    takeField(context, [&](InputText& input) { setStringDescrCtx(context, variable, input.TakeLine()); });
}

// ---- Input(count, #file)

std::string input(orxContext& context, int16_t count, int16_t number) {
    // Must come before the cast, which would turn -1 into a huge count.
    if (count < 0) throw orxError(Message::IllegalFunctionCall);
    return InputText(*context.Instance(), number).TakeBytes(static_cast<std::size_t>(count));
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::FileInputInit, beginFileInput>,
    builtinHandler<BuiltinId::UserInputInit, beginUserInput>,
    builtinHandler<BuiltinId::InputTerm, endInput>,

    builtinHandler<BuiltinId::InputInteger, readNumber<int16_t>>,
    builtinHandler<BuiltinId::InputLong, readNumber<int32_t>>,
    builtinHandler<BuiltinId::InputSingle, readNumber<float>>,
    builtinHandler<BuiltinId::InputDouble, readNumber<double>>,
    builtinHandler<BuiltinId::InputCurrency, readCurrency>,
    builtinHandler<BuiltinId::InputString, readText>,
    builtinHandler<BuiltinId::InputVariantValue, readVariant>,
    builtinHandler<BuiltinId::LineInput, readLine>,

    builtinHandler<BuiltinId::Input, input>,
    builtinHandler<BuiltinId::InputVariant, input>,
    builtinHandler<BuiltinId::InputB, input>,
    builtinHandler<BuiltinId::InputBVariant, input>,
};

}  // namespace
