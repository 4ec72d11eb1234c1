/*
 * Splits a dialog statement into keyword, type name and arguments, and edits single parts of its
 * text. Parse finds the parts in the copy from maskedStatement, whose positions also hold for
 * `source`, and keeps only offsets and argument indexes, through which the getters read the
 * source. The setters change the text through Replace, which parses again, so offsets, references
 * to arguments and string views taken before a change must not be used after it.
 */
#include "editor/dialog_editor/dialog_line.h"

#include <algorithm>
#include <charconv>

#include "editor/dialog_editor/macro_text.h"
#include "platform/letter_case.h"
#include "platform/macro_names.h"

// Parse points `kind` at this object for a statement that begins with Begin Dialog. Its width and
// height also stand in for a dialog size that is an expression.
static constexpr ControlKind dialogItself{
    .keyword = "Begin Dialog", .form = ControlKind::dialog, .width = 200, .height = 100, .text = "Dialog"};

// The whole argument must be a number: "-5" gives -5, while "60 + x", an empty argument or a
// number too large for int gives nothing.
static std::optional<int> numberIn(std::string_view written) {
    int value = 0;
    auto [end, error] = std::from_chars(written.data(), written.data() + written.size(), value);
    bool isNumber = error == std::errc() && end == written.data() + written.size();
    return isNumber ? std::optional(value) : std::nullopt;
}

static bool hasOpenQuote(const std::string& masked) {
    return std::ranges::count(masked, '"') % 2 != 0;
}

// The statements are cut without gaps, so their sources joined in order give back the text.
std::vector<DialogLine> DialogLine::Read(std::string_view text) {
    std::vector<DialogLine> lines;
    while (!text.empty()) {
        std::size_t size = maskedStatement(text).size();
        lines.emplace_back(std::string(text.substr(0, size)));
        text.remove_prefix(size);
    }
    return lines;
}

DialogLine::DialogLine(std::string writtenStatement) : source(std::move(writtenStatement)) {
    Parse();
}

void DialogLine::Rewrite(std::string writtenStatement) {
    source = std::move(writtenStatement);
    Parse();
}

std::string_view DialogLine::Indent() const {
    return std::string_view(source).substr(0, source.find_first_not_of(" \t"));
}

std::string_view DialogLine::End() const {
    std::string_view all = source;
    if (all.ends_with("\r\n")) return all.substr(all.size() - 2);
    bool hasEnd = all.ends_with('\n') || (all.ends_with(':') && maskedStatement(all).back() == ' ');
    return all.substr(all.size() - (hasEnd ? 1 : 0));
}

std::string_view DialogLine::Statement() const {
    std::string_view all = source;
    std::size_t indent = std::min(Indent().size(), all.size() - End().size());
    all = all.substr(indent, all.size() - indent - End().size());
    return all.substr(0, all.find_last_not_of(" \t") + 1);
}

void DialogLine::Parse() {
    std::string masked = maskedStatement(source);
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
        // A keyword of two words is covered as one part, so that SetKind replaces both. Otherwise
        // the second word is left to the arguments.
        keyword.size = second.start + second.size - keyword.start;
        behindKeyword = place;
    } else if (platform::equalNoCase(Written(keyword), "begin") &&
               platform::equalNoCase(Written(second), "dialog")) {
        kind = &dialogItself;
        typeName.start = std::min(masked.find_first_not_of(' ', place), masked.size());
        typeName.size = platform::macroNameAtStartOf(std::string_view(masked).substr(typeName.start)).size();
        // In "Begin Dialog 200, 100" the name goes right behind "Dialog". Replace adds a space
        // only before it, so a name put directly in front of the 200 would run into the number.
        if (typeName.size == 0) typeName.start = place;  // it was left out
        behindKeyword = typeName.start + typeName.size;
    }
    if (kind != &dialogItself && hasOpenQuote(masked)) kind = nullptr;  // the end of its text is unknown
    ParseArguments(masked, behindKeyword);
}

void DialogLine::ParseArguments(const std::string& masked, std::size_t start) {
    arguments.clear();
    while (kind && start < masked.size()) {
        std::size_t end = std::min(masked.find(',', start), masked.size());
        std::size_t first = std::min(masked.find_first_not_of(' ', start), end);
        std::size_t last = end;
        while (last > first && masked[last - 1] == ' ') last--;
        // An empty argument before a comma keeps its index: "10, , 60" has three arguments. Behind
        // the last comma an empty one is dropped.
        if (last > first || end < masked.size()) arguments.push_back({first, last - first});
        start = end + 1;
    }
    std::size_t count = arguments.size();
    // A last argument such as ".Name" is taken out of the count, so it isn't mistaken for a text
    // or for the fourth number of a dialog.
    field = count > 0 && masked[arguments.back().start] == '.' ? --count : none;
    std::size_t first =
        !kind || !kind->HasPlace() || (kind->form == ControlKind::dialog && count < 4) ? none : 0;
    measures = {none, none, none, none};
    // These indexes may lie behind the last argument of a short statement. Readers compare them
    // with arguments.size(), which also rules out `none`, the largest size_t.
    if (first == 0) measures = {0, 1, 2, 3};
    // With the arguments 200, 100, "Title" a dialog has fewer than four, so the width is argument
    // 0, the height 1 and the text 2. With four or more, the first two are x and y.
    if (kind && kind->form == ControlKind::dialog && first == none) measures = {none, none, 0, 1};
    text = none;
    std::size_t behindMeasures = measures[3] == none ? 0 : measures[3] + 1;
    if (kind && kind->HasText() && behindMeasures < count) text = behindMeasures;
}

