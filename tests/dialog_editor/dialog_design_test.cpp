/*
 * Drives the dialog editor's model without a window and has the real compiler judge the result.
 * Most tests begin with a text or an empty design, choose controls by id, change them and compare
 * places or source; many then run the dialog through the fixture. An empty refusal means that a
 * change was made. Two tests take random steps from a fixed seed, so a failure can be repeated.
 */
#include <random>
#include <span>

#include "dialog_editor/design_trials.h"
#include "editor/dialog_editor/dialog_trial.h"

namespace {

// NoEcho is a second word behind the keyword and has to be looked up separately. The result is
// dereferenced unchecked, so a keyword must be one that the table knows.
const ControlKind& kind(std::string_view keyword) {
    if (keyword == "TextBox NoEcho") return *findControlKind("TextBox", "NoEcho");
    return *findControlKind(keyword);
}

TEST_F(DesignTrials, EveryKindBecomesEveryOther) {
    for (const ControlKind& from : controlKinds()) {
        for (const ControlKind& to : controlKinds()) {
            // Kinds that have no place on the canvas can't be drawn, so they are no start or goal
            // here.
            if (!from.IsOnCanvas() || !to.IsOnCanvas()) continue;
            DialogDesign design;
            ASSERT_EQ(design.Add(from), "");
            ASSERT_EQ(design.SetKind(to), "");
            // Compares addresses: a line points to the entry in the shared table and holds no copy
            // of it.
            EXPECT_EQ(design.Chosen().Kind(), &to);
            ASSERT_EQ(Open(design.Block()), "") << from.keyword << " -> " << to.keyword << '\n'
                                                << design.Block().Text();
        }
    }
}

// A user who does what comes to his mind.
class RandomUser {
public:
    // Gives 0 to count - 1. A count of 0 would divide by zero, so callers need at least one thing
    // to pick from.
    std::size_t Below(std::size_t count) { return random() % count; }

    // Refusals are ignored on purpose: a refused step must leave a dialog as good as before, and
    // the calling test checks what remains. The reference to the lines is used only for choosing,
    // before the action that may change them.
    void Step(DialogDesign& design) {
        const std::vector<DialogLine>& lines = design.Block().Lines();
        // Two times in three another line is chosen, which may be the dialog itself or a line that
        // is no control. One time in four a further line is toggled, so actions also meet several
        // chosen lines or none that suits.
        if (Below(3)) design.Choose(lines[Below(lines.size())].id);
        if (Below(4) == 0) design.Toggle(lines[Below(lines.size())].id);
        // Usable names stand beside ones that differ only in case, are empty, are words of the
        // language or begin with a wrong character.
        const char* names[] = {"a",  "A",         "size", "Size",         "",   "If", "Text",
                               "_x", "two words", "End",  "OptionGroup1", "1st"};
        // From -20 to 20. SetMeasure gets five times that, so sizes and places down to -100 are
        // tried too.
        int way = int(Below(41)) - 20;
        std::size_t action = Below(16);
        // Logged before the action, so the last number in a failure message is the step that led
        // to it.
        steps += std::to_string(action) + ' ';
        switch (action) {
            case 0:
            case 1:
            case 2: design.Add(controlKinds()[Below(controlKinds().size())]); break;
            case 3: design.Delete(); break;
            // Takes indexes 0 to 14, so the table must have at least fifteen kinds.
            case 4: design.SetKind(controlKinds()[Below(15)]); break;
            case 5: design.SetName(names[Below(std::size(names))]); break;
            case 6: design.SetText("say \"a\"\n'b'"); break;
            case 7: design.SetMeasure(Measure(Below(4)), way * 5); break;
            case 8: design.MoveInOrder(way > 0); break;
            case 9: design.MoveBy(way, -way); break;
            case 10: design.SizeBy(way, way); break;
            case 11: copied = design.Copy(); break;
            // Nothing has been copied at first, so an empty text is pasted as well. Later the copy
            // may come from an earlier design, since the user outlives it.
            case 12: design.Paste(copied); break;
            case 13: design.Align(Alignment(Below(6))); break;
            case 14: design.Undo(); break;
            case 15: design.SetArray("items"); break;
        }
    }

