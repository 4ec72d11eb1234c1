/*
 * Turns the rows of the builtin table into procedure forms and enters them among the registered
 * names when an instance starts. Rows that share a name become overloads of one symbol. Apart from
 * this, a set of the table's names, ordered without regard to letter case, is built once and gives
 * back the table's own spelling of a name. That set also holds the names that registration skips.
 */
#include "core/symbols/builtin_symbols.h"

#include <set>

#include "core/codes/builtins.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/procedure_symbol.h"
#include "platform/letter_case.h"
#include "platform/text_parts.h"

// Empty text gives no parts. The loop ends because takeUntil shortens `names` by what it returns.
static std::vector<std::string> splitNames(std::string_view names) {
    std::vector<std::string> parts;
    while (!names.empty()) parts.emplace_back(platform::takeUntil(names, " "));
    return parts;
}

static std::unique_ptr<ProcDescriptor> describe(const Builtin& row) {
    auto form = std::make_unique<ProcDescriptor>();
    form->resultType = row.resultType;
    form->convention = int32_t(CallingConvention::Builtin);
    form->bindingKind = uint16_t(BindingKind::Builtin);
    form->parameters.assign(row.parameters, row.parameters + row.parameterCount);
    form->parameterNames = splitNames(row.parameterNames);
    form->memberId = row.id;
    form->keywordId = row.keywordId;
    return form;
}

// The routines for fixed-length Strings take the address of the characters, which only statements can give.
static bool canBeNamed(const Builtin& row) {
    return !std::string_view(row.name).ends_with("_F");
}

void registerBuiltins(orxInstance& instance) {
    SymbolTable& names = instance.names->registeredNames;
    for (const Builtin& row : builtinTable) {
        if (!canBeNamed(row)) continue;
        // The cast is unchecked, so nothing but procedures may stand under these names before this
        // runs. The second row of a name finds the symbol that the first one made and just adds
        // its form.
        auto* routine = static_cast<ProcedureSymbol*>(names.Find(row.name));
        if (!routine) {
            routine = names.Insert(std::make_unique<ProcedureSymbol>(&instance, row.name));
            routine->storage = StorageKind::Module;
        }
        routine->AddOverload(describe(row));
    }
}

struct LessNoCase {
    bool operator()(std::string_view left, std::string_view right) const {
        return platform::compareNoCase(left, right) < 0;
    }
};
using Spellings = std::set<std::string_view, LessNoCase>;

static const Spellings& builtinSpellings() {
    // Filled on the first call. The views point into the table, and of names that differ just in
    // letter case the first one stays.
    static const Spellings spellings = [] {
        Spellings names;
        for (const Builtin& row : builtinTable) names.insert(row.name);
        return names;
    }();
    return spellings;
}

std::string_view builtinSpelling(std::string_view name) {
    auto found = builtinSpellings().find(name);
    // The result refers to the table, not to the argument, so it outlives the text that was asked
    // for.
    return found == builtinSpellings().end() ? std::string_view() : *found;
}

static InstanceStep startBuiltins(InstanceMoment::StartBuiltins, [](orxInstance& instance) -> ORX_ERROR {
    registerBuiltins(instance);
    return 0;
});
