#include "editor/documents/macro_document.h"

#include "editor/text/line_matching.h"
#include "file_size_limit.h"
#include "runner/debugging_host.h"

namespace {

class MacroDocumentTest : public HostTest, public DocumentWindow {
protected:
    bool ChooseSaveName(const std::string& proposed,
                        const std::function<MacroName(const std::string&)>& complete) override {
        proposedName = proposed;
        while (!chosenNames.empty()) {
            const MacroName name = complete(chosenNames.front());
            chosenNames.pop_front();
            if (name.refusal.empty()) return true;
            refusal = name.refusal;
        }
        return false;
    }
    SaveAnswer AskToSave(const std::string&, const std::string& lines) override {
        lost = lines;
        questions++;
        return answer;
    }
    bool ConfirmReplacing(const std::string&, const ReplacedLines& lines) override {
        lost = lines.gone;
        replacing = lines;
        if (whileAsked) std::exchange(whileAsked, nullptr)();
        return mayReplace;
    }
    bool ConfirmForgetting(const std::string&, const std::string& lines) override {
        lost = lines;
        return mayForget;
    }
    bool ConfirmKeepingRun(const std::string&) override {
        questions++;
        return keepsRun;
    }
    void KeepFormerTexts() override {
        KnownLines known;
        former = document.FormerContents(known);
    }
    void KeepReplaced(const std::string&, const std::string& contents) override { replaced = contents; }
    void SetTitle(const std::string& path) override { title = path; }
    void ShowNotice(const std::string& shown) override { notice = shown; }
    void MarkPause(int, const std::string& note) override { pauseNote = note; }

    void Type(std::string_view typed) {
        text.Replace(typed);
        document.OnTextChanged();
    }

    EditableText text;
    MacroDocument document{host, text, *this, "File1"};
    std::deque<std::string> chosenNames;
    std::vector<std::string> former;
    std::string proposedName, refusal, replaced, title, notice, pauseNote, lost;
    std::function<void()> whileAsked;  // once
    ReplacedLines replacing;
    SaveAnswer answer = SaveAnswer::cancel;
    int questions = 0;
    bool mayReplace = false, mayForget = false, keepsRun = true;
};

}  // namespace

TEST_F(MacroDocumentTest, KeepsEveryByteOfAFile) {
    std::string longLine(16383, 'x');
    const std::string contents[] = {longLine + "\r\nend\r\n",
                                    std::string("a\0b\r\nc\r\n", 8),
                                    "",
                                    "\xe9t\xe9\r\n",
                                    "\u00e9t\u00e9 \u20ac\r\n",
                                    "\ufeffSub Main\r\n",
                                    "\xc3\xa9 \xe9\r\n",
                                    "Sub Main\nEnd Sub\n"};
    for (const std::string& before : contents) {
        folder.Write("v.orx", before);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        EXPECT_FALSE(document.IsModified());
        document.OnTextChanged();
        EXPECT_EQ(document.Save(), SaveResult::done);
        EXPECT_EQ(folder.Read("v.orx"), before);
    }
    EXPECT_FALSE(document.LoadMacroFile(folder.Path("missing.orx")));
    EXPECT_EQ(host.message, "Not able to open file '" + folder.Path("missing.orx") + "'");
}

TEST_F(MacroDocumentTest, LeadsFromACompiledMacroToItsText) {
    folder.Write("fees.orb", std::string("\1\0\0\0VNTQ\0\0", 10));
    for (const char* told : {"isn't beside it.", "is in '"}) {
        EXPECT_FALSE(document.LoadMacroFile(folder.Path("fees.orb")));
        EXPECT_NE(host.message.find(told), std::string::npos) << host.message;
        folder.Write("fees.spt", "Sub Main\r\nEnd Sub\r\n");
    }
    EXPECT_TRUE(host.message.ends_with("fees.spt'.")) << host.message;
}

TEST_F(MacroDocumentTest, KeepsCharactersThatItCannotShow) {
    folder.Write("v.orx", "' a \u2192 \u00e9\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("Sub Main\r\n");
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_NE(host.message.find("characters that macros can't hold"), std::string::npos) << host.message;
    chosenNames = {folder.Path("copy")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "' a \u2192 \u00e9\r\n");
    EXPECT_EQ(folder.Read("copy.orx"), "Sub Main\r\n' a ? \u00e9\r\n");
    text.Undo();
    document.OnTextChanged();
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("copy.orx"), "' a ? \u00e9\r\n");

    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("Sub Main\r\n");
    chosenNames = {folder.Path("v.orx")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(replaced, "' a \u2192 \u00e9\r\n");
}

TEST_F(MacroDocumentTest, FormerVersionsGiveBackCharactersThatItCannotShow) {
    const std::string written = "' a \u2192 \u00e9\r\n";
    folder.Write("former.orx", written);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("former.orx")));
    EXPECT_NE(notice.find("characters that macros can't hold"), std::string::npos) << notice;
    document.LeaveFile(folder.Path("v.orx"));
    chosenNames = {folder.Path("v.orx"), folder.Path("v.orx")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), written);
    EXPECT_EQ(host.message, "");

    Type("x");
    document.LeaveFile(folder.Path("v.orx"));
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_NE(host.message.find("saved as ?"), std::string::npos) << host.message;
    text.Undo();
    document.OnTextChanged();
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), written);
}

