#pragma once

#include <optional>
#include <string>
#include <vector>

#include "orx.h"
#include "runner/included_lines.h"

class EditedMacro;
class EngineHost;

// The calls of a paused macro; frame 1 is the innermost.
class CallStack {
public:
    explicit CallStack(EngineHost& engineHost) : host(engineHost) {}

    orxThread* CurrentThread() const;  // the one that is shown, else the innermost run's; null: none
    int CurrentFrame() const { return shownFrame; }
    void* ThreadClientValue(orxThread* thread = nullptr) const;
    ORX_ERROR GetCallFrame(orxThread* thread, int frame, ORX_CALLFRAME_INFO& info) const;
    std::string SourceOf(orxThread* thread, ORX_MODULE module) const;
    // The place of a call in an included file. None: it is in the module's own source, or unknown.
    std::optional<SourcePlace> IncludedPlace(orxThread* thread, const ORX_CALLFRAME_INFO& call) const;
    // The call that is shown, if it is in this file, and the file is an included one.
    std::optional<ORX_CALLFRAME_INFO> ShownCallInIncluded(const std::string& file) const;

    bool HasEditor(orxThread* thread) const;           // for the source of the innermost call
    bool ShowCallFrame(orxThread* thread, int frame);  // false: there is no editor for its source
    bool ShowNearestCall(orxThread* thread);           // the innermost one that has such an editor
    void ShowCallStack(orxThread* thread);
    void ShowGoingOn();  // the present place of a macro that isn't paused
    void CallStackSelected(int index) { ShowCallFrame(nullptr, index + 1); }
    void Forget();

private:
    struct SourceLine {
        EditedMacro* macro;  // null: there is no editor for it
        int line;
    };
    SourceLine LineOf(orxThread* thread, const ORX_CALLFRAME_INFO& call, bool opens) const;
    bool Show(orxThread* thread, int frame, const ORX_CALLFRAME_INFO& call, bool isPause);
    std::vector<std::string> NamesOfCalls(orxThread* thread) const;
    void HideDialogs(orxThread* thread);
    void MarkPause(const SourceLine& place);
    void UnmarkPause();

    EngineHost& host;
    orxThread* shownThread = nullptr;
    int shownFrame = 0;
    std::vector<std::string> shownCalls;
};
