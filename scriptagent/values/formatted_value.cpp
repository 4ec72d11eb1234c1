#include "scriptagent/values/formatted_value.h"

#include "platform/text.h"
#include "scriptagent/values/script_values.h"

namespace {

// An engine that runs no macros.
struct FormatEngine {
    FormatEngine() {
        if (OrxInitiate(&instance, 0)) instance = nullptr;
    }
    ~FormatEngine() {
        if (instance) OrxTerminate(instance);
    }
    FormatEngine(const FormatEngine&) = delete;
    FormatEngine& operator=(const FormatEngine&) = delete;

    orxInstance* instance = nullptr;
};

}  // namespace

std::string formattedValue(const reporting::Value& value, const std::string& format) {
    static const FormatEngine engine;
    if (!engine.instance) return toText(value);
    ORX_VARIANT source = scriptValue(value), pattern = scriptValue(format), result = emptyVariant();
    std::string text;
    bool isEarlyDate = std::holds_alternative<reporting::DateTime>(value) && source.type == ORX_VT_STRING;
    if (isEarlyDate || OrxFormat(engine.instance, &source, &pattern, &result)) {
        text = toText(value);
    } else if (result.asString) {
        text = platform::toUtf8(result.asString.Get());
    }
    OrxVariantClear(&source);
    OrxVariantClear(&pattern);
    OrxVariantClear(&result);
    return text;
}
