#pragma once

#include <functional>
#include <string>

enum class SaveAnswer { save, discard, cancel };

// What becomes of a name that was typed for a macro.
struct MacroName {
    std::string path = {};     // with its extension
    std::string refusal = {};  // why the macro can't have it
};

// What a macro's document needs of the window that shows it, and of its user.
class DocumentWindow {
public:
    virtual ~DocumentWindow() = default;

    virtual void Refresh() {}           // text, caret or marks were changed; the caret is to be seen
    virtual void ShowSurroundings() {}  // the lines around the caret too
    // Where the macro stands, from 1, with a note beside the line; 0: it goes on.
    virtual void MarkPause(int /*line*/, const std::string& /*note*/) {}
    virtual void BringToTop() {}
    virtual void SetTitle(const std::string& /*path*/) {}
    virtual void ShowModified(bool /*isModified*/) {}
    virtual void ShowNotice(const std::string& /*text*/) {}
    virtual void AddToRecentFiles(const std::string& /*path*/) {}

    // Until a name is complete and not refused, and no other file is replaced unasked. False: cancelled.
    virtual bool ChooseSaveName(const std::string& /*proposed*/,
                                const std::function<MacroName(const std::string& typed)>& /*complete*/) {
        return false;
    }
    virtual SaveAnswer AskToSave(const std::string& /*path*/) { return SaveAnswer::cancel; }
    // Another program has changed the file since it was read or written here.
    virtual bool ConfirmReplacing(const std::string& /*path*/) { return true; }
    virtual bool MayClose(const std::string& /*path*/) { return true; }
};