    std::string steps;

private:
    // A fixed seed gives the same steps in each run. Another call of Below anywhere shifts all
    // that follow.
    std::mt19937 random{7};
    std::string copied;
};

TEST_F(DesignTrials, RandomStepsLeadToDialogsThatRun) {
    RandomUser user;
    for (int dialog = 0; dialog < 12; dialog++) {
        DialogDesign design("Begin Dialog D 60, 40\nOKButton 1, 1, 30, 10\nEnd Dialog\n");
        // Dialogs 0, 3, 6 and 9 use word units; Compile passes this on to the compiler.
        design.UseWordUnits(dialog % 3 == 0);
        user.steps.clear();
        for (int step = 0; step < 120; step++) {
            user.Step(design);
            // Every tenth step, beginning with 0, opens the dialog; the others only compile it.
            // The text is shown on failure along with the steps since this dialog began.
            ASSERT_EQ(step % 10 ? Compile(design.Block()) : Open(design.Block()), "")
                << user.steps << '\n'
                << design.Block().Text();
        }
    }
}

TEST_F(DesignTrials, ADialogThatWasBegunByHandGetsWhatItLacks) {
    // A missing name becomes UserDialog and a missing size 200, 100, while comments and a title
    // that is an expression stay. In the last case the button ends at 180 + 14 = 194, below the
    // usual height, so the dialog becomes 200 high.
    const std::pair<const char*, const char*> cases[] = {
        {"", " UserDialog 200, 100"},
        {" D", " D 200, 100"},
        {" D ' wide", " D 200, 100 ' wide"},
        {" 90, 80", " UserDialog 90, 80"},
        {" D 90, 80, Chr$(65)", " D 90, 80, Chr$(65)"},
        {" D\r\nOKButton 8, 180, 42, 14", " D 200, 200\r\nOKButton 8, 180, 42, 14"},
    };
    for (const auto& [begun, completed] : cases) {
        DialogDesign design("Begin Dialog" + std::string(begun) + "\r\nEnd Dialog\r\n");
        EXPECT_EQ(design.Block().Text(), "Begin Dialog" + std::string(completed) + "\r\nEnd Dialog\r\n");
        EXPECT_EQ(Compile(design.Block()), "") << completed;
    }
}

TEST_F(DesignTrials, NamesHaveAllLettersOfTheLanguage) {
    // Single bytes of the macro's character set, not UTF-8. In the bracketed name the blank and
    // the comma belong to the name; if the comma parted arguments, the width of 160 would be read
    // wrongly.
    for (const std::string former : {"Ger\xe4te", "Ma\xdf", "\xd6l", "[My dialog, 2]"}) {
        DialogDesign design("Begin Dialog " + former + " 160, 90\r\nOKButton 1, 1, 30, 10\r\nEnd Dialog\r\n");
        EXPECT_EQ(design.Line(0).Name(), former);
        EXPECT_EQ(design.Line(0).Number(Measure::width), 160);
        EXPECT_EQ(Compile(design.Block()), "") << former;
        const std::string other = "Gru\xdf";
        EXPECT_EQ(design.SetName(other), "");
        EXPECT_EQ(design.Block().Lines()[0].Statement(), "Begin Dialog " + other + " 160, 90");
        EXPECT_EQ(Compile(design.Block()), "");
    }
    DialogDesign design("Begin Dialog D 160, 90\r\nOKButton 1, 1, 30, 10\r\nEnd Dialog\r\n");
    // This byte comes right behind that of the capital letter in the third name above, so a plain
    // range of bytes wouldn't tell letters from signs.
    EXPECT_NE(design.SetName("a\xd7"), "");  // a sign
}

TEST(DialogDesignTest, LivesWithLinesThatAreNoDialog) {
    // Fragments that make sense only in some orders: lone quotes and brackets, continuations
    // without a next line, a number too large for 32 bits, a negative one.
    const char* pieces[] = {"Begin Dialog D ",
                            "TextBox ",
                            "NoEcho",
                            "OptionGroup .g",
                            "OptionButton ",
                            "Picture ",
                            "OKButton",
                            "Caption ",
                            "1, 2, 30, 40",
                            ", ",
                            "\"a\"",
                            "\"",
                            ":",
                            "\n",
                            " _\n",
                            "'",
                            "Rem ",
                            "(",
                            ")",
                            ".x",
                            "End Dialog",
                            "\t",
                            "99999999999",
                            "-5",
                            "ListBox 1,2,3,4,a,.b\n"};
    RandomUser user;
    for (int i = 0; i < 1500; i++) {
        std::string text = "Begin Dialog";
        for (std::size_t count = user.Below(25); count > 0; count--)
            text += pieces[user.Below(std::size(pieces))];
        DialogDesign design(text);
        std::string behindFirst;
        // The first line is left out, as the design may complete it when it opens the text. There
        // has to be a first line even for the poorest text.
        for (const DialogLine& line : std::span(design.Block().Lines()).subspan(1))
            behindFirst += line.Source();
        // Whatever the lines mean, those behind the first must equal the end of the original text
        // byte for byte.
        ASSERT_EQ(behindFirst, text.substr(text.size() - behindFirst.size()));
        // Changes are tried only on what counts as a block. Nothing is compared afterwards; the
        // steps just have to get through.
        for (int step = 0; DialogBlock::IsBlock(text) && step < 10; step++) user.Step(design);
    }
}

TEST(DialogDesignTest, AddsNoButtonWhereAnIncludedFileMayHaveIt) {
    // The include line begins like a comment, but it may bring in a button that the design can't
    // see, so Add puts in none of its own.
    DialogDesign design("Begin Dialog Gate 200, 90\n'$Include: \"buttons.inc\"\nEnd Dialog\n");
    ASSERT_EQ(design.Add(kind("CheckBox")), "");
    EXPECT_EQ(design.Block().Text().find("OKButton"), std::string::npos) << design.Block().Text();
}

TEST_F(DesignTrials, ControlsStayInASmallDialog) {
    DialogDesign design("Begin Dialog D 60, 40\nOKButton 10, 24, 40, 14\nEnd Dialog\n");
    EXPECT_EQ(design.Add(kind("TextBox")), "");
    Place place = placeOf(design.Chosen());
    EXPECT_TRUE(placeOf(design.Line(0)).Contains(place)) << design.Block().Text();
    design.MoveBy(500, 0);
    // The move of 500 stops where the right edge meets the dialog's width of 60.
    EXPECT_EQ(placeOf(design.Chosen()).Right(), 60);
    design.SetPlace({20, 5, 90, 12});
    // 20 + 90 would reach 110, so the width is cut to 60 - 20 = 40, while the corner stays where
    // it was asked for.
    EXPECT_EQ(placeOf(design.Chosen()), (Place{20, 5, 40, 12}));
    design.Choose(0);
    // The dialog is now the chosen one and is asked to become narrower than its controls; it has
    // to run whatever size comes of it.
    design.SizeBy(-20, 0);
    EXPECT_EQ(Open(design.Block()), "");
}

TEST_F(DesignTrials, NewControlsStandAboveTheButtonsWithWhatBelongsToThese) {
    const std::string before = "Begin Dialog D 200, 90\n  TextBox 8, 8, 80, 12, .city\n",
                      buttons = "End Dialog\n";
    // An empty line before the button belongs to it, and a ButtonGroup has to stay directly in
    // front of its buttons. The new control must go above either, with the indentation of the
    // control before it.
    for (const std::string& last :
         {std::string("\n  OKButton 8, 70, 42, 14\n"),
          std::string(
              "  ButtonGroup .pressed\n  PushButton 8, 70, 60, 14, \"Go\"\n  OKButton 80, 70, 42, 14\n")}) {
        DialogDesign design(before + last + buttons);
        design.Add(kind("CheckBox"));
        const std::string text = design.Block().Text();
        EXPECT_TRUE(text.starts_with(before + "  CheckBox ")) << text;
        EXPECT_TRUE(text.ends_with(last + buttons)) << text;
    }
}

TEST_F(DesignTrials, ANewOptionLeavesOtherGroupsAlone) {
    DialogDesign design;
    // Adding chooses the new control, so the text goes to it and the last of the selection is its
    // id.
    auto addOption = [&](const char* text) {
        design.Add(kind("OptionButton"));
        design.SetText(text);
        return design.Selection().Last();
    };
    design.Add(kind("GroupBox"));
    addOption("Small");
    int large = addOption("Large");
    // With the dialog chosen instead of an option, Red begins a second group. Choosing Large again
    // later lets Huge join the first.
    design.Choose(0);
    addOption("Red");
    addOption("Blue");
    design.Choose(large);
    addOption("Huge");
    // The clicks are lined up before the dialog runs and take place once it is open.
    FalseWindows::Click("Blue");
    FalseWindows::Click("Huge");
    FalseWindows::Click("OK");
    // Options count from 0 in their group. Small, Large, Huge make Huge 2, and Red, Blue make Blue
    // 1. Print sets a blank on both sides of each number.
    EXPECT_EQ(Run(design.Block(), "Dialog d\nPrint d.OptionGroup1; d.OptionGroup2;"), " 2  1 ")
        << design.Block().Text();
}

TEST_F(DesignTrials, ANewControlStandsBelowTheChosenOneOrInAGroupBox) {
    DialogDesign design;
    design.Add(kind("GroupBox"));
    const int box = design.Selection().Last();
    const Place frame = placeOf(design.Chosen());
    std::vector<int> added;
    for (const char* keyword : {"OptionButton", "CheckBox", "PushButton"}) {
        const Place above = placeOf(design.Chosen());
        design.Add(kind(keyword));
        added.push_back(design.Selection().Last());
        const Place place = placeOf(design.Chosen());
        // The first control goes into the box, not below it, so only the later ones are compared
        // with the one chosen before.
        if (added.size() < 2) continue;
        EXPECT_EQ(place.x, above.x);
        EXPECT_GT(place.y, above.Bottom());
    }
    EXPECT_TRUE(frame.Contains(placeOf(design.Line(added[0]))));
    // The order of Tab follows the places.
    design.Choose(added[2]);
    design.Delete();
    design.Choose(box);
    design.Add(kind("TextBox"));
    // The box is chosen, but the new control stands below what is already there, so its line comes
    // behind that of the check box and not right behind the box.
    EXPECT_GT(design.Block().LineOf(design.Selection().Last()), design.Block().LineOf(added[1]));
}

TEST_F(DesignTrials, NewControlsCoverNoOthers) {
    for (const bool isBehindTheFirst : {false, true}) {
        DialogDesign design;
        for (const ControlKind& added : controlKinds()) {
            // Otherwise the control just added stays chosen and the next one starts from it. Here
            // each starts from the front of the dialog, where room runs out sooner.
            if (isBehindTheFirst) design.Choose(design.Block().Lines()[1].id);
            design.Add(added);
        }
        for (const DialogLine& one : design.Block().Lines()) {
            for (const DialogLine& other : design.Block().Lines()) {
                if (!one.IsOnCanvas() || !other.IsOnCanvas() || one.id == other.id) continue;
                const Place place = closedPlaceOf(design.Block(), one),
                            beside = closedPlaceOf(design.Block(), other);
                // A frame may enclose another control wholly; overlapping it in part is a fault
                // even for a frame.
                const bool isFramed =
                    (one.IsFrame() && place.Contains(beside)) || (other.IsFrame() && beside.Contains(place));
                EXPECT_TRUE(isFramed || !place.Meets(beside)) << one.Source() << other.Source();
            }
        }
        EXPECT_EQ(Open(design.Block()), "");
    }
}

TEST_F(DesignTrials, ADialogStaysAsLargeAsItsControlsNeed) {
    DialogDesign design(
        "Begin Dialog D 160, 100\nTextBox 72, 50, 80, 12, .a\nOKButton 100, 70, 42, 14\nEnd Dialog\n");
    // The first line with its line end is 24 characters long; everything behind it must stay as it
    // is.
    const std::string controls = design.Block().Text().substr(24);
    design.SetMeasure(Measure::width, 30);
    design.SizeBy(0, -70);
    // The text box reaches 72 + 80 = 152 and the button 70 + 14 = 84. Asked for a width of 30 and
    // a height of 100 - 70 = 30, the dialog stops at these.
    EXPECT_EQ(placeOf(design.Line(0)), (Place{0, 0, 152, 84}));
    EXPECT_TRUE(design.Block().Text().ends_with(controls)) << design.Block().Text();
}

// Whoever types and presses Return in a new dialog has entered something.
TEST_F(DesignTrials, ADialogBeginsInItsFirstFieldAndReturnIsOk) {
    DialogDesign design;
    design.Add(kind("PushButton"));
    design.Add(kind("Text"));
    design.Add(kind("TextBox"));
    design.SetName("who");
    FalseWindows::Do([] { FalseWindows::Newest()["#2"].text = "abc"; });
    FalseWindows::Return();
    // Dialog gives -1 for OK, so Return has pressed OK and not the push button, which was added
    // first.
    EXPECT_EQ(Run(design.Block(), "Print Dialog(d); d.who;"), "-1 abc") << design.Block().Text();
    // Makes sure that the text went into the text box, and not into a control that happened to
    // have this number.
    EXPECT_EQ(FalseWindows::Newest()["#2"].kind, ORX_TEXT_BOX);
}

TEST_F(DesignTrials, WhatWouldBreakTheDialogIsRefused) {
    DialogDesign design(
        "Begin Dialog D 200, 90\nOKButton 1, 1, 30, 10\nOptionGroup .g\n"
        "OptionButton 1, 20, 30, 10, \"a\"\nTextBox 1, top, 30, 10, .t\nEnd Dialog\n");
    // Chooses the line and tries the change. A refusal must leave the whole text as it was, so
    // that is checked here for each case.
    auto refusalAt = [&](std::size_t line, const std::function<Refusal()>& change) {
        design.Choose(design.Block().Lines()[line].id);
        std::string before = design.Block().Text();
        Refusal refusal = change();
        EXPECT_EQ(design.Block().Text(), before);
        return refusal;
    };
    // In order: the only button, a group that still has an option, an option moved before its
    // group, no name for a field, a name that differs from .g only in case, a digit in front, a y
    // that is an expression, a word of the language.
    std::vector<Refusal> refusals = {
        refusalAt(1, [&] { return design.Delete(); }),
        refusalAt(2, [&] { return design.Delete(); }),
        refusalAt(3, [&] { return design.MoveInOrder(false); }),
        refusalAt(4, [&] { return design.SetName(""); }),
        refusalAt(4, [&] { return design.SetName("G"); }),
        refusalAt(4, [&] { return design.SetName("1st"); }),
        refusalAt(4, [&] { return design.MoveBy(0, 5); }),
        refusalAt(0, [&] { return design.SetName("If"); }),
    };
    for (std::size_t i = 0; i < refusals.size(); i++) {
        EXPECT_NE(refusals[i], "") << i;
        // Each reason has its own message, or the user couldn't tell which rule stopped him.
        EXPECT_EQ(std::ranges::count(refusals, refusals[i]), 1) << refusals[i];
    }
}

TEST_F(DesignTrials, ItemsAreLinesOrAnArray) {
    DialogDesign design;
    design.Add(kind("ListBox"));
    // The user gives one item per line; the macro gets them joined by character 9, and Text
    // returns them with that character.
    EXPECT_EQ(design.SetText("red\ngreen"), "");
    Open(design.Block());
    EXPECT_EQ(FalseWindows::Newest()["#1"].items, (std::vector<std::string>{"red", "green"}));
    EXPECT_NE(design.Block().Text().find(", \"red\" + Chr$(9) + \"green\", .ListBox1\r\n"),
              std::string::npos);
    EXPECT_EQ(design.Chosen().Text(), "red\tgreen");
    // 499 line ends make 500 items, and the last has 1023 letters. Both are accepted and run; one
    // more item or one more letter is refused.
    std::string many(499, '\n');
    EXPECT_EQ(design.SetText(many + std::string(1023, 'a')), "");
    EXPECT_EQ(Open(design.Block()), "");
    EXPECT_NE(design.SetText(many + '\n'), "");
    EXPECT_NE(design.SetText(std::string(1024, 'a')), "");
    EXPECT_EQ(design.SetArray("colours"), "");
    EXPECT_NE(design.Block().Text().find(", colours, .ListBox1\r\n"), std::string::npos);
    // Without an array the list gets items of its own again, none at first. That is an empty text,
    // not an unknown one.
    EXPECT_EQ(design.SetArray(""), "");
    EXPECT_EQ(design.Chosen().Text(), "");
}

TEST_F(DesignTrials, ADialogIsTriedWithoutItsMacro) {
    DialogBlock block(
        "Begin Dialog D wide, 2 * 50, Title(1) & _ ' goes on\r\n  \"a  b\", .Watch: ListBox 1, top, 50, 20, "
        "colours(), .c\n"
        "Picture 1, 30, 9, 9, folder$ + \"a.bmp\", kind, .p\nOKButton 1, 1, 30, 10\nEnd Dialog\n");
    // Shows that the block needs names which only its own macro has, or the next check would prove
    // nothing. The flags set here still hold for CompileMacro.
    EXPECT_NE(Compile(block), "");
    EXPECT_EQ(CompileMacro(macroThatShows(block)), "") << macroThatShows(block);
}

TEST_F(DesignTrials, ControlsAreCopiedBetweenDialogs) {
    DialogDesign from(
        "Begin Dialog D 200, 90\nOptionGroup .size\nOptionButton 1, 20, 30, 10, \"a\"\n"
        "OptionButton 1, 40, 30, 10, \"b\"\nTextBox 150, 1, 50, 10, .who\nOKButton 1, 1, 30, 10\n"
        "End Dialog\n");
    from.ChooseAll();
    // Takes the OKButton out of the selection again, so it isn't copied.
    from.Toggle(from.Block().Lines()[5].id);
    DialogDesign to(
        "Begin Dialog E 100, 90\nTextBox 1, 1, 30, 10, .Who\nCancelButton 1, 50, 30, 10\nEnd Dialog\n");
    EXPECT_EQ(to.Paste(from.Copy()), "");
    // The copy goes below the CancelButton, which ends at 60: all controls move down by 63, so y 1
    // becomes 64, and the dialog grows to 121 to hold them. The text box would reach 200 in a
    // dialog 100 wide, so its x becomes 50. Its name clashes with Who, as case doesn't count, and
    // gets a number.
    EXPECT_EQ(to.Block().Text(),
              "Begin Dialog E 100, 121\nTextBox 1, 1, 30, 10, .Who\nOptionGroup .size\n"
              "OptionButton 1, 83, 30, 10, \"a\"\nOptionButton 1, 103, 30, 10, \"b\"\n"
              "TextBox 50, 64, 50, 10, .who1\nCancelButton 1, 50, 30, 10\nEnd Dialog\n");
    EXPECT_EQ(Open(to.Block()), "");
    EXPECT_NE(to.Paste("Hello"), "");
}

TEST_F(DesignTrials, AGroupBoxTakesItsControlsAlong) {
    DialogDesign design(
        "Begin Dialog D 200, 90\nGroupBox 10, 10, 80, 40, \"g\"\nCheckBox 15, 20, 30, 10, \"a\", .a\n"
        "OKButton 100, 10, 30, 10\nEnd Dialog\n");
    design.Choose(1);
    design.MoveBy(-20, 4);
    // Only 10 of the 20 units to the left are possible. The check box moves by the same 10, so it
    // keeps its place within the frame; the button outside stays.
    EXPECT_EQ(placeOf(design.Line(1)), (Place{0, 14, 80, 40}));
    EXPECT_EQ(placeOf(design.Line(2)), (Place{5, 24, 30, 10}));
    EXPECT_EQ(placeOf(design.Line(3)), (Place{100, 10, 30, 10}));
    const std::string copied = design.Copy();
    // Copying and deleting take the framed control along as well, though only the box was chosen.
    design.Delete();
    EXPECT_EQ(design.Block().Text(), "Begin Dialog D 200, 90\nOKButton 100, 10, 30, 10\nEnd Dialog\n");
    design.Paste(copied);
    EXPECT_EQ(design.Selection().All().size(), 2u) << copied;
}

}  // namespace
