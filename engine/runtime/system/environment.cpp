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
std::string entryAt(int16_t number) {
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    std::vector<std::string> entries = platform::environment();
    size_t index = size_t(std::max<int16_t>(number, 1)) - 1;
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
        if (text.starts_with(name)) return text.substr(end + 1);
        if (found.empty()) found = text.substr(end + 1);
    }
    return found;
}

std::string entryOf(orxContext& context, const ORX_VARIANT& key) {
    if (key.type == ORX_VT_STRING) return valueOf(textOf(key.asString));
    if (key.type == ORX_VT_OBJECT) {
        ScopedVariant value(context);
        if (!getObjectDefaultValue(context, key, value.variant)) throw orxError(Message::IllegalFunctionCall);
        return entryOf(context, value.variant);
    }
    if (key.type < ORX_VT_INTEGER || key.type > ORX_VT_DATE) throw orxError(Message::IllegalFunctionCall);
    return entryAt(integerArgument(context, key));
}

ORX_DESCR environAt(orxContext& context, int16_t number) {
    return newStringDescr(context, entryAt(number));
}
ORX_VARIANT environAtVariant(orxContext&, int16_t number) {
    return stringVariant(entryAt(number));
}
ORX_DESCR environ(orxContext& context, const ORX_DESCR& name) {
    return newStringDescr(context, valueOf(textOf(name)));
}
ORX_VARIANT environVariant(orxContext&, const ORX_DESCR& name) {
    return stringVariant(valueOf(textOf(name)));
}
ORX_DESCR environAny(orxContext& context, const ORX_VARIANT& key) {
    return newStringDescr(context, entryOf(context, key));
}
ORX_VARIANT environAnyVariant(orxContext& context, const ORX_VARIANT& key) {
    return stringVariant(entryOf(context, key));
}

ORX_DESCR command(orxContext& context) {
    return newStringDescr(context, context.Thread()->commandLine);
}
ORX_VARIANT commandVariant(orxContext& context) {
    return stringVariant(context.Thread()->commandLine);
}

// The name of the platform whose number is in module files.
ORX_DESCR OrxOS(orxContext& context) {
    return newStringDescr(context, "NT");
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::EnvironAt, environAt>,   builtinHandler<Id::EnvironAtVariant, environAtVariant>,
    builtinHandler<Id::Environ, environ>,       builtinHandler<Id::EnvironVariant, environVariant>,
    builtinHandler<Id::EnvironAny, environAny>, builtinHandler<Id::EnvironAnyVariant, environAnyVariant>,
    builtinHandler<Id::Command, command>,       builtinHandler<Id::CommandVariant, commandVariant>,
    builtinHandler<Id::OrxOS, OrxOS>,
};

}  // namespace
