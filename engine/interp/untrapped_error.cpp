/*
 * Turns the bare text of an untrapped error into a message that names the routine and tells the
 * cause. explainedError gets the failed instruction from the interpreter, asks writtenName for the
 * routine and reasonFor for the cause, and joins both behind the error's text. reasonFor either
 * picks fixed advice by the error code, or has the instruction's values read and hands them to the
 * function that the code has in valueErrors. An empty string along this path means that nothing is
 * known, and the message leaves that part out.
 */
#include "interp/untrapped_error.h"

#include <algorithm>
#include <cmath>

#include "core/codes/builtins.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/values/value_description.h"
#include "interp/failed_instruction.h"
#include "interp/interpreter.h"

using enum Opcode;

namespace {

// ---- Explanations by the operands of the instruction that raised the error. Empty: they don't tell.

struct WrittenName {
    std::string_view inner;  // the beginning of its name; longer ones come first
    const char* written;
};

// The first row that matches wins, so "_LenB" has to stand before "_Len": behind it, the routine
// would be reported as Len.
constexpr WrittenName writtenNames[] = {
    {"Date_St", "Date"},
    {"Time_St", "Time"},
    {"LSet_", "LSet"},
    {"RSet_", "RSet"},
    {"_AbsVar", "Abs"},
    {"_InStr", "InStr"},
    {"_LenB", "LenB"},
    {"_Len", "Len"},
    {"_MidAssign", "Mid"},
    {"_MidbAssign", "Midb"},
    {"_ErrStmt", "Err"},
    {"_FileLock", "Lock"},
    {"_LineInput", "Line Input"},
    {"_Input", "Input"},
    {"_UserInput", "Input"},
    {"_Print", "Print"},
    {"_ScreenOutput", "Print"},
    {"_Write", "Write"},
    {"_Dialog", "Dialog"},
    {"_Control", "Dialog"},
    {"_Begin_Dialog", "Dialog"},
    {"_End_Dialog", "Dialog"},
    {"_FILEINPUTINIT", ""},  // both of Input and Line Input
    {"_Output", ""},         // both of Print and Write
};

// The name of a built-in routine in macros. Empty for noBuiltin, and for a routine that several statements
// use.
std::string writtenName(uint32_t builtin) {
    if (builtin >= builtinCount) return "";
    std::string_view name = builtinName(builtin);
    auto found = std::ranges::find_if(writtenNames, [&](auto& row) { return name.starts_with(row.inner); });
    if (found != std::end(writtenNames)) return found->written;
    // The bool counts as 0 or 1, so one leading underscore is cut off, and a name without one
    // stays whole.
    return std::string(name.substr(name.starts_with('_')));
}

bool isOneOf(Opcode opcode, std::initializer_list<Opcode> others) {
    return std::ranges::find(others, opcode) != others.end();
}

bool isIndexing(Opcode opcode) {
    return isOneOf(opcode, {ARRAY_INDEX, DYNARRAY_INDEX, ARRAY_INDEX_SAVE, DYNARRAY_INDEX_SAVE});
}
bool isSizing(Opcode opcode) {
    return isOneOf(opcode, {REDIM, REDIM_PRESERVE});
}
bool makesInteger(Opcode opcode) {
    return isOneOf(opcode, {CVT_L_I, CVT_F_I, CVT_D_I, CVT_C_I, CVT_DT_I, CVT_V_I, CVT_STR_I});
}
bool makesLong(Opcode opcode) {
    return isOneOf(opcode, {CVT_F_L, CVT_D_L, CVT_C_L, CVT_DT_L, CVT_V_L, CVT_STR_L});
}

// One operator with its instructions for Longs and for Variants. MOD_L and MOD_V both give "Mod",
// so the message reads the same whichever of them has failed.
struct WholeOperator {
    Opcode ofLongs, ofVariants;
    const char* written;
};
constexpr WholeOperator wholeOperators[] = {
    {MOD_L, MOD_V, "Mod"}, {DIV_L, IDIV_V, "'\\'"}, {AND_L, AND_V, "And"}, {OR_L, OR_V, "Or"},
    {XOR_L, XOR_V, "Xor"}, {EQV_L, EQV_V, "Eqv"},   {IMP_L, IMP_V, "Imp"}, {NOT_L, NOT_V, "Not"}};

// The operator of the instruction, if that takes whole numbers alone, or null.
const char* wholeOperator(Opcode opcode) {
    for (const WholeOperator& row : wholeOperators)
        if (opcode == row.ofLongs || opcode == row.ofVariants) return row.written;
    return nullptr;
}

std::string_view withoutQuotes(std::string_view text) {
    // A text of one character stays as it is, even a lone quote. Otherwise a quote in front takes
    // the last character with it: "12a" with its quotes has five characters, and the middle three
    // remain.
    return text.size() > 1 && text.front() == '"' ? text.substr(1, text.size() - 2) : text;
}

// "price is 5"
std::string shown(const FailedInstruction::Operand& operand) {
    return (operand.name.empty() ? "the value" : operand.name) + " is " + operand.shown;
}

std::string aboutWholeNumbers(const char* operation, const FailedInstruction::Operand& operand) {
    // The parentheses make the right side a std::string first; two C strings can't be added.
    return operation + (" takes whole numbers up to 2147483647, and " + shown(operand));
}

// For a conversion to Integer or Long.
std::string aboutNarrowing(const FailedInstruction& at) {
    // There has to be an operand: aboutOverflow returns before this call when it has none.
    const FailedInstruction::Operand& value = at.operands.front();
    // A value without a number counts as not negative, so its message names the upper limit.
    bool isInteger = makesInteger(at.opcode), isNegative = value.number.value_or(0) < 0;
    // The instruction that takes the converted value tells more than the conversion does. If Mod
    // takes the Long and x is 3000000000, the reason is "Mod takes whole numbers up to 2147483647,
    // and x is 3000000000".
    if (const char* operation = wholeOperator(at.taker); operation && !isInteger)
        return aboutWholeNumbers(operation, value);
    // Print and Write take all numbers, so another part of the statement needs the conversion.
    std::string routine = writtenName(at.takingBuiltin);
    if (isInteger && !routine.empty() && routine != "Print" && routine != "Write")
        return routine + " takes whole numbers up to 32767, and " + shown(value);
    if (isIndexing(at.taker) || isSizing(at.taker))
        return "indices end at 32767, and this one is " + value.shown;
    if (value.type == ORX_VT_DATE) return shown(value) + "; a variable for dates has no type";
    // The sign chooses the limit: -40000 gives "x is -40000, and an Integer begins at -32768",
    // while 40000 gives the end at 32767 and the hint at Long.
    if (isNegative)
        return shown(value) +
               (isInteger ? ", and an Integer begins at -32768" : ", and a Long at -2147483648");
    return shown(value) + (isInteger ? ", and an Integer ends at 32767; Long takes larger numbers"
                                     : ", and a Long ends at 2147483647; Double takes larger numbers");
}

std::string aboutOverflow(const FailedInstruction& at) {
    // The cases down to the check for missing operands don't look at operands; the opcode, or the
    // indices of the element, is enough for them.
    if (isIndexing(at.opcode) && !at.element.indices.empty())
        return "indices end at 32767, and this one is " + std::to_string(at.element.indices[0]);
    // A loop can fail after its last round: an Integer that has reached 32767 can't be stepped to
    // 32768 to end the loop.
    if (isOneOf(at.opcode, {FOR_NEXT_I, FOR_NEXT_L}))
        return "the loop counts beyond its last value: declare its variable As Long or As Double";
    // The operands decide the type of the result, not the variable that gets it: 200 * 200 is
    // 40000 and fails for two Integers, even if a Long is to take it.
    if (isOneOf(at.opcode, {ADD_I, SUB_I, MUL_I, DIV_I, MINUS_I, INC_I}))
        return "Integers give an Integer, up to 32767: declare one As Long";
    if (isOneOf(at.opcode, {ADD_L, SUB_L, MUL_L, DIV_L, MINUS_L}))
        return "Longs give a Long, up to 2147483647: declare one As Double";
    // The cases below read operands, so an instruction without them has to leave here.
    if (at.operands.empty()) return "the number is too large";
    if (makesInteger(at.opcode) || makesLong(at.opcode)) return aboutNarrowing(at);
    if (at.opcode == CVT_V_I_FORIF) return aboutWholeNumbers("a condition", at.operands[0]);
    // The divisor is the last operand. If it has no number, the comparison with 0 is false, and
    // the general text at the end applies.
    if (isOneOf(at.opcode, {DIV_F, DIV_D, DIV_V}) && at.operands.back().number == 0)
        return "0 is divided by 0";
    if (isOneOf(at.opcode, {CVT_D_F, CVT_DT_F, CVT_V_F, CVT_STR_F}))
        return shown(at.operands[0]) + ", which is too large for a Single; Double takes larger numbers";
    return "the result is too large";
}

std::string aboutNull(const FailedInstruction& at) {
    auto isNull = [](const FailedInstruction::Operand& operand) { return operand.type == ORX_VT_NULL; };
    auto found = std::ranges::find_if(at.operands, isNull);
    // With no Null among the operands, only the hint at IsNull is left.
    return (found == at.operands.end() ? "" : shown(*found) + "; ") + "IsNull finds such values";
}

std::string aboutMismatch(const FailedInstruction& at) {
    bool wantsDate = isOneOf(at.opcode, {CVT_STR_DT, CVT_V_DT});
    const char* operation = wholeOperator(at.opcode);
    constexpr double lastLong = 2147483647;
    // The first operand that explains the error decides. Null and objects are asked for first, so
    // that they get their own advice and not the one for texts that are no number. An operand that
    // fits all questions is passed over.
    for (const FailedInstruction::Operand& operand : at.operands) {
        if (operand.type == ORX_VT_NULL) return aboutNull(at);
        if (operand.type == ORX_VT_OBJECT) return shown(operand) + ": name one of its members";
        if (wantsDate) return shown(operand) + ", which is no date";
        if (!operand.number) {
            std::string advice = adviceOnNumber(withoutQuotes(operand.shown), at.decimalSeparator);
            // adviceOnNumber goes first; the hint at '&' is for a '+' of Variants where it had
            // nothing to say about the text.
            if (advice.empty() && at.opcode == ADD_V) advice = "'&' joins texts";
            return shown(operand) + ", which is no number" + (advice.empty() ? "" : "; " + advice);
        }
        // A proper number explains the error only for operators on whole numbers: 3000000000 is
        // reported for MOD_V, but passed over for ADD_V.
        if (operation && std::fabs(*operand.number) > lastLong) return aboutWholeNumbers(operation, operand);
    }
    return "a value is of another kind";
}

std::string aboutDivision(const FailedInstruction& at) {
    // Operand 1 is the divisor. Only one with a name is shown, as in "b is 0"; otherwise the
    // message does without a reason.
    bool isNamed = at.operands.size() == 2 && !at.operands[1].name.empty();
    return isNamed ? shown(at.operands[1]) : "";
}

std::string listOf(const std::vector<int64_t>& indices) {
    std::string list;
    for (int64_t index : indices) list += (list.empty() ? "" : ", ") + std::to_string(index);
    return list;
}

std::string aboutElement(const FailedInstruction& at) {
    if (!isIndexing(at.opcode)) return "";
    const auto& [array, bounds, indices] = at.element;
    // Has to come before the comparison of dimensions, which would otherwise report an array with
    // 0 of them.
    if (bounds.empty()) return (array.empty() ? "the array" : array) + " has no elements before ReDim";
    if (bounds.size() != indices.size())
        return "the array's number of dimensions is " + std::to_string(bounds.size());
    // The lower and upper bounds are listed apart, one per dimension. For grid(1 To 10, 1 To 5)
    // and the indices 11 and 2 this gives "there is no grid(11, 2), as it goes from 1, 1 to 10,
    // 5".
    std::vector<int64_t> first, last;
    for (ORX_BOUNDS each : bounds) {
        first.push_back(each.lower);
        last.push_back(each.upper);
    }
    return "there is no " +
           (array.empty() ? "element " + listOf(indices) : array + '(' + listOf(indices) + ')') + ", as " +
           (array.empty() ? "the array" : "it") + " goes from " + listOf(first) + " to " + listOf(last);
}

// ---- All errors

// Advice for errors whose cause is always the same.
const char* adviceOn(int16_t code) {
    switch (code) {
        case Message::BadFileNameOrNumber: return "no file is open under that number";
        case Message::DuplicateDefinition: return "ReDim is for arrays that were declared without a size";
        case Message::OutOfStringSpace:
            return "a String takes up to 32767 characters, a text in a Variant 65000";
        case Message::BadFileMode: return "the file was opened for something else";
        case Message::PathNotFound: return "a folder of the path is missing";
        case Message::FileAlreadyOpen: return "Close it first";
        case Message::InputPastEndOfFile: return "open the file For Input, and ask Eof before reading";
        case Message::BadRecordNumber: return "records count from 1";
        case Message::BadRecordLength: return "the value is longer than a record";
        case Message::ObjectIsNothing: return "Set gives a variable its object";
        case Message::ResumeWithoutError: return "Resume belongs into a handler of On Error";
        case Message::ExternalProcedureNotFound: return "the module has none of that name, or it is Private";
        case Message::ExternalProcedureMismatch: return "its Declare has other parameters or another result";
        case Message::BadModuleFormat: return "the compiled macro is damaged";
        case Message::OutOfStackSpace:
            return "calls are nested too deep; a function's own name calls it again";
        default: return "";
    }
}

// An error whose reason depends on the values of the instruction. The function may run only after
// ReadValues, as it works on the operands or the element.
struct ValueError {
    int16_t code;
    std::string (*about)(const FailedInstruction& at);
};
constexpr ValueError valueErrors[] = {{Message::Overflow, aboutOverflow},
                                      {Message::TypeMismatch, aboutMismatch},
                                      {Message::DivisionByZero, aboutDivision},
                                      {Message::SubscriptOutOfRange, aboutElement},
                                      {Message::IllegalUseOfNull, aboutNull}};

std::string reasonFor(int16_t code, FailedInstruction& at) {
    // Asked before the tables, since the advice of adviceOn for this code is about files and Eof,
    // which doesn't fit input from the user.
    if (code == Message::InputPastEndOfFile && at.builtin == uint32_t(BuiltinId::UserInputInit))
        return "nobody has answered, or there is nothing more to read";
    auto row = std::ranges::find(valueErrors, code, &ValueError::code);
    // Codes without a row get fixed advice, so no values are read for them.
    if (row == std::end(valueErrors)) return adviceOn(code);
    at.ReadValues();
    return row->about(at);
}

}  // namespace

