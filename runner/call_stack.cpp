/*
 * Reads the engine's call frames and shows them as a list of calls, as a line in an editor and in
 * the variables window. Frames are numbered outward from 1, the innermost call. LineOf finds the
 * editor and line of a call, and prefers the included file that a statement came from to the
 * module's own source. Show records thread and frame once it has an editor; later calls without a
 * thread use that thread, until Forget resets it.
 */
#include "runner/call_stack.h"

#include <array>

#include "runner/engine_host.h"
#include "runner/variables_model.h"

static constexpr int innermost = 1;

static std::vector<ORX_CALLFRAME_INFO> framesOf(orxThread* thread) {
    std::vector<ORX_CALLFRAME_INFO> frames;
    orxCallFrameEnumerator* enumerator = nullptr;
    // If the enumeration can't begin, the stack counts as empty, and there is nothing to end.
    if (OrxBeginEnumCallFrame(thread, &enumerator)) return frames;
    ORX_CALLFRAME_INFO info{};
    while (OrxGetNextCallFrame(enumerator, &info, sizeof info) == 0) frames.push_back(info);
    OrxEndEnumCallFrame(enumerator);
    return frames;
}

orxThread* CallStack::CurrentThread() const {
    return shownThread ? shownThread : host.runs.InnermostThread();
}

void* CallStack::ThreadClientValue(orxThread* thread) const {
    ThreadRunRecord* run = host.runs.RecordOf(thread ? thread : CurrentThread());
    return run ? run->clientValue : nullptr;
}

ORX_ERROR CallStack::GetCallFrame(orxThread* thread, int frame, ORX_CALLFRAME_INFO& info) const {
    constexpr ORX_ERROR noSuchFrame = -1;
    std::vector<ORX_CALLFRAME_INFO> frames = framesOf(thread);
    // Frame 0, the value after Forget, is refused too, so that no call counts as shown then.
    if (frame < innermost || std::size_t(frame) > frames.size()) return noSuchFrame;
    info = frames[std::size_t(frame) - 1];
    return 0;
}

std::string CallStack::SourceOf(orxThread* thread, ORX_MODULE module) const {
    if (std::string known = host.freshModules.SourceOf(module); !known.empty()) return known;
    // A module that was loaded without its source, which may lie beside the macro.
    constexpr std::size_t longestModuleName = 140;
    std::array<char, longestModuleName + 1> name{};
    OrxGetModuleName(host.Instance(), module, name.data());
    const ThreadRunRecord* run = host.runs.RecordOf(thread);
    return (run ? run->folder : "") + name.data() + host.SourceExtension();
}

std::optional<SourcePlace> CallStack::IncludedPlace(orxThread* thread, const ORX_CALLFRAME_INFO& call) const {
    uint16_t offset = 0;
    if (OrxGetStatementOffset(thread, static_cast<int16_t>(call.level), &offset)) return {};
    const SourcePlace* place =
        host.freshModules.IncludedPlace(call.moduleHandle, call.procedureIndex, offset);
    return place ? std::optional(*place) : std::nullopt;
}

std::optional<ORX_CALLFRAME_INFO> CallStack::ShownCallInIncluded(const std::string& file) const {
    ORX_CALLFRAME_INFO call{};
    if (GetCallFrame(CurrentThread(), shownFrame, call)) return {};
    const std::optional<SourcePlace> place = IncludedPlace(CurrentThread(), call);
    const bool isThere = place && host.files.CanonicalName(place->file) == host.files.CanonicalName(file);
    return isThere ? std::optional(call) : std::nullopt;
}

CallStack::SourceLine CallStack::LineOf(orxThread* thread, const ORX_CALLFRAME_INFO& call, bool opens) const {
    const std::optional<SourcePlace> included = IncludedPlace(thread, call);
    // Without an editor for the included file, the module's source and the line in it serve
    // instead.
    EditedMacro* macro = included ? host.files.FindSource(included->file, opens) : nullptr;
    if (macro) return {macro, included->line};
    return {host.files.FindSource(SourceOf(thread, call.moduleHandle), opens), call.line};
}

