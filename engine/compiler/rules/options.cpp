#include "compiler/rules/rule_actions.h"

// Option statements.

// "date:" and the order, such as "dy"; any character may stand for the colon.
void setOptionText(Parser& parser, const Operand& literal) {
    std::string_view text(literal.name, size_t(literal.number));
    bool isKnown =
        text.size() > 5 && text.substr(0, 4) == "date" && parser.metacommands.SetDateOrder(text.substr(5));
    if (!isKnown) parser.errors.RaiseError(Message::OptionSyntaxError);
}

void setOptionExplicit(Parser& parser, const Operand& keyword) {
    parser.CheckEnabled(keyword.keywordId);
    if (parser.options.optionExplicit) parser.errors.RaiseError(Message::DuplicateOption);
    parser.options.optionExplicit = true;
}

void chooseOptionCompare(Parser& parser, const Operand& keyword, const Operand& way, OptionCompare option) {
    parser.CheckEnabled(keyword.keywordId);
    parser.CheckEnabled(way.keywordId);
    if (parser.options.compare != OptionCompare::NotStated) {
        parser.errors.RaiseError(Message::DuplicateOption);
        return;
    }
    parser.options.compare = option;
}

void setOptionBase(Parser& parser, const Operand& keyword, const Operand& base) {
    parser.CheckEnabled(keyword.keywordId);
    const ORX_VARIANT& value = base.constant;
    if (value.type != ORX_VT_INTEGER || value.asInteger < 0 || value.asInteger > 1) {
        parser.errors.RaiseError(Message::OptionBaseOutOfRange);
    } else if (parser.options.baseFixed) {
        parser.errors.RaiseError(Message::OptionBaseAfterArray);
    } else {
        parser.options.base = value.asInteger;
        parser.options.baseFixed = true;
    }
}