TEST_F(MacroDocumentTest, SavesUtf16AsUtf8) {
    const std::string text = "' \u20ac\u00e9", lowFirst("\xff\xfe'\0 \0\xac\x20\xe9\0", 10),
                      highFirst("\xfe\xff\0'\0 \x20\xac\0\xe9", 10), emoji("\xff\xfe\x3d\xd8\x00\xde", 6);
    for (const std::string& before : {lowFirst, highFirst}) {
        folder.Write("v.orx", before);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        EXPECT_FALSE(document.IsModified());
        EXPECT_TRUE(document.QueryClose());
        EXPECT_EQ(folder.Read("v.orx"), before);
        document.OnTextChanged();
        EXPECT_FALSE(document.IsModified());
        Type("'");
        EXPECT_EQ(document.Save(), SaveResult::done);
        EXPECT_EQ(folder.Read("v.orx"), "\ufeff'" + text + "\r\n");
        EXPECT_EQ(notice, "v.orx was in UTF-16, and is in UTF-8 now.");
    }
    folder.Write("v.orx", emoji);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("'");
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(folder.Read("v.orx"), emoji);
}

TEST_F(MacroDocumentTest, AsksForANameOnce) {
    Type("Sub Main");
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(proposedName, "File1");
    chosenNames = {folder.Path("Mixed.ORB"), "wrong."};
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(refusal, "Invalid file name");
    chosenNames = {folder.Path("Mixed.ORB"), folder.Path("Mixed")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(refusal.starts_with("Compiled macros")) << refusal;
    EXPECT_EQ(title, folder.Path("Mixed.orx"));
    EXPECT_EQ(folder.Read("Mixed.orx"), "Sub Main\r\n");
    Type(" ");
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(host.files.FindSourceWindow("x"), nullptr);
}

TEST_F(MacroDocumentTest, AddsAnExtensionBehindNumbers) {
    Type("Sub Main");
    folder.Write("hours 2025.12", "as an older version has saved it");
    for (const auto& [typed, saved] : {std::pair("stock v1.2", "stock v1.2.orx"),
                                       {"hours 2025.12", "hours 2025.12"},
                                       {"hours 2026.12b", "hours 2026.12b.orx"},
                                       {"notes.txt", "notes.txt"}}) {
        chosenNames = {folder.Path(typed)};
        EXPECT_EQ(document.SaveAs(), SaveResult::done);
        EXPECT_EQ(title, folder.Path(saved));
    }
    EXPECT_EQ(host.files.NameToOpen(folder.Path("stock v1.2")), folder.Path("stock v1.2.orx"));
}

TEST_F(MacroDocumentTest, GivesAFormerVersionItsFileBackThatARunHasChanged) {
    const std::string first = "first term\r\n", second = "second " + first;
    for (const bool isKept : {true, false}) {
        folder.Write("v.orx", first);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        Type("second ");
        ASSERT_EQ(document.Save(), SaveResult::done);  // before a run
        keepsRun = isKept;
        chosenNames = {folder.Path("w.orx")};
        EXPECT_EQ(document.SaveAs(), SaveResult::done);
        EXPECT_EQ(folder.Read("v.orx"), isKept ? second : first);
        EXPECT_EQ(former, std::vector{first});
        EXPECT_EQ(replaced, isKept ? "" : second);
        EXPECT_EQ(folder.Read("w.orx"), second);
    }
    folder.Write("stick/v.orx", first);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("stick/v.orx")));
    Type("third ");
    ASSERT_EQ(document.Save(), SaveResult::done);
    std::filesystem::rename("stick", "away");
    former.clear();
    chosenNames = {folder.Path("w.orx")};
    EXPECT_EQ(document.SaveAs(), SaveResult::done);
    EXPECT_EQ(former, std::vector{first});
    questions = 0;
    text.MoveCaret(text.Lines().End());
    Type("more");  // whose line the file ends
    document.SaveCommand();
    chosenNames = {folder.Path("x.orx")};
    EXPECT_EQ(document.SaveAs(), SaveResult::done);
    EXPECT_EQ(questions, 0) << "the user has saved it";
}

