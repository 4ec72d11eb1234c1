#pragma once

#include <optional>
#include <string>

enum class SaveAnswer { save, discard, cancel };

// What a macro's document needs of the window that shows it, and of its user.
class DocumentWindow {
public:
    virtual ~DocumentWindow() = default;

    virtual void Refresh() {}  // text, caret or marks were changed; the caret is to be seen
    virtual void BringToTop() {}
    virtual void SetTitle(const std::string& /*path*/) {}
    virtual void ShowModified(bool /*isModified*/) {}
    virtual void AddToRecentFiles(const std::string& /*path*/) {}

    // Asks before another file is replaced. Nothing: cancelled.
    virtual std::optional<std::string> ChooseSaveName(const std::string& /*proposed*/) { return {}; }
    virtual SaveAnswer AskToSave(const std::string& /*path*/) { return SaveAnswer::cancel; }
    // Another program has changed the file since it was read or written here.
    virtual bool ConfirmReplacing(const std::string& /*path*/) { return true; }
    virtual bool MayClose(const std::string& /*path*/) { return true; }
};
