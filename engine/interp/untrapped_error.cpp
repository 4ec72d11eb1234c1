#include "interp/untrapped_error.h"

#include <algorithm>

#include "core/codes/builtins.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "interp/failed_statement.h"

namespace {

struct WrittenName {
    std::string_view inner;  // how it begins; longer ones stand first
    const char* written;     // in macros
};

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

std::string nameOf(uint32_t builtin) {
    if (builtin >= builtinCount) return "";
    std::string_view name = builtinName(builtin);
    auto found = std::ranges::find_if(writtenNames, [&](auto& row) { return name.starts_with(row.inner); });
    if (found != std::end(writtenNames)) return found->written;
    return std::string(name.substr(name.starts_with('_')));
}

struct Reason {
    int16_t code;
    const char* routines;  // between blanks; empty: whatever failed; two blanks: nothing with a name
    const char* text;
};

// The first that fits is told.
constexpr Reason reasons[] = {
    {Message::IllegalFunctionCall, " Mid Midb ", "positions count from 1, and a length is 0 or more"},
    {Message::IllegalFunctionCall, " InStr Instrb ", "positions count from 1"},
    {Message::IllegalFunctionCall, " Left LeftB Right RightB Space String ", "a length is 0 or more"},
    {Message::IllegalFunctionCall, " Chr ChrB ", "characters have the numbers 0 to 255"},
    {Message::IllegalFunctionCall, " Asc AscB ", "the text is empty"},
    {Message::IllegalFunctionCall, " Sqr ", "the number is below 0"},
    {Message::IllegalFunctionCall, " Log ", "the number isn't above 0"},
    {Message::IllegalFunctionCall, " DateValue ", "the text is no date"},
    {Message::IllegalFunctionCall, " TimeValue ", "the text is no time"},
    {Message::IllegalFunctionCall, " DateSerial ", "there is no such day"},
    {Message::IllegalFunctionCall, " TimeSerial ", "there is no such time"},
    {Message::IllegalFunctionCall, " Dir ", "no search is open; Dir(path) begins one"},
    {Message::IllegalFunctionCall, " Format ", "the format can't be read; put text in it between quotes"},
    {Message::BadFileNameOrNumber, " Open ", "it needs a name, and a number from 1 to 255"},
    {Message::BadFileNameOrNumber, "", "no file is open under that number"},
    {Message::TypeMismatch, "  ", "the value can't be converted; Val gives the number of a text"},
    {Message::TypeMismatch, "", "a value is of another kind"},
    {Message::SubscriptOutOfRange, "", "an index or bound doesn't fit the array"},
    {Message::DuplicateDefinition, "", "ReDim is for arrays that were declared without a size"},
    {Message::OutOfStringSpace, "", "a text has up to 32767 characters"},
    {Message::BadFileMode, "", "the file was opened for something else"},
    {Message::PathNotFound, "", "a folder of the path is missing"},
    {Message::FileAlreadyOpen, "", "Close it first"},
    {Message::InputPastEndOfFile, "", "open the file For Input, and ask Eof before reading"},
    {Message::BadRecordLength, "", "the value is longer than a record"},
    {Message::IllegalUseOfNull, "", "IsNull finds such values"},
    {Message::ObjectIsNothing, "", "Set gives a variable its object"},
    {Message::ResumeWithoutError, "", "Resume belongs into a handler of On Error"},
    {Message::ExternalProcedureNotFound, "", "the module has none of that name, or it is Private"},
    {Message::ExternalProcedureMismatch, "", "its Declare has other parameters or another result"},
    {Message::BadModuleFormat, "", "BasicLib names the compiled module, which ends in .orb"},
    {Message::OutOfStackSpace, "", "calls are nested too deep; a function's own name calls it again"},
};

std::string reasonFor(int16_t code, const std::string& name, const FailedStatement& statement) {
    if (code == Message::Overflow) return statement.AboutOverflow();
    if (code == Message::TypeMismatch && statement.TakesWholeNumbers()) return FailedStatement::wholeNumbers;
    if (code == Message::InputPastEndOfFile && statement.Calls(BuiltinId::UserInputInit))
        return "nobody has answered, or there is nothing more to read";
    auto fits = [&](const Reason& row) {
        std::string_view routines = row.routines;
        return row.code == code && (routines.empty() || routines.find(" " + name + " ") != routines.npos);
    };
    auto found = std::ranges::find_if(reasons, fits);
    return found == std::end(reasons) ? "" : found->text;
}

}  // namespace

orxError explainedError(orxInstance& instance, const orxError& error, uint32_t failedBuiltin,
                        const FailedStatement& statement) {
    orxError explained = error;
    bool isOfMacro = (error.code > 0 && error.trappable) || error.code == Message::BadModuleFormat;
    if (!isOfMacro || !error.text.empty()) return explained;
    std::string name = nameOf(failedBuiltin), reason = reasonFor(error.code, name, statement);
    std::string separator = name.empty() || reason.empty() ? "" : "; ", known = instance.Text(error.code);
    std::string text = withoutNames(known);
    if (text != known && instance.LastError().code != error.code) explained.text = text;
    if (!text.empty() && !(name + reason).empty()) explained.text = text + ": " + name + separator + reason;
    return explained;
}
