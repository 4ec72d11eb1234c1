/*
 * Finds the dialog definition around the caret by reading the lines up to its begin and down to
 * its end, and replaces or inserts such a block. The selection links the steps:
 * findDialogDefinition selects the whole block, putDialog replaces what is selected and then
 * selects the result again. Without a dialog the caret goes to the start of its line, where
 * putDialog inserts. The search stops at the borders of procedures, so a dialog with a missing end
 * doesn't reach into the next one.
 */
#include "editor/documents/dialog_blocks.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "editor/documents/source_words.h"
#include "editor/text/text_columns.h"
#include "platform/letter_case.h"

namespace {

bool beginsDialog(std::string_view line) {
    SourceWords words(line);
    return words.Take("begin") && words.Take("dialog");
}

bool endsDialog(std::string_view line) {
    SourceWords words(line);
    return words.Take("end") && words.Take("dialog");
}

bool dividesProcedures(std::string_view line) {
    SourceWords words(line);
    // The result doesn't matter: with or without "End" in front, the line is a border, as "Sub
    // Main" and "End Sub" are.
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
        // A second begin before any end shows that the first dialog is unfinished.
        if (dividesProcedures(lines[line].text) || beginsDialog(lines[line].text)) return {};
    }
    return {};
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
    // Takes the line end of "End Dialog" along. Clamped covers a dialog on the last line, which
    // has no next line.
    text.Select({{*first, 0}, lines.Clamped({*last + 1, 0})});
    return text.SelectedText();
}

std::string nameOfDialog(std::string_view block) {
    SourceWords words(block);
    return words.Take("begin") && words.Take("dialog") ? std::string(words.TakeName()) : "";
}

std::string indentedBlock(std::string_view block, const std::string& indent) {
    std::string indented;
    while (!block.empty()) {
        // Without a line end, find gives npos and the minimum takes the whole rest. An empty block
        // never gets here, so size() - 1 can't wrap.
        const std::size_t size = std::min(block.find('\n'), block.size() - 1) + 1;
        indented += indent;
        indented += block.substr(0, size);
        block.remove_prefix(size);
    }
    return indented;
}

void putDialog(EditableText& text, const std::string& block) {
    const TextRange place = text.Selection();
    const std::string former = place.IsEmpty() ? text.Lines()[place.start.line].text : text.SelectedText();
    // A new dialog has no indent in the dialog editor.
    std::string written =
        indentOf(block).empty() ? indentedBlock(block, std::string(indentOf(former))) : block;
    // Otherwise the following line would be joined to "End Dialog".
    if (place.end.column == 0 && !written.ends_with('\n')) written += "\r\n";
    text.Replace(written);
    text.MoveCaret({place.start.line, 0});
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

// Counts up until no dialog has the name, ignoring case: with UserDialog and userdialog2 present
// it returns UserDialog3.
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
