#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "editor/host/macro_source.h"

class CEngineHost;

// Breakpoints are marks on the lines of an editor. While the macro's module is loaded and its text can't be
// changed, the engine has them too.
class Breakpoints {
public:
    explicit Breakpoints(CEngineHost& engineHost) : host(engineHost) {}

    void ToggleBreakpointCommand();  // at the caret of the active document
    void RunToCursorCommand();

    enum Operation { set, clear, toggle };
    ORX_ERROR SetBreakpointAtLine(EditedMacro& macro, Operation operation, int line);
    void SetDocumentEditable(EditedMacro& macro, bool editable);
    void ModuleLoadChanged(bool loaded, ORX_MODULE module);

private:
    CEngineHost& host;
};