// An expression without its line continuations.
std::string DialogLine::OnOneLine(Part part) const {
    const std::string masked = maskedStatement(source);
    std::string line;
    for (std::size_t place = part.start; place < part.start + part.size; place++)
        if (masked[place] != ' ' || !line.ends_with(' ')) line += masked[place] == ' ' ? ' ' : source[place];
    return line;
}

// The part is passed by value because it often comes from `arguments`, which Parse clears.
void DialogLine::Replace(Part part, std::string_view replacement) {
    const bool joinsWords = part.start > 0 && belongsToWord(source[part.start - 1]) && !replacement.empty() &&
                            belongsToWord(replacement.front());
    source.replace(part.start, part.size, (joinsWords ? " " : "") + std::string(replacement));
    Parse();
}

void DialogLine::InsertBehind(std::size_t argument, std::string_view inserted) {
    const Part& before = arguments[argument];
    Replace({before.start + before.size, 0}, ", " + std::string(inserted));
}

void DialogLine::RemoveArgument(std::size_t argument) {
    const Part& part = arguments[argument];
    // The comma before the argument goes with it: "10, 20, .A" without its name becomes "10, 20".
    std::size_t start =
        argument > 0 ? arguments[argument - 1].start + arguments[argument - 1].size : part.start;
    Replace({start, part.start + part.size - start}, "");
}

void DialogLine::CompleteDialog(std::string_view name, int width, int height) {
    if (typeName.size == 0) SetName(name);
    if (!arguments.empty()) return;
    // If SetName has run, it has parsed again, so typeName already ends behind the new name.
    Replace({typeName.start + typeName.size, 0}, ' ' + std::to_string(width) + ", " + std::to_string(height));
}

std::optional<int> DialogLine::Number(Measure measure) const {
    std::size_t argument = measures[std::size_t(measure)];
    return argument < arguments.size() ? numberIn(Written(arguments[argument])) : std::nullopt;
}

bool DialogLine::SetNumber(Measure measure, int value) {
    std::optional<int> before = Number(measure);
    // An equal value leaves the source alone, so "010" stays as written when 10 is set.
    if (before && *before != value) Replace(arguments[measures[std::size_t(measure)]], std::to_string(value));
    return before.has_value();
}

std::optional<std::string> DialogLine::Text() const {
    // A dialog without a title has an empty text instead of none, which lets SetText insert one
    // behind the height.
    if (text == none) return kind && kind->form == ControlKind::dialog ? std::optional("") : std::nullopt;
    return unquoted(OnOneLine(arguments[text]));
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
    // ParseArguments sets `text` only for a known kind, so `kind` isn't null behind the first
    // check.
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
        // `field` is valid here: without one, Field() is empty and the comparison above has
        // already returned.
        RemoveArgument(field);
    } else if (field != none) {
        Replace(arguments[field], '.' + std::string(name));
    } else if (!arguments.empty()) {
        InsertBehind(arguments.size() - 1, '.' + std::string(name));
    } else {
        Replace({keyword.start + keyword.size, 0}, " ." + std::string(name));
    }
}

// In a dialog the last argument with a dot is its function, so the name is read from the type name
// instead.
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

bool DialogLine::IsNamedByKind() const {
    const std::string name = Name();
    if (!kind) return false;
    const std::string_view word = kind->form == ControlKind::dialog ? "UserDialog" : kind->Word();
    return name.starts_with(word) && name.find_first_not_of("0123456789", word.size()) == std::string::npos;
}

// A default name such as "TextBox1" is removed if the new kind needs none.
bool DialogLine::SetKind(const ControlKind& other) {
    auto count = [this] { return arguments.size() - (field == none ? 0 : 1); };  // without the name
    if (!kind || !kind->IsOnCanvas() || count() < 4) return false;
    const ControlKind& before = *kind;
    // If the text can't stay, the arguments behind the four numbers are removed from the back.
    // With 10, 20, 60, 12, "a", 0, .P the indexes 5 and 4 go, and the name remains as index 4.
    bool keepsText = before.HasText() && other.HasText() && before.HasItems() == other.HasItems() &&
                     before.form == other.form;
    while (!keepsText && count() > 4) RemoveArgument(count() - 1);
    if (!other.HasValue() && IsNamedByKind()) SetField("");
    Replace(keyword, other.keyword);
    if (count() < 4) return false;
    if (!keepsText && other.HasText())
        InsertBehind(3, quoted(other.text) + (other.form == ControlKind::picture ? ", 0" : ""));
    return true;
}

void DialogLine::ReplaceExpressions(const std::array<int, 4>& numbers) {
    for (std::size_t i = 0; i < measures.size(); i++)
        if (measures[i] < arguments.size() && !Number(Measure(i)))
            Replace(arguments[measures[i]], std::to_string(numbers[i]));
    if (text == none) return;
    // An array name or expression such as Items becomes the text "Items".
    if (!Text()) Replace(arguments[text], quoted(OnOneLine(arguments[text])));
    // The comparison with `field` keeps the name from being overwritten if it follows the text
    // directly.
    if (kind->form == ControlKind::picture && text + 1 < arguments.size() && text + 1 != field)
        Replace(arguments[text + 1], "0");
}
