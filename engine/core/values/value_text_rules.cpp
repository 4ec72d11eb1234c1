/*
 * Builds the text rules from an instance; message texts are looked up when asked for.
 */
#include "core/values/value_text_rules.h"

#include "core/instance/instance.h"

ValueTextRules ValueTextRules::Of(orxInstance& instance) {
    return {*instance.international, instance.HasFlag(ORX_INSTANCE_YEARS_1900),
            [&instance](std::int32_t number) { return instance.Text(number); }};
}
