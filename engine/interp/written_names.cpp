/*
 * Finds the name that a macro uses for a built-in routine. The routine's internal name is compared
 * with a list of beginnings, and the first that fits gives the answer, which can be empty. Other
 * names are returned nearly as they are.
 */
#include "interp/written_names.h"

#include <algorithm>

#include "core/codes/builtins.h"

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

}  // namespace

std::string writtenName(uint32_t builtin) {
    // Numbers past the table have no name to look up.
    if (builtin >= builtinCount) return "";
    std::string_view name = builtinName(builtin);
    auto found = std::ranges::find_if(writtenNames, [&](auto& row) { return name.starts_with(row.inner); });
    if (found != std::end(writtenNames)) return found->written;
    // The test counts as 1 or 0, so exactly one leading underscore is cut off.
    return std::string(name.substr(name.starts_with('_')));
}