TEST_F(MacroDocumentTest, WhatAFileHadWhenItWasOpenedIsKeptHoweverLittleHasChanged) {
    const std::string opened = "rate = 19\r\nyear = 2026\r\n", theirs = "rate = 7\r\n";
    const auto write = [&](std::size_t line, const char* value) {
        text.Select({{line, 7}, {line, text.Lines()[line].text.size()}});
        Type(value);
    };
    const auto save = [&] { document.SaveCommand(); };
    const auto nameNext = [&] { chosenNames = {folder.Path("next.orx")}, document.SaveAs(); };
    const auto changeByOthers = [&] { folder.Write("rates.orx", theirs), document.FollowFile(); };
    using Texts = std::vector<std::string>;
    const struct {
        const char* name;
        std::function<void()> change;
        Texts keptMeanwhile, keptAtTheEnd;
    } cases[] = {
        {"nothing", save, {}, {}},
        {"only here", [&] { write(0, "21"); }, {}, {}},
        {"saved twice", [&] { write(0, "21"), save(), write(0, "22"), save(); }, {}, {opened}},
        {"saved by a run", [&] { write(0, "21"), document.Save(); }, {}, {opened}},
        {"added to",
         [&] {
             text.MoveCaret({1, 0}), Type("' new\r\n"), save();
         },
         {},
         {}},
        {"changed back", [&] { write(0, "21"), save(), write(0, "19"), save(); }, {}, {}},
        {"other order", [&] { text.SelectAll(), Type("year = 2026\r\nrate = 19"), save(); }, {}, {opened}},
        {"named anew", [&] { write(0, "21"), save(), nameNext(); }, {opened}, {}},
        {"saved anew", [&] { nameNext(), write(0, "21"), save(); }, {}, {opened}},
        {"by others", changeByOthers, {}, {opened}},
        {"by all",
         [&] { write(0, "21"), save(), changeByOthers(), write(0, "8"), save(); },
         {opened},
         {theirs, opened}},
    };
    for (const auto& [name, change, keptMeanwhile, keptAtTheEnd] : cases) {
        SCOPED_TRACE(name);
        std::filesystem::remove(folder.Path("next.orx"));
        folder.Write("rates.orx", opened);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("rates.orx")));
        former.clear();
        change();
        EXPECT_EQ(former, keptMeanwhile);
        KnownLines known;
        EXPECT_EQ(document.FormerContents(known), keptAtTheEnd);
    }
}

TEST_F(MacroDocumentTest, WhatUndoTookBackTooFarIsKeptHoweverLittleItWas) {
    const std::string moved = "b\r\na\r\n";
    const auto move = [&] { text.Select({{0, 0}, {1, 0}}), Type(""), text.MoveCaret({1, 0}), Type("a\r\n"); };
    const auto count = [&] { text.MoveCaret({2, 0}), Type("1"), text.MoveCaret({2, 1}), Type("2"); };
    const auto undo = [&](int steps) {
        while (steps-- > 0) ASSERT_TRUE(text.Undo());
    };
    using Texts = std::vector<std::string>;
    const struct {
        const char* name;
        std::function<void()> change;
        Texts kept;
    } cases[] = {
        {"moved", [&] { move(), undo(2); }, {moved}},
        {"moved, and written over", [&] { move(), undo(2), Type("x"), undo(1), Type("y"); }, {moved}},
        {"moved again", [&] { move(), undo(2), text.Redo(), text.Redo(); }, {}},
        {"typed", [&] { count(), undo(1), Type("x"); }, {}},
    };
    for (const auto& [name, change, kept] : cases) {
        SCOPED_TRACE(name);
        folder.Write("v.orx", "a\r\nb\r\n");
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        change();
        KnownLines known;
        EXPECT_EQ(document.FormerContents(known), kept);
    }
}

TEST_F(MacroDocumentTest, LeavesTheFileOfAnotherWindowAlone) {
    folder.Write("other.orx", "other");
    host.Open(folder.Path("other.orx")).modified = true;
    Type("Sub Main");
    chosenNames = {folder.Path("other")};
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_NE(refusal.find("is open in another window"), std::string::npos) << refusal;
    EXPECT_EQ(folder.Read("other.orx"), "other");
    EXPECT_TRUE(document.IsUntitled());
}

TEST_F(MacroDocumentTest, LeavesTheOldFileWhenTheDiskIsFull) {
    folder.Write("old.orx", "old");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("old.orx")));
    Type(std::string(5000, 'x'));
    {
        FileSizeLimit full(1000);
        EXPECT_EQ(document.Save(), SaveResult::cancelled);
        EXPECT_EQ(host.message, "Not able to write file '" + folder.Path("old.orx") +
                                    "': the disk is full. Make room or take another one.");
        chosenNames = {folder.Path("new.orx")};
        EXPECT_EQ(document.SaveAs(), SaveResult::failed);
    }
    EXPECT_EQ(folder.Read("old.orx"), "old");
    EXPECT_TRUE(document.IsModified());
    EXPECT_EQ(title, folder.Path("old.orx"));
    chosenNames = {folder.Path("missing/new.orx")};
    EXPECT_EQ(document.SaveAs(), SaveResult::failed);
    EXPECT_TRUE(
        host.message.starts_with("Not able to create file '" + folder.Path("missing/new.orx") + "': "))
        << host.message;
}

TEST_F(MacroDocumentTest, TakesAnotherNameWhereAFileLiesThatItCannotRead) {
    folder.Write("v.orx", "v");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    constexpr std::uintmax_t tooLarge = 100 << 20;
    std::filesystem::resize_file(folder.Path("v.orx"), tooLarge);
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(proposedName, folder.Path("v.orx"));
    EXPECT_EQ(std::filesystem::file_size(folder.Path("v.orx")), tooLarge);
}

