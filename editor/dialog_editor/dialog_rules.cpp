#include "editor/dialog_editor/dialog_rules.h"

#include <orx.h>

#include <algorithm>
#include <utility>

#include "editor/dialog_editor/dialog_places.h"
#include "editor/dialog_editor/macro_text.h"
#include "platform/letter_case.h"
#include "platform/text.h"

namespace {

// An included file may have a button.
bool hasButton(const DialogBlock& block) {
    return block.IncludesFile() || std::ranges::any_of(block.Lines(), [](const DialogLine& line) {
               return line.Kind() && line.Kind()->ClosesDialog();
           });
}

// Several controls may have no name, or the same name that begins with "_".
bool isShared(const std::string& name) {
    return name.empty() || name.front() == '_';
}

// Looks at the lines from `start` up to, but not including, `end`. Shared names are never taken,
// and capitals and small letters count as the same.
bool isNameTaken(const DialogBlock& block, const std::string& name, std::size_t start, std::size_t end) {
    for (std::size_t line = start; line < end; line++)
        if (!isShared(name) && platform::equalNoCase(block.Lines()[line].Name(), name)) return true;
    return false;
}

// Compares with the lines above only: of two controls with the same name the first keeps it, and
// the later one gets an unused name made from its word.
void giveName(DialogBlock& block, std::size_t line) {
    DialogLine& control = block.Lines()[line];
    bool isMissing = control.Kind()->HasValue() && control.Name().empty();
    if (isMissing || isNameTaken(block, control.Name(), 1, line))
        control.SetName(block.UnusedName(std::string(control.Kind()->Word())));
}

// Removes option groups that have lost their last option.
void removeEmptiedGroups(DialogBlock& changed, const DialogBlock& before) {
    // A group that had no option before the change either is left alone. If LineOf gives 0, the
    // group itself is gone already.
    for (std::size_t line = 1; line < before.Lines().size(); line++) {
        const ControlKind* kind = before.Lines()[line].Kind();
        if (!kind || !kind->IsOptionGroup() || before.OptionsOf(line).empty()) continue;
        std::size_t group = changed.LineOf(before.Lines()[line].id);
        if (group && changed.OptionsOf(group).empty()) changed.Remove(group);
    }
}

// Numbers are rounded when they are converted, so unchanged controls stay at the edge.
bool mayStay(const DialogBlock& changed, const DialogBlock& before, const DialogLine& line) {
    return changed.hasWordUnits && changed.Lines()[0].Source() == before.Lines()[0].Source() &&
           before.Lines()[before.LineOf(line.id)].Source() == line.Source();
}

}  // namespace

// Works in place, even if it ends in a refusal: a second ButtonGroup is noticed when controls
// above it may have been named and moved already.
Refusal complete(DialogBlock& changed, const DialogBlock& before) {
    if (!hasButton(changed)) {
        if (hasButton(before)) return "A dialog needs a button that closes it.";
        addControl(changed, *findControlKind("OKButton"), changed.End(), changed.End() - 1);
    }
    removeEmptiedGroups(changed, before);
    bool hasButtonGroup = false;
    for (std::size_t line = 1; line < changed.Lines().size(); line++) {
        const ControlKind* kind = changed.Lines()[line].Kind();
        if (!kind || kind->form == ControlKind::caption) continue;
        if (kind->IsOption() && !changed.GroupOf(line)) {
            changed.Insert(line, "OptionGroup");
            giveName(changed, line);
            continue;  // goes on with the option
        }
        // The exchange returns the old flag, so the first ButtonGroup passes and the second one is
        // refused.
        if (kind->IsButtonGroup() && std::exchange(hasButtonGroup, true))
            return "A dialog has one ButtonGroup at most.";
        giveName(changed, line);
        DialogLine& control = changed.Lines()[line];
        if (kind->IsOnCanvas() && !isInside(changed, control) && !mayStay(changed, before, control))
            setPlace(control, placeInside(changed, *kind, placeOf(control)));
    }
    return "";
}

Refusal problemWithName(const DialogBlock& block, std::size_t line, const std::string& name) {
    constexpr std::size_t longestName = 140;
    const ControlKind& kind = *block.Lines()[line].Kind();
    if (name.empty() && kind.form == ControlKind::dialog) return "A dialog needs a name.";
    if (name.empty() && kind.HasValue()) return "This control needs a name: macros read its value by it.";
    if (name.empty()) return "";
    if (!isName(name) || name.size() > longestName)
        return "A name begins with a letter and goes on with letters, digits and \"_\".";
    // A control's name follows a ".", where most keywords are allowed.
    const bool isDialog = kind.form == ControlKind::dialog;
    if (isDialog ? OrxIsKeyword(nullptr, name.c_str()) : platform::equalNoCase(name, "end"))
        return '"' + name + "\" is a word of the macro language.";
    bool isTaken =
        isNameTaken(block, name, 1, line) || isNameTaken(block, name, line + 1, block.Lines().size());
    if (line > 0 && isTaken) return "Another control is named \"" + platform::toUtf8(name) + "\" already.";
    return "";
}

Refusal problemWithText(const std::string& text) {
    constexpr std::size_t longestText = 1023;
    if (text.size() > longestText) return "A text has 1023 characters at most.";
    if (text.find_first_of("\r\n") != std::string::npos) return "This text has one line only.";
    return "";
}

Refusal problemWithItems(const std::string& items) {
    constexpr std::size_t longestList = 8191;
    constexpr long mostItems = 500;  // written one by one, as a procedure has no room for more
    // Tabs are counted, not items: 499 tabs separate 500 items and pass, and 500 tabs are refused.
    if (items.size() > longestList || std::ranges::count(items, '\t') >= mostItems)
        return "So many items can only come from an array.";
    Refusal refusal;
    // With "A", a tab and "B" the items start at 0 and 2; then `start` is 4, past the size of 3,
    // and the loop ends. After a tab at the very end `start` equals the size, so the empty last
    // item is checked too.
    for (std::size_t start = 0; refusal.empty() && start <= items.size();) {
        const std::size_t end = std::min(items.find('\t', start), items.size());
        refusal = problemWithText(items.substr(start, end - start));
        start = end + 1;
    }
    return refusal;
}

// Tells one thing at a time, the function first. What the dialog used before the change isn't
// mentioned again.
std::string neededInMacro(const DialogBlock& changed, const DialogBlock& before) {
    const std::string function = changed.Lines()[0].Function();
    if (!function.empty() && function != before.Lines()[0].Function())
        return "The macro needs a Function " + function + "(control$, action%, value&) above the dialog.";
    for (const DialogLine& line : changed.Lines()) {
        const std::string array = line.Array();
        if (!array.empty() && array != before.Lines()[before.LineOf(line.id)].Array())
            return "The macro fills the String array " + array + " before the dialog begins.";
    }
    return "";
}
