#pragma once

#include <string_view>

#include "core/orx.h"
#include "core/values/date_parser.h"
#include "core/values/text_buffer.h"
#include "core/values/value_text_rules.h"

// One call of `Format`. Errors are thrown. For an object, the caller passes its default value.
class Formatter {
public:
    explicit Formatter(const ValueTextRules& textRules) : rules(textRules) {}

    // A format that is no String, or an empty one, gives the value's general text.
    void Format(const ORX_VARIANT& value, const ORX_VARIANT& format);
    void Format(const ORX_VARIANT& value, std::string_view format);

    std::string_view Text() const { return text.Text(); }

    // Whether the whole text is a number, with the decimal character of the settings or a point.
    bool ParseNumber(std::string_view source, double& number) const;

private:
    enum class Kind { Number, Date, String, Literal };

    static Kind KindOf(std::string_view format);

    void FormatGeneral(const ORX_VARIANT& value);
    void FormatNumber(const ORX_VARIANT& value, std::string_view format);
    void FormatDate(const ORX_VARIANT& value, std::string_view format);
    void FormatString(const ORX_VARIANT& value, std::string_view format);
    void FormatBoolean(const ORX_VARIANT& value, std::string_view yes, std::string_view no);
    void FormatLiteral(const ORX_VARIANT& value, std::string_view format);
    void AppendLiteral(std::string_view format);

    // The number or date of a text.
    bool ReadText(std::string_view source, DateOrder order, double& number) const;

    const ValueTextRules& rules;
    TextBuffer text;
};
