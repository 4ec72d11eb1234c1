#include "editor/documents/dialog_blocks.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "editor/documents/source_words.h"
#include "platform/letter_case.h"

namespace {

bool beginsWith(std::string_view line, std::string_view first, std::string_view second = "") {
    SourceWords words(line);
    return words.Take(first) && (second.empty() || words.Take(second));
}

bool beginsDialog(std::string_view line) {
    return beginsWith(line, "begin", "dialog");
}
bool endsDialog(std::string_view line) {
    return beginsWith(line, "end", "dialog");
}
bool dividesProcedures(std::string_view line) {
    SourceWords words(line);
    words.Take("end");
    return words.TakeProcedure();
}

std::optional<std::size_t> firstLineAround(const TextLines& lines, std::size_t caret) {
    for (std::size_t line = caret;; line--) {
        const std::string& text = lines[line].text;
        if (beginsDialog(text)) return line;
        if (dividesProcedures(text) || (line != caret && endsDialog(text)) || line == 0) return {};
    }
}

std::optional<std::size_t> lastLineFrom(const TextLines& lines, std::size_t first) {
    for (std::size_t line = first + 1; line < lines.Count(); line++) {
        if (endsDialog(lines[line].text)) return line;
        if (dividesProcedures(lines[line].text) || beginsDialog(lines[line].text)) return {};
    }
    return {};
}

bool beginsProcedure(std::string_view line) {
    return dividesProcedures(line) && !beginsWith(line, "end");
}

bool isInProcedure(const TextLines& lines, std::size_t line) {
    while (line-- > 0)  // what the line itself begins or ends lies behind its start
        if (dividesProcedures(lines[line].text)) return beginsProcedure(lines[line].text);
    return false;
}

// Behind the dialogs that begin the procedure.
std::size_t firstPlaceIn(const TextLines& lines, std::size_t procedure) {
    const std::size_t last = lines.Count() - 1;
    std::size_t line = procedure;
    while (line < last && goesOnBelow(lines[line].text)) line++;
    line = std::min(line + 1, last);
    while (beginsDialog(lines[line].text)) {
        const std::optional<std::size_t> end = lastLineFrom(lines, line);
        if (!end || *end == last) break;
        line = *end + 1;
    }
    return line;
}

std::string procedureBegunBy(std::string_view line) {
    SourceWords words(line);
    return words.TakeProcedure() ? std::string(words.TakeName()) : "";
}

// The last line counts also when only its start is selected.
bool isDialog(const TextLines& lines, TextRange range) {
    if (range.IsEmpty()) return false;
    std::size_t last = range.end.column == 0 ? range.end.line - 1 : range.end.line;
    std::string_view first = lines[range.start.line].text;
    return beginsDialog(first.substr(range.start.column)) && endsDialog(lines[last].text);
}

}  // namespace

std::string unfinishedDialogAt(const EditableText& text) {
    const std::optional<std::size_t> first = firstLineAround(text.Lines(), text.Caret().line);
    const bool isUnfinished =
        first && !lastLineFrom(text.Lines(), *first) && !isDialog(text.Lines(), text.Selection());
    return isUnfinished ? text.Lines()[*first].text : "";
}

std::string findDialogDefinition(EditableText& text) {
    const TextLines& lines = text.Lines();
    if (isDialog(lines, text.Selection())) return text.SelectedText();
    std::size_t caret = text.Caret().line;
    std::optional<std::size_t> first = firstLineAround(lines, caret);
    std::optional<std::size_t> last = first ? lastLineFrom(lines, *first) : std::nullopt;
    if (!last) {
        text.MoveCaret({caret, 0});
        return "";
    }
    text.Select({{*first, 0}, lines.Limited({*last + 1, 0})});
    return text.SelectedText();
}

std::string nameOfDialog(std::string_view block) {
    SourceWords words(block);
    return words.Take("begin") && words.Take("dialog") ? std::string(words.TakeName()) : "";
}