TEST_F(MacroDocumentTest, TakesAnotherNameWhereItsFolderIsGone) {
    folder.Write("gone/v.orx", "v");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("gone/v.orx")));
    std::filesystem::remove_all(folder.Path("gone"));
    chosenNames = {folder.Path("v.orx")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(host.message.ends_with("takes no file of this name. Choose another one.")) << host.message;
    EXPECT_EQ(proposedName, folder.Path("gone/v.orx"));
    EXPECT_EQ(folder.Read("v.orx"), "v\r\n");
}

TEST_F(MacroDocumentTest, AsksBeforeChangesAreLost) {
    EXPECT_TRUE(document.QueryClose());
    EXPECT_EQ(questions, 0);
    Type("x");
    EXPECT_FALSE(document.QueryClose());
    answer = SaveAnswer::discard;
    EXPECT_TRUE(document.QueryClose());
    answer = SaveAnswer::save;
    EXPECT_FALSE(document.QueryClose());  // no name was chosen
    chosenNames = {folder.Path("v.orx")};
    EXPECT_TRUE(document.QueryClose());
    EXPECT_EQ(folder.Read("v.orx"), "x\r\n");
}

TEST_F(MacroDocumentTest, KeepsWhatOtherProgramsWroteIntoTheFile) {
    folder.Write("v.orx", "one\r\ntwo\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    document.SetCaretLine(2);
    document.MarkBreakpoint(2, true);
    folder.Write("v.orx", "one\r\nnew\r\ntwo\r\n");
    document.FollowFile();
    EXPECT_EQ(text.Lines()[1].text, "new");
    EXPECT_EQ(document.CaretLine(), 3);
    EXPECT_EQ(document.BreakpointMarks(), std::vector<int>{3});
    EXPECT_FALSE(document.IsModified());
    EXPECT_TRUE(text.Undo());  // what the other program did
    document.OnTextChanged();
    EXPECT_EQ(text.Lines()[1].text, "two");
    EXPECT_EQ(document.BreakpointMarks(), std::vector<int>{2});
    EXPECT_TRUE(document.IsModified());
    EXPECT_TRUE(text.Redo());
    document.OnTextChanged();
    EXPECT_FALSE(document.IsModified());
    EXPECT_EQ(document.BreakpointMarks(), std::vector<int>{3});

    text.MoveCaret({2, 0});
    Type("mine ");
    EXPECT_EQ(document.Save(), SaveResult::done);  // of the file as it is known
    Type("mine ");
    folder.Write("v.orx", "\r\ntheirs\r\n  \r\n");
    document.FollowFile();
    EXPECT_NE(notice.find("changed v.orx too"), notice.npos) << notice;
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(lost, "theirs\n");
    EXPECT_EQ(folder.Read("v.orx"), "\r\ntheirs\r\n  \r\n");
    mayReplace = true;
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "one\r\nnew\r\nmine mine two\r\n");

    std::filesystem::remove("v.orx");
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "one\r\nnew\r\nmine mine two\r\n");

    std::filesystem::rename("v.orx", "away.orx");
    document.FollowFile();
    EXPECT_TRUE(document.IsModified());
    std::filesystem::rename("away.orx", "v.orx");
    document.FollowFile();
    EXPECT_FALSE(document.IsModified());

    std::filesystem::remove("v.orx");
    answer = SaveAnswer::cancel;
    EXPECT_FALSE(document.QueryClose());  // the text is nowhere else
    folder.Write("v.orx", "another\r\n");
    mayReplace = false;
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(text.Lines()[1].text, "new");
}

TEST_F(MacroDocumentTest, TellsWhatReplacingAFileDoesToItsLines) {
    const struct {
        const char *theirs, *gone, *back, *added;
        bool areMoved;
    } cases[] = {{"one\r\ntwo\r\ntwo\r\nthree\r\n", "two\n", "", "", false},
                 {"one\r\nthree\r\n", "", "two\n", "", false},
                 {"one\r\n2\r\nthree\r\n", "2\n", "two\n", "", false},
                 {"three\r\none\r\ntwo\r\n", "", "", "", true},
                 {"one\r\n\r\ntwo\r\nthree\r\n", "", "", "mine\n", false}};
    for (const auto& [theirs, gone, back, added, areMoved] : cases) {
        SCOPED_TRACE(theirs);
        folder.Write("v.orx", "one\r\ntwo\r\nthree\r\n");
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        Type("mine\r\n");
        folder.Write("v.orx", theirs);
        EXPECT_EQ(document.Save(), SaveResult::cancelled);
        EXPECT_EQ(replacing.gone, gone);
        EXPECT_EQ(replacing.back, back);
        EXPECT_EQ(replacing.added, added);
        EXPECT_EQ(replacing.areMoved, areMoved);
    }
}

