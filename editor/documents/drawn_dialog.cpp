/*
 * Puts an edited dialog back into a macro that may have changed since the dialog was taken from
 * it. DialogPlace remembers all dialogs of the same name and which of them is its own, and FindIn
 * looks for that one in the present lines. putDialog replaces it if it is found and otherwise adds
 * it at a suitable place, then remembers the new place for the next time. putLaterDialog does the
 * same for a dialog known only by its former text.
 */
#include "editor/documents/drawn_dialog.h"

#include <algorithm>

#include "platform/letter_case.h"

// Expects the dialog to be selected. Without a selection nothing is remembered, as for a new
// dialog.
DialogPlace::DialogPlace(const EditableText& text) {
    const TextRange selection = text.Selection();
    if (selection.IsEmpty()) return;
    const std::string& first = text.Lines()[selection.start.line].text;
    dialogs = dialogsNamed(text.Lines(), nameOfDialog(first));
    own =
        std::size_t(std::ranges::find(dialogs, selection.start.line, &WrittenDialog::line) - dialogs.begin());
}

// The others find theirs too, so that none of them is taken for this one.
std::optional<WrittenDialog> DialogPlace::FindIn(const TextLines& lines) const {
    std::vector<WrittenDialog> present = dialogsNamed(lines, nameOfDialog(Text()));
    std::vector<bool> isFound(dialogs.size());
    struct Rule {
        bool hasSameProcedure, hasSameText;
    };
    // From the strictest rule to the loosest. Say Order stands in Sub A and in Sub B, and the text
    // in A, our own, was changed: the first pass gives B's dialog to B, the second finds ours by
    // its procedure. If A's was deleted, B's is already assigned and nothing is returned.
    for (const Rule& rule : {Rule{true, true}, Rule{true, false}, Rule{false, true}}) {
        for (std::size_t i = 0; i < dialogs.size(); i++) {
            const auto same = std::ranges::find_if(present, [&](const WrittenDialog& other) {
                const bool isSameProcedure = platform::equalNoCase(other.procedure, dialogs[i].procedure);
                return (isSameProcedure || !rule.hasSameProcedure) &&
                       (other.text == dialogs[i].text || !rule.hasSameText);
            });
            if (isFound[i] || same == present.end()) continue;
            if (i == own) return *same;
            isFound[i] = true;
            // Each present dialog can be found only once.
            present.erase(same);
        }
    }
    return {};
}

// False: it is new, or no longer there.
static bool selectFormerDialog(EditableText& text, const DrawnDialog& dialog) {
    const std::optional<WrittenDialog> former = dialog.place.FindIn(text.Lines());
    if (!former) return false;
    const bool isSelected = !text.Selection().IsEmpty() && text.Selection().start.line == former->line;
    // A selection that already starts there is kept; otherwise the caret leads
    // findDialogDefinition to the dialog.
    if (!isSelected) text.MoveCaret({former->line, 0});
    findDialogDefinition(text);
    return true;
}

void putDialog(EditableText& text, DrawnDialog& dialog) {
    const TextLines& lines = text.Lines();
    // Read before the place is replaced below. A dialog that stood outside of procedures is put
    // back without one around it.
    const bool wasOutside = dialog.place.IsKnown() && dialog.place.Procedure().empty();
    const bool isAdded = !selectFormerDialog(text, dialog);
    const bool needsProcedure = isAdded && !wasOutside && !hasProcedures(lines);
    if (isAdded) {
        const std::size_t line =
            dialog.place.IsKnown()
                ? placeForFormerDialog(lines, nameOfDialog(dialog.block), dialog.place.Procedure())
                : placeForNewDialog(lines, text.Caret().line);
        text.MoveCaret({line, 0});
        // A block that starts with a blank leaves the indent as it was.
        if (!dialog.block.starts_with(' '))
            dialog.indent = needsProcedure ? insideProcedure : indentForNewDialog(lines, line);
    }
    std::string written =
        needsProcedure ? procedureAround(dialog.block) : indentedBlock(dialog.block, dialog.indent);
    const bool replacesLineEnd = text.Selection().end.column == 0;
    if (replacesLineEnd && !written.ends_with('\n')) written += "\r\n";
    replaceDialogDefinition(text, written);
    // Reads the selection, so this has to follow the replacement. The next call then replaces this
    // dialog instead of adding another.
    dialog.place = DialogPlace(text);
    dialog.block.clear();
}

bool putLaterDialog(EditableText& text, const std::string& former, const std::string& later) {
    const std::string firstLine = former.substr(0, former.find('\n'));
    const auto indentOf = [&](const std::string& present) {
        return present.substr(0, present.find(firstLine));
    };
    std::vector<WrittenDialog> same = dialogsNamed(text.Lines(), nameOfDialog(former));
    // Keeps the dialogs that equal the former text once it has their indent. The indent is what
    // stands before the first line: four blanks in front of "Begin Dialog" are added to every line
    // of the former text before comparing.
    std::erase_if(same, [&](const WrittenDialog& present) {
        return present.text != indentedBlock(former, indentOf(present.text));
    });
    if (same.size() != 1) return false;  // with several, nobody knows whose it is
    text.MoveCaret({same[0].line, 0});
    findDialogDefinition(text);
    DrawnDialog dialog{.place = DialogPlace(text), .indent = indentOf(same[0].text), .block = later};
    putDialog(text, dialog);
    text.MoveCaret(text.Selection().start);  // or the next letter would replace it
    return true;
}

// Works on a copy of the text and on a dialog passed by value, since putDialog changes both.
TextLines linesWithDialog(const EditableText& text, DrawnDialog dialog) {
    EditableText copy;
    copy.rules = text.rules;
    copy.Load(text.Lines().TextIn({{}, text.Lines().End()}));
    copy.Select(text.Selection());
    putDialog(copy, dialog);
    return copy.Lines();
}
