/*
 * Keeps the breakpoint marks of the editors and the breakpoints of the engine in step. While a
 * macro is unresolved, a change touches its mark alone. SetDocumentEditable and ModuleLoadChanged
 * lead to ResolveBreakpoints, which sets the marks in the engine or clears them there. The engine
 * may move a breakpoint to another line, and then the mark follows. Run to cursor keeps its place
 * in stop and uses number 0, which the searches for the user's breakpoints leave out.
 */
#include "runner/breakpoints.h"

#include <algorithm>
#include <iterator>

#include "runner/engine_host.h"

static constexpr int16_t capacity = 100;
static constexpr int16_t temporaryNumber = 0;
static constexpr uint16_t clears = 1, mayMove = 2;

// ---- Commands

// The engine has no breakpoints for statements of included files.
bool Breakpoints::RefusesIncluded(const EditedMacro& macro) {
    if (!host.calls.ShownCallInIncluded(macro.GetPath())) return false;
    host.WarnBeep("Macros don't pause at chosen lines of included files. Write Stop there.");
    return true;
}

void Breakpoints::ToggleBreakpointCommand() {
    EditedMacro* macro = host.GetActiveDocument();
    if (!macro) return;
    const std::vector<int> marks = macro->BreakpointMarks();
    const auto isMarked = [&](int line) { return std::ranges::find(marks, line) != marks.end(); };
    // A mark at the caret goes first, so that it can be removed even where the statement has
    // another line.
    const int line = isMarked(macro->CaretLine()) ? macro->CaretLine() : macro->StatementLine();
    // Removing a mark stays possible in an included file.
    if (!isMarked(line) && RefusesIncluded(*macro)) return;
    ORX_ERROR refusal = SetBreakpointAtLine(*macro, Operation::toggle, line);
    if (refusal) return host.WarnBeep(host.InstanceErrorText(refusal));
    TellChange(marks, macro->BreakpointMarks());
}

// Names the line in the status bar, as the engine may have moved the breakpoint to the next statement.
void Breakpoints::TellChange(const std::vector<int>& before, const std::vector<int>& after) {
    std::vector<int> changed;
    // Needs both lists in ascending order. From 5 and 9 to 5, 9 and 12 it leaves 12. If the engine
    // moved the breakpoint to a line that was already marked, nothing is left and nothing is told.
    std::ranges::set_symmetric_difference(before, after, std::back_inserter(changed));
    if (changed.empty()) return;
    host.StatusPrintf(
        after.size() > before.size() ? "Breakpoint at line %d." : "No breakpoint at line %d any more.",
        changed.front());
}

void Breakpoints::RunToCursorCommand() {
    EditedMacro* macro = host.GetActiveDocument();
    if (!macro || RefusesIncluded(*macro)) return;
    bool isIdle = isIdleState(host.GetRunState());
    // An idle host is about to start a run, which will be one deeper than now: at depth 0 the stop
    // belongs to run 1.
    stop = {host.files.PathOf(*macro), macro->StatementLine(), host.runs.Depth() + (isIdle ? 1 : 0)};
    ORX_MODULE module = 0;
    bool isLoaded = host.modules.FindModuleOf(stop->path, module) == 0;
    // If the module isn't loaded yet, stop is just kept, and ResolveMarks sets it in the engine
    // later.
    if (!isIdle && isLoaded && SetTemporaryStop(module)) {
        stop.reset();
        return host.WarnBeep();
    }
    host.debugger.RunCommand();
}

// ---- Breakpoints of the user

ORX_ERROR Breakpoints::SetBreakpointAtLine(EditedMacro& macro, Operation operation, int line) {
    std::vector<int> marks = macro.BreakpointMarks();
    bool exists = std::ranges::find(marks, line) != marks.end();
    ORX_MODULE module = 0;
    bool isResolved = macro.breakpointsResolved && host.modules.FindModuleOf(macro.GetPath(), module) == 0;
    // A toggle passes both tests, so it sets a missing breakpoint and clears an existing one. The
    // others do nothing where their result is already there.
    if (!exists && operation != Operation::clear) {
        if (isResolved) return SetInEngine(macro, module, line);
        macro.MarkBreakpoint(line, true);
    } else if (exists && operation != Operation::set) {
        if (isResolved)
            for (int16_t number : NumbersOf(module, line)) ClearInEngine(number);
        macro.MarkBreakpoint(line, false);
    }
    return 0;
}

