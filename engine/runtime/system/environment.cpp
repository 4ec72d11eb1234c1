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

// A whole entry, NAME=value. Number 0 is the first one too.
std::string EntryAt(int16_t number) {
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    std::vector<std::string> entries = platform::environment();
    size_t index = size_t(std::max<int16_t>(number, 1)) - 1;
    return index < entries.size() ? platform::fromUtf8(entries[index]) : std::string();
}

// As it is written, or else in any letter case.
std::string ValueOf(std::string_view name) {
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

std::string EntryOf(orxContext& context, const ORX_VARIANT& key) {
    if (key.type == ORX_VT_STRING) return ValueOf(orxTextOf(key.asString));
    if (key.type == ORX_VT_OBJECT) {
        orxScopedVariant value(context);
        if (!GetObjectDefaultValue(context, key, value.variant)) throw orxError(Message::IllegalFunctionCall);
        return EntryOf(context, value.variant);
    }
    if (key.type < ORX_VT_INTEGER || key.type > ORX_VT_DATE) throw orxError(Message::IllegalFunctionCall);
    return EntryAt(orxIntegerArgument(context, key));
}

ORX_DESCR EnvironAt(orxContext& context, int16_t number) {
    return NewStringDescr(context, EntryAt(number));
}
ORX_VARIANT EnvironAtVariant(orxContext&, int16_t number) {
    return orxStringVariant(EntryAt(number));
}
ORX_DESCR Environ(orxContext& context, const ORX_DESCR& name) {
    return NewStringDescr(context, ValueOf(orxTextOf(name)));
}
ORX_VARIANT EnvironVariant(orxContext&, const ORX_DESCR& name) {
    return orxStringVariant(ValueOf(orxTextOf(name)));
}
ORX_DESCR EnvironAny(orxContext& context, const ORX_VARIANT& key) {
    return NewStringDescr(context, EntryOf(context, key));
}
ORX_VARIANT EnvironAnyVariant(orxContext& context, const ORX_VARIANT& key) {
    return orxStringVariant(EntryOf(context, key));
}

ORX_DESCR Command(orxContext& context) {
    return NewStringDescr(context, context.Thread()->commandLine);
}
ORX_VARIANT CommandVariant(orxContext& context) {
    return orxStringVariant(context.Thread()->commandLine);
}

// Macros ask for it to tell the old platforms apart; module files carry the same answer as a number.
ORX_DESCR OrxOS(orxContext& context) {
    return NewStringDescr(context, "NT");
}

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::EnvironAt, EnvironAt>,   orxHandler<Id::EnvironAtVariant, EnvironAtVariant>,
    orxHandler<Id::Environ, Environ>,       orxHandler<Id::EnvironVariant, EnvironVariant>,
    orxHandler<Id::EnvironAny, EnvironAny>, orxHandler<Id::EnvironAnyVariant, EnvironAnyVariant>,
    orxHandler<Id::Command, Command>,       orxHandler<Id::CommandVariant, CommandVariant>,
    orxHandler<Id::OrxOS, OrxOS>,
};

}  // namespace
