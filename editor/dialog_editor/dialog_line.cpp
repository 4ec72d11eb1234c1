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
bool isBlank(char character) {
    return character == ' ' || character == '\t' || character == '\r';
}

// The first statement of a text, up to its end. Only what divides its parts is left: texts and what stands in
// brackets are filled, a comment and the end of a continued line are blank.
class MaskedStatement {
public:
    explicit MaskedStatement(std::string_view macroText) : text(macroText) {
        while (masked.size() < text.size() && !hasEnded) Take(text[masked.size()]);
    }
    std::string masked;

private:
    void Take(char character) {
        std::size_t place = masked.size();
        if (character == '\n') {
            hasEnded = true;
            masked += ' ';
        } else if (character == '"') {
            isQuoted = !isQuoted;
            masked += '"';
        } else if (isQuoted) {
            masked += 'x';
        } else if (character == '\'' || IsRemark(place)) {
            Blank(std::min(text.find('\n', place), text.size()));
        } else if (character == '_' && place > 0 && isBlank(text[place - 1]) && ContinuedAt(place)) {
            Blank(ContinuedAt(place));
        } else if (character == ':' && depth == 0) {
            hasEnded = true;
            masked += ' ';
        } else {
            depth += character == '(' ? 1 : character == ')' ? -1 : 0;
            masked += isBlank(character) ? ' ' : depth > 0 && character == ',' ? 'x' : character;
        }
    }

    void Blank(std::size_t end) { masked.resize(end, ' '); }

    bool IsRemark(std::size_t place) const {
        bool isFirst = masked.find_first_not_of(' ') == std::string::npos;
        return isFirst && platform::equalNoCase(text.substr(place, 3), "rem") &&
               (place + 3 >= text.size() || isBlank(text[place + 3]) || text[place + 3] == '\n');
    }

    // Behind the line end, or 0: at most a comment may stand before it.
    std::size_t ContinuedAt(std::size_t underscore) const {
        std::size_t end = text.find('\n', underscore);
        std::size_t next = std::min(text.find_first_not_of(" \t\r", underscore + 1), text.size());
        bool isLast = end != std::string_view::npos && (next == end || text[next] == '\'');
        return isLast ? end + 1 : 0;
    }

    std::string_view text;
    bool isQuoted = false, hasEnded = false;
    int depth = 0;
};

// Macros' editors turn tabs into spaces, so that a tab is written as what it is.
constexpr std::string_view writtenTab = "Chr$(9)";

std::string quoted(std::string_view text) {
    std::string result = "\"";
    for (char character : text) {
        if (character == '\t') {
            result += "\" + " + std::string(writtenTab) + " + \"";
        } else {
            result.append(character == '"' ? 2 : 1, character);
        }
    }
    return result + '"';
}

// Texts in quotes, with tabs between them. Nothing: another expression.
std::optional<std::string> unquoted(std::string_view written) {
    std::string text;
    while (written.starts_with('"')) {
        written.remove_prefix(1);
        while (!written.empty() && (written[0] != '"' || written.substr(1).starts_with('"'))) {
            text += written[0];
            written.remove_prefix(written[0] == '"' ? 2 : 1);
        }
        if (written.empty()) return {};
        written.remove_prefix(1);
        if (written.empty()) return text;
        std::string_view next = written.substr(std::min(written.find('"'), written.size()));
        std::string between;
        for (char character : written.substr(0, written.size() - next.size()))
            if (!isBlank(character)) between += platform::toLower(character);
        if (between != "+chr$(9)+" && between != "&chr$(9)&" && between != "+chr(9)+" &&
            between != "&chr(9)&")
            return {};
        text += '\t';
        written = next;
    }
    return {};
}

}  // namespace

bool isName(std::string_view text) {
    return !text.empty() && isLetter(text.front()) && std::ranges::all_of(text, belongsToWord);
}

std::vector<DialogLine> DialogLine::Read(std::string_view text) {
    std::vector<DialogLine> lines;
    while (!text.empty()) {
        std::size_t size = MaskedStatement(text).masked.size();
        lines.emplace_back(std::string(text.substr(0, size)));
        text.remove_prefix(size);
    }
    return lines;
}

DialogLine::DialogLine(std::string writtenStatement) : source(std::move(writtenStatement)) {
    Parse();
}

