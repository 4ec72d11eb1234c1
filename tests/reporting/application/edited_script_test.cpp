/*
 * Checks scripts that are taken out of a document into files below XDG_CONFIG_HOME for editing.
 * Write puts the script there, an editor replaces the file, and MarkTaken says that the document
 * has the new content. awaitEditedScriptIn lets others wait for that moment. The tests also cover
 * two edits at once, the cleanup at the end, and a document renamed meanwhile.
 */
#include "reporting/application/edited_script.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/file_replacement.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

namespace {

class EditedScripts : public testing::Test {
protected:
    EditedScripts() { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    ~EditedScripts() override { unsetenv("XDG_CONFIG_HOME"); }

    // Declared before document, whose path is made from it.
    TemporaryFolder folder;
    const std::string document = folder.Path("sales.document");
};

}  // namespace

// Else a macro that begins right after Save opens the document before it has the script, and can't save it.
TEST_F(EditedScripts, LetMacrosWaitForTheDocument) {
    reporting::EditedScript script(document, "a");
    script.Write("'first");
    // The file now differs from what Write put there, so an edit is waiting to be taken.
    platform::replaceFile(script.Path(), "'second");
    std::atomic<bool> isTaken = false;
    std::thread taker([&] {
        // The pause gives the main thread time to begin waiting. isTaken is set before MarkTaken,
        // so it must be true once the wait has succeeded.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        isTaken = true;
        script.MarkTaken("'second");
    });
    const std::string place = fs::path(script.Path()).parent_path();
    EXPECT_TRUE(reporting::awaitEditedScriptIn(place));
    EXPECT_TRUE(isTaken);
    taker.join();
    platform::replaceFile(script.Path(), "'third");
    // With a file time a minute back, the edit counts as one that nobody will take, and the answer
    // is false.
    fs::last_write_time(script.Path(), fs::file_time_type::clock::now() - std::chrono::minutes(1));
    EXPECT_FALSE(reporting::awaitEditedScriptIn(place));
}

TEST_F(EditedScripts, AreEditedOnceAndKeepWhatLiesBesideThem) {
    std::string beside;
    {
        reporting::EditedScript script(document, "a/b");
        script.Write("'first");
        // While one object edits a script, a second one for the same script is refused. "a_b"
        // isn't the same script as "a/b", even if a file name can't hold the slash.
        EXPECT_THROW(reporting::EditedScript(document, "a/b"), std::runtime_error);
        reporting::EditedScript other(document, "a_b");
        beside = fs::path(script.Path()).replace_filename("copy.spt");
        platform::replaceFile(beside, "'copy");
    }
    EXPECT_TRUE(fs::exists(beside));
    int count = 0;
    for (const auto& entry : fs::recursive_directory_iterator("config/orx/scripts"))
        count += entry.is_regular_file();
    // Both scripts were unchanged when they closed, so their files are gone. Just the copy that
    // somebody else put beside them remains.
    EXPECT_EQ(count, 1);
}

TEST_F(EditedScripts, FollowARenamedDocumentOnceTheyAreClosed) {
    const std::string renamed = folder.Path("renamed.document");
    platform::replaceFile(document, "a document");
    {
        reporting::EditedScript script(document, "a");
        script.Write("'first");
        fs::rename(document, renamed);
        // An open script can't move to the new name.
        EXPECT_THROW(reporting::followDocument(renamed, "a"), std::runtime_error);
        // This edit isn't taken before the object ends, so its file must outlive the object.
        // NewContent finds it under the new name of the document.
        platform::replaceFile(script.Path(), "'second");
    }
    reporting::followDocument(renamed, "a");
    EXPECT_EQ(reporting::EditedScript(renamed, "a").NewContent(), "'second");
}
