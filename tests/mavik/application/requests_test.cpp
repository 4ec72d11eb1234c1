/*
 * Checks that each recorded request becomes a numbered text file with one line for each field, and
 * that a failure to write shows as an empty path.
 */
#include "outside/mavik/application/requests.h"

#include <gtest/gtest.h>

#include "temporary_folder.h"

namespace mavik {
namespace {

TEST(Requests, AreReadableFilesOfTheirOwn) {
    TemporaryFolder folder;
    std::string first =
        recordRequest(folder.Path(""), "send", {{"Document", "sales"}, {"User", "ann\nMode: 0"}});
    std::string second = recordRequest(folder.Path(""), "send", {});
    EXPECT_EQ(first, folder.Path("requests/send 1.txt"));
    EXPECT_EQ(second, folder.Path("requests/send 2.txt"));
    // The line break in the user's name has become a space, so the value can't pass for a field
    // called Mode.
    EXPECT_EQ(folder.Read("requests/send 1.txt"), "Document: sales\nUser: ann Mode: 0\n");
    // A plain file stands where the folder should be.
    folder.Write("file");
    EXPECT_EQ(recordRequest(folder.Path("file"), "send", {}), "");
}

}  // namespace
}  // namespace mavik
