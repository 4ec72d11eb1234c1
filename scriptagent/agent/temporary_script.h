#pragma once

#include <string>

// A temporary file with the text of a script, in a folder that only this user can enter. It is deleted with
// this object.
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
    std::string name;  // unique, as the engine finds modules by their names alone
    bool isWritten = false;
};
