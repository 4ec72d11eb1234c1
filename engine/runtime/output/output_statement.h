#pragma once

#include <string>
#include <string_view>

#include "core/codes/types.h"
#include "interp/interpreter.h"

// A Print, Write # or Emit statement that is under way: collects its text, which goes to a file or to the
// host when the statement ends. The running procedure keeps it meanwhile.
class OutputStatement final : public PendingStatement {
public:
    static constexpr int toScreen = 0;
    static constexpr int toEmit = -1;

    // Makes it the running procedure's. The destination is a file number or one of the above.
    static void Begin(orxContext& context, int destination);
    // The running procedure's. Raises InternalError when there is none.
    static OutputStatement& Running(orxContext& context);

    // Print: numbers stand between blanks, other values have none around them.
    void Print(ORX_VARTYPE type, const void* value);
    void PrintText(std::string_view value);
    void PrintVariant(const ORX_VARIANT& value);
    void PrintSeparator(int16_t code);
    void Spc(int count);
    void Tab(int target);

    // Write: values that Input # reads back, whatever the settings are.
    void Write(ORX_VARTYPE type, const void* value);
    void WriteText(std::string_view value);
    void WriteVariant(const ORX_VARIANT& value);

    // Hands the text over. ORX_INTERRUPTED when the host wants to get it again later, else 0.
    ORX_ERROR Send(uint16_t emitFlags);

    // When the procedure leaves the statement early: what there is goes out, and no error is heard of.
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
