#include "runtime/format/named_formats.h"

#include <algorithm>
#include <iterator>

#include "platform/letter_case.h"

namespace {

struct Name {
    std::string_view name;
    orxNamedFormat kind;
    std::string_view pattern = {};  // empty: it follows the settings
};

constexpr Name names[] = {
    {"General Number", orxNamedFormat::General},
    {"Currency", orxNamedFormat::Pattern},
    {"Fixed", orxNamedFormat::Pattern, "0.00"},
    {"Standard", orxNamedFormat::Pattern, "###,###.00"},
    {"Percent", orxNamedFormat::Pattern, "0.00%"},
    {"Scientific", orxNamedFormat::Pattern, "0.00E+00"},
    {"Yes/No", orxNamedFormat::YesNo},
    {"True/False", orxNamedFormat::TrueFalse},
    {"On/Off", orxNamedFormat::OnOff},
    {"General Date", orxNamedFormat::Pattern, "c"},
    {"Long Date", orxNamedFormat::Pattern, "dddddd"},
    {"Medium Date", orxNamedFormat::Pattern, "dd-mmm-yy"},
    {"Short Date", orxNamedFormat::Pattern},
    {"Long Time", orxNamedFormat::Pattern, "ttttt"},
    {"Medium Time", orxNamedFormat::Pattern},
    {"Short Time", orxNamedFormat::Pattern},
};

// By the numbers of the currency formats; "$" stands for the currency symbol.
constexpr std::string_view positiveAmounts[] = {"$###,###.00", "###,###.00$", "$ ###,###.00", "###,###.00 $"};
constexpr std::string_view negativeAmounts[] = {
    "($###,###.00)", "-$###,###.00",  "$-###,###.00",   "$###,###.00-",   "(###,###.00$)", "-###,###.00$",
    "###,###.00-$",  "###,###.00$-",  "-###,###.00 $",  "-$ ###,###.00",  "###,###.00 $-", "$ ###,###.00-",
    "$ -###,###.00", "###,###.00- $", "($ ###,###.00)", "(###,###.00 $)",
};
constexpr int positiveIfUnknown = 0;
constexpr int negativeIfUnknown = 1;

std::string CurrencyPattern(const orxInternational& settings) {
    auto known = [](int format, const auto& patterns, int usual) {
        return patterns[format >= 0 && format < static_cast<int>(std::size(patterns)) ? format : usual];
    };
    std::string pattern(known(settings.currencyFormat, positiveAmounts, positiveIfUnknown));
    pattern += ';';
    pattern += known(settings.negativeCurrencyFormat, negativeAmounts, negativeIfUnknown);
    // Letters mean something in a format: between quotes they are text.
    const std::string symbol = '"' + settings.currencySymbol + '"';
    for (std::size_t at = pattern.find('$'); at != pattern.npos; at = pattern.find('$', at + symbol.size()))
        pattern.replace(at, 1, symbol);
    return pattern;
}

std::string PatternOf(const Name& name, const orxInternational& settings) {
    if (name.name == "Currency") return CurrencyPattern(settings);
    if (name.name == "Short Date") return settings.shortDate;
    if (name.name == "Medium Time") return std::string("hh") + settings.timeSeparator + "nn AM/PM";
    if (name.name == "Short Time") return std::string("hh") + settings.timeSeparator + "nn";
    return std::string(name.pattern);
}

}  // namespace

orxNamedFormat orxFindNamedFormat(std::string_view name, const orxInternational& settings,
                                  std::string& pattern) {
    auto found = std::find_if(std::begin(names), std::end(names),
                              [name](const Name& row) { return platform::equalNoCase(row.name, name); });
    if (found == std::end(names)) return orxNamedFormat::None;
    if (found->kind == orxNamedFormat::Pattern) pattern = PatternOf(*found, settings);
    return found->kind;
}
