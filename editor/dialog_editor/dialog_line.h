#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/dialog_editor/control_kind.h"

enum class Measure { x, y, width, height };

// A statement of a dialog's block, up to a line end or ":", with its continuation lines. A change replaces
// only the part that it concerns: comments, spaces and expressions stay as they are. Texts are in code page
// 1252.
class DialogLine {
public:
    explicit DialogLine(std::string writtenStatement);
    static std::vector<DialogLine> Read(std::string_view text);

    const std::string& Source() const { return source; }  // with its end
    std::string_view Indent() const;
    std::string_view Statement() const;               // without indent and end
    std::string_view End() const;                     // ":" or a line end
    const ControlKind* Kind() const { return kind; }  // null: no known control
    bool IsOnCanvas() const { return kind && kind->IsOnCanvas(); }
    bool IsFrame() const { return kind && kind->IsFrame(); }

    void Rewrite(std::string writtenStatement);

    // Adds the name and the size of a dialog that has none.
    void CompleteDialog(std::string_view name, int width, int height);

    // Nothing: missing, or an expression, which can't be changed here.
    std::optional<int> Number(Measure measure) const;
    bool SetNumber(Measure measure, int value);
    std::optional<std::string> Text() const;
    bool SetText(std::string_view text);
    std::string Array() const;  // the array with the items of a list; empty: none
    bool SetArray(std::string_view name);

    std::string Name() const;  // of the control, or of the dialog's type
    void SetName(std::string_view name);
    std::string Function() const;  // of the dialog
    void SetFunction(std::string_view name);
    bool SetKind(const ControlKind& other);
    void ReplaceExpressions(const std::array<int, 4>& numbers);  // by numbers, and texts by their source

    int id = 0;  // in its block; the dialog itself has 0

private:
    struct Part {
        std::size_t start = 0;
        std::size_t size = 0;
    };

    void Parse();
    void ParseArguments(const std::string& masked, std::size_t start);
    std::string_view Written(Part part) const {
        return std::string_view(source).substr(part.start, part.size);
    }
    std::string OnOneLine(Part part) const;
    void Replace(Part part, std::string_view text);
    void InsertBehind(std::size_t argument, std::string_view text);
    void RemoveArgument(std::size_t argument);
    bool IsNamedByKind() const;  // such as "TextBox1" or "UserDialog"
    std::string Field() const;
    void SetField(std::string_view name);

    static constexpr std::size_t none = std::size_t(-1);

    std::string source;
    const ControlKind* kind = nullptr;
    Part keyword, typeName;
    std::vector<Part> arguments;  // the numbers below are indexes of these
    std::array<std::size_t, 4> measures{};
    std::size_t text = none, field = none;
};
