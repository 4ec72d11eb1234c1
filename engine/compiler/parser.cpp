#include "compiler/parser.h"

#include <string_view>

#include "compiler/rules/rule_actions.h"

static constexpr int16_t parsingError = -2001;

int orxParser::NextToken() {
    return scanner.NextToken(lookaheadValue);
}

// The grammar's error rules report syntax errors, each in its own words.
void orxParser::ParserError(const char* text) {
    if (std::string_view(text) != "Syntax error") errors.RaiseError(parsingError, "Syntax Error");
}

void orxParser::RunAction(int rule) {
    RunRuleAction(*this, rule);
}
