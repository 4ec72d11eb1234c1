#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "orx.h"

enum class SaveResult { done, failed, cancelled };

// A macro to compile and run: a document of an editor, or a file. Paths are in the engine's text.
class MacroSource {
public:
    virtual ~MacroSource() = default;

    virtual std::string GetPath() const = 0;
    virtual bool IsModified() const { return false; }  // since it was saved
    virtual bool IsUntitled() const { return false; }
    virtual SaveResult Save() { return SaveResult::done; }  // asks for a name when it has none

    ORX_DATATYPE compileOptions = ORX_DATATYPE_VOID;  // a class: the macro becomes a module of that class
};

// A macro whose text stands in an editor. Lines count from 1.
class EditedMacro : public MacroSource {
public:
    virtual int CaretLine() const = 0;
    // The first line of the statement at the caret.
    virtual int StatementLine() const { return CaretLine(); }
    virtual void SetCaretLine(int line) = 0;
    virtual void ShowLine(int line) = 0;   // brings the editor to the front and selects the line
    virtual void MarkPause(int line) = 0;  // where the macro is paused. 0: removes the mark
    virtual void BringToTop() = 0;
    virtual void SetReadOnly(bool readOnly) = 0;

    virtual std::vector<int> BreakpointMarks() const = 0;  // their lines, from the top
    virtual void MarkBreakpoint(int line, bool marked) = 0;
    // LineOfError finds the line by the number after edits; 0: it is deleted.
    virtual void MarkError(int line, std::uint32_t number) = 0;
    virtual int LineOfError(std::uint32_t number) const = 0;
    virtual void ClearErrorMarks() = 0;

    bool breakpointsResolved = false;  // set by the host while the engine has the breakpoints
};