TEST_F(MacroDocumentTest, AsksAgainAboutWhatOthersSaveWhileItAsks) {
    folder.Write("v.orx", "one\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("mine\r\n");
    folder.Write("v.orx", "small change\r\n");
    mayReplace = true;
    whileAsked = [&] {
        folder.Write("v.orx", "a day's work\r\n");
        whileAsked = [&] { mayReplace = false; };
    };
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(lost, "a day's work\n");
    EXPECT_EQ(folder.Read("v.orx"), lost.substr(0, lost.size() - 1) + "\r\n");
}

TEST_F(MacroDocumentTest, ClosingTellsOfMostLinesThatASlipHasReplaced) {
    std::string contents, repeated;
    for (int line = 0; line < 20; line++) contents += "Print \"line " + std::to_string(line) + "\"\n";
    for (int time = 0; time < 3; time++) repeated += contents;
    folder.Write("v.orx", repeated);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    text.SelectAll();
    Type("v");
    EXPECT_FALSE(document.QueryClose());
    EXPECT_TRUE(lost.starts_with("Print \"line 0\"\n")) << lost;

    folder.Write("v.orx", contents);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    text.Select({{5, 0}, {8, 0}});
    Type("few\n");
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(document.QueryClose());
    text.SelectAll();
    Type("v");
    EXPECT_FALSE(document.QueryClose());
    EXPECT_TRUE(lost.starts_with("Print \"line 0\"\n")) << lost;
    lost.clear();
    EXPECT_EQ(document.Save(), SaveResult::done);  // as each run does
    EXPECT_FALSE(document.QueryClose());
    EXPECT_TRUE(lost.starts_with("Print \"line 0\"\n")) << lost;
    document.SaveCommand();  // by habit
    EXPECT_FALSE(document.QueryClose());

    folder.Write("v.orx", contents);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    text.SelectAll();
    Type("v");
    document.Recover(document.Unsaved());  // after a power cut
    document.SaveCommand();
    EXPECT_FALSE(document.QueryClose());
    text.Undo();
    EXPECT_EQ(text.Lines().TextIn({{}, text.Lines().End()}, "\n"), contents);
    text.Redo();
    Type(contents.substr(0, contents.size() * 3 / 4) + "' rewritten");
    document.SaveCommand();
    EXPECT_TRUE(document.QueryClose());
}

TEST_F(MacroDocumentTest, ClosingTellsOfWhatWasUndoneButNotOfWhatIsKeptElsewhere) {
    std::string contents;
    for (int line = 0; line < 20; line++) contents += "Print \"line " + std::to_string(line) + "\"\n";
    Type(contents);
    text.Undo();
    document.OnTextChanged();
    EXPECT_FALSE(document.IsModified());
    EXPECT_FALSE(document.QueryClose());
    EXPECT_TRUE(lost.starts_with("Print \"line 0\"\n")) << lost;

    folder.Write("pasted.orx", "Beep\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("pasted.orx")));
    text.Paste(contents);
    text.Undo();
    document.OnTextChanged();
    EXPECT_TRUE(document.QueryClose()) << "nobody wrote it here";
    KnownLines known;
    EXPECT_EQ(document.FormerContents(known).size(), 1u);
    text.Redo();
    text.MoveCaret(text.Lines().End());
    Type("' typed behind it");
    text.Undo();
    text.Undo();
    document.OnTextChanged();
    EXPECT_FALSE(document.QueryClose());

    folder.Write("pasted.orx", "Beep\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("pasted.orx")));
    text.Paste(contents);
    document.SaveCommand();
    text.Undo();
    document.SaveCommand();
    EXPECT_FALSE(document.QueryClose()) << "the file had it";

    folder.Write("template.orx", contents);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("template.orx")));
    chosenNames = {folder.Path("other.orx")};
    EXPECT_EQ(document.SaveAs(), SaveResult::done);
    text.SelectAll();
    Type("Beep\n");
    document.SaveCommand();
    EXPECT_TRUE(document.QueryClose()) << "the other file has the lines";

    ASSERT_TRUE(document.LoadMacroFile(folder.Path("template.orx")));
    folder.Write("template.orx", "Beep\n");
    document.FollowFile();
    EXPECT_TRUE(document.QueryClose()) << "another program took them out";

    folder.Write("template.orx", contents);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("template.orx")));
    text.Select({{3, 0}, {15, 0}});
    Type("");
    document.SaveCommand();
    EXPECT_TRUE(document.QueryClose()) << "somebody has tidied up";
    text.Select({{2, 0}, text.Lines().End()});
    Type("");
    document.SaveCommand();
    EXPECT_FALSE(document.QueryClose()) << "hardly anything is left";
    text.SelectAll();
    Type("x");
    document.SaveCommand();
    EXPECT_FALSE(document.QueryClose());

    for (const auto& [rewritten, isAsked] : {std::pair("Sub Main\nBeep\nEnd Sub", false), {"x", true}}) {
        folder.Write("short.orx",
                     "Sub Main\nMsgBox \"The report of the month is ready, please print it\"\nEnd Sub\n");
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("short.orx")));
        text.SelectAll();
        Type(rewritten);
        document.SaveCommand();
        EXPECT_EQ(document.QueryClose(), !isAsked) << rewritten;
    }
}