std::string_view DialogLine::Indent() const {
    return std::string_view(source).substr(0, source.find_first_not_of(" \t"));
}

std::string_view DialogLine::End() const {
    std::string_view all = source;
    if (all.ends_with("\r\n")) return all.substr(all.size() - 2);
    bool hasEnd = all.ends_with('\n') || (all.ends_with(':') && MaskedStatement(all).masked.back() == ' ');
    return all.substr(all.size() - (hasEnd ? 1 : 0));
}

std::string_view DialogLine::Statement() const {
    std::string_view all = source;
    std::size_t indent = std::min(Indent().size(), all.size() - End().size());
    all = all.substr(indent, all.size() - indent - End().size());
    return all.substr(0, all.find_last_not_of(" \t") + 1);
}

void DialogLine::Parse() {
    std::string masked = MaskedStatement(source).masked;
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
    return unquoted(Written(arguments[text]));
}

bool DialogLine::SetText(std::string_view changed) {
    std::optional<std::string> before = Text();
    if (!before && Array().empty()) return false;
    if (before && *before == changed) return true;
    if (text != none) {
        Replace(arguments[text], quoted(changed));
    } else if (measures[3] < arguments.size()) {
        InsertBehind(measures[3], quoted(changed));
    }
    return true;
}

std::string DialogLine::Array() const {
    if (text == none || !kind->HasItems()) return "";
    std::string_view written = Written(arguments[text]);
    return isName(written) ? std::string(written) : "";
}

bool DialogLine::SetArray(std::string_view name) {
    if (text == none || !kind->HasItems() || (!Text() && Array().empty())) return false;
    if (name != Array()) Replace(arguments[text], name);
    return true;
}

std::string DialogLine::Field() const {
    return field == none ? "" : std::string(Written(arguments[field]).substr(1));
}

void DialogLine::SetField(std::string_view name) {
    if (name == Field()) return;
    if (name.empty()) {
        RemoveArgument(field);
    } else if (field != none) {
        Replace(arguments[field], '.' + std::string(name));
    } else if (!arguments.empty()) {
        InsertBehind(arguments.size() - 1, '.' + std::string(name));
    } else {
        Replace({keyword.start + keyword.size, 0}, " ." + std::string(name));
    }
}

std::string DialogLine::Name() const {
    return kind && kind->form == ControlKind::dialog ? std::string(Written(typeName)) : Field();
}

void DialogLine::SetName(std::string_view name) {
    if (kind && kind->form == ControlKind::dialog) {
        Replace(typeName, name);
    } else {
        SetField(name);
    }
}

std::string DialogLine::Function() const {
    return kind && kind->form == ControlKind::dialog ? Field() : "";
}

void DialogLine::SetFunction(std::string_view name) {
    if (kind && kind->form == ControlKind::dialog) SetField(name);
}

// A name that only says the kind goes with it, unless the new kind needs one.
bool DialogLine::SetKind(const ControlKind& other) {
    if (!kind || !kind->IsOnCanvas() || arguments.size() < 4) return false;
    const ControlKind& before = *kind;
    bool keepsText = before.HasText() && other.HasText() && before.HasItems() == other.HasItems() &&
                     before.form == other.form;
    if (!keepsText) {
        std::size_t last = arguments.size() - (field == none ? 0 : 1);
        while (last > 4) RemoveArgument(--last);
    }
    std::string_view word = before.keyword.substr(0, before.keyword.find(' '));
    if (!other.HasValue() && Name().starts_with(word) &&
        Name().find_first_not_of("0123456789", word.size()) == std::string::npos)
        SetField("");
    Replace(keyword, other.keyword);
    if (!keepsText && other.HasText())
        InsertBehind(3, quoted(other.text) + (other.form == ControlKind::picture ? ", 0" : ""));
    return true;
}

void DialogLine::ReplaceExpressions(const std::array<int, 4>& numbers) {
    for (std::size_t i = 0; i < measures.size(); i++)
        if (measures[i] < arguments.size() && !Number(Measure(i)))
            Replace(arguments[measures[i]], std::to_string(numbers[i]));
    if (text == none) return;
    if (!Text()) Replace(arguments[text], quoted(std::string(Written(arguments[text]))));
    if (kind->form == ControlKind::picture && text + 1 < arguments.size() && text + 1 != field)
        Replace(arguments[text + 1], "0");
}
