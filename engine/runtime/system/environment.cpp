/*
 * Looks up environment entries by number or by name, and gives macros the command line of their
 * thread and a fixed platform name. A key of unknown type is sorted out by environAny: strings go
 * to the search by name, numbers to the one by position, and an object is first replaced by its
 * default value. Entries are read again at each call and converted from UTF-8.
 */
#include <algorithm>

#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"
#include "platform/letter_case.h"
#include "platform/process.h"
#include "platform/text.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

// Environ, Command and OrxOS.

namespace {

// An entry NAME=value. 0 and 1 both mean the first one.
std::string environAt(orxContext&, int16_t number) {
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    std::vector<std::string> entries = platform::environment();
    // Number 3 gives index 2, while 0 and 1 both give index 0.
    size_t index = size_t(std::max<int16_t>(number, 1)) - 1;
    // A number past the last entry gives an empty text, not an error.
    return index < entries.size() ? platform::fromUtf8(entries[index]) : std::string();
}

// The exact name comes first, then one in other letter case.
std::string valueOf(std::string_view name) {
    if (name.empty()) throw orxError(Message::IllegalFunctionCall);
    std::string found;
    for (const std::string& entry : platform::environment()) {
        std::string text = platform::fromUtf8(entry);
        std::size_t end = text.find('=');
        if (end == std::string::npos || !platform::equalNoCase(text.substr(0, end), name)) continue;
        // The names already match without regard to case, so this test only tells whether the case
        // is the same too.
        if (text.starts_with(name)) return text.substr(end + 1);
        // The first match in other case is kept while the search for the exact name goes on,
        // unless its value is empty.
        if (found.empty()) found = text.substr(end + 1);
    }
    return found;
}

std::string environ(orxContext&, const ORX_DESCR& name) {
    return valueOf(textOf(name));
}

std::string environAny(orxContext& context, const ORX_VARIANT& key) {
    if (key.type == ORX_VT_STRING) return valueOf(textOf(key.asString));
    if (key.type == ORX_VT_OBJECT) {
        ScopedVariant value(context);
        if (!getObjectDefaultValue(context, key, value.variant)) throw orxError(Message::IllegalFunctionCall);
        // The default value may itself be a string, a number or another object, so it takes the
        // same path again.
        return environAny(context, value.variant);
    }
    // Compares type codes by their order, so the types from Integer to Date count as numbers.
    if (key.type < ORX_VT_INTEGER || key.type > ORX_VT_DATE) throw orxError(Message::IllegalFunctionCall);
    return environAt(context, integerArgument(context, key));
}

std::string command(orxContext& context) {
    return context.Thread()->commandLine;
}

// The name of the platform whose number is in module files.
std::string OrxOS(orxContext&) {
    return "NT";
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::EnvironAt, environAt>,   builtinHandler<Id::EnvironAtVariant, environAt>,
    builtinHandler<Id::Environ, environ>,       builtinHandler<Id::EnvironVariant, environ>,
    builtinHandler<Id::EnvironAny, environAny>, builtinHandler<Id::EnvironAnyVariant, environAny>,
    builtinHandler<Id::Command, command>,       builtinHandler<Id::CommandVariant, command>,
    builtinHandler<Id::OrxOS, OrxOS>,
};

}  // namespace
