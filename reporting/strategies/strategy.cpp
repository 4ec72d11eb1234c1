/*
 * Reads strategies from the SQL files in the user's settings, with kind and description from the
 * first line and the name from the file. Files that can't be read or whose first line doesn't fit
 * are left out without an error, so that they don't hide the others.
 */
#include "reporting/strategies/strategy.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>
#include <utility>

#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/settings.h"
#include "reporting/universe/names.h"

namespace reporting {

namespace {

constexpr std::string_view extension = ".sql", comment = "--";

constexpr std::array<std::pair<std::string_view, StrategyKind>, 3> kindWords = {{
    {"objects", StrategyKind::objects},
    {"joins", StrategyKind::joins},
    {"tables", StrategyKind::tables},
}};

// Nothing: the first line names no kind of strategy.
std::optional<Strategy> readStrategy(std::string name, const std::string& text) {
    std::string_view line = std::string_view(text).substr(0, text.find('\n'));
    // The first colon ends the kind; later ones belong to the description.
    std::size_t colon = line.find(':');
    if (!line.starts_with(comment) || colon == line.npos) return std::nullopt;
    std::string word = withoutOuterBlanks(line.substr(comment.size(), colon - comment.size()));
    auto known = std::ranges::find_if(
        kindWords, [&](const auto& kind) { return platform::equalNoCase(kind.first, word); });
    if (known == kindWords.end()) return std::nullopt;
    // The whole text is the query. Its first line can stay, as it is an SQL comment.
    return Strategy{known->second, std::move(name), withoutOuterBlanks(line.substr(colon + 1)), text};
}

}  // namespace

std::vector<Strategy> readStrategies() {
    std::string folder = platform::settingsFolder() + "/strategies";
    std::vector<Strategy> strategies;
    for (const std::string& file : platform::namesIn(folder)) {
        if (!file.ends_with(extension)) continue;
        std::optional<std::string> text = platform::readWholeFile(folder + '/' + file);
        if (!text) continue;
        // "orders.sql" gives the name "orders", by which StrategyRunner::Find looks for it.
        if (auto strategy = readStrategy(file.substr(0, file.size() - extension.size()), *text))
            strategies.push_back(std::move(*strategy));
    }
    std::ranges::sort(strategies, {}, &Strategy::name);
    return strategies;
}

}  // namespace reporting