std::vector<WrittenDialog> dialogsNamed(const TextLines& lines, std::string_view name) {
    std::vector<WrittenDialog> dialogs;
    std::string procedure;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        const std::string& text = lines[line].text;
        if (dividesProcedures(text)) procedure = procedureBegunBy(text);
        if (!beginsDialog(text) || !platform::equalNoCase(nameOfDialog(text), name)) continue;
        if (const std::optional<std::size_t> last = lastLineFrom(lines, line))
            dialogs.push_back({line, procedure, lines.TextIn({{line, 0}, lines.Limited({*last + 1, 0})})});
    }
    return dialogs;
}

// The best is the preferred one, then Main, and then the first.
static std::size_t placeInProcedure(const TextLines& lines, std::size_t otherwise,
                                    std::string_view preferred = {},
                                    const std::vector<WrittenDialog>& namesakes = {}) {
    int best = 0;
    std::size_t procedure = 0;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        if (!beginsProcedure(lines[line].text)) continue;
        const std::string name = procedureBegunBy(lines[line].text);
        const bool isTaken = std::ranges::any_of(namesakes, [&](const WrittenDialog& dialog) {
            return platform::equalNoCase(dialog.procedure, name);
        });
        const int worth = isTaken                                  ? 0
                          : platform::equalNoCase(name, preferred) ? 3
                          : platform::equalNoCase(name, "main")    ? 2
                                                                   : 1;
        if (worth > best) procedure = line;
        best = std::max(best, worth);
    }
    return best > 0 ? firstPlaceIn(lines, procedure) : otherwise;
}

std::size_t placeForNewDialog(const TextLines& lines, std::size_t caret) {
    return isInProcedure(lines, caret) ? caret : placeInProcedure(lines, caret);
}

std::size_t placeForFormerDialog(const TextLines& lines, std::string_view name, std::string_view procedure) {
    if (procedure.empty()) return 0;
    return placeInProcedure(lines, placeInProcedure(lines, 0), procedure, dialogsNamed(lines, name));
}

void replaceDialogDefinition(EditableText& text, std::string_view block) {
    std::size_t first = text.Selection().start.line;
    text.Replace(block);
    while (!beginsDialog(text.Lines()[first].text) && first < text.Caret().line) first++;
    text.MoveCaret({first, 0});
    findDialogDefinition(text);
}

std::string indentForNewDialog(const TextLines& lines, std::size_t caretLine) {
    for (std::size_t line = caretLine;; line--) {
        const std::string& text = lines[line].text;
        const bool isBehind = line == caretLine && beginsWith(text, "end");  // the block goes before it
        if (!text.empty() && !isBehind) {
            const bool isInside = line != caretLine && dividesProcedures(text) && !beginsWith(text, "end");
            const std::size_t blanks = std::min(text.find_first_not_of(' '), text.size());
            return std::string(blanks + (isInside ? insideProcedure.size() : 0), ' ');
        }
        if (line == 0) return "";
    }
}

std::string indentedBlock(std::string_view block, const std::string& indent) {
    std::string indented;
    while (!block.empty()) {
        const std::size_t size = std::min(block.find('\n'), block.size() - 1) + 1;
        indented += indent;
        indented += block.substr(0, size);
        block.remove_prefix(size);
    }
    return indented;
}

bool hasProcedures(const TextLines& lines) {
    for (std::size_t line = 0; line < lines.Count(); line++)
        if (dividesProcedures(lines[line].text)) return true;
    return false;
}

std::string procedureAround(std::string_view block) {
    const bool isIndented = block.starts_with(' ');  // it comes from another procedure
    return "Sub Main\r\n" + indentedBlock(block, isIndented ? "" : insideProcedure) + "End Sub\r\n";
}

std::string nameForNewDialog(const TextLines& lines) {
    std::vector<std::string> names;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        if (std::string taken = nameOfDialog(lines[line].text); !taken.empty()) names.push_back(taken);
    }
    std::string name = "UserDialog";
    auto isName = [&](const std::string& other) { return platform::equalNoCase(other, name); };
    for (int number = 2; std::ranges::any_of(names, isName); number++)
        name = "UserDialog" + std::to_string(number);
    return name;
}
