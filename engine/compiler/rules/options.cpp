#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Option statements.

static void SyntaxError(orxParser& parser) {
    parser.errors.RaiseError(-2426);
}

// "date:" and the order, such as "dy"; any character may stand for the colon.
static void DateOrder(orxParser& parser) {
    std::string_view text(parser.Value(1).name, size_t(parser.Value(1).number));
    bool isKnown =
        text.size() > 5 && text.substr(0, 4) == "date" && parser.metacommands.SetDateOrder(text.substr(5));
    if (!isKnown) SyntaxError(parser);
}

static void Explicit(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    if (parser.options.optionExplicit) parser.errors.RaiseError(-2427);
    parser.options.optionExplicit = true;
}

template <orxOptionCompare option, orxStringComparison comparison>
static void Compare(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.CheckEnabled(parser.Value(2).keywordId);
    if (parser.options.compare != orxOptionCompare::NotStated) {
        parser.errors.RaiseError(-2427);
        return;
    }
    orxSetOptionCompare(comparison);
    parser.options.compare = option;
}

static void Base(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    const ORX_VARIANT& value = parser.Value(2).constant;
    if (value.type != ORX_VT_INTEGER || value.asInteger < 0 || value.asInteger > 1) {
        parser.errors.RaiseError(-2362);
    } else if (parser.options.baseFixed) {
        parser.errors.RaiseError(-2361);
    } else {
        parser.options.base = value.asInteger;
        parser.options.baseFixed = true;
    }
}

static const orxRuleActions actions{
    {426, SyntaxError},
    {427, DateOrder},
    {428, Explicit},
    {429, Compare<orxOptionCompare::Text, orxStringComparison::Text>},
    {430, Compare<orxOptionCompare::Binary, orxStringComparison::Binary>},
    {431, [](orxParser& parser) { parser.errors.RaiseError(-2362); }},
    {432, Base},
    {433, [](orxParser& parser) { parser.words.DisableKeywordGroups(orxKeywordsOption); }},
    {434, [](orxParser& parser) { parser.words.EnableKeywordGroups(orxKeywordsOption); }},
};