// Hides the dialogs of the thread and its owners until the macro waits for its user again.
void CallStack::HideDialogs(orxThread* thread) {
    ORX_THREAD_INFO info{};
    for (; thread && OrxGetThreadInfo(thread, &info, sizeof info) == 0; thread = info.dialogOwner)
        if (info.dialog) host.HideMacroDialog(info.dialog);
}

bool CallStack::HasEditor(orxThread* thread) const {
    ORX_CALLFRAME_INFO call{};
    return GetCallFrame(thread, innermost, call) == 0 && LineOf(thread, call, true).macro;
}

bool CallStack::ShowCallFrame(orxThread* thread, int frame) {
    if (!thread) thread = CurrentThread();
    ORX_CALLFRAME_INFO call{};
    // Looking at an outer call leaves the mark of the pause where it is.
    return GetCallFrame(thread, frame, call) == 0 && Show(thread, frame, call, frame == innermost);
}

bool CallStack::ShowNearestCall(orxThread* thread) {
    int frame = innermost;
    // Goes outward: if frames 1 and 2 have no editor, frame 3 is shown and marked as the pause,
    // though it isn't the innermost.
    for (const ORX_CALLFRAME_INFO& call : framesOf(thread))
        if (Show(thread, frame++, call, true)) return true;
    return false;
}

bool CallStack::Show(orxThread* thread, int frame, const ORX_CALLFRAME_INFO& call, bool isPause) {
    VariablesModel* variables = host.GetVariablesWindow();
    // This precedes the search for an editor, so the variables of a call without source are shown
    // as well.
    if (variables) variables->Refresh(thread, frame);
    const SourceLine place = LineOf(thread, call, true);
    if (!place.macro) return false;
    HideDialogs(thread);  // before the main window gets the focus
    host.ShowMainWindow();
    if (isPause) MarkPause(place);
    place.macro->ShowLine(place.line);
    // Reached only with an editor, so a call that can't be shown leaves the former thread and
    // frame in place.
    shownThread = thread;
    shownFrame = frame;
    return true;
}

// Gives one text for each call, such as main - tools.inc(12), with the included file and its line
// where there is one.
std::vector<std::string> CallStack::NamesOfCalls(orxThread* thread) const {
    std::vector<std::string> calls;
    for (const ORX_CALLFRAME_INFO& frame : framesOf(thread)) {
        const std::optional<SourcePlace> included = IncludedPlace(thread, frame);
        const std::string file = included ? fileNameOf(included->file) : frame.module;
        const int line = included ? included->line : frame.line;
        calls.push_back(std::string(frame.procedure) + " - " + file + '(' + std::to_string(line) + ')');
    }
    return calls;
}

void CallStack::ShowCallStack(orxThread* thread) {
    shownCalls = NamesOfCalls(thread);
    host.ShowCallStack(shownCalls);
}

void CallStack::ShowGoingOn() {
    orxThread* thread = CurrentThread();
    const std::vector<ORX_CALLFRAME_INFO> calls = framesOf(thread);
    // The texts contain the lines, so a step to another line counts as a change, while an equal
    // list needs no update.
    if (calls.empty() || NamesOfCalls(thread) == shownCalls) return;
    const bool hidesEditors = host.GetRunState() == RunState::running;
    VariablesModel* variables = host.GetVariablesWindow();
    // While the macro runs, the variables would be out of date. In a pause they stay only if they
    // belong to the innermost call.
    if (variables && (hidesEditors || !variables->AreOf(calls.front()))) variables->Clear();
    if (hidesEditors) return;
    ShowCallStack(thread);
    // Marks the innermost call that has an editor, and asks for none to be opened.
    for (const ORX_CALLFRAME_INFO& call : calls)
        if (const SourceLine place = LineOf(thread, call, false); place.macro) return MarkPause(place);
}

void CallStack::MarkPause(const SourceLine& place) {
    // All open editors are unmarked first, as the former pause may be in another one.
    UnmarkPause();
    place.macro->MarkPause(place.line);
}

void CallStack::UnmarkPause() {
    for (EditedMacro* macro : host.OpenMacros()) macro->MarkPause(0);
}

void CallStack::Forget() {
    UnmarkPause();
    // With an empty list, ShowGoingOn takes the next stack for a new one.
    shownCalls.clear();
    host.ShowCallStack({});
    shownThread = nullptr;
    shownFrame = 0;
}
