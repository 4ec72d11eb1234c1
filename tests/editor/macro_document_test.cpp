/*
 * Checks how a macro document is loaded, changed, saved, reloaded and recovered without losing
 * what the user or another program wrote. The fixture is itself the window that the document asks,
 * so a test sets the answers first, calls the document, and then looks at the files, the notices
 * and the result. The text belongs to the fixture, and after each change the document has to be
 * told through OnTextChanged. Whether it is modified depends on a comparison with the file, not on
 * whether something was typed.
 */
#include "editor/documents/macro_document.h"

#include "file_size_limit.h"
#include "runner/debugging_host.h"

namespace {

class MacroDocumentTest : public HostTest, public DocumentWindow {
protected:
    // Plays the dialog for file names. The chosen names are tried in turn until complete accepts
    // one, and the last refusal is kept. When no name is left the user has cancelled, so a test
    // that queues none also proves that no name was needed.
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
    SaveAnswer AskToSave(const std::string&) override {
        questions++;
        return answer;
    }
    bool ConfirmReplacing(const std::string&) override { return mayReplace; }
    void SetTitle(const std::string& path) override { title = path; }
    void ShowNotice(const std::string& shown) override { notice = shown; }

    // Replaces the selection or inserts at the caret, which is at the start of the text after
    // loading.
    void Type(std::string_view typed) {
        text.Replace(typed);
        document.OnTextChanged();
    }

    // The document holds on to this text, so it has to be declared, and thereby constructed,
    // before it.
    EditableText text;
    MacroDocument document{host, text, *this, "File1"};
    std::deque<std::string> chosenNames;
    std::string proposedName, refusal, title, notice;
    // The answers refuse by default, so a test has to allow explicitly that changes are discarded
    // or a file is replaced.
    SaveAnswer answer = SaveAnswer::cancel;
    int questions = 0;
    bool mayReplace = false;
};

}  // namespace

TEST_F(MacroDocumentTest, KeepsEveryByteOfAFile) {
    std::string longLine(16383, 'x');
    // These contents have a very long line, a zero byte, no text at all, single-byte characters,
    // UTF-8 with and without its mark, a mixture of both encodings, and line ends of LF.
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
        // The document is told of a change that did not happen, and saving must still give the
        // same bytes.
        document.OnTextChanged();
        EXPECT_EQ(document.Save(), SaveResult::done);
        EXPECT_EQ(folder.Read("v.orx"), before);
    }
    EXPECT_FALSE(document.LoadMacroFile(folder.Path("missing.orx")));
    EXPECT_EQ(host.message, "Not able to open file '" + folder.Path("missing.orx") + "'");
}

TEST_F(MacroDocumentTest, RefusesCompiledMacros) {
    // The contents decide, not the name: a later test loads plain text from a file that ends in
    // .orb.
    folder.Write("fees.orb", std::string("\1\0\0\0VNTQ\0\0", 10));
    EXPECT_FALSE(document.LoadMacroFile(folder.Path("fees.orb")));
    EXPECT_NE(host.message.find("is a compiled macro"), std::string::npos) << host.message;
}

TEST_F(MacroDocumentTest, KeepsCharactersThatItCannotShow) {
    folder.Write("v.orx", "' a \u2192 \u00e9\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("Sub Main\r\n");
    // The arrow would be lost, so Save does not write over the original but asks for another name,
    // and none is queued yet.
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_NE(host.message.find("characters that macros can't hold"), std::string::npos) << host.message;
    chosenNames = {folder.Path("copy")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "' a \u2192 \u00e9\r\n");
    // The copy has "?" in place of the arrow, while the original file keeps it.
    EXPECT_EQ(folder.Read("copy.orx"), "Sub Main\r\n' a ? \u00e9\r\n");
    text.Undo();
    document.OnTextChanged();
    // The document belongs to copy.orx now, so Save needs no name. Undo takes back the typed line
    // but does not bring the arrow back.
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("copy.orx"), "' a ? \u00e9\r\n");

    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    chosenNames = {folder.Path("whole.orx")};
    EXPECT_EQ(document.SaveAs(), SaveResult::done);
    // An unchanged text is saved from the bytes of its file, so even the arrow survives under the
    // new name.
    EXPECT_EQ(folder.Read("whole.orx"), "' a \u2192 \u00e9\r\n") << "nothing was changed";

    // The length is needed because of the zero bytes.
    const std::string picture("\x89PNG\r\n\x1a\n\0\0\tIHDR\r", 16);
    folder.Write("v.png", picture);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.png")));
    Type("x");
    EXPECT_EQ(document.Save(), SaveResult::cancelled) << "it needs another name";
    EXPECT_EQ(folder.Read("v.png"), picture);
}

