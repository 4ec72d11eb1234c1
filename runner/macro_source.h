#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "orx.h"

enum class SaveResult { done, failed, cancelled };

// A macro as the host compiles and runs it: a document of an editor, or a plain file. Paths are in the
// engine's text.
class MacroSource {
public:
    virtual ~MacroSource() = default;

    virtual std::string GetPath() const = 0;
    virtual bool IsModified() const { return false; }  // its file lacks some changes
    virtual bool IsUntitled() const { return false; }
    virtual SaveResult Save() { return SaveResult::done; }  // asks for a name when it has none

    ORX_DATATYPE compileOptions = ORX_DATATYPE_VOID;  // a class: the macro becomes a module of that class
};

// A macro whose text stands in an editor. Lines count from 1.
class EditedMacro : public MacroSource {
public:
    virtual int CaretLine() const = 0;
    // Where the statement at the caret begins, which may go on over several lines.
    virtual int StatementLine() const { return CaretLine(); }
    virtual void SetCaretLine(int line) = 0;
    virtual void ShowLine(int line) = 0;  // brings the editor to the front and selects the line
    // Where the macro stands, and in which procedure; 0: it goes on.
    virtual void MarkPause(int line, const std::string& procedure) = 0;
    virtual void BringToTop() = 0;
    virtual void SetReadOnly(bool readOnly) = 0;

    virtual std::vector<int> BreakpointMarks() const = 0;  // their lines, from the top
    virtual void MarkBreakpoint(int line, bool marked) = 0;
    // The number leads to the line again when edits have moved it; 0: it is gone.
    virtual void MarkError(int line, std::uint32_t number) = 0;
    virtual int LineOfError(std::uint32_t number) const = 0;
    virtual void ClearErrorMarks() = 0;

    bool breakpointsResolved = false;  // kept by the host: the engine has the breakpoints now
};
