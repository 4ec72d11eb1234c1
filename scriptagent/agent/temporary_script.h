#pragma once

#include <string>

// A file with the text of a script, for the macro engine to read. It lies in a folder that only the user can
// enter, and goes away with this object.
class TemporaryScript {
public:
    explicit TemporaryScript(const std::string& text);
    ~TemporaryScript();
    TemporaryScript(const TemporaryScript&) = delete;
    TemporaryScript& operator=(const TemporaryScript&) = delete;

    bool IsWritten() const { return isWritten; }
    std::string Path() const { return folder + '/' + name + ".spt"; }
    std::string ModulePath() const { return folder + '/' + name + ".orb"; }

private:
    std::string folder;
    std::string name;  // no other has it, since the engine knows modules by their names alone
    bool isWritten = false;
};
