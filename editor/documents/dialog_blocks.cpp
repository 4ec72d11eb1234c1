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
    while (line < last && lines[line].text.ends_with(" _")) line++;
    line = std::min(line + 1, last);
    while (beginsDialog(lines[line].text)) {
        const std::optional<std::size_t> end = lastLineFrom(lines, line);
        if (!end || *end == last) break;
        line = *end + 1;
    }
    return line;
}

std::size_t placeForNewDialog(const TextLines& lines, std::size_t caret) {
    if (isInProcedure(lines, caret)) return caret;
    std::optional<std::size_t> procedure;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        if (beginsMain(lines[line].text)) return firstPlaceIn(lines, line);
        if (!procedure && beginsProcedure(lines[line].text)) procedure = line;
    }
    return procedure ? firstPlaceIn(lines, *procedure) : caret;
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

void findDialogAgain(EditableText& text, std::string_view name) {
    const TextLines& lines = text.Lines();
    if (name.empty() || isDialog(lines, text.Selection())) return;
    std::optional<std::size_t> found;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        if (!platform::equalNoCase(nameOfDialog(lines[line].text), name)) continue;
        if (found && line >= text.Caret().line) break;  // another one with the same name
        found = line;
    }
    if (!found) return;
    text.MoveCaret({*found, 0});
    findDialogDefinition(text);
}

void replaceDialogDefinition(EditableText& text, std::string_view block) {
    std::size_t first = text.Selection().start.line;
    text.Replace(block);
    while (!beginsDialog(text.Lines()[first].text) && first < text.Caret().line) first++;
    text.MoveCaret({first, 0});
    findDialogDefinition(text);
}

void putDialog(EditableText& text, DrawnDialog& dialog) {
    findDialogAgain(text, dialog.name);
    const TextLines& lines = text.Lines();
    const bool isNew = dialog.name.empty() && !isDialog(lines, text.Selection());
    const bool needsProcedure = isNew && !hasProcedures(lines);
    if (isNew) {
        text.MoveCaret({placeForNewDialog(lines, text.Caret().line), 0});
        dialog.indent = needsProcedure ? insideProcedure : indentForNewDialog(lines, text.Caret().line);
    }
    dialog.name = nameOfDialog(dialog.block);
    replaceDialogDefinition(
        text, needsProcedure ? procedureAround(dialog.block) : indentedBlock(dialog.block, dialog.indent));
    dialog.block.clear();
}

bool putLaterDialog(EditableText& text, const std::string& former, const std::string& later) {
    const TextRange selection = text.Selection();
    text.MoveCaret(text.Caret());
    DrawnDialog dialog{.name = nameOfDialog(former), .block = later};
    findDialogAgain(text, dialog.name);
    const std::string present = text.SelectedText();
    dialog.indent = present.substr(0, present.find(former.substr(0, former.find('\n'))));
    if (dialog.name.empty() || present != indentedBlock(former, dialog.indent)) {
        text.Select(selection);
        return false;
    }
    putDialog(text, dialog);
    text.MoveCaret(text.Selection().start);  // or the next letter would replace it
    return true;
}

TextLines linesWithDialog(const EditableText& text, DrawnDialog dialog) {
    EditableText copy;
    copy.rules = text.rules;
    copy.Load(text.Lines().TextIn({{}, text.Lines().End()}));
    copy.Select(text.Selection());
    putDialog(copy, dialog);
    return copy.Lines();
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