TEST_F(MacroDocumentTest, SavesUtf16AsUtf8) {
    // The first two hold the same text in both byte orders. The third is one character made of two
    // UTF-16 units, which macros can't hold.
    const std::string text = "' \u20ac\u00e9", lowFirst("\xff\xfe'\0 \0\xac\x20\xe9\0", 10),
                      highFirst("\xfe\xff\0'\0 \x20\xac\0\xe9", 10), emoji("\xff\xfe\x3d\xd8\x00\xde", 6);
    for (const std::string& before : {lowFirst, highFirst}) {
        folder.Write("v.orx", before);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
        EXPECT_FALSE(document.IsModified());
        // Loading alone must not make the document want to be saved in the new encoding.
        EXPECT_TRUE(document.MayClose());
        EXPECT_EQ(folder.Read("v.orx"), before);
        document.OnTextChanged();
        EXPECT_FALSE(document.IsModified());
        Type("'");
        EXPECT_EQ(document.Save(), SaveResult::done);
        // The file gets the mark of UTF-8, the typed character in front and a line end after the
        // last line.
        EXPECT_EQ(folder.Read("v.orx"), "\ufeff'" + text + "\r\n");
        EXPECT_EQ(notice, "v.orx was in UTF-16, and is in UTF-8 now.");
    }
    folder.Write("v.orx", emoji);
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("'");
    // As with the arrow above, Save wants another name, and the file stays as it was.
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(folder.Read("v.orx"), emoji);
}

TEST_F(MacroDocumentTest, AsksForANameOnce) {
    Type("Sub Main");
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(proposedName, "File1");
    // Both names are refused, each for its own reason, and the refusal kept is that of the last
    // one.
    chosenNames = {folder.Path("Mixed.ORB"), "wrong."};
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(refusal, "Invalid file name");
    // The compiled extension is refused in capitals too. "Mixed" has no extension and gets .orx.
    chosenNames = {folder.Path("Mixed.ORB"), folder.Path("Mixed")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(refusal.starts_with("Compiled macros")) << refusal;
    EXPECT_EQ(title, folder.Path("Mixed.orx"));
    EXPECT_EQ(folder.Read("Mixed.orx"), "Sub Main\r\n");
    Type(" ");
    // The list of names is empty, so this succeeds only because Save uses the name from before.
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(host.files.FindSourceWindow("x"), nullptr);
}

TEST_F(MacroDocumentTest, AddsAnExtensionBehindNumbers) {
    Type("Sub Main");
    // This name is kept because the file exists already. Without it, digits behind a dot do not
    // count as an extension, so "stock v1.2" gets .orx.
    folder.Write("hours 2025.12", "as an older version has saved it");
    for (const auto& [typed, saved] : {std::pair("stock v1.2", "stock v1.2.orx"),
                                       {"hours 2025.12", "hours 2025.12"},
                                       {"hours 2026.12b", "hours 2026.12b.orx"},
                                       {"notes.txt", "notes.txt"}}) {
        chosenNames = {folder.Path(typed)};
        EXPECT_EQ(document.SaveAs(), SaveResult::done);
        EXPECT_EQ(title, folder.Path(saved));
    }
    // Opening has to add the extension in the same way, or the user could not find the macro under
    // the name that was typed.
    EXPECT_EQ(host.files.NameToOpen(folder.Path("stock v1.2")), folder.Path("stock v1.2.orx"));
}

TEST_F(MacroDocumentTest, LeavesTheFileOfAnotherWindowAlone) {
    folder.Write("other.orx", "other");
    host.Open(folder.Path("other.orx"));
    Type("Sub Main");
    // The name is completed to other.orx before it is compared with the open files.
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
        // Files can't grow beyond 1000 bytes in this block, so the 5000 characters do not fit.
        FileSizeLimit full(1000);
        // After the failure Save offers to take another name, and with none queued it ends as
        // cancelled. SaveAs has its name and reports the failure itself.
        EXPECT_EQ(document.Save(), SaveResult::cancelled);
        EXPECT_EQ(host.message, "Not able to write file '" + folder.Path("old.orx") +
                                    "': the disk is full. Make room or take another one.");
        chosenNames = {folder.Path("new.orx")};
        EXPECT_EQ(document.SaveAs(), SaveResult::failed);
    }
    // A failed attempt must neither shorten the old file nor move the document to the new name.
    EXPECT_EQ(folder.Read("old.orx"), "old");
    EXPECT_TRUE(document.IsModified());
    EXPECT_EQ(title, folder.Path("old.orx"));
    chosenNames = {folder.Path("missing/new.orx")};
    EXPECT_EQ(document.SaveAs(), SaveResult::failed);
    EXPECT_TRUE(
        host.message.starts_with("Not able to create file '" + folder.Path("missing/new.orx") + "': "))
        << host.message;
}

