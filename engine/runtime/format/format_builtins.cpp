#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/descriptor.h"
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
        if (argument.type == ORX_VT_OBJECT && GetObjectDefaultValue(context, argument, owned.variant)) {
            value = &owned.variant;
        }
    }
    const ORX_VARIANT& Get() const { return *value; }

private:
    orxScopedVariant owned;
    const ORX_VARIANT* value;
};

// Hands the text of the formatted value to the function and returns what that makes of it.
template <typename Function>
auto WithText(orxContext& context, const ORX_VARIANT& expression, const ORX_VARIANT& format,
              Function function) {
    ValueArgument value(context, expression);
    ValueArgument formatValue(context, format);
    orxTextRules rules = orxTextRules::Of(*context.Instance());
    orxFormatter formatter(rules);
    formatter.Format(value.Get(), formatValue.Get());
    return function(formatter.Text());
}

ORX_DESCR Format(orxContext& context, const ORX_VARIANT& expression, const ORX_VARIANT& format) {
    return WithText(context, expression, format,
                    [&](std::string_view text) { return NewStringDescr(context, text); });
}
ORX_VARIANT FormatVariant(orxContext& context, const ORX_VARIANT& expression, const ORX_VARIANT& format) {
    return WithText(context, expression, format, orxStringVariant);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::Format, Format>,
    orxHandler<orxBuiltinId::FormatVariant, FormatVariant>,
};

}  // namespace

ORX_ERROR OrxFormat(orxInstance* instance, const ORX_VARIANT* value, const ORX_VARIANT* format,
                    ORX_VARIANT* result) {
    return orxResultOf([&]() -> ORX_ERROR {
        *result = {};
        *result = FormatVariant(*instance, *value, *format);
        return 0;
    });
}
