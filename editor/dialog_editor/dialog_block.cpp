#include "editor/dialog_editor/dialog_block.h"

#include <algorithm>

#include "editor/dialog_editor/dialog_places.h"
#include "platform/include_instruction.h"
#include "platform/letter_case.h"

// Leaves 6 units at the right and the bottom: 152 + 42 = 194 of 200, and 80 + 14 = 94 of 100.
static std::string newDialog(const std::string& name) {
    return "Begin Dialog " + name +
           " 200, 100, \"Dialog\"\r\n"
           "    OKButton 106, 80, 42, 14\r\n"
           "    CancelButton 152, 80, 42, 14\r\n"
           "End Dialog\r\n";
}

static bool isBlank(const std::string& text) {
    return text.find_first_not_of(" \t\r\n") == std::string::npos;
}

// Blank text counts as a block because the constructor replaces it with a new dialog.
bool DialogBlock::IsBlock(const std::string& text) {
    if (isBlank(text)) return true;
    const ControlKind* first = DialogLine::Read(text).front().Kind();
    return first && first->form == ControlKind::dialog;
}

DialogBlock::DialogBlock(const std::string& written, const std::string& nameOfNew) {
    const std::string name = nameOfNew.empty() ? "UserDialog" : nameOfNew;
    lines = DialogLine::Read(isBlank(written) ? newDialog(name) : written);
    if (lines[0].Kind() && lines[0].Kind()->form == ControlKind::dialog) CompleteFirstLine(name);
    for (std::size_t line = 1; line < lines.size(); line++) lines[line].id = ++lastId;
}

// Gives the dialog the size of a new one, or more if its controls need it.
void DialogBlock::CompleteFirstLine(const std::string& name) {
    constexpr int margin = 6;
    const Place controls = placeOfControls(*this);
    // With a usual width of 200, controls that reach to 230 give 236, and controls that reach to
    // 150 leave it at 200. largestDialog limits both.
    auto fit = [](int usual, int needed) {
        return std::min(std::max(usual, needed + margin), largestDialog);
    };
    lines[0].CompleteDialog(name, fit(lines[0].Kind()->width, controls.Right()),
                            fit(lines[0].Kind()->height, controls.Bottom()));
}

std::string DialogBlock::Text() const {
    std::string text;
    for (const DialogLine& line : lines) text += line.Source();
    return text;
}

bool DialogBlock::IncludesFile() const {
    return std::ranges::any_of(
        lines, [](const DialogLine& line) { return !platform::behindInclude(line.Source()).empty(); });
}

// Searches from the back, so whatever follows the last line with "end" is passed over. Without
// such a line the result is the number of lines, which is no valid index.
std::size_t DialogBlock::End() const {
    for (std::size_t line = lines.size(); line-- > 0;)
        if (platform::equalNoCase(lines[line].Statement().substr(0, 3), "end")) return line;
    return lines.size();
}

// An unknown id gives 0, the line of the dialog, so callers must check for it before they change
// the line.
std::size_t DialogBlock::LineOf(int control) const {
    auto found = std::ranges::find(lines, control, &DialogLine::id);
    return found == lines.end() ? 0 : std::size_t(found - lines.begin());
}

// Takes over the line end that the text already uses, so that inserted lines match the others.
std::string DialogBlock::LineEnd() const {
    for (const DialogLine& line : lines)
        if (line.End().ends_with('\n')) return std::string(line.End());
    return "\r\n";
}

// Moves a statement that follows a ":" to a line of its own.
void DialogBlock::BreakLineBefore(std::size_t place) {
    // The place must be at least 1, as the line before it is read.
    DialogLine& before = lines[place - 1];
    if (before.End().ends_with('\n')) return;
    // Copied, because it is still needed after the line that it comes from has been rewritten.
    std::string indent(before.Indent());
    before.Rewrite(indent + std::string(before.Statement()) + LineEnd());
    // The statement takes the indent of the one before it, in place of the blanks behind the ":".
    // The place may also be just behind the last line, where there is nothing to indent.
    if (place < lines.size())
        lines[place].Rewrite(indent + lines[place].Source().substr(lines[place].Indent().size()));
}

// The indent of the nearest line that isn't blank.
std::string DialogBlock::IndentAt(std::size_t place) const {
    auto hasIndent = [this](std::size_t line) {  // statements behind a ":" have none
        return !lines[line].Statement().empty() && lines[line - 1].End().ends_with('\n');
    };
    for (std::size_t line = place; line-- > 1;)
        if (hasIndent(line)) return std::string(lines[line].Indent());
    for (std::size_t line = place; line < End(); line++)
        if (hasIndent(line)) return std::string(lines[line].Indent());
    return "    ";
}

int DialogBlock::Insert(std::size_t place, std::string_view statement) {
    // Must come first, or the new line would land in the middle of a line that holds several
    // statements.
    BreakLineBefore(place);
    DialogLine line(IndentAt(place) + std::string(statement) + LineEnd());
    line.id = ++lastId;
    lines.insert(lines.begin() + long(place), line);
    return lastId;
}

void DialogBlock::Remove(std::size_t line) {
    if (line == 0 || line >= End()) return;
    // In "A: B", removing B would leave A with a ":" that joins it to the next line, so A gets a
    // line end first. If B itself ends with ":", the next line gives the statement behind it a
    // line and an indent of its own.
    if (lines[line].End() != lines[line - 1].End()) BreakLineBefore(line);
    if (!lines[line].End().ends_with('\n')) BreakLineBefore(line + 1);
    lines.erase(lines.begin() + long(line));
}

void DialogBlock::Move(std::size_t line, std::size_t place) {
    int id = lines[line].id;
    std::string statement(lines[line].Statement());
    Remove(line);
    if (line < place) place--;
    Insert(place, statement);
    // Replaces the id that Insert has just given, so that a selection still finds the control.
    lines[place].id = id;
}

bool DialogBlock::HasName(const std::string& name) const {
    return std::ranges::any_of(
        lines, [&](const DialogLine& line) { return platform::equalNoCase(line.Name(), name); });
}

std::string DialogBlock::UnusedName(const std::string& beginning) const {
    for (int number = 1;; number++)
        if (std::string name = beginning + std::to_string(number); !HasName(name)) return name;
}

// The nearest OptionGroup above counts, whatever other controls stand between. OptionsOf follows
// the same rule downward, so the two agree.
std::size_t DialogBlock::GroupOf(std::size_t option) const {
    while (option-- > 1)
        if (lines[option].Kind() && lines[option].Kind()->IsOptionGroup()) return option;
    return 0;
}

std::vector<std::size_t> DialogBlock::OptionsOf(std::size_t group) const {
    std::vector<std::size_t> options;
    for (std::size_t line = group + 1; line < lines.size(); line++) {
        const ControlKind* kind = lines[line].Kind();
        if (kind && kind->IsOptionGroup()) break;
        if (kind && kind->IsOption()) options.push_back(line);
    }
    return options;
}
