#include <fcntl.h>
#include <unistd.h>

#include <QElapsedTimer>
#include <QStatusBar>
#include <QStatusTipEvent>
#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <map>
#include <regex>
#include <set>

#include "editor_windows/editor_fixture.h"
#include "file_size_limit.h"
#include "platform/recent_files.h"
#include "windows_tools/keys.h"

namespace {

namespace fs = std::filesystem;

class RecoveryTest : public EditorTest {
protected:
    std::vector<fs::path> Copies() const {
        std::vector<fs::path> copies;
        std::error_code noFolder;
        for (const auto& file : fs::directory_iterator(folder.Path("data/quillon/recovery"), noFolder))
            if (file.path().extension() == ".macro") copies.push_back(file);
        return copies;
    }

    // Closes all macros, whose changes are as in a program that was killed: nobody has their lock.
    void Lose() {
        frame.KeepRecoveryCopies();
        const fs::path copies = folder.Path("data/quillon/recovery"), kept = folder.Path("kept");
        fs::copy(copies, kept);
        frame.Execute(Command::closeAll);
        EXPECT_TRUE(fs::is_empty(copies));
        fs::remove_all(copies);
        fs::rename(kept, copies);
        for (const auto& file : fs::directory_iterator(copies))
            if (file.path().extension() == ".lock") fs::remove(file);
        fs::remove_all(folder.Path("data/quillon/discarded"));
    }

    // Their texts by their names, without the time and the folder.
    std::multimap<std::string, std::string> Discarded() const {
        const std::size_t lengthOfTime = std::strlen("2000-01-31 00.00.00 ");
        std::multimap<std::string, std::string> texts;
        for (const auto& file : fs::directory_iterator(folder.Path("data/quillon/discarded"))) {
            const std::string name = file.path().filename().native().substr(lengthOfTime);
            texts.emplace(std::regex_replace(name, std::regex(" \\(.*\\)"), ""),
                          folder.Read(file.path().native()));
            EXPECT_EQ(file.status().permissions(), fs::perms(0600));
        }
        return texts;
    }

    std::set<std::string> DiscardedTexts() const {
        std::set<std::string> texts;
        for (const auto& file : fs::directory_iterator(folder.Path("data/quillon/discarded")))
            texts.insert(folder.Read(file.path().native()));
        return texts;
    }

    std::string SavedAs(const std::string& name) {
        user.fileToSave = QString::fromStdString(folder.Path(name));
        frame.Execute(Command::save);
        return folder.Read(name);
    }

