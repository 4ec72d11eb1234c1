/*
 * Reads options from the layout of older settings files and returns them under the names that
 * DesignerSettings uses. Four stored numbers are split into bit fields by the tables of
 * PackedValue, and other options, stored one by one, only get a new name. An option that isn't
 * stored is missing from the result, so a caller can tell it from a stored 0. The values are not
 * tested against the ranges of designerNumbers.
 */
#include "designeragent/settings/packed_settings.h"

#include <span>

namespace {

// A field of bitCount bits that starts at firstBit, where bit 0 is the lowest. Switches use the
// usual single bit.
struct PackedValue {
    const char* name;
    unsigned firstBit;
    unsigned bitCount = 1;
};

// For example, the word 0x05008000 has 5 in bits 24 to 31 and bit 15 set, which gives
// minutesBetweenSaves 5 and isStatusBarShown 1.
constexpr PackedValue parameters[] = {
    {"recentFileCount", 0, 4},        {"newUniverseOpensWizard", 6},  {"checksSqlOnOk", 8},
    {"checksIntegrityAfterOpen", 10}, {"detectsJoinsOnInsert", 12},   {"detectsCardinalities", 13},
    {"createsClassesForTables", 14},  {"isStatusBarShown", 15},       {"isFormulaBarShown", 16},
    {"defaultJoinOperator", 20, 4},   {"minutesBetweenSaves", 24, 8},
};

// gridUnit starts at bit 1, so a word of 24 gives 12.
constexpr PackedValue graphics[] = {
    {"gridUnit", 1, 7},
    {"joinLineStyle", 8, 4},
    {"cardinalityNotation", 12, 4},
    {"areColumnTypesShown", 16},
    {"areKeysUnderlined", 17},
    {"areRowCountsShown", 18},
    {"areAliasLinesShown", 19},
    {"centresOnSelection", 20},
    {"isRaised", 21},
    {"areColumnNamesCentred", 22},
    {"hasAutomaticJoinSides", 23},
    {"shownRowCount", 24, 8},
};

constexpr PackedValue printFlags[] = {
    {"printsSummary", 0},
    {"printsDrawing", 1},
    {"printsLinkedItems", 3},
    {"printsObjectTree", 4},
    {"printsConditionTree", 5},
    {"printsHierarchies", 6},
    {"printsTables", 7},
    {"printsJoins", 8},
    {"printsContexts", 9},
    {"printsObjectDetails", 10},
    {"printsConditionDetails", 11},
    {"printsHierarchyDetails", 12},
    {"printsTableDetails", 13},
    {"printsJoinDetails", 14},
    {"printsContextDetails", 15},
};

constexpr PackedValue toolsFlags[] = {
    {"showsObjectsInHierarchies", 0},
    {"listsOnlyRestrictedTables", 1},
    {"showsOnlyIncompatibleItems", 2},
    {"showsIncompatibleConditions", 3},
};

struct {
    const char* key;
    std::span<const PackedValue> values;
} constexpr words[] = {
    {"parameters", parameters},
    {"graphics", graphics},
    {"print flags", printFlags},
    {"tools flags", toolsFlags},
};

struct {
    const char* key;
    const char* name;
} constexpr renamed[] = {
    {"table values count", "tableValuesCount"},
    {"start wizard", "startsWizard"},
    {"recovery copies", "keepsRecoveryCopies"},
    {"Match Case", "matchesCase"},
    {"Match Word", "matchesWord"},
    {"Find in SQL", "findsInSql"},
    {"Find in Desc", "findsInDescription"},
};

}  // namespace

std::map<std::string, std::int64_t> packedSettings(const reporting::Settings& store) {
    std::map<std::string, std::int64_t> values;
    for (const auto& [key, packed] : words) {
        // Without the word, none of its options enter the result.
        std::optional<std::int64_t> word = store.Number(key);
        if (!word) continue;
        // The cast keeps the low 32 bits, so a word stored as a negative number yields its bits
        // too. The mask for 4 bits is 15. A bitCount must stay below 32, as a shift by 32 is
        // undefined.
        for (const auto& [name, firstBit, bitCount] : packed)
            values[name] = std::uint32_t(*word) >> firstBit & ((1u << bitCount) - 1);
    }
    // These values are passed on whole, without a mask.
    for (const auto& [key, name] : renamed) {
        if (std::optional<std::int64_t> value = store.Number(key)) values[name] = *value;
    }
    // Versions before 4.1 underlined keys without having been asked.
    if (!store.Number("4.1")) values.erase("areKeysUnderlined");
    return values;
}
