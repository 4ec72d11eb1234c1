#pragma once

#include <string_view>

#include "core/values/variant.h"
#include "runtime/builtins/arguments.h"

// The text of a Variant argument; other values give the text they convert to.
class orxTextArgument {
public:
    orxTextArgument(orxContext& context, const ORX_VARIANT& argument)
        : converted(context), isNull(argument.type == ORX_VT_NULL) {
        if (argument.type == ORX_VT_STRING) {
            text = orxTextOf(argument.asString);
        } else if (!isNull) {
            orxCoerceArgument(context, converted.variant, argument, ORX_VT_STRING);
            text = orxTextOf(converted.variant.asString);
        }
    }

    bool IsNull() const { return isNull; }
    std::string_view Text() const { return text; }

private:
    orxScopedVariant converted;
    bool isNull;
    std::string_view text;
};
