/*
 * Checks that copyOfExample copies the other examples along with the wanted one, returns the path
 * of the copy, and leaves copies alone that already exist.
 */
#include "platform/suite_files.h"

#include <gtest/gtest.h>

#include "tests/temporary_folder.h"

TEST(SuiteFiles, CopyExamplesOnce) {
    // Made absolute first, because TemporaryFolder changes the current directory.
    std::string example = std::filesystem::absolute("examples/shop/regions.orx");
    TemporaryFolder folder;
    std::string copy = platform::copyOfExample(example, folder.Path("mine"));
    EXPECT_EQ(copy, folder.Path("mine/shop/regions.orx"));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("mine/hello.orx")));

    folder.Write("mine/shop/regions.orx", "my own");
    platform::copyOfExample(example, folder.Path("mine"));
    EXPECT_EQ(folder.Read("mine/shop/regions.orx"), "my own");
    EXPECT_FALSE(platform::isInstalledExample(copy));
}
