#include "interp/untrapped_error.h"

#include <algorithm>

#include "core/codes/builtins.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "interp/failed_instruction.h"
#include "interp/interpreter.h"
#include "interp/operand_errors.h"

namespace {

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
    if (code == Message::InputPastEndOfFile && at.builtin == uint32_t(BuiltinId::UserInputInit))
        return "nobody has answered, or there is nothing more to read";
    auto row = std::ranges::find(valueErrors, code, &ValueError::code);
    if (row == std::end(valueErrors)) return adviceOn(code);
    at.ReadValues();
    return row->about(at);
}

}  // namespace

orxError explainedError(Interpreter& run, const orxError& error) {
    orxInstance& instance = run.instance;
    orxError explained = error;
    bool isOfMacro = (error.code > 0 && error.trappable) || error.code == Message::BadModuleFormat;
    if (!isOfMacro || !error.text.empty()) return explained;
    FailedInstruction at(run);
    bool isRaised = at.opcode == Opcode::ERROR;  // by the macro's own Error statement
    std::string name = writtenName(at.builtin),
                reason = isRaised || !error.reason.empty() ? error.reason : reasonFor(error.code, at);
    std::string separator = name.empty() || reason.empty() ? "" : "; ", known = instance.Text(error.code);
    std::string text = withoutNames(known);
    if (text != known && instance.LastError().code != error.code) explained.text = text;
    if (!text.empty() && !(name + reason).empty()) explained.text = text + ": " + name + separator + reason;
    return explained;
}
