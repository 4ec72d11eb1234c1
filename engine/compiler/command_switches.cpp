#include "compiler/source/reserved_words.h"
#include "core/codes/builtins.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/builtin_symbols.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/procedure_symbol.h"
#include "platform/letter_case.h"

// The host can switch statements and functions off by their keyword ids.

static bool isKeyword(int32_t keyword) {
    return keyword >= 0 && keyword < orxInstance::keywordCount;
}

int16_t OrxCommandValid(orxContext* context, int16_t keyword) {
    orxInstance* instance = nullptr;
    if (OrxContext(context, ORX_CONTEXT_INSTANCE, &instance) || !isKeyword(keyword)) return 0;
    return instance->keywordEnabled[keyword] == 1;
}

ORX_ERROR OrxCommandSet(orxContext* context, int16_t value, int16_t mode, const int32_t* keywords) {
    orxInstance* instance = nullptr;
    ORX_ERROR error = OrxContext(context, ORX_CONTEXT_INSTANCE, &instance);
    if (error || !(mode & 1)) return error;
    for (int i = 0; i < orxInstance::keywordCount && keywords[i] != keywordId::AlwaysOn; i++) {
        if (isKeyword(keywords[i])) instance->keywordEnabled[keywords[i]] = value;
    }
    return 0;
}

// The word that a row serves: "_Open" stands for Open, and "Date_St" for a Date that is assigned to.
static bool serves(std::string_view row, std::string_view word) {
    row.remove_prefix(row.starts_with('_'));
    return platform::equalNoCase(row, word) || platform::equalNoCase(row.substr(0, row.find("_St")), word);
}

// What does the same work shares an id.
static std::vector<uint16_t> keywordsOf(orxInstance& instance, std::string_view word) {
    std::vector<uint16_t> keywords;
    if (platform::equalNoCase(word, "$Include")) keywords.push_back(keywordId::Include);
    if (const ReservedWord* reserved = lookupReservedWord(word)) keywords.push_back(reserved->keywordId);
    for (const Builtin& row : builtinTable) {
        if (serves(row.name, word)) keywords.push_back(row.keywordId);
    }
    LockGuard guard(instance.namesLock);
    const Symbol* symbol = instance.names->registeredNames.Find(word);
    if (symbol && symbol->kind == SymbolKind::Procedure) {
        const auto* form = static_cast<const ProcedureSymbol*>(symbol)->overloads.get();
        for (; form; form = form->next.get()) keywords.push_back(form->keywordId);
    }
    std::erase(keywords, keywordId::AlwaysOn);
    return keywords;
}

// `Clipboard` is an object, not a routine. Modules compiled before find Nothing in its place.
static ORX_ERROR forbidClipboard(orxInstance& instance) {
    constexpr const char* name = "Clipboard";
    for (ORX_ERROR error : {OrxUnregisterVarFunc(&instance, name), OrxFreeGlobal(&instance, name)})
        if (error && error != Message::VariableNotFound) return error;
    return 0;
}

ORX_ERROR OrxForbid(orxInstance* instance, const char* word) {
    return resultOf([&]() -> ORX_ERROR {
        if (word && platform::equalNoCase(word, "Clipboard")) return forbidClipboard(*instance);
        std::vector<uint16_t> keywords = keywordsOf(*instance, word ? word : "");
        for (uint16_t keyword : keywords) {
            instance->keywordEnabled[keyword] = 0;
            instance->keywordForbidden[keyword] = true;
        }
        if (!keywords.empty()) return 0;
        instance->SetErrorText(Message::UnknownFunction, word);
        return Message::UnknownFunction;
    });
}

int16_t OrxIsKeyword(orxInstance*, const char* word) {
    return word && (lookupReservedWord(word) || !builtinSpelling(word).empty());
}
