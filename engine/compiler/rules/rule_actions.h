#pragma once

#include <initializer_list>

class orxParser;

// What a rule of the grammar does when it is reduced. It finds the values of the rule's symbols in
// parser.Value(1), (2) ... and leaves its own in parser.result.
using orxRuleFunction = void (*)(orxParser& parser);

struct orxRuleAction {
    int rule;  // its number in statement.y
    orxRuleFunction function;
};

// Each file of this folder enters its actions with one static object of this class; no list names the files.
class orxRuleActions {
public:
    orxRuleActions(std::initializer_list<orxRuleAction> actions);
};

// Reports an error that names the construct, and abandons the parse, when no file has entered the action.
void RunRuleAction(orxParser& parser, int rule);