TEST_F(MacroDocumentTest, AsksBeforeItReplacesAFileThatItCannotRead) {
    folder.Write("v.orx", "v");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    constexpr std::uintmax_t tooLarge = 100 << 20;
    // The file grows to 100 MB behind the document's back, too large to be read for a comparison.
    // Save therefore has to ask, and mayReplace is false.
    std::filesystem::resize_file(folder.Path("v.orx"), tooLarge);
    Type("x");
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(std::filesystem::file_size(folder.Path("v.orx")), tooLarge);
}

TEST_F(MacroDocumentTest, TakesAnotherNameWhereItsFolderIsGone) {
    folder.Write("gone/v.orx", "v");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("gone/v.orx")));
    std::filesystem::remove_all(folder.Path("gone"));
    // Save first fails at the old place, then proposes the old path and takes this name instead.
    chosenNames = {folder.Path("v.orx")};
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_TRUE(host.message.ends_with("takes no file of this name. Choose another one.")) << host.message;
    EXPECT_EQ(proposedName, folder.Path("gone/v.orx"));
    // The text was not changed, so it is written without a line end added.
    EXPECT_EQ(folder.Read("v.orx"), "v");
}

TEST_F(MacroDocumentTest, AsksBeforeChangesAreLost) {
    EXPECT_TRUE(document.MayClose());
    Type("x");
    // The untitled document is empty again, so closing it asks no question.
    text.DeleteBackward();
    document.OnTextChanged();
    EXPECT_TRUE(document.MayClose()) << "there is nothing to save";
    EXPECT_EQ(questions, 0);
    Type("x");
    EXPECT_FALSE(document.MayClose());
    answer = SaveAnswer::discard;
    EXPECT_TRUE(document.MayClose());
    // Choosing to save is not enough to close: without a name the text would be lost, so the
    // document stays open.
    answer = SaveAnswer::save;
    EXPECT_FALSE(document.MayClose());  // no name was chosen
    chosenNames = {folder.Path("v.orx")};
    EXPECT_TRUE(document.MayClose());
    EXPECT_EQ(folder.Read("v.orx"), "x\r\n");
}