// Marks the line where the engine put it: that of the next statement.
ORX_ERROR Breakpoints::SetInEngine(EditedMacro& macro, ORX_MODULE module, int line) {
    constexpr ORX_ERROR noStatementThere = -1;
    if (line > UINT16_MAX) return noStatementThere;  // modules count lines in 16 bits
    ORX_BREAKPOINT place{module, static_cast<uint16_t>(line), 0};
    int16_t number = temporaryNumber + 1;
    // The first number that the engine can't read is free.
    for (ORX_BREAKPOINT used; OrxGetBreakPoint(host.Instance(), number, &used, sizeof used) == 0;) number++;
    if (ORX_ERROR refusal = OrxSetBreakPoint(host.Instance(), number, &place, sizeof place, mayMove))
        return refusal;
    // Read back, as mayMove allows another line than the one asked for.
    OrxGetBreakPoint(host.Instance(), number, &place, sizeof place);
    // The new breakpoint may have moved to a line that already had one, and then it is
    // superfluous.
    if (NumbersOf(module, place.line).size() > 1) ClearInEngine(number);
    macro.MarkBreakpoint(place.line, true);
    return 0;
}

std::vector<int16_t> Breakpoints::NumbersOf(ORX_MODULE module, int line) const {
    std::vector<int16_t> numbers;
    for (int16_t number = temporaryNumber + 1; number < capacity; number++) {
        ORX_BREAKPOINT place{};
        if (OrxGetBreakPoint(host.Instance(), number, &place, sizeof place)) continue;
        if (place.module == module && (line == anyLine || place.line == line)) numbers.push_back(number);
    }
    return numbers;
}

void Breakpoints::ClearInEngine(int16_t number) const {
    ORX_BREAKPOINT unused{};
    OrxSetBreakPoint(host.Instance(), number, &unused, sizeof unused, clears);
}

// ---- Between the marks and the engine

void Breakpoints::SetDocumentEditable(EditedMacro& macro, bool editable) {
    macro.SetReadOnly(!editable);
    ResolveBreakpoints(macro, !editable);
}

// For an unload, this has to be called while FindModuleOf still finds the module. Afterwards no
// macro would match, and its breakpoints would still count as resolved.
void Breakpoints::ModuleLoadChanged(bool loaded, ORX_MODULE module) {
    for (EditedMacro* macro : host.OpenMacros()) {
        ORX_MODULE own = 0;
        if (host.modules.FindModuleOf(macro->GetPath(), own) || own != module) continue;
        ResolveBreakpoints(*macro, loaded);
        break;
    }
}

// Gives "3 and 7" for two lines, "3, 7, and 9" for three, and for more than ten lines the first
// ten, then "etc".
static std::string listed(const std::vector<int>& lines) {
    constexpr std::size_t shown = 10;
    std::string text;
    for (std::size_t i = 0; i < lines.size(); i++) {
        if (i > 0) text += lines.size() > 2 ? ", " : " ";
        if (i == shown) return text + "etc";
        if (i > 0 && i + 1 == lines.size()) text += "and ";
        text += std::to_string(lines[i]);
    }
    return text;
}

void Breakpoints::ResolveBreakpoints(EditedMacro& macro, bool resolve) {
    ORX_MODULE module = 0;
    if (macro.breakpointsResolved == resolve || host.modules.FindModuleOf(macro.GetPath(), module)) return;
    macro.breakpointsResolved = resolve;
    if (!resolve) {
        // The marks stay in the editor, so they can be set in the engine again later.
        for (int16_t number : NumbersOf(module, anyLine)) ClearInEngine(number);
        return;
    }
    std::vector<int> failed = ResolveMarks(macro, module);
    if (failed.empty()) return;
    const char* plural = failed.size() == 1 ? "" : "s";
    host.ShowMessage(std::string("Unable to resolve breakpoint") + plural + " in file " + macro.GetPath() +
                     " on line" + plural + ' ' + listed(failed) + '.');
}

std::vector<int> Breakpoints::ResolveMarks(EditedMacro& macro, ORX_MODULE module) {
    // An editor that was opened during the run has no marks yet.
    for (int16_t number : NumbersOf(module, anyLine)) {
        ORX_BREAKPOINT place{};
        OrxGetBreakPoint(host.Instance(), number, &place, sizeof place);
        macro.MarkBreakpoint(place.line, true);
    }
    std::vector<int> failed;
    for (int line : macro.BreakpointMarks()) {
        if (!NumbersOf(module, line).empty()) continue;
        macro.MarkBreakpoint(line, false);
        if (SetInEngine(macro, module, line)) failed.push_back(line);
    }
    bool isStopHere = stop && host.files.CanonicalName(macro.GetPath()) == stop->path;
    if (isStopHere && SetTemporaryStop(module)) failed.push_back(stop->line);
    return failed;
}

// ---- Run to cursor

ORX_ERROR Breakpoints::SetTemporaryStop(ORX_MODULE module) const {
    ORX_BREAKPOINT place{module, static_cast<uint16_t>(stop->line), 0};
    return OrxSetBreakPoint(host.Instance(), temporaryNumber, &place, sizeof place, mayMove);
}

void Breakpoints::ClearTemporaryStop() {
    if (!stop) return;
    ClearInEngine(temporaryNumber);
    stop.reset();
}

void Breakpoints::EndTemporaryStop(std::size_t endingRun) {
    // A stop of run 2 outlasts a nested run 3 and ends with run 2 or run 1.
    if (stop && endingRun <= stop->run) ClearTemporaryStop();
}
