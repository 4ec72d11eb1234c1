#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "orx.h"

class EditedMacro;
class EngineHost;

constexpr int16_t warningMessage = 20;
constexpr int16_t errorMessage = 30;

struct CompileMessage {
    int16_t kind;
    ORX_ERROR code;
    int32_t line;
    std::string file;  // its full path
    std::string text;
};

// The errors and warnings of the last compile, and the commands that go from one to the next.
class CompileErrors {
public:
    explicit CompileErrors(EngineHost& engineHost) : host(engineHost) {}

    void AddCompileMessage(int16_t kind, ORX_ERROR code, int32_t line, const std::string& file,
                           const std::string& text);
    void ClearErrorList();  // with the marks in the editors
    void ShowFirstFile();

    void NextError();
    void PreviousError();

    const std::vector<CompileMessage>& Messages() const { return messages; }
    int ErrorCount() const { return CountOf(errorMessage); }
    int WarningCount() const { return static_cast<int>(messages.size()) - ErrorCount(); }

    std::string lastCompiled;  // the macro to go back to at either end of the list

private:
    int CountOf(int16_t kind) const;
    std::uint32_t NumberOf(const CompileMessage& message) const;
    void Walk(int step);
    void ShowCurrentError(bool forward);

    EngineHost& host;
    std::vector<CompileMessage> messages;
    std::optional<std::size_t> current;  // nothing: before the first or after the last
};
