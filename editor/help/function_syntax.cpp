#include "editor/help/function_syntax.h"

#include <algorithm>

#include "platform/letter_case.h"

namespace {

struct Function {
    std::string_view name, result, parameters, types;
};

constexpr Function functions[] = {
#define ORX_BUILTIN(id, identifier, name, result, keywordId, work, parameters, ...) \
    {name, #result, parameters, "" __VA_OPT__(#__VA_ARGS__)},
#include "engine/core/codes/builtin_rows.inc"
#undef ORX_BUILTIN
};

std::string_view takeUntil(std::string_view& text, char end) {
    std::string_view taken = text.substr(0, text.find(end));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

std::string syntaxOf(const Function& function) {
    std::string arguments;
    std::string_view parameters = function.parameters, types = function.types;
    while (!parameters.empty()) {
        bool isOptional = takeUntil(types, ',').find("Optional") != std::string_view::npos;
        bool isFirst = arguments.empty();
        std::string argument = (isFirst ? "" : ", ") + std::string(takeUntil(parameters, ' '));
        arguments += !isOptional ? argument : (isFirst ? "[" : " [") + argument + "]";
    }
    std::string name(function.name);
    if (function.result == "Void") return arguments.empty() ? name : name + ' ' + arguments;
    return name + '(' + arguments + ')';
}

}  // namespace

std::string functionSyntax(std::string_view name) {
    std::string syntax;
    for (const Function& function : functions) {
        if (!platform::equalNoCase(function.name, name)) continue;
        std::string form = syntaxOf(function) + '\n';
        if (syntax.find(form) == std::string::npos) syntax += form;
    }
    return syntax;
}
