/*
 * Checks typing at two levels: TextEditor alone, with its caret and selection, and StructureCaret,
 * which turns typed letters into notes of a document. Both measure text with widthOf instead of a
 * real font, so the expected places can be worked out by hand. In the fixture a change of the
 * document refreshes first the drawing and then the caret.
 */
#include "designeragent/structure/text_editor.h"

#include <gtest/gtest.h>

#include "designeragent/structure/structure_caret.h"

// Six for each byte, so a letter such as Ĉ, with two bytes in UTF-8, is 12 wide.
static int widthOf(std::string_view text) {
    return int(text.size()) * 6;
}

TEST(TextEditor, MovesByCharactersWordsAndLines) {
    using enum CaretMove;
    struct Case {
        const char* text;
        std::size_t from;
        CaretMove move;
        std::size_t to;
        // What Move returns: false where the caret has nowhere to go in that direction, as with
        // left at the start of a line.
        bool staysInside = true;
    };
    // Positions are bytes. In "ab_c d" the underscore belongs to the word, so a word to the right
    // goes from 0 past the space to 5. Left and right stop at a line break, and one step passes
    // both bytes of Ĉ.
    for (const Case& c :
         {Case{"ab_c d", 0, wordRight, 5}, Case{"ab_c d", 5, wordLeft, 0}, Case{"ab\ncd", 3, left, 3, false},
          Case{"ab\ncd", 2, right, 2, false}, Case{"ab\ncd", 5, up, 2}, Case{"ab\ncd", 1, down, 4},
          Case{"ab\ncd", 1, up, 1, false}, Case{"ab\ncd", 4, lineStart, 3}, Case{"ab\ncd", 0, lineEnd, 2},
          Case{"Ĉa", 0, right, 2}, Case{"Ĉa", 2, left, 0}, Case{"", 0, right, 0, false}}) {
        TextEditor editor(c.text, widthOf);
        editor.PutCaret(c.from);
        EXPECT_EQ(editor.Move(c.move, false), c.staysInside) << c.text << c.from;
        EXPECT_EQ(editor.Caret(), c.to) << c.text << c.from;
    }
}

TEST(TextEditor, TypesOverWhatIsSelected) {
    TextEditor editor("abcdef", widthOf);
    editor.PutCaret(1);
    for (int i = 0; i < 3; i++) editor.Move(CaretMove::right, true);
    EXPECT_EQ(editor.Selected(), "bcd");
    editor.Insert("Į");
    EXPECT_EQ(editor.Text(), "aĮef");
    EXPECT_FALSE(editor.HasSelection());
    // Three calls for two letters: the first removes both bytes of Į, the second the a, and the
    // third finds the caret at the start and does nothing.
    editor.DeletePrevious();
    editor.DeletePrevious();
    editor.DeletePrevious();
    EXPECT_EQ(editor.Text(), "ef");
    editor.Insert(std::string(70'000, 'x'));
    EXPECT_EQ(editor.Text().size(), 70'002u);
    // 60,001 divided by the width 6 gives letter 10,000, with 1 left over.
    editor.PutCaret(editor.IndexAt({60'001, 0}));
    EXPECT_EQ(editor.Caret(), 10'000u);
}

namespace {

struct Typing : testing::Test {
    UniverseDocument document;
    DesignerSettings settings;
    StructureDrawing drawing{document.Universe(), settings, widthOf};
    StructureCaret caret{document, drawing, settings, widthOf};
    // The caret is built on the drawing, so the drawing is refreshed first. The subscription is
    // declared after both and is therefore destroyed before them.
    Subscription subscription = document.Listen([this](DocumentChange) {
        drawing.Refresh();
        caret.Refresh();
    });
    const reporting::ElementList<reporting::NoteValues>& notes = document.Universe().Notes();
};

}  // namespace

TEST_F(Typing, BeginsANoteWithItsFirstLetterAndEndsItWithTheLast) {
    caret.ShowFree({30, 50});
    // The grid has steps of 12: 30 is rounded to 36 and 50 to 48, which is the note's place 3,4.
    EXPECT_EQ(caret.Place(), (DrawingPoint{36, 48}));
    caret.Type("a");
    caret.Type("b");
    caret.BreakLine();
    caret.Type("c");
    ASSERT_EQ(notes.Count(), 1u);
    EXPECT_EQ(notes[0]->text, "ab\nc");
    EXPECT_EQ(notes[0]->place, (reporting::GridPoint{3, 4}));
    EXPECT_EQ(caret.Place(), (DrawingPoint{42, 60}));
    // Letters typed in a row share one step, but a line break ends it. So three undos take back
    // ab, the break and c.
    document.Undo();
    EXPECT_EQ(notes[0]->text, "ab\n");
    document.Undo();
    document.Undo();
    EXPECT_EQ(notes.Count(), 0u);
    EXPECT_EQ(document.UndoName(), "");
    EXPECT_TRUE(caret.IsShown());

    caret.Type("x");
    caret.PasteText("1\r\n2");
    EXPECT_EQ(notes[0]->text, "x1\n2");
    document.Undo();
    // A note that loses its last letter is removed, and undoing brings it back with that letter.
    caret.DeletePrevious();
    EXPECT_EQ(notes.Count(), 0u);
    EXPECT_EQ(caret.Text(), nullptr);
    document.Undo();
    EXPECT_EQ(notes[0]->text, "x");
}

TEST_F(Typing, OverASelectedTextIsUndoneByItself) {
    caret.ShowFree({30, 50});
    for (const char* letter : {"a", "b", "c"}) caret.Type(letter);
    caret.SelectAllText();
    caret.Type("x");
    caret.Type("y");
    ASSERT_EQ(notes[0]->text, "xy");
    // Typing over a selection begins a new step, which y then joins. One undo therefore gives back
    // abc and not an empty place.
    document.Undo();
    ASSERT_EQ(notes.Count(), 1u);
    EXPECT_EQ(notes[0]->text, "abc");
}

TEST_F(Typing, GoesFromNoteToNoteInBothDirections) {
    for (int x : {60, 240}) {
        caret.ShowFree({x, 48});
        caret.Type("abcdefg");  // ends beside the grid
    }
    caret.ShowFree({600, 48});
    std::vector<int> places;
    for (bool backwards : {true, true, true, false, false}) {
        caret.GoToNextItem(backwards);
        places.push_back(caret.Place().x);
    }
    // The texts are 42 wide and end at 102 and 282. Going back, the caret comes to 276 and 96, the
    // last grid places before those ends, and then to 48, one step before the first note. Going
    // forward it stops where the notes begin.
    EXPECT_EQ(places, (std::vector{276, 96, 48, 60, 240}));
}

TEST_F(Typing, LeavesATextOnTheGrid) {
    caret.ShowFree({36, 48});
    caret.Type("a\nbcd");
    caret.Move(CaretMove::lineStart, false);
    // At the start of the line bcd there is no letter to the left, so the caret leaves the note
    // for the grid place 12 before it. What is typed there begins a second note.
    caret.Move(CaretMove::left, false);
    EXPECT_EQ(caret.Text(), nullptr);
    EXPECT_EQ(caret.Place(), (DrawingPoint{24, 60}));
    caret.Type("e");
    EXPECT_EQ(notes.Count(), 2u);
    // The line bcd reaches from 36 to 54, so this selects it from its end back to its start.
    caret.PutAt({54, 62});
    caret.ExtendTo({36, 62});
    EXPECT_EQ(caret.Text()->Selected(), "bcd");
}
