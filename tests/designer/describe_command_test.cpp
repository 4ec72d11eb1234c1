/*
 * Checks that describing a universe as a PDF refuses to write over what is already there. A
 * refusal returns 2, names the obstacle on standard error and leaves the file's content alone.
 */
#include "designer/describe_command.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "reporting/files/universe_file.h"
#include "temporary_folder.h"

TEST(DescribeCommand, WritesThroughNoLinkThatCameWithTheUniverse) {
    TemporaryFolder folder;
    folder.Write("letter", "Dear Ana");
    std::filesystem::create_directory("received");
    // The target is relative to the link's own folder, so it leads to the letter outside
    // `received`.
    std::filesystem::create_symlink("../letter", "received/Shop.pdf");
    reporting::UniverseFile().Save("received/Shop.universe");
    // The same link is reached once through a folder in the path and once by its bare name, and
    // must be noticed both ways.
    for (const char* current : {".", "received"}) {
        std::filesystem::current_path(folder.Path(current));
        const std::string shop = std::string(current) == "." ? "received/Shop" : "Shop";
        testing::internal::CaptureStderr();
        EXPECT_EQ(describeUniverseFile({shop + ".universe", shop + ".pdf"}), 2);
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_NE(told.find(" leads to " + folder.Path("letter")), told.npos) << told;
    }
    EXPECT_EQ(folder.Read("letter"), "Dear Ana");
}

TEST(DescribeCommand, ReplacesAPdfOnlyWhenItIsTold) {
    TemporaryFolder folder;
    for (const char* name : {"a.universe", "b.universe"}) reporting::UniverseFile().Save(name);
    folder.Write("notes.pdf", "%PDF-1.4\n(notes of somebody)");
    // Neither another universe nor a PDF with somebody's notes may be replaced.
    for (const char* other : {"b.universe", "notes.pdf"}) {
        const std::string before = folder.Read(other);
        testing::internal::CaptureStderr();
        EXPECT_EQ(describeUniverseFile({"a.universe", other}), 2);
        EXPECT_NE(testing::internal::GetCapturedStderr().find(other), std::string::npos);
        EXPECT_EQ(folder.Read(other), before);
    }
}
