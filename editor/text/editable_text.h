#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/text/text_history.h"
#include "editor/text/text_lines.h"
#include "editor/text/text_search.h"

enum class TypedCase { asTyped, upper, lower };

struct TextRules {
    bool hasSeveralLines = true;  // else inserted text ends at its first line end
    bool isReadOnly = false;      // for the user; Replace still changes the text
    bool indentsNewLines = false;
    bool indentsByTabs = false;  // else by spaces
    TypedCase typedCase = TypedCase::asTyped;
    std::size_t longestText = 0;  // 0: no limit
    std::size_t longestLine = 0;
};

// A text with a caret, a selection, undo and redo.
class EditableText {
public:
    TextRules rules;
    std::function<void()> onChange;

    const TextLines& Lines() const { return lines; }
    TextLines& Lines() { return lines; }  // to mark and tag lines
    void ClearMarks(std::uint8_t marks);  // and all tags, in the history too

    TextPosition Caret() const { return caret; }
    TextRange Selection() const { return TextRange::Between(anchor, caret); }
    std::string SelectedText() const { return lines.TextIn(Selection()); }
    void MoveCaret(TextPosition position, bool extendsSelection = false);
    void Select(TextRange range);  // the caret stands at its end
    void SelectAll() { Select({{}, lines.End()}); }

    // Return whether the text has changed. After a user's command, the window beeps if it hasn't.
    bool Replace(std::string_view text);  // the selection
    bool DeleteSelection();
    bool DeleteForward();  // the selection, else the character or line end behind the caret
    bool DeleteBackward();
    bool Indent();                 // inserts a tab, or spaces up to the next tab stop
    bool ShiftLines(bool isBack);  // the selected lines or the caret's, by a tab

    bool CanUndo() const { return history.CanGoBack(); }
    bool CanRedo() const { return history.CanGoForward(); }
    // Leave nothing selected: the next typed character would replace it.
    bool Undo();
    bool Redo();
    void ForgetUndo() { history.Clear(); }

    void MarkSaved() { history.MarkSaved(); }
    bool IsAsSaved() const { return history.IsAsSaved(); }  // also after undo has led back to it

    // Selects the next match behind the selection, or before it.
    bool Find(const TextSearch& search);
    // Replaces all matches from the caret on, as one change, and selects the last one. Returns their number.
    std::size_t ReplaceAll(const TextSearch& search, std::string_view replacement);

    // Replaces the text by that of a file, and clears the history.
    void Load(std::string_view text);
    // Replaces only the lines that differ, as one change that can be undone. Equal lines at the start and at
    // the end keep their marks and the caret.
    void ChangeTo(std::string_view text);

private:
    bool ReplaceQuietly(std::string_view text);
    void RewriteLines(TextRange range, std::string_view text);
    std::string ShiftedText(TextRange whole, bool isBack) const;
    bool DeleteTo(TextPosition other);
    TextPosition Exchange(TextChange& change, bool isUndo);
    std::vector<LineMarks> MarksIn(TextRange range) const;
    void PutMarks(std::size_t firstLine, const std::vector<LineMarks>& marks);
    std::string LimitedToRoom(std::string_view text) const;
    std::vector<std::string> LinesToInsert(std::string_view text) const;
    void Changed();

    TextLines lines;
    TextPosition caret;
    TextPosition anchor;  // the other end of the selection
    TextHistory history;
};
