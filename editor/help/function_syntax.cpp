/*
 * Builds the syntax of built-in functions from the engine's own table, whose rows the macro turns
 * into strings at compile time. Several rows may share a name; each different form is given once.
 */
#include "editor/help/function_syntax.h"

#include "platform/letter_case.h"
#include "platform/text_parts.h"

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

std::string syntaxOf(const Function& function) {
    std::string arguments;
    std::string_view parameters = function.parameters, types = function.types;
    while (!parameters.empty()) {
        // Parameters are split at blanks and types at commas, in step, so the n-th type belongs to
        // the n-th name. An optional b behind a gives "a [, b]".
        bool isOptional = platform::takeUntil(types, ",").find("Optional") != std::string_view::npos;
        bool isFirst = arguments.empty();
        std::string argument = (isFirst ? "" : ", ") + std::string(platform::takeUntil(parameters, " "));
        if (isOptional) argument = (isFirst ? "[" : " [") + argument + "]";
        arguments += argument;
    }
    std::string name(function.name);
    // Without a result it is called as a statement, so its arguments have no parentheses.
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