TEST_F(MacroDocumentTest, ClosingTellsOfAMacroThatAnotherOneReplacedButNotOfOneThatWasChangedALot) {
    const std::string prices =
        "Sub Main\nDim total As Currency\nDim place As Integer\nOpen \"prices.txt\" For Input As #1\n"
        "Do While Not Eof(1)\nLine Input #1, price\ntotal = total + CCur(price)\nplace = place + 1\nLoop\n"
        "Close #1\nPrint \"All prices:\"; total; \"of\"; place\nEnd Sub\n";
    const std::string months =
        "Sub Main\nDim month As Integer\nDim place As Integer\nFor month = 1 To 12\n"
        "Print Format(DateSerial(2026, month, 1), \"mmmm\"), Weekday(DateSerial(2026, month, 1))\nNext "
        "month\n"
        "MsgBox \"That was the year, with the weekday that each month begins with\"\nEnd Sub\n";
    const auto typeLetters = [&](const std::string& typed) {
        for (char letter : typed) text.Replace(std::string(1, letter));
    };
    const auto replaceAll = [&](const char* found, const char* replacement) {
        text.MoveCaret({});
        text.ReplaceAll({.text = found}, replacement);
    };
    const auto dialogOf = [](int size) {
        std::string dialog = "Sub Main\nBegin Dialog Prices 200, 100\n";
        for (int field = 0; field < 10; field++) {
            dialog += "TextBox";
            for (int measure = 1; measure <= 4; measure++)
                dialog += ' ' + std::to_string(measure * size + field) + ',';
            dialog += " .field" + std::to_string(field) + '\n';
        }
        return dialog + "End Dialog\nEnd Sub\n";
    };
    const auto drawAnew = [&] { text.Load(dialogOf(20)), text.SelectAll(), text.Replace(dialogOf(33)); };
    const struct {
        const char* name;
        std::function<void()> change;
        bool isAsked;
    } cases[] = {{"a dialog drawn anew", drawAnew, false},
                 {"pasted over it", [&] { text.Paste(months); }, true},
                 {"pasted after a wrong text",
                  [&] { text.Load(""), text.Paste(prices), text.SelectAll(), text.Paste(months); }, false},
                 {"pasted after it was deleted", [&] { text.DeleteSelection(), text.Paste(months); }, true},
                 {"written anew", [&] { text.DeleteSelection(), typeLetters(months); }, false},
                 {"a longer version of it", [&] { text.Paste(months + prices); }, false},
                 {"other names", [&] { replaceAll("place", "line"), replaceAll("price", "amount"); }, false},
                 {"other names, undone", [&] { replaceAll("e", "E"), text.Undo(); }, false}};
    for (const auto& [name, change, isAsked] : cases) {
        folder.Write("prices.orx", prices);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("prices.orx")));
        text.SelectAll();
        change();
        document.OnTextChanged();
        document.SaveCommand();
        EXPECT_EQ(document.QueryClose(), !isAsked) << name << '\n' << lost;
    }
}

TEST_F(MacroDocumentTest, ClosingAsksNothingAboutCorrectedLinesButAboutASlipAfterThem) {
    std::string contents;
    for (int line = 0; line < 20; line++) contents += "Print \"line " + std::to_string(line) + "\"\n";
    folder.Write("v.orx", contents);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    auto correct = [&](std::size_t line, const std::string& value) {
        text.Select({{line, 6}, {line, text.Lines()[line].text.size()}});
        Type(value);
    };
    for (int time = 0; time < 4; time++)
        for (std::size_t line = 0; line < 20; line++)
            correct(line, "value" + std::to_string(time) + " * factor" + std::to_string(line));
    document.SaveCommand();
    EXPECT_TRUE(document.QueryClose()) << lost;

    correct(0, "value0 * factor0");  // as it was before
    text.SelectAll();
    Type("x");
    Type("y");
    text.DeleteBackward();
    document.OnTextChanged();
    document.SaveCommand();
    EXPECT_FALSE(document.QueryClose());
}

TEST_F(MacroDocumentTest, TabsOfTablesStayAndFormerContentsThatCantAreKept) {
    folder.Write("v.txt", "May\tNorth\t250\nJune\tSouth\t1\n\nJuly\t\t2");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.txt")));
    text.Select({{1, 0}, {1, text.Lines()[1].text.size()}});
    Type("June: none");
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.txt"), "May\tNorth\t250\nJune: none\n\nJuly\t\t2\n");
    text.MoveCaret(text.Lines().End());
    Type("\t3");
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(folder.Read("v.txt").ends_with("July\t\t2\t3\n")) << folder.Read("v.txt");
    EXPECT_EQ(replaced, "");

    folder.Write("v.bas", "Sub Main\n\tBeep\nEnd Sub\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.bas")));
    EXPECT_EQ(text.Lines()[1].text.find('\t'), std::string::npos) << "it is indented";

    for (const auto& [contents, isKept] : {std::pair("a\nb\r\nc", true), {"a\nb\nc", false}}) {
        for (const bool isRecovered : {false, true}) {
            folder.Write("v.txt", contents);
            ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.txt")));
            Type("x");
            if (isRecovered) document.Recover(document.Unsaved());
            EXPECT_EQ(document.Save(), SaveResult::done);
            EXPECT_EQ(std::exchange(replaced, ""), isKept ? contents : "") << isRecovered;
        }
    }

    const std::string picture("\x89PNG\r\n\x1a\n\0\0\tIHDR\r", 16);
    folder.Write("v.png", picture);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.png")));
    Type("x");
    EXPECT_EQ(document.Save(), SaveResult::cancelled) << "it needs another name";
    EXPECT_EQ(folder.Read("v.png"), picture);
}

