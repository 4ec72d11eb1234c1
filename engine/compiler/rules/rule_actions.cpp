/*
 * Keeps one table from the rule numbers of the statement grammar to the functions that carry them
 * out. Lists of actions are entered through orxRuleActions while the library starts, and
 * RunRuleAction then picks the function for each rule. A rule number out of range or entered twice
 * throws at once, while a rule that has no function is reported as an error when a program uses
 * it, and parsing is abandoned.
 */
#include "compiler/rules/rule_actions.h"

#include <array>
#include <stdexcept>
#include <string>

#include "compiler/grammar/statement_tables.h"
#include "compiler/parser.h"

using namespace orxStatementTables;

static constexpr int16_t illegalStatement = -2107;

// There before the files enter their actions while the library starts.
static constinit std::array<orxRuleFunction, 1024> functions{};

orxRuleActions::orxRuleActions(std::initializer_list<orxRuleAction> entered) {
    for (const auto& [rule, function] : entered) {
        const std::string name = "Rule " + std::to_string(rule);
        if (rule <= syntaxErrorRule || rule > lastRuleWithAction || !leftSides[rule])
            throw std::logic_error(name + " of the statement grammar has no action");
        if (functions.at(size_t(rule)))
            throw std::logic_error(name + " of the statement grammar got two actions");
        functions[size_t(rule)] = function;
    }
}

static void ReportMissingAction(orxParser& parser, int rule) {
    const std::string text =
        std::string("Not supported yet: ") + leftSides[rule] + " (rule " + std::to_string(rule) + ")";
    parser.errors.RaiseArgs(illegalStatement, text.c_str());
    parser.Abandon();
}

void RunRuleAction(orxParser& parser, int rule) {
    if (const orxRuleFunction function = functions[size_t(rule)]) return function(parser);
    ReportMissingAction(parser, rule);
}
