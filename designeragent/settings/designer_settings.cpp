#include "designeragent/settings/designer_settings.h"

#include <algorithm>
#include <variant>

#include "reporting/application/settings.h"

namespace {

constexpr const char* section = "designer";

// A field and its bits in a stored word.
struct PackedField {
    std::variant<bool DesignerSettings::*, std::uint32_t DesignerSettings::*> field;
    unsigned firstBit;
    unsigned bitCount = 1;

    std::uint32_t Mask() const { return (1u << bitCount) - 1; }
};

constexpr PackedField parameters[] = {
    {&DesignerSettings::recentFileCount, 0, 4},
    {&DesignerSettings::value4, 4, 2},
    {&DesignerSettings::newUniverseOpensWizard, 6},
    {&DesignerSettings::checksSqlOnOk, 8},
    {&DesignerSettings::option9, 9},
    {&DesignerSettings::checksIntegrityAfterOpen, 10},
    {&DesignerSettings::option11, 11},
    {&DesignerSettings::detectsJoinsOnInsert, 12},
    {&DesignerSettings::detectsCardinalities, 13},
    {&DesignerSettings::createsClassesForTables, 14},
    {&DesignerSettings::isStatusBarShown, 15},
    {&DesignerSettings::isFormulaBarShown, 16},
    {&DesignerSettings::defaultJoinOperator, 20, 4},
    {&DesignerSettings::minutesBetweenSaves, 24, 8},
};

constexpr PackedField graphics[] = {
    {&DesignerSettings::gridUnit, 1, 7},
    {&DesignerSettings::joinLineStyle, 8, 4},
    {&DesignerSettings::cardinalityNotation, 12, 4},
    {&DesignerSettings::areColumnTypesShown, 16},
    {&DesignerSettings::areKeysUnderlined, 17},
    {&DesignerSettings::areRowCountsShown, 18},
    {&DesignerSettings::areAliasLinesShown, 19},
    {&DesignerSettings::centresOnSelection, 20},
    {&DesignerSettings::isRaised, 21},
    {&DesignerSettings::areColumnNamesCentred, 22},
    {&DesignerSettings::hasAutomaticJoinSides, 23},
    {&DesignerSettings::shownRowCount, 24, 8},
};
constexpr std::int64_t underlinedKeys = 1 << 17;

struct NumberField {
    const char* key;
    std::int32_t DesignerSettings::*field;
};
constexpr NumberField numbers[] = {
    {"table values count", &DesignerSettings::tableValuesCount},
    {"print flags", &DesignerSettings::printFlags},
    {"tools flags", &DesignerSettings::toolsFlags},
};

struct FlagField {
    const char* key;
    bool DesignerSettings::*field;
};
constexpr FlagField flags[] = {
    {"Match Case", &DesignerSettings::matchesCase},
    {"Match Word", &DesignerSettings::matchesWord},
    {"Find in SQL", &DesignerSettings::findsInSql},
    {"Find in Desc", &DesignerSettings::findsInDescription},
    {"start wizard", &DesignerSettings::startsWizard},
    {"recovery copies", &DesignerSettings::keepsRecoveryCopies},
};

struct SecretField {
    const char* key;
    std::string DesignerSettings::*field;
};
constexpr SecretField secrets[] = {
    {"read password", &DesignerSettings::readPassword},
    {"write password", &DesignerSettings::writePassword},
};

template <std::size_t count>
void Unpack(const PackedField (&fields)[count], std::uint32_t word, DesignerSettings& settings) {
    for (const PackedField& packed : fields) {
        std::uint32_t bits = (word >> packed.firstBit) & packed.Mask();
        std::visit([&](auto field) { settings.*field = bits; }, packed.field);
    }
}

template <std::size_t count>
std::int64_t Pack(const PackedField (&fields)[count], const DesignerSettings& settings) {
    std::uint32_t word = 0;
    for (const PackedField& packed : fields) {
        std::uint32_t bits =
            std::visit([&](auto field) { return std::uint32_t(settings.*field); }, packed.field);
        word |= (bits & packed.Mask()) << packed.firstBit;
    }
    return word;
}

std::string FindKey(std::size_t place) {
    return "Find Str" + std::to_string(place);
}

// All but the secrets, as they stand in the file.
std::map<std::string, std::string> TextsOf(const DesignerSettings& settings) {
    std::map<std::string, std::string> texts{{"parameters", std::to_string(Pack(parameters, settings))},
                                             {"graphics", std::to_string(Pack(graphics, settings))},
                                             {"directory", settings.folder}};
    for (auto [key, field] : numbers) texts[key] = std::to_string(settings.*field);
    for (auto [key, field] : flags) texts[key] = std::to_string(settings.*field);
    for (std::size_t place = 0; place < DesignerSettings::longestFindHistory; place++)
        texts[FindKey(place)] = place < settings.findHistory.size() ? settings.findHistory[place] : "";
    return texts;
}

void ConvertOldForm(mavik::Settings& store, const DesignerSettings& settings) {
    std::int64_t word = store.Number("graphics").value_or(Pack(graphics, settings));
    store.Set("graphics", word & ~underlinedKeys);
    store.Set("4.1", 1);
    // Settings that can't be written are converted again at the next start.
    (void)store.Save();
}

}  // namespace

void DesignerSettings::Load() {
    *this = {};
    mavik::Settings store(section);
    bool isOldForm = !store.Number("4.1");
    if (auto word = store.Number("parameters")) Unpack(parameters, std::uint32_t(*word), *this);
    if (auto word = store.Number("graphics")) {
        Unpack(graphics, std::uint32_t(*word), *this);
        if (gridUnit != 12 && gridUnit != 10 && gridUnit != 8 && gridUnit != 6) gridUnit = 12;
        if (isOldForm) areKeysUnderlined = false;
    }
    for (auto [key, field] : numbers) this->*field = std::int32_t(store.Number(key).value_or(this->*field));
    for (auto [key, field] : flags) this->*field = store.Number(key).value_or(this->*field) != 0;
    for (auto [key, field] : secrets) this->*field = store.Secret(key).value_or("");
    folder = store.Text("directory").value_or("");
    for (std::size_t place = 0; place < longestFindHistory; place++) {
        std::string text = store.Text(FindKey(place)).value_or("");
        if (!text.empty()) findHistory.push_back(text);
    }
    if (isOldForm) ConvertOldForm(store, *this);
    for (const auto& [key, text] : TextsOf(*this)) stored.byKey[key] = store.Text(key).value_or(text);
}

std::error_code DesignerSettings::Save() {
    mavik::Settings store(section);
    const std::map<std::string, std::string> texts = TextsOf(*this);
    for (const auto& [key, text] : texts) {
        if (!store.Text(key) || stored.byKey[key] != text) store.Set(key, text);
    }
    for (auto [key, field] : secrets) store.SetSecret(key, this->*field);
    std::error_code failure = store.Save();
    if (!failure) stored.byKey = texts;
    return failure;
}
