#include "editor/documents/dialog_blocks.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "editor/documents/source_words.h"
#include "editor/text/text_columns.h"
#include "platform/letter_case.h"

namespace {

const std::string insideProcedure(4, ' ');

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
    while (line-- > 0)  // without the line itself
        if (dividesProcedures(lines[line].text)) return beginsProcedure(lines[line].text);
    return false;
}

// The line behind the dialogs that begin a procedure.
std::size_t firstPlaceIn(const TextLines& lines, std::size_t procedure) {
    const std::size_t last = lines.Count() - 1;
    std::size_t line = procedure;
    while (line < last && endsWithContinuation(lines[line].text)) line++;
    line = std::min(line + 1, last);
    while (beginsDialog(lines[line].text)) {
        const std::optional<std::size_t> end = lastLineFrom(lines, line);
        if (!end || *end == last) break;
        line = *end + 1;
    }
    return line;
}

// The selection may end with the last line, or at the start of the next one.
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
    text.Select({{*first, 0}, lines.Clamped({*last + 1, 0})});
    return text.SelectedText();
}

std::string nameOfDialog(std::string_view block) {
    SourceWords words(block);
    return words.Take("begin") && words.Take("dialog") ? std::string(words.TakeName()) : "";
}

// The caret's line if it is in a procedure, else a line in Main or in the first procedure.
static std::size_t placeForNewDialog(const TextLines& lines, std::size_t caret) {
    if (isInProcedure(lines, caret)) return caret;
    std::optional<std::size_t> procedure;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        if (!beginsProcedure(lines[line].text)) continue;
        const bool isMain = beginsMain(lines[line].text);
        if (isMain || !procedure) procedure = line;
        if (isMain) break;
    }
    return procedure ? firstPlaceIn(lines, *procedure) : caret;
}

std::string indentForNewDialog(const TextLines& lines, std::size_t caretLine) {
    for (std::size_t line = caretLine;; line--) {
        const std::string& text = lines[line].text;
        const bool isBehind = line == caretLine && beginsWith(text, "end");  // the dialog goes before it
        if (!text.empty() && !isBehind) {
            const bool isInside = line != caretLine && dividesProcedures(text) && !beginsWith(text, "end");
            return std::string(indentOf(text)) + (isInside ? insideProcedure : "");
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

// Whether the macro has no procedure yet, which statements have to stand in.
static bool needsProcedure(const TextLines& lines) {
    for (std::size_t line = 0; line < lines.Count(); line++)
        if (dividesProcedures(lines[line].text)) return false;
    return true;
}

void putDialog(EditableText& text, const std::string& block) {
    const TextLines& lines = text.Lines();
    std::string written = block;
    if (isDialog(lines, text.Selection())) {
        // A dialog that was new to the dialog editor has no indent.
        const std::string former = text.SelectedText();
        if (indentOf(block).empty()) written = indentedBlock(block, std::string(indentOf(former)));
    } else if (needsProcedure(lines)) {
        written = "Sub Main\r\n" + indentedBlock(block, insideProcedure) + "End Sub\r\n";
    } else {
        text.MoveCaret({placeForNewDialog(lines, text.Caret().line), 0});
        written = indentedBlock(block, indentForNewDialog(lines, text.Caret().line));
    }
    const bool replacesLineEnd = text.Selection().end.column == 0;
    if (replacesLineEnd && !written.ends_with('\n')) written += "\r\n";
    std::size_t first = text.Selection().start.line;
    text.Replace(written);
    while (!beginsDialog(lines[first].text) && first < text.Caret().line) first++;
    text.MoveCaret({first, 0});
    findDialogDefinition(text);
}

TextLines linesWithDialog(const EditableText& text, const std::string& block) {
    EditableText copy;  // without the history, which may be long
    copy.rules = text.rules;
    copy.Lines() = text.Lines();
    copy.Select(text.Selection());
    putDialog(copy, block);
    return copy.Lines();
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
