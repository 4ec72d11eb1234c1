#pragma once

#include <functional>
#include <string>

enum class SaveAnswer { save, discard, cancel };

// The file that a typed name stands for.
struct MacroName {
    std::string path = {};     // with its extension
    std::string refusal = {};  // why the macro can't have this name; empty: it can
};

// The window and the user of a macro's document.
class DocumentWindow {
public:
    virtual ~DocumentWindow() = default;

    virtual void Refresh() {}                // after changes of text, caret or marks; scrolls to the caret
    virtual void ShowSurroundings() {}       // scrolls to the lines around the caret too
    virtual void MarkPause(int /*line*/) {}  // where the macro is paused, from 1; 0: it goes on
    virtual void BringToTop() {}
    virtual void SetTitle(const std::string& /*path*/) {}
    virtual void ShowModified(bool /*isModified*/) {}
    virtual void ShowNotice(const std::string& /*text*/) {}
    virtual void AddToRecentFiles(const std::string& /*path*/) {}

    // Asks for a name until it is complete and accepted, and asks before another file is replaced. False:
    // cancelled.
    virtual bool ChooseSaveName(const std::string& /*proposed*/,
                                const std::function<MacroName(const std::string& typed)>& /*complete*/) {
        return false;
    }
    virtual SaveAnswer AskToSave(const std::string& /*path*/) { return SaveAnswer::cancel; }
    // Asks whether to replace a file that another program has changed since it was read or written here.
    virtual bool ConfirmReplacing(const std::string& /*path*/) { return true; }
};
