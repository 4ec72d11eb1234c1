#include "editor/dialog_editor/dialog_line.h"

#include <algorithm>
#include <charconv>

#include "platform/letter_case.h"

namespace {

constexpr ControlKind dialogItself{"Begin Dialog", ControlKind::dialog};

bool isLetter(char character) {
    return (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z');
}
bool belongsToWord(char character) {
    return isLetter(character) || (character >= '0' && character <= '9') || character == '_';
}

// The line in which only what divides its parts is left: texts and brackets are filled, a comment is gone.
std::string maskedLine(std::string_view line) {
    std::string masked(line);
    bool isQuoted = false;
    int depth = 0;
    for (std::size_t i = 0; i < masked.size(); i++) {
        char& character = masked[i];
        if (character == '"') {
            isQuoted = !isQuoted;
        } else if (isQuoted) {
            character = 'x';
        } else if (character == '\'') {
            std::size_t end = std::min(masked.find_first_of("\r\n", i), masked.size());
            std::fill(masked.begin() + long(i), masked.begin() + long(end), ' ');
        } else if (character == '\t' || character == '\r' || character == '\n') {
            character = ' ';
        } else if (character == '_' && (i == 0 || masked[i - 1] == ' ') &&
                   line.find_first_not_of(" \t", i + 1) == line.find_first_of("\r\n", i + 1)) {
            character = ' ';
        } else if (character == '(') {
            depth++;
        } else if (character == ')') {
            depth--;
        } else if (depth > 0 && character == ',') {
            character = 'x';
        }
    }
    return masked;
}

std::string quoted(std::string_view text) {
    std::string result = "\"";
    for (char character : text) result.append(character == '"' ? 2 : 1, character);
    return result + '"';
}

}  // namespace

DialogLine::DialogLine(std::string writtenLine) : source(std::move(writtenLine)) {
    Parse();
}

void DialogLine::Parse() {
    std::string masked = maskedLine(source);
    std::size_t place = 0;
    auto takeWord = [&] {
        std::size_t start = std::min(masked.find_first_not_of(' ', place), masked.size());
        place = start;
        while (place < masked.size() && belongsToWord(masked[place])) place++;
        return Part{start, place - start};
    };
    keyword = takeWord();
    std::size_t behindKeyword = place;
    Part second = takeWord();
    kind = findControlKind(Written(keyword), Written(second));
    if (kind && kind->keyword.find(' ') != std::string_view::npos) {
        keyword.size = second.start + second.size - keyword.start;
        behindKeyword = place;
    } else if (!kind && platform::equalNoCase(Written(keyword), "begin")) {
        kind = &dialogItself;
        typeName = takeWord();
        behindKeyword = place;
    }
    ParseArguments(masked, behindKeyword);
}

void DialogLine::ParseArguments(const std::string& masked, std::size_t start) {
    arguments.clear();
    while (kind && start < masked.size()) {
        std::size_t end = std::min(masked.find(',', start), masked.size());
        std::size_t first = std::min(masked.find_first_not_of(' ', start), end);
        std::size_t last = end;
        while (last > first && masked[last - 1] == ' ') last--;
        if (last > first || end < masked.size()) arguments.push_back({first, last - first});
        start = end + 1;
    }
    std::size_t count = arguments.size();
    field = count > 0 && masked[arguments.back().start] == '.' ? --count : none;
    std::size_t first =
        !kind || !kind->HasPlace() || (kind->form == ControlKind::dialog && count < 4) ? none : 0;
    measures = {none, none, none, none};
    if (first == 0) measures = {0, 1, 2, 3};
    if (kind && kind->form == ControlKind::dialog && first == none) measures = {none, none, 0, 1};
    text = none;
    std::size_t behindMeasures = measures[3] == none ? 0 : measures[3] + 1;
    if (kind && kind->HasText() && behindMeasures < count) text = behindMeasures;
}

void DialogLine::Replace(Part part, std::string_view replacement) {
    source.replace(part.start, part.size, replacement);
    Parse();
}

void DialogLine::InsertBehind(std::size_t argument, std::string_view inserted) {
    const Part& before = arguments[argument];
    Replace({before.start + before.size, 0}, ", " + std::string(inserted));
}

void DialogLine::RemoveArgument(std::size_t argument) {
    const Part& part = arguments[argument];
    std::size_t start =
        argument > 0 ? arguments[argument - 1].start + arguments[argument - 1].size : part.start;
    Replace({start, part.start + part.size - start}, "");
}

std::optional<int> DialogLine::Number(Measure measure) const {
    std::size_t argument = measures[std::size_t(measure)];
    if (argument >= arguments.size()) return {};
    std::string_view written = Written(arguments[argument]);
    int value = 0;
    auto [end, error] = std::from_chars(written.data(), written.data() + written.size(), value);
    bool isNumber = error == std::errc() && end == written.data() + written.size();
    return isNumber ? std::optional(value) : std::nullopt;
}

bool DialogLine::SetNumber(Measure measure, int value) {
    std::optional<int> before = Number(measure);
    if (before && *before != value) Replace(arguments[measures[std::size_t(measure)]], std::to_string(value));
    return before.has_value();
}

std::optional<std::string> DialogLine::Text() const {
    if (text == none) return kind && kind->form == ControlKind::dialog ? std::optional("") : std::nullopt;
    std::string_view written = Written(arguments[text]);
    if (written.size() < 2 || written.front() != '"' || written.back() != '"') return {};
    written = written.substr(1, written.size() - 2);
    std::string result;
    for (std::size_t i = 0; i < written.size(); i++) {
        if (written[i] == '"' && (++i == written.size() || written[i] != '"')) return {};  // several texts
        result += written[i];
    }
    return result;
}

bool DialogLine::SetText(std::string_view changed) {
    std::optional<std::string> before = Text();
    if (!before || changed.find_first_of("\r\n") != std::string_view::npos) return false;
    if (*before == changed) return true;
    if (text != none) {
        Replace(arguments[text], quoted(changed));
    } else if (measures[3] < arguments.size()) {
        InsertBehind(measures[3], quoted(changed));
    }
    return true;
}

std::string DialogLine::Name() const {
    if (kind && kind->form == ControlKind::dialog) return std::string(Written(typeName));
    return field == none ? "" : std::string(Written(arguments[field]).substr(1));
}

bool DialogLine::SetName(std::string_view name) {
    if (!kind || kind->form == ControlKind::caption) return false;
    if (name == Name()) return true;
    bool isNeeded = !kind->IsOnCanvas();
    bool isWord = !name.empty() && isLetter(name.front()) && std::ranges::all_of(name, belongsToWord);
    if (name.empty() ? isNeeded : !isWord) return false;
    if (kind->form == ControlKind::dialog) {
        Replace(typeName, name);
    } else if (name.empty()) {
        RemoveArgument(field);
    } else if (field != none) {
        Replace(arguments[field], '.' + std::string(name));
    } else if (!arguments.empty()) {
        InsertBehind(arguments.size() - 1, '.' + std::string(name));
    }
    return true;
}

bool DialogLine::SetKind(const ControlKind& other) {
    if (!kind || !kind->IsOnCanvas() || !other.IsOnCanvas() || arguments.size() < 4) return false;
    bool hadPicture = kind->form == ControlKind::picture;
    if (hadPicture != (other.form == ControlKind::picture)) {
        if (hadPicture && text != none && text + 1 < arguments.size() && text + 1 != field)
            RemoveArgument(text + 1);
        if (!hadPicture && text != none) InsertBehind(text, "0");
    }
    if (text != none && !other.HasText()) RemoveArgument(text);
    if (text == none && other.HasText())
        InsertBehind(3, quoted(other.text) + (other.form == ControlKind::picture ? ", 0" : ""));
    Replace(keyword, other.keyword);
    return true;
}
