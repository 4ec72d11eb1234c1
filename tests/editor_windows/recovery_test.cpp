/*
 * Checks that unsaved changes survive a program that ends without closing its macros. The tests
 * change macros, have the frame or an editor write recovery copies below the fixture's data
 * folder, and then let a frame recover them. Lose() stands in for the crash between these two
 * steps, within the same process. The results are read from the editors' text, the copies left in
 * the folder and the saved files.
 */
#include <algorithm>
#include <filesystem>

#include "editor_windows/editor_fixture.h"
#include "windows_tools/keys.h"

namespace {

namespace fs = std::filesystem;

class RecoveryTest : public EditorTest {
protected:
    std::vector<fs::path> Copies() const {
        std::vector<fs::path> copies;
        // With the error code a missing folder gives an empty list; without it the iterator would
        // throw before a first copy is made.
        std::error_code noFolder;
        for (const auto& file : fs::directory_iterator(folder.Path("data/quillon/recovery"), noFolder))
            if (file.path().extension() == ".copy") copies.push_back(file);
        return copies;
    }

    // Closes all macros, whose changes are as in a program that was killed: nobody has their lock.
    void Lose() {
        frame.KeepRecoveryCopies();
        const fs::path copies = folder.Path("data/quillon/recovery"), kept = folder.Path("kept");
        // Closing discards the copies, so they are set aside first and put back afterwards. The
        // emptied folder has to go before the renamed one can take its place.
        fs::copy(copies, kept);
        frame.Execute(Command::closeAll);
        EXPECT_TRUE(fs::is_empty(copies)) << "they were discarded";
        fs::remove_all(copies);
        fs::rename(kept, copies);
        for (const auto& file : fs::directory_iterator(copies))
            if (file.path().extension() == ".lock") fs::remove(file);
    }

    std::string Text() {
        const TextLines& lines = Editor().Pane().Text().Lines();
        return lines.TextIn({{}, lines.End()}, "\n");
    }
};

TEST_F(RecoveryTest, AMacroRunsWhenTheChangesOfTheOthersAreSafe) {
    Open("changed.orx", "' here\n");
    typeText("x");
    Open("run.orx", "Sub Main\nPrint Dir(\"data/quillon/recovery/*.copy\")\nEnd Sub\n");
    frame.Execute(Command::console);
    frame.Activate(*frame.Editors().front());
    frame.Execute(Command::run);
    ASSERT_EQ(Copies().size(), 1u);
    EXPECT_NE(ConsoleText().find(Copies().front().filename()), std::string::npos) << ConsoleText();
    // The copies hold the user's text, so nobody but the owner may enter their folder.
    EXPECT_EQ(fs::status(Copies().front().parent_path()).permissions(), fs::perms::owner_all);
    frame.RecoverMacros();  // another editor would do so only when this one runs no longer
    EXPECT_EQ(frame.Editors().size(), 2u);
}

TEST_F(RecoveryTest, LostChangesComeBackToTheirFile) {
    Open("lost.orx", "' \u00e9\n");
    typeText("x");
    Lose();
    // The file changes after the copy was made. Recovery must still bring back the editor's text,
    // and saving must ask before it replaces the other text.
    folder.Write("lost.orx", "of another program");
    frame.RecoverMacros();
    // The editor holds the letter as the single byte E9, while the file has it as two bytes of
    // UTF-8.
    EXPECT_EQ(Text(), "x' \xe9\n");
    EXPECT_TRUE(Editor().isWindowModified());
    EXPECT_EQ(Copies().size(), 1u);
    frame.Execute(Command::save);
    EXPECT_EQ(user.confirmed.size(), 1);  // that the other program's text is replaced
    EXPECT_EQ(folder.Read("lost.orx"), "x' \u00e9\n");
    EXPECT_TRUE(Copies().empty());
}

TEST_F(RecoveryTest, LostMacrosKeepTheirUntitledNames) {
    frame.Execute(Command::newMacro);
    frame.Execute(Command::newMacro);
    typeText("second");
    Lose();

    // A second frame plays the next start of the program. File2 has the typed text and comes back
    // under its name, so the new macro must become File3 and not take a number again.
    MainFrame next;
    next.AnswerWith(std::make_unique<FixedAnswers>(next));
    next.RecoverMacros();
    next.Execute(Command::newMacro);
    ASSERT_EQ(next.Editors().size(), 2u);
    EXPECT_EQ(next.Editors().front()->Document().GetPath(), "File3");
    EXPECT_EQ(next.Editors().back()->Document().GetPath(), "File2");
}

TEST_F(RecoveryTest, CopiesAreKeptAsSoonAsThereIsRoom) {
    // A file stands where the folder should be, so the first update can't write a copy. The second
    // one must try again once the file is gone.
    folder.Write("data/quillon", "in the way");
    Open("changed.orx", "");
    typeText("x");
    Editor().Recovery().Update();
    fs::remove(folder.Path("data/quillon"));
    typeText("y");
    Editor().Recovery().Update();
    EXPECT_EQ(Copies().size(), 1u);
}

TEST_F(RecoveryTest, DialogsThatAreBeingDrawnAreInTheCopyOfTheirMacro) {
    Open("dialog.orx", "' the dialog:\n").Pane().Text().MoveCaret({1, 0});
    Editor().Recovery().KeepDrawn("Begin Dialog A 9, 9\r\nEnd Dialog\r\n");
    Lose();
    frame.RecoverMacros();
    EXPECT_EQ(Text(), "' the dialog:\nBegin Dialog A 9, 9\nEnd Dialog\n");
    EXPECT_TRUE(Editor().isWindowModified());
}

}  // namespace
