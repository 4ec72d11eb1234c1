/*
 * Looks up a format by its name, without regard to case, and tells the caller either how to treat
 * the value or which pattern to use in its place. Fixed patterns stand in the table; those for
 * currency, short dates and two of the times are put together from the settings at each call, so a
 * change of settings takes effect with the next one.
 */
#include "runtime/format/named_formats.h"

#include <algorithm>
#include <iterator>

#include "platform/letter_case.h"

namespace {

struct Name {
    std::string_view name;
    NamedFormat kind;
    // A row of kind Pattern that leaves this empty needs its own case in patternOf, or its format
    // would be empty.
    std::string_view pattern = {};  // empty: it follows the settings
};

constexpr Name names[] = {
    {"General Number", NamedFormat::General},
    {"Currency", NamedFormat::Pattern},
    {"Fixed", NamedFormat::Pattern, "0.00"},
    {"Standard", NamedFormat::Pattern, "###,###.00"},
    {"Percent", NamedFormat::Pattern, "0.00%"},
    {"Scientific", NamedFormat::Pattern, "0.00E+00"},
    {"Yes/No", NamedFormat::YesNo},
    {"True/False", NamedFormat::TrueFalse},
    {"On/Off", NamedFormat::OnOff},
    {"General Date", NamedFormat::Pattern, "c"},
    {"Long Date", NamedFormat::Pattern, "dddddd"},
    {"Medium Date", NamedFormat::Pattern, "dd-mmm-yy"},
    {"Short Date", NamedFormat::Pattern},
    {"Long Time", NamedFormat::Pattern, "ttttt"},
    {"Medium Time", NamedFormat::Pattern},
    {"Short Time", NamedFormat::Pattern},
};

// By the numbers of the currency formats; "$" stands for the currency symbol.
constexpr std::string_view positiveAmounts[] = {"$###,###.00", "###,###.00$", "$ ###,###.00", "###,###.00 $"};
// The order is that of the setting's numbers, so an entry must keep its index.
constexpr std::string_view negativeAmounts[] = {
    "($###,###.00)", "-$###,###.00",  "$-###,###.00",   "$###,###.00-",   "(###,###.00$)", "-###,###.00$",
    "###,###.00-$",  "###,###.00$-",  "-###,###.00 $",  "-$ ###,###.00",  "###,###.00 $-", "$ ###,###.00-",
    "$ -###,###.00", "###,###.00- $", "($ ###,###.00)", "(###,###.00 $)",
};
constexpr int positiveIfUnknown = 0;
constexpr int negativeIfUnknown = 1;

std::string currencyPattern(const International& settings) {
    auto known = [](int format, const auto& patterns, int usual) {
        // A number outside the table, negative ones included, falls back to the usual entry
        // instead of reading past the array.
        return patterns[format >= 0 && format < static_cast<int>(std::size(patterns)) ? format : usual];
    };
    std::string pattern(known(settings.currencyFormat, positiveAmounts, positiveIfUnknown));
    // The amounts become two sections, for positive and negative values. With "$" as the symbol
    // and the formats 0 and 1, the result is "$"###,###.00;-"$"###,###.00 with the quotes in it.
    pattern += ';';
    pattern += known(settings.negativeCurrencyFormat, negativeAmounts, negativeIfUnknown);
    // Quoted, as letters have meanings in a format.
    const std::string symbol = '"' + settings.currencySymbol + '"';
    // The search goes on behind the inserted symbol. A symbol that is itself "$" would otherwise
    // be found again and replaced without end.
    for (std::size_t at = pattern.find('$'); at != pattern.npos; at = pattern.find('$', at + symbol.size()))
        pattern.replace(at, 1, symbol);
    return pattern;
}

std::string patternOf(const Name& name, const International& settings) {
    // Compared exactly, which works because the name comes from the table and not from the caller.
    // A name changed there must be changed here too.
    if (name.name == "Currency") return currencyPattern(settings);
    if (name.name == "Short Date") return settings.shortDate;
    if (name.name == "Medium Time") return std::string("hh") + settings.timeSeparator + "nn AM/PM";
    if (name.name == "Short Time") return std::string("hh") + settings.timeSeparator + "nn";
    return std::string(name.pattern);
}

}  // namespace

NamedFormat findNamedFormat(std::string_view name, const International& settings, std::string& pattern) {
    auto found = std::find_if(std::begin(names), std::end(names),
                              [name](const Name& row) { return platform::equalNoCase(row.name, name); });
    if (found == std::end(names)) return NamedFormat::None;
    // For the other kinds the caller's string is left untouched.
    if (found->kind == NamedFormat::Pattern) pattern = patternOf(*found, settings);
    return found->kind;
}