TEST_F(MacroDocumentTest, NoOtherMacroRunsInsteadOfATextThatCantRunUnderItsName) {
    const std::string written = "Sub Main\nPrint \"text\"\nEnd Sub\n";
    Edit("notes.orb", written);
    Edit("notes.orx", "Sub Main\nPrint \"other\"\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "other\r\n");

    for (const char* name : {"notes.orb", "notes"}) {
        SCOPED_TRACE(name);
        folder.Write(name, written);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path(name)));
        Type("' z\n");
        EXPECT_EQ(document.Save(), SaveResult::done);
        EXPECT_EQ(folder.Read(name), "' z\n" + written);
        host.message.clear();
        EXPECT_EQ(host.compiler.CompileMacro(document), MacroCompiler::notSaved);
        EXPECT_EQ(host.RunMacro(&document, {}), MacroCompiler::notSaved);
        EXPECT_NE(host.message.find("save it under another name"), std::string::npos) << host.message;
        EXPECT_EQ(host.output, "other\r\n");
    }
}

TEST_F(MacroDocumentTest, KnowsWhereAStatementBegins) {
    Type(
        "' a remark _\na = 1 + _\n    2 + _\n    3\nb_\nc = 1\nPrint \"it's\"; _ ' a\n    2\nRem _\nd = 1\n");
    Type("Else ' a\n\ne = 1\n' b\nCase 2\nElse: f = 1\nElse");
    int caret = 0;
    for (int start : {1, 2, 2, 2, 5, 6, 7, 7, 9, 10, 13, 12, 13, 15, 15, 16, 17}) {
        document.SetCaretLine(++caret);
        EXPECT_EQ(document.StatementLine(), start) << caret;
    }
}

TEST_F(MacroDocumentTest, WhatWasUndoneOutlivesChangesOfOthers) {
    for (const char* theirs : {"theirs\r\n", "mine one\r\n"}) {
        folder.Write("v.orx", "one\r\n");
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        Type("mine ");
        EXPECT_TRUE(text.Undo());
        document.OnTextChanged();
        folder.Write("v.orx", theirs);
        document.FollowFile();
        EXPECT_EQ(text.Lines()[0].text + "\r\n", theirs);
        EXPECT_FALSE(document.IsModified());
        while (text.Lines()[0].text != "mine one") ASSERT_TRUE(text.Undo());
        EXPECT_TRUE(text.Undo());
        EXPECT_EQ(text.Lines()[0].text, "one");
    }
}

TEST_F(MacroDocumentTest, AsksBeforeUndoneChangesOfOthersAreLost) {
    const auto undo = [&](int count) {
        while (count-- > 0) EXPECT_TRUE(text.Undo());
        document.OnTextChanged();
    };
    const struct {
        const char* name;
        std::function<void()> change;
        SaveResult saved;
    } cases[] = {
        {"undone", [&] { undo(1); }, SaveResult::cancelled},
        {"done again", [&] { undo(1), text.Redo(), Type("mine"); }, SaveResult::done},
        {"undone and gone on", [&] { undo(1), Type("mine"), Type("more\r\n"); }, SaveResult::cancelled},
        {"undone behind own work", [&] { Type("mine"), document.Save(), undo(2); }, SaveResult::cancelled},
        {"own work undone", [&] { Type("mine"), document.Save(), undo(1); }, SaveResult::done}};
    for (const auto& [name, change, saved] : cases) {
        SCOPED_TRACE(name);
        folder.Write("v.orx", "old\r\n");
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        folder.Write("v.orx", "theirs\r\n");
        document.FollowFile();
        change();
        mayReplace = false;
        EXPECT_EQ(document.Save(), saved);
        EXPECT_EQ(folder.Read("v.orx").find("theirs") != std::string::npos, true);
        mayReplace = true;
        EXPECT_EQ(document.Save(), SaveResult::done);
        mayReplace = false;
        Type("x");
        EXPECT_EQ(document.Save(), SaveResult::done);  // it was answered
    }
}

TEST_F(MacroDocumentTest, KeepsTheLastCopyOfAnEmptiedFile) {
    for (const std::string& emptied : {std::string(), std::string("\r\n"), std::string(100, '\0')}) {
        folder.Write("v.orx", "work\r\n");
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        folder.Write("v.orx", emptied);
        answer = SaveAnswer::cancel;
        EXPECT_FALSE(document.QueryClose());
        EXPECT_EQ(document.Save(), SaveResult::done);  // there is nothing to ask about
        EXPECT_EQ(folder.Read("v.orx"), "work\r\n");
        EXPECT_TRUE(document.QueryClose());

        folder.Write("v.orx", emptied);
        document.FollowFile();
        EXPECT_NE(notice, "");
        folder.Write("v.orx", "work\r\n");  // the other program has written it whole
        EXPECT_TRUE(document.QueryClose());
        EXPECT_EQ(notice, "");
    }
}

