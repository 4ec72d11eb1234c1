#include "core/symbols/builtin_symbols.h"

#include <set>

#include "core/codes/builtins.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/procedure_symbol.h"
#include "platform/letter_case.h"

static std::vector<std::string> splitNames(std::string_view names) {
    std::vector<std::string> parts;
    while (!names.empty()) {
        std::size_t end = std::min(names.find(' '), names.size());
        parts.emplace_back(names.substr(0, end));
        names.remove_prefix(std::min(end + 1, names.size()));
    }
    return parts;
}

static std::unique_ptr<orxProcDescriptor> describe(const orxBuiltin& row) {
    auto form = std::make_unique<orxProcDescriptor>();
    form->resultType = row.resultType;
    form->convention = int32_t(orxCallingConvention::Builtin);
    form->bindingKind = uint16_t(orxBindingKind::Builtin);
    form->parameters.assign(row.parameters, row.parameters + row.parameterCount);
    form->parameterNames = splitNames(row.parameterNames);
    form->memberId = row.id;
    form->keywordId = row.keywordId;
    return form;
}

// The routines for fixed-length Strings take the address of the characters, which only statements can give.
static bool canBeNamed(const orxBuiltin& row) {
    return !std::string_view(row.name).ends_with("_F");
}

void orxRegisterBuiltins(orxInstance& instance) {
    orxSymbolTable& names = instance.names->registeredNames;
    for (const orxBuiltin& row : orxBuiltinTable) {
        if (!canBeNamed(row)) continue;
        auto* routine = static_cast<orxProcedureSymbol*>(names.Find(row.name));
        if (!routine) {
            routine = names.Insert(std::make_unique<orxProcedureSymbol>(&instance, row.name));
            routine->storage = orxStorageKind::Module;
        }
        routine->AddOverload(describe(row));
    }
}

std::string_view orxBuiltinSpelling(std::string_view name) {
    struct LessNoCase {
        bool operator()(std::string_view left, std::string_view right) const {
            return platform::compareNoCase(left, right) < 0;
        }
    };
    static const std::set<std::string_view, LessNoCase> spellings = [] {
        std::set<std::string_view, LessNoCase> names;
        for (const orxBuiltin& row : orxBuiltinTable) names.insert(row.name);
        return names;
    }();
    auto found = spellings.find(name);
    return found == spellings.end() ? std::string_view() : *found;
}

static orxInstanceStep startBuiltins(orxInstanceMoment::StartBuiltins,
                                     [](orxInstance& instance) -> ORX_ERROR {
                                         orxRegisterBuiltins(instance);
                                         return 0;
                                     });
