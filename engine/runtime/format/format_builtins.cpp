/*
 * Turns a value and a format into text for the built-in handlers and for OrxFormat, which share
 * one function. An object in either argument gives way to its default value first; then a
 * Formatter made for this one call does the work by the text rules of the instance.
 */
#include <string>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/format/formatter.h"

namespace {

// An object's default value in its place, or the argument itself.
class ValueArgument {
public:
    ValueArgument(orxContext& context, const ORX_VARIANT& argument) : owned(context), value(&argument) {
        if (argument.type == ORX_VT_OBJECT && getObjectDefaultValue(context, argument, owned.variant)) {
            value = &owned.variant;
        }
    }
    const ORX_VARIANT& Get() const { return *value; }

private:
    // May be what the pointer below leads to, so this object must stay in place while the result
    // of Get is in use.
    ScopedVariant owned;
    const ORX_VARIANT* value;
};

std::string format(orxContext& context, const ORX_VARIANT& expression, const ORX_VARIANT& format) {
    ValueArgument value(context, expression);
    ValueArgument formatValue(context, format);
    ValueTextRules rules = ValueTextRules::Of(*context.Instance());
    Formatter formatter(rules);
    formatter.Format(value.Get(), formatValue.Get());
    // Copied, as Text is a view of the formatter's buffer, which ends with this call.
    return std::string(formatter.Text());
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Format, format>,
    builtinHandler<BuiltinId::FormatVariant, format>,
};

}  // namespace

ORX_ERROR OrxFormat(orxInstance* instance, const ORX_VARIANT* value, const ORX_VARIANT* format,
                    ORX_VARIANT* result) {
    return resultOf([&]() -> ORX_ERROR {
        *result = {};
        *result = stringVariant(::format(*instance, *value, *format));
        return 0;
    });
}
