#pragma once

#include <cstdint>
#include <string_view>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

enum KeywordGroup : uint8_t {  // words that are reserved only for a while
    keywordsAlways = 1,        // and may be written with "$"
    keywordsDialog = 2,
    keywordsOption = 4,
    keywordsEmit = 8,
};

struct ReservedWord {
    std::string_view name;
    uint16_t token;
    uint8_t groups;  // 0: always reserved
    uint8_t keywordId;
};

const ReservedWord* lookupReservedWord(std::string_view word);  // without regard to case

// Tells reserved words from identifiers.
class ReservedWords : public CompilerPart {
public:
    static constexpr size_t longestName = 140;

    explicit ReservedWords(Parser& owner);

    // The token of a word with its suffix character, and its value.
    int ScanWord(std::string_view word, Operand& value);
    int ScanIdentifier(std::string_view word, Operand& value);
    const char* CurrentName() const { return currentName; }  // the last identifier

    bool SetSingleWordMode(bool on);  // all words but End are names; gives the old mode
    void EnableKeywordGroups(uint8_t groups) { enabledGroups |= groups; }
    void DisableKeywordGroups(uint8_t groups) { enabledGroups &= uint8_t(~groups); }

private:
    bool IsReserved(const ReservedWord& word) const;

    const char* currentName = "";
    bool singleWordMode = false;
    uint8_t enabledGroups = keywordsAlways;
};