TEST_F(MacroDocumentTest, IsChangedWhenItDiffersFromItsFile) {
    folder.Write("v.orx", "one\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    const auto undo = [&] { text.Undo(), document.OnTextChanged(); };
    Type("a");
    Type("\r\n");
    EXPECT_TRUE(document.IsModified());
    ASSERT_EQ(document.Save(), SaveResult::done);
    EXPECT_FALSE(document.IsModified());
    // Undo behind the last save leads away from what the file holds, and Redo leads back to it.
    undo();
    EXPECT_TRUE(document.IsModified());
    text.Redo();
    document.OnTextChanged();
    EXPECT_FALSE(document.IsModified());
}

TEST_F(MacroDocumentTest, FollowsWhatOtherProgramsWriteUnlessItIsChanged) {
    folder.Write("v.orx", "one\r\ntwo\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    // SetCaretLine and the breakpoints count lines from 1, while Lines() counts from 0.
    document.SetCaretLine(2);
    document.MarkBreakpoint(2, true);
    folder.Write("v.orx", "one\r\nnew\r\ntwo\r\n");
    document.ReloadIfChanged();
    EXPECT_EQ(text.Lines()[1].text, "new");
    // The new line is inserted above "two", and the caret and the breakpoint move down with their
    // line.
    EXPECT_EQ(document.CaretLine(), 3);
    EXPECT_EQ(document.BreakpointMarks(), std::vector<int>{3});
    EXPECT_FALSE(document.IsModified());
    EXPECT_TRUE(text.Undo());  // what the other program did
    document.OnTextChanged();
    EXPECT_EQ(text.Lines()[1].text, "two");
    EXPECT_EQ(document.BreakpointMarks(), std::vector<int>{2});
    // The file still holds the new line, so taking back the reload makes the text differ from it.
    EXPECT_TRUE(document.IsModified());
    EXPECT_TRUE(text.Redo());
    document.OnTextChanged();
    EXPECT_FALSE(document.IsModified());

    text.MoveCaret({2, 0});
    Type("mine ");
    folder.Write("v.orx", "theirs\r\n");
    // With changes on both sides the text is not reloaded. The user gets a notice, and Save has to
    // ask before it replaces the other version.
    document.ReloadIfChanged();
    EXPECT_NE(notice.find("changed v.orx too"), notice.npos) << notice;
    EXPECT_EQ(document.Save(), SaveResult::cancelled);
    EXPECT_EQ(folder.Read("v.orx"), "theirs\r\n");
    mayReplace = true;
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "one\r\nnew\r\nmine two\r\n");
}

TEST_F(MacroDocumentTest, IsChangedAsLongAsItsFileIsGone) {
    folder.Write("v.orx", "work\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    // The plain name works because the folder of the test is the current one.
    std::filesystem::rename("v.orx", "away.orx");
    EXPECT_FALSE(document.MayClose()) << "the text is nowhere else";
    EXPECT_TRUE(document.IsModified());
    std::filesystem::rename("away.orx", "v.orx");
    // When the file is back with the same contents, nothing has to be saved any more.
    EXPECT_TRUE(document.MayClose());
    EXPECT_FALSE(document.IsModified());
    std::filesystem::remove("v.orx");
    // Save writes the file again although the text was not edited.
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "work\r\n");
}

TEST_F(MacroDocumentTest, GoesOnWithRecoveredChanges) {
    folder.Write("v.orx", "one\r\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("mine ");
    const UnsavedMacro lost = document.Unsaved();
    // In the first round the file is as the document left it, so the recovered text can be saved.
    // In the second another program has written it, so Save asks and is refused. Undo leads back
    // to "one" both times.
    for (const bool isChangedByOthers : {false, true}) {
        if (isChangedByOthers) folder.Write("v.orx", "theirs\r\n");
        document.Recover(lost);
        EXPECT_TRUE(document.IsModified());
        EXPECT_EQ(text.Lines()[0].text, "mine one");
        EXPECT_EQ(document.Save(), isChangedByOthers ? SaveResult::cancelled : SaveResult::done);
        text.Undo();
        EXPECT_EQ(text.Lines()[0].text, "one");
    }
}

TEST_F(MacroDocumentTest, TabsStayAsTheyAre) {
    folder.Write("v.txt", "May\tNorth\t250\nJune\tSouth\t1\n\nJuly\t\t2");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.txt")));
    text.MoveCaret(text.Lines().End());
    Type("\t3");
    EXPECT_EQ(document.Save(), SaveResult::done);
    // The tabs, the empty line and the LF line ends stay, and the last line gets an LF as well,
    // not CR LF.
    EXPECT_EQ(folder.Read("v.txt"), "May\tNorth\t250\nJune\tSouth\t1\n\nJuly\t\t2\t3\n");

    folder.Write("v.orx", "Sub Main\n\tBeep\nEnd Sub\n");
    ASSERT_TRUE(document.LoadMacroFile(folder.Path("v.orx")));
    Type("' new\n");
    EXPECT_EQ(document.Save(), SaveResult::done);
    EXPECT_EQ(folder.Read("v.orx"), "' new\nSub Main\n\tBeep\nEnd Sub\n");
}

TEST_F(MacroDocumentTest, NoOtherMacroRunsInsteadOfATextThatCantRunUnderItsName) {
    const std::string written = "Sub Main\nPrint \"text\"\nEnd Sub\n";
    Edit("notes.orb", written);
    // This macro shares the name without extension. If it ran by mistake for one of the texts
    // below, "other" would be in the output again.
    Edit("notes.orx", "Sub Main\nPrint \"other\"\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "other\r\n");

    for (const char* name : {"notes.orb", "notes"}) {
        SCOPED_TRACE(name);
        folder.Write(name, written);
        ASSERT_TRUE(document.LoadMacroFile(folder.Path(name)));
        Type("' z\n");
        // The text may be saved under either name, but can't run under it, so compiling and
        // running both refuse and ask for another name.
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

TEST_F(MacroDocumentTest, OpensFilesWithAndWithoutExtension) {
    folder.Write("v.orx");
    folder.Write("plain");
    EditedMacro* macro = host.files.OpenFileCommand(folder.Path("v"));
    ASSERT_TRUE(macro);
    // Case, a missing extension and a symbolic link must all lead to the macro that is open, or
    // one file would be edited in two windows.
    EXPECT_EQ(host.files.FindOrOpenSource(folder.Path("V.ORX")), macro);
    EXPECT_EQ(host.files.FindOrOpenSource("v"), macro);
    std::filesystem::create_symlink("v.orx", folder.Path("link.orx"));
    EXPECT_EQ(host.files.FindOrOpenSource("link.orx"), macro);
    EXPECT_TRUE(host.files.OpenFileCommand("plain"));
    EXPECT_FALSE(host.files.OpenFileCommand("other"));
    // Neither "other" nor "other.orx" exists, and the message names the one with the extension.
    EXPECT_EQ(host.message, "Not able to find file 'other.orx'");
}
