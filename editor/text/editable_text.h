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
    bool hasSeveralLines = true;  // else a line end ends what is inserted
    bool isReadOnly = false;      // for the user; Replace still changes the text
    bool indentsNewLines = false;
    bool indentsByTabs = false;  // else by blanks
    TypedCase typedCase = TypedCase::asTyped;
    std::size_t longestText = 0;  // 0: no limit
    std::size_t longestLine = 0;
};

// A text with a caret and a selection, whose changes can be undone and done again.
class EditableText {
public:
    TextRules rules;
    std::function<void()> onChange;

    const TextLines& Lines() const { return lines; }
    TextLines& Lines() { return lines; }  // to mark and tag lines
    void ClearMarks(std::uint8_t marks);  // and all tags, also of lines that undo would bring back

    TextPosition Caret() const { return caret; }
    TextRange Selection() const { return TextRange::Between(anchor, caret); }
    std::string SelectedText() const { return lines.TextIn(Selection()); }
    void MoveCaret(TextPosition position, bool extendsSelection = false);
    void Select(TextRange range);  // the caret stands at its end
    void SelectAll() { Select({{}, lines.End()}); }

    // These tell whether the text changed; a user who asked for it hears a beep when it didn't.
    bool Replace(std::string_view text);  // the selection
    bool DeleteSelection();
    bool DeleteForward();  // the selection, else the character or line end behind the caret
    bool DeleteBackward();
    bool Indent();                 // moves what stands behind the caret to the next tab stop
    bool ShiftLines(bool isBack);  // the selected ones or the caret's, by a tab

    bool CanUndo() const { return history.CanGoBack(); }
    bool CanRedo() const { return history.CanGoForward(); }
    // Neither selects what it brings back: the next letter would replace it, perhaps a whole macro.
    bool Undo();
    bool Redo();
    void ForgetUndo() { history.Clear(); }

    void MarkSaved() { history.MarkSaved(); }
    bool IsAsSaved() const { return history.IsAsSaved(); }  // also when undo has led back there

    // Goes on behind the selection, or before it.
    bool Find(const TextSearch& search);
    // All that is found from the caret on, as one change. The last replacement is selected. Returns how many.
    std::size_t ReplaceAll(const TextSearch& search, std::string_view replacement);

    // Empties the text for a file that is loaded; nothing of this can be undone.
    void Load(std::string_view text);
    // Makes it this text by one change, which can be undone. The first and last lines that are equal stay,
    // with their marks and the caret.
    void Become(std::string_view text);

private:
    bool ReplaceQuietly(std::string_view text);
    void RewriteLines(TextRange range, std::string_view text);
    std::string ShiftedText(TextRange whole, bool isBack) const;
    bool DeleteLetter(TextPosition other);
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
