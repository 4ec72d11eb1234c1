#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <system_error>
#include <vector>

#include "platform/recent_files.h"

// The user's options of the designer. Each stands in section [designer] of the settings file under the name
// of its field, once the user has changed it.
struct DesignerSettings {
    bool newUniverseOpensWizard = false;
    bool startsWizard = true;
    bool checksSqlOnOk = false;
    bool checksIntegrityAfterOpen = false;
    bool isStatusBarShown = true;
    bool isFormulaBarShown = true;
    std::uint32_t recentFileCount = platform::RecentFiles::usualCount;

    bool detectsJoinsOnInsert = false;
    bool detectsCardinalities = false;  // of new joins
    bool createsClassesForTables = false;
    std::uint32_t defaultJoinOperator = 0;  // of "=", "!=", ">", "<", ">=", "<="
    std::uint32_t tableValuesCount = 100;

    bool keepsRecoveryCopies = true;
    std::uint32_t minutesBetweenSaves = 5;  // into the recovery copy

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
    std::uint32_t shownColumnCount = 8;
    std::uint32_t joinLineStyle = 0;
    std::uint32_t cardinalityNotation = 1;

    // What a printed universe has
    bool printsSummary = true;
    bool printsDrawing = true;
    bool printsLinkedItems = false;
    bool printsObjectTree = true;
    bool printsConditionTree = true;
    bool printsHierarchies = true;
    bool printsTables = true;
    bool printsJoins = true;
    bool printsContexts = true;
    bool printsObjectDetails = false;
    bool printsConditionDetails = false;
    bool printsHierarchyDetails = false;
    bool printsTableDetails = false;
    bool printsJoinDetails = false;
    bool printsContextDetails = false;

    // Boxes of dialogs that keep their state
    bool matchesCase = true;
    bool matchesWord = true;
    bool findsInSql = true;
    bool findsInDescription = true;
    bool showsObjectsInHierarchies = false;
    bool listsOnlyRestrictedTables = false;
    bool showsOnlyIncompatibleItems = false;
    bool showsIncompatibleConditions = false;  // in place of the objects

    std::vector<std::string> findHistory{};  // the latest first

    bool operator==(const DesignerSettings&) const = default;

    void Load();
    // Writes the options that have changed since the last Load or Save, as another program may have changed
    // the others. Returns the error if the file can't be written.
    std::error_code Save();
    void RememberSearch(const std::string& text);  // and keeps it at once

    // The options as they were last read or written. They are no part of the value.
    struct Kept {
        std::map<std::string, std::uint32_t> byName{};
        bool operator==(const Kept&) const { return true; }
    };
    Kept kept{};
};

// The options by the names of their fields. The controls that edit them have the same names.
struct DesignerSwitch {
    const char* name;
    bool DesignerSettings::*field;
};
std::span<const DesignerSwitch> designerSwitches();

struct DesignerNumber {
    const char* name;
    std::uint32_t DesignerSettings::*field;
    std::uint32_t smallest, largest;
};
std::span<const DesignerNumber> designerNumbers();
