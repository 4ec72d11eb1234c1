#include <algorithm>
#include <string>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"

// GetField and SetField. Each character of the separators ends a field; fields count from 1.

namespace {

struct Field {
    size_t start = 0, end = 0;
    size_t missing = 0;  // separators that would have to be added to reach it
};

Field findField(std::string_view text, int16_t number, std::string_view separators) {
    if (separators.empty() || number < 1) throw orxError(Message::IllegalFunctionCall);
    Field field;
    for (int passed = 1; passed < number; passed++) {
        size_t separator = text.find_first_of(separators, field.start);
        if (separator == std::string_view::npos) return {text.size(), text.size(), size_t(number - passed)};
        field.start = separator + 1;
    }
    field.end = std::min(text.find_first_of(separators, field.start), text.size());
    return field;
}

ORX_DESCR getField(orxContext& context, const ORX_DESCR& text, int16_t number, const ORX_DESCR& separators) {
    Field field = findField(textOf(text), number, textOf(separators));
    return newStringDescr(context, textOf(text).substr(field.start, field.end - field.start));
}

ORX_DESCR setField(orxContext& context, const ORX_DESCR& text, int16_t number, const ORX_DESCR& value,
                   const ORX_DESCR& separators) {
    Field field = findField(textOf(text), number, textOf(separators));
    std::string result(textOf(text).substr(0, field.start));
    result.append(field.missing, separators.data[0]);
    result.append(textOf(value)).append(textOf(text).substr(field.end));
    return newStringDescr(context, result);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::GetField, getField>,
    builtinHandler<BuiltinId::SetField, setField>,
};

}  // namespace
