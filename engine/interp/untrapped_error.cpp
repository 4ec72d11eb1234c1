#include "interp/untrapped_error.h"

#include "core/codes/builtins.h"
#include "core/instance/instance.h"

// Built-in functions have many reasons, so that their name says more than a guess at one.
static std::string adviceFor(int16_t code, uint32_t failedBuiltin) {
    std::string name = failedBuiltin < builtinCount ? builtinName(failedBuiltin) : "";
    if (failedBuiltin == uint32_t(BuiltinId::Open)) return "Open";
    if (!name.empty() && !name.starts_with('_')) return name;
    switch (code) {
        case Message::ObjectIsNothing: return "Set gives a variable its object";
        case Message::ResumeWithoutError: return "Resume belongs into a handler of On Error";
        case Message::OutOfStackSpace: return "calls are nested too deep";
        case Message::SubscriptOutOfRange: return "an index or bound doesn't fit the array";
        case Message::BadFileNameOrNumber:
            if (failedBuiltin == uint32_t(BuiltinId::Close)) return "Close";
            return "no file is open under that number";
        default: return "";
    }
}

orxError explainedError(orxInstance& instance, const orxError& error, uint32_t failedBuiltin) {
    orxError explained = error;
    if (error.code <= 0 || !error.trappable || !error.text.empty()) return explained;
    std::string advice = adviceFor(error.code, failedBuiltin), text = instance.Text(error.code);
    if (!advice.empty() && !text.empty()) explained.text = text + ": " + advice;
    return explained;
}