TEST_F(MacroDocumentTest, IsAsBeforeWhenItsFileIsBack) {
    for (const char* written : {"a\nb\n", "a\nb", "a\r\nb\n", "\xff\xfe\x61"}) {
        SCOPED_TRACE(written);
        folder.Write("v.orx", written);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        for (const bool isChanged : {false, true}) {
            if (isChanged) Type("mine");
            std::filesystem::rename("v.orx", "away.orx");
            document.FollowFile();
            EXPECT_TRUE(document.IsModified());
            document.OnTextChanged();
            EXPECT_TRUE(document.IsModified());
            std::filesystem::rename("away.orx", "v.orx");
            document.FollowFile();
            EXPECT_EQ(document.IsModified(), isChanged);
        }
    }
}

TEST_F(MacroDocumentTest, SavesIntoAFileThatWasAwayForAWhile) {
    const std::string written = "work\r\nplan\r\n";
    for (const auto& [found, shown] : {std::pair<std::string, std::string>(written, ""),
                                       {"plan\r\ntheirs\r\n", "theirs\n"},
                                       {"plan\r\n", "work\n"}}) {
        folder.Write("stick/v.orx", written);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("stick/v.orx")));
        Type("work more\r\n");
        std::filesystem::rename("stick", "away");
        EXPECT_EQ(document.Save(), SaveResult::cancelled);
        std::filesystem::rename("away", "stick");
        folder.Write("stick/v.orx", found);
        lost.clear();
        replacing = {};
        EXPECT_EQ(document.Save(), shown.empty() ? SaveResult::done : SaveResult::cancelled);
        EXPECT_EQ(lost.empty() ? replacing.back : lost, shown);
        EXPECT_EQ(folder.Read("stick/v.orx"), shown.empty() ? "work more\r\n" + written : found);
    }
}

TEST_F(MacroDocumentTest, AsksBeforeItForgetsWhatOthersCutAway) {
    const std::string whole = "Sub Main\r\nPrint 1\r\nEnd Sub\r\n", cut = "Sub Main\r\nEnd Sub\r\n";
    folder.Write("v.orx", whole);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    folder.Write("v.orx", cut);
    EXPECT_TRUE(document.QueryClose()) << "nothing of it was written here";

    Type("' mine\r\n");
    ASSERT_EQ(document.Save(), SaveResult::done);
    folder.Write("v.orx", "' mine\r\n' theirs\r\n" + cut);
    EXPECT_TRUE(document.QueryClose()) << "nothing is missing";
    folder.Write("v.orx", cut);
    EXPECT_FALSE(document.QueryClose());
    mayForget = true;
    EXPECT_TRUE(document.QueryClose());
    mayForget = false;
    folder.Write("v.orx", "' mine\r\n" + cut);
    EXPECT_TRUE(document.QueryClose()) << "it came back";
    folder.Write("v.orx", cut);
    document.FollowFile();
    Type("' new\r\n");
    ASSERT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(document.QueryClose()) << "the user has gone on without it";
}

TEST_F(MacroDocumentTest, SaysThatAMacroStandsInAnIncludedFile) {
    Type("'$Include: 'rates.inc'\r\nPrint 1\r\n");
    document.MarkPause(1, "RateOf");
    EXPECT_TRUE(pauseNote.starts_with("The macro stands in this file, in RateOf")) << pauseNote;
    document.MarkPause(2, "Main");
    EXPECT_EQ(pauseNote, "");
}

TEST(LineMatching, FollowsLinesThroughSeveralChanges) {
    const std::vector<std::string> before = {"a", "", "b", "x", "", "c", "d"};
    const struct {
        std::vector<std::string> after;
        std::vector<std::size_t> places;
    } cases[] = {{{"new", "a", "", "b", "x", "", "new", "c", "d"}, {1, 2, 3, 4, 5, 7, 8}},
                 {{"a", "", "b", "", "c", "new", "new", "d"}, {0, 1, 2, 3, 3, 4, 7}},
                 {{"c", "a", "", "b"}, {1, 2, 3, 3, 3, 3, 3}},
                 {{""}, {0, 0, 0, 0, 0, 0, 0}}};
    for (const auto& [after, places] : cases) {
        const LineMatching matching(before, after);
        for (std::size_t i = 0; i < before.size(); i++) EXPECT_EQ(matching.PlaceOf(i), places[i]) << i;
    }
}

TEST_F(MacroDocumentTest, OpensFilesWithAndWithoutExtension) {
    folder.Write("v.orx");
    folder.Write("plain");
    EditedMacro* macro = host.files.OpenFileCommand(folder.Path("v"));
    ASSERT_TRUE(macro);
    EXPECT_EQ(host.files.FindOrOpenSource(folder.Path("V.ORX")), macro);
    EXPECT_EQ(host.files.FindOrOpenSource("v"), macro);
    std::filesystem::create_symlink("v.orx", folder.Path("link.orx"));
    EXPECT_EQ(host.files.FindOrOpenSource("link.orx"), macro);
    EXPECT_TRUE(host.files.OpenFileCommand("plain"));
    EXPECT_FALSE(host.files.OpenFileCommand("other"));
    EXPECT_EQ(host.message, "Not able to find file 'other.orx'");
}
