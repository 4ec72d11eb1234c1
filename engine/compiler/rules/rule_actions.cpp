#include "compiler/rules/rule_actions.h"

#include <stdexcept>
#include <string>
#include <vector>

#include "compiler/grammar/statement_tables.h"
#include "compiler/parser.h"

using namespace orxStatementTables;

static constexpr int16_t illegalStatement = -2107;

// Made at first use, for the files enter their actions while the library starts.
static std::vector<orxRuleFunction>& Functions() {
    static std::vector<orxRuleFunction> functions(lastRuleWithAction + 1);
    return functions;
}

orxRuleActions::orxRuleActions(std::initializer_list<orxRuleAction> entered) {
    for (const auto& [rule, function] : entered) {
        const std::string name = "Rule " + std::to_string(rule);
        if (rule <= syntaxErrorRule || rule > lastRuleWithAction || !rules[rule].leftSide)
            throw std::logic_error(name + " of the statement grammar has no action");
        if (Functions()[rule]) throw std::logic_error(name + " of the statement grammar got two actions");
        Functions()[rule] = function;
    }
}

void RunRuleAction(orxParser& parser, int rule) {
    if (const orxRuleFunction function = Functions()[rule]) return function(parser);
    const std::string text =
        std::string("Not supported yet: ") + rules[rule].leftSide + " (rule " + std::to_string(rule) + ")";
    parser.errors.RaiseArgs(illegalStatement, text.c_str());
    parser.Abandon();
}