    std::string Text() {
        const TextLines& lines = Editor().Pane().Text().Lines();
        return lines.TextIn({{}, lines.End()}, "\n");
    }
};

TEST_F(RecoveryTest, AMacroRunsWhenTheChangesOfTheOthersAreSafe) {
    Open("changed.orx", "' here\n");
    typeText("x");
    Open("run.orx", "Sub Main\nPrint Dir(\"data/quillon/recovery/*.macro\")\nEnd Sub\n");
    frame.Execute(Command::console);
    frame.Activate(*frame.Editors().front());
    frame.Execute(Command::run);
    ASSERT_EQ(Copies().size(), 1u);
    EXPECT_NE(ConsoleText().find(Copies().front().filename()), std::string::npos) << ConsoleText();
    EXPECT_EQ(fs::status(Copies().front().parent_path()).permissions(), fs::perms::owner_all);
    EXPECT_EQ(fs::status(Copies().front()).permissions(), fs::perms(0600));

    frame.OfferLostMacros();  // another editor would ask about them only when this one runs no longer
    EXPECT_TRUE(user.askedToRecover.isEmpty());
}

TEST_F(RecoveryTest, LostChangesComeBackToTheirFile) {
    Open("lost.orx", "' \u00e9\n");
    typeText("x");
    Lose();
    user.recoveryAnswer = RecoveryAnswer::later;
    frame.OfferLostMacros();
    EXPECT_TRUE(frame.Editors().empty());
    EXPECT_FALSE(user.stateToRecover.contains("changed since")) << user.stateToRecover.toStdString();
    folder.Write("lost.orx", "of another program");

    user.recoveryAnswer = RecoveryAnswer::recover;
    frame.OfferLostMacros();
    const QString path = QString::fromStdString(folder.Path("lost.orx"));
    EXPECT_EQ(user.askedToRecover, QStringList({path, path}));
    EXPECT_TRUE(user.stateToRecover.contains("changed since")) << user.stateToRecover.toStdString();
    EXPECT_EQ(Text(), "x' \xe9\n");
    EXPECT_TRUE(Editor().isWindowModified());
    EXPECT_EQ(Copies().size(), 1u);
    frame.Execute(Command::save);
    EXPECT_EQ(user.confirmed.size(), 1);  // that the other program's text is replaced
    EXPECT_EQ(user.lostLines, "These lines would go:\n\nof another program");
    EXPECT_EQ(folder.Read("lost.orx"), "x' \u00e9\n");
    EXPECT_TRUE(Copies().empty());
}

TEST_F(RecoveryTest, SavedTextsOutliveTheirFilesWhileNobodyTouchesTheWindow) {
    const std::string theirs = "Print \"of another program\"\n", saved = "Print \"written and saved\"\n";
    for (const bool isSeen : {false, true}) {
        SCOPED_TRACE(isSeen);
        user.askedToRecover.clear();
        for (const char* name : {"replaced.orx", "deleted.orx"}) {
            Open(name, theirs).Pane().Text().SelectAll();
            Editor().Pane().Text().Replace(saved);
            frame.Execute(Command::save);
        }
        QTest::qWait(1500);  // the window knows its files
        folder.Write("replaced.orx", theirs);
        fs::remove(folder.Path("deleted.orx"));
        const auto isFollowed = [&] {
            return frame.Editors()[1]->Pane().Text().Lines()[0].text + '\n' == theirs;
        };
        EXPECT_TRUE(!isSeen || QTest::qWaitFor(isFollowed, 30'000));
        EXPECT_EQ(Editor().isWindowModified(), isSeen);
        EXPECT_EQ(frame.isWindowModified(), isSeen);
        EXPECT_EQ(Editor().Notice().contains("gone"), isSeen);
        Lose();
        frame.OfferLostMacros();
        std::set<std::string> texts = DiscardedTexts();
        for (MacroWindow* editor : frame.Editors()) {
            frame.Activate(*editor);
            texts.insert(user.askedToRecover.contains(editor->windowTitle().remove("[*]")) ? Text() : "");
        }
        EXPECT_EQ(user.askedToRecover.size(), isSeen ? 1 : 2);
        EXPECT_TRUE(texts.contains(saved)) << testing::PrintToString(texts);
        frame.Execute(Command::closeAll);
        fs::remove_all(folder.Path("data/quillon/discarded"));
    }
}

TEST_F(RecoveryTest, AShareThatDoesNotAnswerLetsTheWindowsWork) {
    Open("shared.orx", "' old\n");
    QTest::qWait(5000);  // until the window has followed it once
    folder.Write("shared.orx", "' new\n");
    // Whoever opens a file with a lease waits until it is given up, for 45 seconds at most.
    std::signal(SIGIO, SIG_IGN);
    const int file = open(folder.Path("shared.orx").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(fcntl(file, F_SETLEASE, F_WRLCK), 0) << std::strerror(errno);
    QElapsedTimer waited;
    waited.start();
    EXPECT_TRUE(QTest::qWaitFor([&] { return fcntl(file, F_GETLEASE) != F_WRLCK; }, 30'000));
    QTest::qWait(1500);
    EXPECT_LT(waited.elapsed(), 40'000);
    close(file);
    EXPECT_TRUE(QTest::qWaitFor([&] { return Text() == "' new\n"; }, 30'000));
}

TEST_F(RecoveryTest, AFileThatChangesAllTheTimeHoldsUpNoOther) {
    Open("log.txt", "0\n");
    Open("macro.orx", "' old\n");
    int lines = 0;
    QTimer writer;
    QObject::connect(&writer, &QTimer::timeout, [&] { folder.Write("log.txt", std::to_string(++lines)); });
    writer.start(100);
    QTest::qWait(1500);
    folder.Write("macro.orx", "' new\n");
    EXPECT_TRUE(QTest::qWaitFor([&] { return Text() == "' new\n"; }, 30'000));
}

TEST_F(RecoveryTest, QuestionsAboutLostMacrosShowThem) {
    Open("long.orx", std::string(200, '\n')).Pane().Text().MoveCaret({150, 0});
    typeText("changed");
    frame.Execute(Command::newMacro);
    typeText("new");
    Lose();
    const auto typed = fs::file_time_type::clock::now() - std::chrono::hours(1);
    for (const fs::path& copy : Copies()) fs::last_write_time(copy, typed);
    user.shownAtQuestion.clear();
    for (RecoveryAnswer answer : {RecoveryAnswer::later, RecoveryAnswer::recover}) {
        user.recoveryAnswer = answer;
        frame.OfferLostMacros();
        EXPECT_EQ(std::exchange(user.shownAtQuestion, {}), std::exchange(user.askedToRecover, {}));
        EXPECT_EQ(frame.Editors().size(), answer == RecoveryAnswer::later ? 0u : 2u);
        EXPECT_EQ(Copies().size(), 2u);
    }
    const QString path = QString::fromStdString(folder.Path("long.orx"));
    for (MacroWindow* editor : frame.Editors()) {
        EXPECT_EQ(editor->Document().CaretLine(), editor->windowTitle().startsWith(path) ? 151 : 1);
        editor->Recovery().UpdateNow();
    }
    for (const fs::path& copy : Copies())
        EXPECT_LT(fs::last_write_time(copy), typed + std::chrono::seconds(1)) << "it tells when it was typed";
}

TEST_F(RecoveryTest, LostMacrosWithoutAFileGetANewName) {
    frame.Execute(Command::newMacro);
    typeText("new");
    Lose();
    frame.OfferLostMacros();
    EXPECT_EQ(SavedAs("new.orx"), "new\r\n");

    Open("gone/temporary.orx", "");
    typeText("text");
    Lose();
    fs::remove_all(folder.Path("gone"));
    frame.OfferLostMacros();
    EXPECT_EQ(SavedAs("found.orx"), "text\r\n");

    Open("unwanted.orx", "");
    typeText("x");
    Lose();
    user.recoveryAnswer = RecoveryAnswer::discard;
    frame.OfferLostMacros();
    EXPECT_TRUE(Copies().empty());
    const fs::path discarded = *fs::directory_iterator(folder.Path("data/quillon/discarded"));
    EXPECT_NE(discarded.native().find(" unwanted ("), std::string::npos) << discarded;
    EXPECT_EQ(folder.Read(discarded.native()), "x\r\n");
    frame.OfferLostMacros();  // from now on its days count
    fs::last_write_time(discarded, fs::file_time_type::clock::now() - std::chrono::days(8));
    frame.OfferLostMacros();
    EXPECT_FALSE(fs::exists(discarded));
}

TEST_F(RecoveryTest, WhatIsDiscardedAtTheEndStaysForSomeDays) {
    Open("\u0141\u00f3d\u017a.orx", "");
    typeText("x");
    Open(std::string(240, 'n') + ".orx", "");
    typeText("z");
    frame.Execute(Command::newMacro);
    typeText("y");
    frame.Execute(Command::closeAll);
    EXPECT_EQ(Discarded(),
              (std::multimap<std::string, std::string>{{"File1.orx", "y\r\n"},
                                                       {"\u0141\u00f3d\u017a.orx", "x\r\n"},
                                                       {std::string(46, 'n') + ".orx", "z\r\n"}}));
}

TEST_F(RecoveryTest, WhatWasTakenOutOfAMacroStaysForSomeDays) {
    const std::string written = "Sub Main\n   Print \"one\"\n   Print \"two\"\nEnd Sub\n",
                      kept = "Sub Main\r\n   Print \"one\"\r\n   Print \"two\"\r\nEnd Sub\r\n";
    struct Case {
        const char* name;
        std::function<void(EditableText&)> takeOut;
    };
    for (const Case& taken : {
             Case{"Undone.orx", [](EditableText& text) { text.Undo(); }},
             Case{"Replaced.orx",
                  [](EditableText& text) {
                      text.SelectAll();
                      text.Replace("x");
                  }},
             Case{"ReplacedByMore.orx",
                  [](EditableText& text) {
                      text.Select({{1, 0}, {3, 0}});
                      text.Replace("' another text, which is longer than what it replaces\n");
                  }},
             Case{"UndoneAndGone.orx",
                  [](EditableText& text) {
                      text.Undo();
                      text.Replace("x");
                  }},
             Case{"Indented.orx",
                  [](EditableText& text) {
                      text.SelectAll();
                      text.ShiftLines(false);
                  }},
             Case{"Longer.orx", [](EditableText& text) { text.Replace("' more\n"); }},
         }) {
        EditableText& text = Open(taken.name, "").Pane().Text();
        text.Replace(written);
        frame.Execute(Command::save);
        taken.takeOut(text);
        frame.Execute(Command::save);
        frame.Execute(Command::closeAll);
    }
    EXPECT_TRUE(user.askedToSave.isEmpty());
    EXPECT_EQ(Discarded(), (std::multimap<std::string, std::string>{{"Undone.orx", kept},
                                                                    {"Replaced.orx", kept},
                                                                    {"ReplacedByMore.orx", kept},
                                                                    {"UndoneAndGone.orx", kept}}));
}

TEST_F(RecoveryTest, WhatWentBitByBitStaysForSomeDays) {
    struct Case {
        const char* name;
        std::function<void(EditableText&)> takeOut;
    };
    auto undo = [](EditableText& text, int times) {
        while (times-- > 0) text.Undo();
    };
    const std::string written = "Print \"call Ada at 5551234\"\r\n";
    for (const Case& taken : {
             Case{"Undone.orx", [&](EditableText& text) { undo(text, 5); }},
             Case{"UndoneSlowly.orx",
                  [&](EditableText& text) {
                      for (int i = 0; i < 7; i++) {
                          undo(text, 1);
                          Editor().Recovery().UpdateNow();
                      }
                  }},
             Case{"UndoneAndWritten.orx",
                  [&](EditableText& text) {
                      for (int i = 0; i < 5; i++) {
                          undo(text, i ? 2 : 1);
                          typeText("y");
                      }
                  }},
             Case{"Deleted.orx",
                  [&](EditableText& text) {
                      for (int i = 0; i < 27; i++) {
                          text.DeleteBackward();
                          Editor().Recovery().UpdateNow();
                      }
                  }},
         }) {
        for (const bool isKilled : {false, true}) {
            SCOPED_TRACE(std::string(taken.name) + (isKilled ? ", killed" : ", closed"));
            EditableText& text = Open(taken.name, "").Pane().Text();
            typeText("Sub Main");
            pressKeys("Return");
            typeText("Print \"call Ada at 5551234\"");
            taken.takeOut(text);
            if (isKilled) {
                Lose();
                user.recoveryAnswer = RecoveryAnswer::recover;
                frame.OfferLostMacros();
            } else {
                typeText("x");
                frame.Execute(Command::save);
                frame.Execute(Command::closeAll);
            }
            const std::set<std::string> kept = DiscardedTexts();
            EXPECT_TRUE(std::ranges::any_of(kept, [&](const std::string& former) {
                return former.find(written) != written.npos;
            })) << testing::PrintToString(kept);
            EXPECT_LE(kept.size(), 2u) << testing::PrintToString(kept);
            for (MacroWindow* editor : frame.Editors()) editor->Document().Save();
            frame.Execute(Command::closeAll);
            fs::remove_all(folder.Path("data/quillon/discarded"));
        }
    }
}

TEST_F(RecoveryTest, CorrectionsLeaveNoLongListOfFormerVersions) {
    EditableText& text = Open("corrected.orx", "").Pane().Text();
    for (int i = 0; i < 30; i++) {
        typeText("Pritn");
        pressKeys("Backspace Backspace");
        typeText("nt customer" + QString::number(i));
        pressKeys("Return");
        Editor().Recovery().UpdateNow();
    }
    frame.Execute(Command::openFormer);
    EXPECT_TRUE(Discarded().empty());
    for (std::size_t line = 0; line < 30; line++) {
        text.Select({{line, 6}, {line, 14}});
        text.Replace("client");
        Editor().Recovery().UpdateNow();
    }
    frame.Execute(Command::save);
    frame.Execute(Command::closeAll);
    const fs::directory_iterator kept(folder.Path("data/quillon/discarded"));
    EXPECT_EQ(std::distance(begin(kept), end(kept)), 1);
}

TEST_F(RecoveryTest, WhatWasTakenOutOutlivesTheProgram) {
    const std::string written = "Sub Main\nPrint \"one\"\nEnd Sub\n";
    Open("saved.orx", written).Pane().Text().SelectAll();
    typeText("x");
    frame.Execute(Command::save);
    Lose();
    frame.OfferLostMacros();
    EXPECT_TRUE(user.askedToRecover.isEmpty()) << "its file has all of the text";
    EXPECT_TRUE(Copies().empty());
    EXPECT_EQ(Discarded(), (std::multimap<std::string, std::string>{{"saved.orx", written}}));

    const fs::path kept = *fs::directory_iterator(folder.Path("data/quillon/discarded"));
    user.fileToOpen = QString::fromStdString(kept);
    frame.Execute(Command::openFormer);
    EXPECT_EQ(user.proposed.toStdString(), kept.parent_path());
    EXPECT_EQ(Text(), written);
    EXPECT_EQ(Editor().Document().GetPath(), "saved.orx");
    EXPECT_EQ(platform::RecentFiles("Recent File List").All(), std::vector{folder.Path("saved.orx")});
    for (const char* explanation : {"of the button under the mouse", ""}) {
        QStatusTipEvent tip(explanation);
        QApplication::sendEvent(&frame, &tip);
    }
    EXPECT_TRUE(frame.statusBar()->currentMessage().startsWith("Former versions"));
    EXPECT_EQ(SavedAs("again.orx"), written) << "the former one goes within days";
    EXPECT_EQ(user.proposed.toStdString(), folder.Path("saved.orx")) << "wherever other macros lie";

    Open("unsaved.orx", written).Pane().Text().SelectAll();
    typeText("y");
    Lose();
    frame.OfferLostMacros();
    EXPECT_EQ(Text(), "y\n");
    EXPECT_EQ(Discarded(), (std::multimap<std::string, std::string>{{"unsaved.orx", written}}));
}

// While the document's editor is open, which brings it there.
TEST_F(RecoveryTest, FormerVersionsOfDocumentsScriptsGoBackIntoTheDocument) {
    const QString script = QString::fromStdString(folder.Path("settings/orx/scripts/shop 7/revenue.spt"));
    Open("settings/orx/scripts/shop 7/revenue.spt", "")
        .Pane()
        .Text()
        .Replace("Print \"the first version\"\n");
    frame.Execute(Command::closeAll);
    for (const bool isEdited : {true, false}) {
        if (!isEdited) fs::remove(script.toStdString());
        user.fileToOpen =
            QString::fromStdString(fs::directory_iterator(folder.Path("data/quillon/discarded"))->path());
        frame.Execute(Command::openFormer);
        frame.Execute(Command::save);
        EXPECT_EQ(user.proposed == script, isEdited) << user.proposed.toStdString();
        user.fileToSave = QFileInfo(script).absolutePath() + "/revenue before";
        frame.Execute(Command::save);
        EXPECT_EQ(Editor().Document().GetPath(), fs::current_path() / "revenue before.spt");
        user.fileToSave.reset();
        frame.Execute(Command::closeAll);
    }
}

TEST_F(RecoveryTest, FormerVersionsKnowTheirFolderWhateverBecomesOfThem) {
    fs::create_directory(folder.Path("macros"));
    Open("macros/first.orx", "").Pane().Text().Replace("Print \"the first version\"\n");
    frame.Execute(Command::closeAll);
    user.fileToOpen =
        QString::fromStdString(fs::directory_iterator(folder.Path("data/quillon/discarded"))->path());
    frame.Execute(Command::openFormer);
    Editor().Pane().Text().SelectAll();
    typeText("x");
    Lose();
    user.recoveryAnswer = RecoveryAnswer::discard;
    frame.OfferLostMacros();
    ASSERT_EQ(Discarded().size(), 2u);
    for (const auto& kept : fs::directory_iterator(folder.Path("data/quillon/discarded"))) {
        user.fileToOpen = QString::fromStdString(kept.path());
        user.fileToSave.reset();
        frame.Execute(Command::openFormer);
        frame.Execute(Command::save);
        EXPECT_EQ(user.proposed.toStdString(), folder.Path("macros/first.orx"));
    }
}

TEST_F(RecoveryTest, WhatARunHasReplacedIsKeptOnce) {
    const std::string written = "Sub Main\nmark = 2\nEnd Sub\n";
    for (const char* typed : {"mark = 3", "points = 14"}) {
        fs::remove_all(folder.Path("data/quillon/discarded"));
        fs::remove(folder.Path("next.orx"));
        Open("marks.orx", written).Pane().Text().MoveCaret({1, 0});
        pressKeys("Shift+End");
        typeText(typed);
        frame.Execute(Command::run);
        EXPECT_NE(folder.Read("marks.orx").find(typed), std::string::npos);
        user.fileToOpen.reset();
        for (int i = 0; i < 2; i++) frame.Execute(Command::openFormer);
        user.fileToSave = QString::fromStdString(folder.Path("next.orx"));
        frame.Execute(Command::saveAs);
        frame.Execute(Command::closeAll);
        EXPECT_EQ(Discarded(), (std::multimap<std::string, std::string>{{"marks.orx", written}}));
    }
}

TEST_F(RecoveryTest, WhatAFileHadIsListedOnceUnderItsNameWhateverComesNext) {
    const std::string written = "Sub Main\nrate = 19\nEnd Sub\n";
    const auto nameNext = [&] {
        user.fileToSave = QString::fromStdString(folder.Path("next.orx"));
        frame.Execute(Command::saveAs);
    };
    const auto list = [&] { frame.Execute(Command::openFormer); };
    const auto isKilled = [&] {
        Lose();
        frame.OfferLostMacros();
    };
    using Steps = std::vector<std::function<void()>>;
    for (const Steps& steps : {Steps{}, {list, list}, {nameNext}, {list, nameNext, list}, {isKilled}}) {
        fs::remove(folder.Path("next.orx"));
        Open("rates.orx", written).Pane().Text().Select({{1, 7}, {1, 9}});
        typeText("21");
        frame.Execute(Command::save);
        for (const auto& step : steps) step();
        frame.Execute(Command::closeAll);
        EXPECT_EQ(Discarded(), (std::multimap<std::string, std::string>{{"rates.orx", written}}));
        fs::remove_all(folder.Path("data/quillon/discarded"));
    }
}

TEST_F(RecoveryTest, FormerVersionsTakeThePlaceOfTheirMacroWhileItIsOpen) {
    const std::string written = "Print \"one\"\nPrint \"two\"\n";
    for (const Command closing : {Command::save, Command::closeAll}) {
        fs::remove_all(folder.Path("data/quillon/discarded"));
        Open("letters.orx", written).Pane().Text().SelectAll();
        typeText("x");
        frame.Execute(Command::save);
        user.fileToOpen.reset();
        frame.Execute(Command::openFormer);  // lists it
        const MacroWindow& emptied = Editor();
        user.fileToOpen =
            QString::fromStdString(fs::directory_iterator(folder.Path("data/quillon/discarded"))->path());
        frame.Execute(Command::openFormer);
        ASSERT_NE(&Editor(), &emptied);
        user.fileToSave = QString::fromStdString(folder.Path("letters.orx"));
        typeText("'");
        user.saveAnswer = SaveAnswer::save;
        frame.Execute(closing);
        EXPECT_EQ(folder.Read("letters.orx"), "'" + written);
        EXPECT_EQ(frame.Editors().size(), closing == Command::save ? 1u : 0u);
        EXPECT_EQ(user.messages, QStringList());
        frame.Execute(Command::closeAll);
        fs::remove_all(folder.Path("data/quillon/discarded"));
    }
}

TEST_F(RecoveryTest, WhatCantBeKeptAtTheEndIsOfferedAtTheNextStart) {
    const std::string written = "Print \"one\"\nPrint \"two\"\n";
    Open("discarded.orx", written).Pane().Text().SelectAll();
    typeText("x");
    Editor().Recovery().UpdateNow();
    {
        const FileSizeLimit full(1);
        frame.Execute(Command::closeAll);
    }
    EXPECT_EQ(Copies().size(), 1u);
    frame.OfferLostMacros();
    EXPECT_EQ(user.askedToRecover.size(), 1);
    EXPECT_EQ(Text(), "x\n");
    EXPECT_EQ(Discarded(), (std::multimap<std::string, std::string>{{"discarded.orx", written}}));
}

TEST_F(RecoveryTest, DialogsOutliveBothEditorsOnce) {
    const std::string inMacro = "Begin Dialog A 9, 9\r\nEnd Dialog\r\n",
                      inNone = "    Begin Dialog B 9, 9\r\n    End Dialog\r\n";
    Open("dialog.orx", "' the dialog:\n").Pane().Text().MoveCaret({1, 0});
    Editor().Recovery().KeepDrawn({.block = inMacro});
    Lose();
    folder.Write("data/quillon/recovery/1.dialog", inMacro);
    folder.Write("data/quillon/recovery/2.dialog", inNone);
    frame.OfferLostMacros();
    user.askedToRecover.sort();
    const QString path = QString::fromStdString(folder.Path("dialog.orx"));
    EXPECT_EQ(user.askedToRecover, QStringList({path, "A", "B", "B"}));
    std::set<std::string> texts;
    for (MacroWindow* editor : frame.Editors()) {
        frame.Activate(*editor);
        texts.insert(Text());
    }
    EXPECT_EQ(texts, (std::set<std::string>{
                         "' the dialog:\nSub Main\n    Begin Dialog A 9, 9\n    End Dialog\nEnd Sub\n",
                         "Sub Main\n    Begin Dialog B 9, 9\n    End Dialog\nEnd Sub\n"}));
    EXPECT_FALSE(fs::exists(folder.Path("data/quillon/recovery/1.dialog")));
    EXPECT_FALSE(fs::exists(folder.Path("data/quillon/recovery/2.dialog")));
}

TEST_F(RecoveryTest, DialogsThatOutlivedTheMacroEditorGoIntoTheirMacro) {
    const std::string former = "Begin Dialog A 9, 9\r\nEnd Dialog\r\n",
                      later = "Begin Dialog B 8, 8\r\nEnd Dialog\r\n";
    for (const auto& [before, indent] : {std::pair("", "    "), {"Begin Dialog A 7, 7\nEnd Dialog\n", ""}}) {
        SCOPED_TRACE(before);
        Open("dialog.orx", std::string("Sub Main\n") + before + "End Sub\n").Pane().Text().MoveCaret({1, 0});
        findDialogDefinition(Editor().Pane().Text());
        Editor().Recovery().KeepDrawn(
            {.place = DialogPlace(Editor().Pane().Text()), .indent = indent, .block = former});
        Lose();
        folder.Write("data/quillon/recovery/1.dialog", later + '\0' + former);
        user.askedToRecover.clear();
        frame.OfferLostMacros();
        EXPECT_EQ(user.askedToRecover, QStringList({QString::fromStdString(folder.Path("dialog.orx")), "A"}));
        const auto textWith = [&](const char* begin) {
            return std::string("Sub Main\n") + indent + begin + '\n' + indent + "End Dialog\nEnd Sub\n";
        };
        EXPECT_EQ(Text(), textWith("Begin Dialog B 8, 8"));
        EXPECT_NE(folder.Read(Copies().front().native()).find("Dialog B"), std::string::npos);
        EXPECT_FALSE(fs::exists(folder.Path("data/quillon/recovery/1.dialog")));
        Editor().Pane().Undo();
        EXPECT_EQ(Text(), textWith("Begin Dialog A 9, 9"));
        frame.Execute(Command::closeAll);
    }
}

TEST_F(RecoveryTest, FormerTextsOutliveAFullDisk) {
    const std::string first = "Print \"the first\"\n", large = "Print \"" + std::string(50'000, 'l') + "\"\n",
                      last = "Print \"the last\"\n";
    EditableText& text = Open("full.orx", first).Pane().Text();
    auto replaceBy = [&](const std::string& other) {
        text.SelectAll();
        text.Replace(other);
        Editor().Recovery().UpdateNow();
    };
    replaceBy(large);
    {
        const FileSizeLimit full(30'000);
        replaceBy(last);
    }
    replaceBy("x");
    Lose();
    frame.OfferLostMacros();
    EXPECT_EQ(DiscardedTexts(), (std::set<std::string>{first, large, last}));
}

TEST_F(RecoveryTest, FormerVersionsAreListedWithTheirTextsAlone) {
    EditableText& text = Open("full.orx", "Print \"" + std::string(50'000, 'l') + "\"\n").Pane().Text();
    text.SelectAll();
    text.Replace("x");
    {
        const FileSizeLimit full(30'000);
        frame.Execute(Command::openFormer);
        EXPECT_TRUE(Discarded().empty());
    }
    frame.Execute(Command::openFormer);
    EXPECT_EQ(Discarded().size(), 1u);
}

TEST_F(RecoveryTest, FormerVersionsOfOpenMacrosAreListedOnce) {
    EditableText& text = Open("open.orx", "Print \"" + std::string(100, 'o') + "\"\n").Pane().Text();
    text.SelectAll();
    text.Replace("Print \"written anew, and undone too far\"\n");
    text.Undo();
    text.Replace("x");
    frame.Execute(Command::save);
    frame.Execute(Command::openFormer);
    EXPECT_EQ(Discarded().size(), 1u);
    frame.Execute(Command::openFormer);
    frame.Execute(Command::closeAll);
    const fs::directory_iterator kept(folder.Path("data/quillon/discarded"));
    EXPECT_EQ(std::distance(begin(kept), end(kept)), 1);
}

TEST_F(RecoveryTest, FilesThatWereReplacedStayForSomeDays) {
    folder.Write("older.orx", "Print \"by somebody\"\n");
    frame.Execute(Command::newMacro);
    typeText("new");
    EXPECT_EQ(SavedAs("older.orx"), "new\r\n");
    typeText("er");
    folder.Write("older.orx", "Print \"by another program\"\n");
    frame.Execute(Command::save);
    EXPECT_EQ(folder.Read("older.orx"), "newer\r\n");
    EXPECT_EQ(DiscardedTexts(),
              (std::set<std::string>{"Print \"by somebody\"\n", "Print \"by another program\"\n"}));
}

TEST_F(RecoveryTest, LostMacrosKeepTheirUntitledNames) {
    frame.Execute(Command::newMacro);
    frame.Execute(Command::newMacro);
    typeText("second");
    Lose();

    MainFrame next;
    next.AnswerWith(std::make_unique<FixedAnswers>(next));
    next.OfferLostMacros();
    next.Execute(Command::newMacro);
    ASSERT_EQ(next.Editors().size(), 2u);
    EXPECT_EQ(next.Editors().front()->Document().GetPath(), "File3");
    EXPECT_EQ(next.Editors().back()->Document().GetPath(), "File2");
}

TEST_F(RecoveryTest, CopiesAreKeptAsSoonAsThereIsRoom) {
    folder.Write("data/quillon", "in the way");
    Open("changed.orx", "");
    typeText("x");
    Editor().Recovery().Update();
    fs::remove(folder.Path("data/quillon"));
    typeText("y");
    Editor().Recovery().Update();
    EXPECT_EQ(Copies().size(), 1u);
    frame.OfferLostMacros();
    EXPECT_TRUE(user.askedToRecover.isEmpty());
}

}  // namespace
