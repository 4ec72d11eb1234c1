#include "interp/untrapped_error.h"

#include "core/codes/builtins.h"
#include "core/instance/instance.h"

static std::string adviceFor(int16_t code, uint32_t failedBuiltin) {
    switch (code) {
        case Message::BadFileNameOrNumber: return "no file is open under that number";
        case Message::ObjectIsNothing: return "Set gives a variable its object";
        case Message::ResumeWithoutError: return "Resume belongs into a handler of On Error";
        case Message::OutOfStackSpace: return "procedures call each other without an end";
        case Message::SubscriptOutOfRange: return "the array has no such element";
        default: break;
    }
    std::string name = failedBuiltin < orxBuiltinCount ? orxBuiltinName(failedBuiltin) : "";
    return name.starts_with('_') ? "" : name;
}

orxError explainedError(orxInstance& instance, const orxError& error, uint32_t failedBuiltin) {
    orxError explained = error;
    if (error.code <= 0 || !error.trappable || !error.text.empty()) return explained;
    std::string advice = adviceFor(error.code, failedBuiltin), text = instance.Text(error.code);
    if (!advice.empty() && !text.empty()) explained.text = text + ": " + advice;
    return explained;
}
