/*
 * Lets a function read a Variant argument as text without caring about its type, and keeps a
 * converted value alive while it is used.
 */
#pragma once

#include <string_view>

#include "core/values/string.h"
#include "core/values/variant.h"
#include "runtime/builtins/arguments.h"

// The text of a Variant argument, converted from other types. A missing argument is empty.
class TextArgument {
public:
    TextArgument(orxContext& context, const ORX_VARIANT& argument)
        : converted(context), isNull(argument.type == ORX_VT_NULL) {
        if (argument.type == ORX_VT_STRING) {
            text = textOf(argument.asString);
        } else if (!isNull) {
            coerceArgument(context, converted.variant, argument, ORX_VT_STRING);
            text = textOf(converted.variant.asString);
        }
    }

    bool IsNull() const { return isNull; }
    std::string_view Text() const { return text; }

private:
    ScopedVariant converted;
    bool isNull;
    // Points into the argument or into converted, so it must not outlive either. It stays empty
    // for Null.
    std::string_view text;
};
