#include "editor/dialog_editor/dialog_block.h"

#include <orx_windows.h>

#include <algorithm>
#include <utility>

static constexpr const char* newDialog =
    "Begin Dialog UserDialog 200, 100, \"Dialog\"\r\n"
    "    OKButton 106, 80, 42, 14\r\n"
    "    CancelButton 152, 80, 42, 14\r\n"
    "End Dialog\r\n";

static bool isContinued(std::string_view line) {
    std::size_t last = line.find_last_not_of(" \t\r\n");
    return last != std::string_view::npos && last > 0 && line[last] == '_' &&
           (line[last - 1] == ' ' || line[last - 1] == '\t');
}

DialogBlock::DialogBlock(const std::string& written) {
    const std::string text = written.find_first_not_of(" \t\r\n") == std::string::npos ? newDialog : written;
    std::string line;
    for (std::size_t start = 0; start < text.size();) {
        std::size_t end = text.find('\n', start);
        end = end == std::string::npos ? text.size() : end + 1;
        std::string piece = text.substr(start, end - start);
        line += piece;
        start = end;
        if (isContinued(piece) && start < text.size()) continue;
        lines.emplace_back(std::move(line));
        line.clear();
    }
}

std::string DialogBlock::Text() const {
    std::string text;
    for (const DialogLine& line : lines) text += line.Source();
    return text;
}

std::string DialogBlock::UnusedName(const std::string& beginning) const {
    for (int number = 1;; number++) {
        std::string name = beginning + std::to_string(number);
        if (std::ranges::find(lines, name, &DialogLine::Name) == lines.end()) return name;
    }
}

std::size_t DialogBlock::Add(const ControlKind& kind, int x, int y) {
    auto isOption = [](const DialogLine& line) {
        return line.Kind() && line.Kind()->control == ORX_OPTION_BUTTON;
    };
    if (kind.control == ORX_OPTION_BUTTON && std::ranges::none_of(lines, isOption))
        Add(*findControlKind("OptionGroup"), 0, 0);

    std::size_t place = lines.size() > 1 ? lines.size() - 1 : 1;  // before "End Dialog"
    const std::string& above = lines[place - 1].Source();
    std::string indent = place > 1 ? above.substr(0, above.find_first_not_of(" \t")) : "    ";
    std::string lineEnd = lines.front().Source().ends_with("\r\n") ? "\r\n" : "\n";

    std::string line = indent + std::string(kind.keyword);
    std::string divider = " ";
    auto addArgument = [&](const std::string& argument) { line += std::exchange(divider, ", ") + argument; };
    if (kind.HasPlace())
        for (int number : {x, y, kind.width, kind.height}) addArgument(std::to_string(number));
    if (kind.HasText()) addArgument('"' + std::string(kind.text) + '"');
    if (kind.form == ControlKind::picture) addArgument("0");
    bool isAnswer = kind.form != ControlKind::caption && kind.control != ORX_LABEL &&
                    kind.control != ORX_GROUP_BOX && kind.control != ORX_OK_BUTTON &&
                    kind.control != ORX_CANCEL_BUTTON;
    if (isAnswer) {
        std::string name(kind.keyword.substr(0, kind.keyword.find(' ')));
        addArgument('.' + UnusedName(name));
    }
    lines.emplace(lines.begin() + long(place), line + lineEnd);
    return place;
}

void DialogBlock::Remove(std::size_t line) {
    if (line > 0 && line + 1 < lines.size()) lines.erase(lines.begin() + long(line));
}
