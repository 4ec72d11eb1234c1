/*
 * Loads and saves the designer's options through two tables that tie a stored name to a field of
 * DesignerSettings. Load starts from the defaults and takes over stored values that are valid;
 * Save writes only what differs from kept.byName, the state at the last Load or successful Save.
 * The search history goes another way: RememberSearch stores it at once, and Save doesn't touch
 * it.
 */
#include "designeragent/settings/designer_settings.h"

#include "reporting/application/settings.h"

namespace {

constexpr const char* section = "designer";

// The field's name becomes the stored name as well, so renaming a field would lose what users have
// stored under the old one.
#define SWITCH(name) \
    { #name, &DesignerSettings::name }
constexpr DesignerSwitch switches[] = {
    SWITCH(newUniverseOpensWizard),
    SWITCH(startsWizard),
    SWITCH(checksSqlOnOk),
    SWITCH(checksIntegrityAfterOpen),
    SWITCH(isStatusBarShown),
    SWITCH(isFormulaBarShown),
    SWITCH(detectsJoinsOnInsert),
    SWITCH(detectsCardinalities),
    SWITCH(createsClassesForTables),
    SWITCH(keepsRecoveryCopies),
    SWITCH(areColumnTypesShown),
    SWITCH(areKeysUnderlined),
    SWITCH(areRowCountsShown),
    SWITCH(areAliasLinesShown),
    SWITCH(isRaised),
    SWITCH(centresOnSelection),
    SWITCH(areColumnNamesCentred),
    SWITCH(hasAutomaticJoinSides),
    SWITCH(printsSummary),
    SWITCH(printsDrawing),
    SWITCH(printsLinkedItems),
    SWITCH(printsObjectTree),
    SWITCH(printsConditionTree),
    SWITCH(printsHierarchies),
    SWITCH(printsTables),
    SWITCH(printsJoins),
    SWITCH(printsContexts),
    SWITCH(printsObjectDetails),
    SWITCH(printsConditionDetails),
    SWITCH(printsHierarchyDetails),
    SWITCH(printsTableDetails),
    SWITCH(printsJoinDetails),
    SWITCH(printsContextDetails),
    SWITCH(matchesCase),
    SWITCH(matchesWord),
    SWITCH(findsInSql),
    SWITCH(findsInDescription),
    SWITCH(showsObjectsInHierarchies),
    SWITCH(listsOnlyRestrictedTables),
    SWITCH(showsOnlyIncompatibleItems),
    SWITCH(showsIncompatibleConditions),
};
#undef SWITCH

#define NUMBER(name, smallest, largest) \
    { #name, &DesignerSettings::name, smallest, largest }
// Each row holds the smallest and largest value that Load accepts. The row written out in full has
// a stored name that differs from its field.
constexpr DesignerNumber numbers[] = {
    NUMBER(recentFileCount, 1, platform::RecentFiles::largestCount),
    NUMBER(defaultJoinOperator, 0, 5),
    NUMBER(tableValuesCount, 1, 10000),
    NUMBER(minutesBetweenSaves, 1, 59),
    NUMBER(gridUnit, 6, 12),
    {"shownRowCount", &DesignerSettings::shownColumnCount, 0, 255},
    NUMBER(joinLineStyle, 0, 3),
    NUMBER(cardinalityNotation, 0, 3),
};
#undef NUMBER

// Switches become 0 or 1. Load and Save both use this form, so their maps can be compared name by
// name.
std::map<std::string, std::uint32_t> valuesOf(const DesignerSettings& settings) {
    std::map<std::string, std::uint32_t> values;
    for (const DesignerSwitch& option : switches) values[option.name] = settings.*option.field;
    for (const DesignerNumber& option : numbers) values[option.name] = settings.*option.field;
    return values;
}

platform::RecentTexts storedSearches() {
    constexpr std::size_t longestHistory = 8;
    return {section, "find str", 0, longestHistory};
}

}  // namespace

std::span<const DesignerSwitch> designerSwitches() {
    return switches;
}

std::span<const DesignerNumber> designerNumbers() {
    return numbers;
}

void DesignerSettings::Load() {
    *this = {};
    const reporting::Settings store(section);
    for (const auto& [name, field] : switches) this->*field = store.Number(name).value_or(this->*field) != 0;
    for (const auto& [name, field, smallest, largest] : numbers) {
        // The range is tested on 64 bits before the value is narrowed, so a huge number can't wrap
        // into the range. A value outside leaves the default: 60 for minutesBetweenSaves gives 5.
        std::int64_t value = store.Number(name).value_or(this->*field);
        if (value >= smallest && value <= largest) this->*field = std::uint32_t(value);
    }
    // The range 6 to 12 also lets odd numbers through; 7, 9 and 11 fall back to the default 12.
    if (gridUnit % 2 != 0) gridUnit = DesignerSettings().gridUnit;
    findHistory = storedSearches().All();
    // Taken after the corrections, so a rejected number stays in the file until its option
    // changes.
    kept.byName = valuesOf(*this);
}

std::error_code DesignerSettings::Save() {
    reporting::Settings store(section);
    const std::map<std::string, std::uint32_t> values = valuesOf(*this);
    for (const auto& [name, value] : values) {
        auto former = kept.byName.find(name);
        // A name missing from kept, as when Load was never called, counts as changed.
        if (former == kept.byName.end() || former->second != value) store.Set(name, std::int64_t(value));
    }
    // Passwords of other programs of the suite. Older versions stored them as plain text.
    for (const char* key : {"read password", "write password"}) store.Encrypt(key);
    std::error_code failure = store.Save();
    // After a failure kept stays as it was, so the next Save tries the same changes again.
    if (!failure) kept.byName = values;
    return failure;
}

void DesignerSettings::RememberSearch(const std::string& text) {
    platform::RecentTexts searches = storedSearches();
    // Updates the list in memory and the stored one alike, so findHistory is right without another
    // Load.
    platform::putFirst(findHistory, text, searches.count);
    searches.Add(text);
}