orxError explainedError(Interpreter& run, const orxError& error) {
    orxInstance& instance = run.instance;
    orxError explained = error;
    // Errors with a code of 0 or below, or that can't be trapped, go back unchanged.
    // BadModuleFormat is explained in either case. An error that already has a text keeps it.
    bool isOfMacro = (error.code > 0 && error.trappable) || error.code == Message::BadModuleFormat;
    if (!isOfMacro || !error.text.empty()) return explained;
    FailedInstruction at(run);
    bool isRaised = at.opcode == Opcode::ERROR;  // by the macro's own Error statement
    // A reason that came with the error is kept. For the macro's own Error statement none is
    // worked out, even if it is empty: the operands of that instruction don't tell why the macro
    // raised the code.
    std::string name = writtenName(at.builtin),
                reason = isRaised || !error.reason.empty() ? error.reason : reasonFor(error.code, at);
    // The separator is needed only between two parts: "text: Abs; reason" with both, "text: Abs"
    // or "text: reason" with one.
    std::string separator = name.empty() || reason.empty() ? "" : "; ", known = instance.Text(error.code);
    std::string text = withoutNames(known);
    // Without a name or reason, the text is set only if withoutNames has changed it and the
    // instance's last error has another code. The next line overrides this whenever it has
    // something to add.
    if (text != known && instance.LastError().code != error.code) explained.text = text;
    if (!text.empty() && !(name + reason).empty()) explained.text = text + ": " + name + separator + reason;
    return explained;
}
