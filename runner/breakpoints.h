#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "runner/macro_source.h"

class EngineHost;

// Breakpoints are marks in an editor. They are set in the engine while the macro's module is loaded and its
// text is read-only. Run to cursor sets a temporary one in the engine alone, for one run.
class Breakpoints {
public:
    explicit Breakpoints(EngineHost& engineHost) : host(engineHost) {}

    void ToggleBreakpointCommand();  // at the caret of the active document
    void RunToCursorCommand();

    enum class Operation { set, clear, toggle };
    ORX_ERROR SetBreakpointAtLine(EditedMacro& macro, Operation operation, int line);
    void SetDocumentEditable(EditedMacro& macro, bool editable);
    void ModuleLoadChanged(bool loaded, ORX_MODULE module);

    void ClearTemporaryStop();
    void EndTemporaryStop(std::size_t endingRun);  // the run's depth

private:
    struct TemporaryStop {
        std::string path;
        int line;
        std::size_t run;
    };

    bool RefusesIncluded(const EditedMacro& macro);
    void TellChange(const std::vector<int>& before, const std::vector<int>& after);
    void ResolveBreakpoints(EditedMacro& macro, bool resolve);
    std::vector<int> ResolveMarks(EditedMacro& macro, ORX_MODULE module);  // the lines that can't have one
    ORX_ERROR SetInEngine(EditedMacro& macro, ORX_MODULE module, int line);
    ORX_ERROR SetTemporaryStop(ORX_MODULE module) const;
    static constexpr int anyLine = 0;
    std::vector<int16_t> NumbersOf(ORX_MODULE module, int line) const;
    void ClearInEngine(int16_t number) const;

    EngineHost& host;
    std::optional<TemporaryStop> stop;
};
