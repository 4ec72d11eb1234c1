#pragma once

#include <string>
#include <string_view>

#include "core/codes/types.h"
#include "interp/interpreter.h"

// The text of a running Print, Write # or Emit statement, which is sent to a file or to the host at its end.
// It belongs to the running procedure.
class OutputStatement final : public PendingStatement {
public:
    static constexpr int toScreen = 0;
    static constexpr int toEmit = -1;

    // The destination is a file number or one of the above.
    static void Begin(orxContext& context, int destination);
    // The statement of the running procedure. Raises InternalError when there is none.
    static OutputStatement& Running(orxContext& context);

    // For Print. Numbers have blanks around them.
    void Print(ORX_VARTYPE type, const void* value);
    void PrintText(std::string_view value);
    void PrintVariant(const ORX_VARIANT& value);
    void PrintSeparator(int16_t code);
    void Spc(int count);
    void Tab(int target);

    // For Write #. Input # reads the same values back under all settings.
    void Write(ORX_VARTYPE type, const void* value);
    void WriteText(std::string_view value);
    void WriteVariant(const ORX_VARIANT& value);

    // Returns 0, or ORX_INTERRUPTED when the host wants the text again later.
    ORX_ERROR Send(uint16_t emitFlags);

    // Called when an error or a jump leaves the statement: sends its text so far, and ignores errors.
    void End(orxContext& context) override;

private:
    OutputStatement(orxThread& runningThread, int destination);

    void Append(std::string_view added);
    void AppendBlanks(int count) { Append(std::string(static_cast<std::size_t>(count), ' ')); }
    void BreakLine();
    void WrapBefore(std::size_t length);
    void BeginWriteItem();
    void WriteDate(ORX_DATE date);

    bool IsFile() const { return destination > 0; }
    void SendToFile();

    orxThread& thread;
    int destination;
    std::string text;
    std::string_view lineEnd = "\r\n";
    int column = 0;  // of a file's line; on the screen the length of the text
    int width = 0;   // of a file's lines; 0 is unlimited
    bool hasWriteItems = false;
    bool isShown = false;  // the host has got the text
};
