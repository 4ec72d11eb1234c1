#include "compiler/source/reserved_words.h"
#include "core/codes/keyword_ids.h"
#include "core/instance/instance.h"
#include "core/symbols/builtin_symbols.h"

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

int16_t OrxIsKeyword(orxInstance*, const char* word) {
    return word && (lookupReservedWord(word) || !builtinSpelling(word).empty());
}
