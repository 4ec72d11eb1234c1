#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <system_error>
#include <vector>

// Bits of DesignerSettings::toolsFlags: boxes of dialogs that keep their state.
enum ToolsFlag : std::int32_t {
    showsObjectsInHierarchies = 1,
    listsOnlyRestrictedTables = 2,
    showsOnlyIncompatibleItems = 4,
    showsConditions = 8
};

// The user's options of the designer, as they stand in section [designer] of the settings file.
struct DesignerSettings {
    bool newUniverseOpensWizard = false;
    bool checksSqlOnOk = false;
    bool option9 = false;
    bool checksIntegrityAfterOpen = false;
    bool option11 = false;
    bool isStatusBarShown = true;
    bool isFormulaBarShown = true;
    std::uint32_t recentFileCount = 4;
    std::uint32_t defaultJoinOperator = 0;  // of "=", "!=", ">", "<", ">=", "<="
    std::uint32_t minutesBetweenSaves = 0;  // into the recovery copy; 0: the usual time
    std::uint32_t value4 = 0;
    bool detectsJoinsOnInsert = false;
    bool detectsCardinalities = false;  // of new joins
    bool createsClassesForTables = false;

    std::int32_t tableValuesCount = 100;

    // The drawing of tables and joins
    std::uint32_t gridUnit = 12;  // 6, 8, 10 or 12
    bool areColumnTypesShown = false;
    bool areKeysUnderlined = false;
    bool areRowCountsShown = false;
    bool areAliasLinesShown = true;
    bool isRaised = true;
    bool centresOnSelection = false;
    bool areColumnNamesCentred = false;
    bool hasAutomaticJoinSides = true;
    std::uint32_t shownRowCount = 8;
    std::uint32_t joinLineStyle = 0;
    std::uint32_t cardinalityNotation = 1;

    std::int32_t printFlags = 0x3f3;
    std::int32_t toolsFlags = 0;

    // Nothing here uses these; other programs of the suite keep them in the same section.
    std::string folder{};
    std::string readPassword{};
    std::string writePassword{};

    std::vector<std::string> findHistory{};  // the latest first
    bool matchesCase = true;
    bool matchesWord = true;
    bool findsInSql = true;
    bool findsInDescription = true;
    bool startsWizard = true;
    bool keepsRecoveryCopies = true;

    static constexpr std::size_t longestFindHistory = 8;
    static constexpr std::uint32_t usualMinutesBetweenSaves = 5;

    bool operator==(const DesignerSettings&) const = default;

    std::uint32_t MinutesBetweenSaves() const {
        return minutesBetweenSaves > 0 ? minutesBetweenSaves : usualMinutesBetweenSaves;
    }
    void SetToolsFlag(ToolsFlag flag, bool isOn) {
        toolsFlags = isOn ? toolsFlags | flag : toolsFlags & ~flag;
    }

    void Load();
    // Writes what has changed here, as another program may have changed the rest. The options hold for this
    // run also when they can't be kept.
    std::error_code Save();

    // The texts in the file when they were read or written last. They are no part of the value.
    struct StoredTexts {
        std::map<std::string, std::string> byKey{};
        bool operator==(const StoredTexts&) const { return true; }
    };
    StoredTexts stored{};
};
