#pragma once

#include <functional>
#include <string>

#include "editor/dialog_editor/dialog_clipboard.h"
#include "editor/dialog_editor/dialog_history.h"
#include "editor/dialog_editor/dialog_places.h"
#include "editor/dialog_editor/dialog_rules.h"

enum class Alignment { left, right, top, bottom, width, height };

// A dialog with the commands that edit it. A change is refused with the reason if the dialog wouldn't compile
// or open any more. Controls are known by their ids; 0 is the dialog itself.
class DialogDesign {
public:
    explicit DialogDesign(const std::string& written = "", const std::string& nameOfNew = "")
        : state{DialogBlock(written, nameOfNew), {}} {}

    void UseWordUnits(bool uses) { state.block.hasWordUnits = uses; }

    const DialogBlock& Block() const { return state.block; }
    const DialogSelection& Selection() const { return state.selection; }
    const DialogLine& Chosen() const { return Line(state.selection.Last()); }
    const DialogLine& Line(int control) const { return state.block.Lines()[state.block.LineOf(control)]; }

    // The line with the text of the chosen control. A dialog's title may have a line of its own.
    const DialogLine& TextLine() const;

    void Choose(int control) { state.selection.Choose(IsControl(control) ? control : 0); }
    void Choose(const std::vector<int>& controls) { state.selection.Choose(controls); }
    void Toggle(int control) {
        if (IsControl(control)) state.selection.Toggle(control);
    }
    void ChooseLast(int control) { state.selection.Add(control); }  // keeps the other chosen controls
    void ChooseAll();
    void ChooseIn(const Place& band);  // adds the controls that the band touches
    bool ChooseNext(bool forward);     // false: there is none

    Refusal Add(const ControlKind& kind);  // behind the chosen control
    Refusal Delete();                      // with the controls in a chosen group box, as Copy and MoveBy
    Refusal SetKind(const ControlKind& kind);
    Refusal SetName(const std::string& name);
    Refusal SetText(const std::string& text);  // with a line for each item of a list
    Refusal SetArray(const std::string& name);
    Refusal SetFunction(const std::string& name);
    Refusal SetMeasure(Measure measure, int value);

    Refusal SetPlace(const Place& place);  // of the last chosen control
    Refusal MoveBy(int across, int down);
    Refusal SizeBy(int across, int down);
    Refusal Align(Alignment alignment);  // to the last chosen control
    Refusal MoveInOrder(bool forward);   // past the next control in the order of Tab

    std::string Copy() const;
    Refusal Paste(const std::string& text);

    const DialogHistory& History() const { return history; }
    void Undo() { history.Undo(state); }
    void Redo() { history.Redo(state); }

private:
    bool IsControl(int id) const { return id && Line(id).id == id && Line(id).Kind(); }
    Refusal Change(const std::function<Refusal(DialogState&)>& change);
    Refusal SizeDialog(int width, int height);
    Refusal ChangeChosen(const std::function<Refusal(DialogBlock&, DialogLine&)>& change);

    DialogState state;
    DialogHistory history;
};

// A change that a part of the window asks for.
using DialogStep = std::function<Refusal(DialogDesign&)>;
