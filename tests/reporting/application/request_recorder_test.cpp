/*
 * Checks that Record writes each request to a numbered text file below the documents directory and
 * returns its path, or an empty text when it can't.
 */
#include "reporting/application/request_recorder.h"

#include <gtest/gtest.h>

#include "temporary_folder.h"

namespace reporting {
namespace {

TEST(RequestRecorder, WritesReadableFiles) {
    TemporaryFolder folder;
    Directories directories;
    directories.Set(Directory::documents, folder.Path(""));
    RequestRecorder recorder(directories);
    // The line break becomes a space, so "Mode: 0" can't pass for a field of its own.
    std::string first = recorder.Record("send", {{"Document", "sales"}, {"User", "ann\nMode: 0"}});
    std::string second = recorder.Record("send", {});
    EXPECT_EQ(first, folder.Path("requests/send 1.txt"));
    EXPECT_EQ(second, folder.Path("requests/send 2.txt"));
    EXPECT_EQ(folder.Read("requests/send 1.txt"), "Document: sales\nUser: ann Mode: 0\n");
    folder.Write("file");
    // The recorder follows this later change. No folder can be made below a file, so recording
    // fails.
    directories.Set(Directory::documents, folder.Path("file"));
    EXPECT_EQ(recorder.Record("send", {}), "");
}

}  // namespace
}  // namespace reporting
