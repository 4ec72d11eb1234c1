/*
 * Installs the file hooks in an engine and checks which file a search by script name finds. The
 * environment has to be started first, as it supplies the engine, and the hooks have to be in
 * place before the first search.
 */
#include "scriptagent/agent/file_hooks.h"

#include <gtest/gtest.h>

#include "scriptagent/environment/orxi.h"
#include "temporary_folder.h"

TEST(FileHooks, FindScriptsInTheirFolders) {
    TemporaryFolder folder;
    for (const char* file : {"here.spt", "plain", "one/other.spt", "two/x.spt", "two/both", "two/both.spt"})
        folder.Write(file);
    ORXI_START start;
    OrxiInitStartRecord(&start, sizeof start);
    orxiEnvironment* environment = nullptr;
    ASSERT_EQ(OrxiStart(&start, sizeof start, &environment), 0);
    ASSERT_EQ(installFileHooks(OrxiGetEngine(environment)), 0);

    // The two flags can be combined: the current folder, and the folders in the list.
    constexpr int16_t here = 1, inFolders = 2;
    // A bare name gets an extension first, so "both" finds both.spt beside a file without one. A
    // name with a folder is taken as it stands, so "two\both" finds two/both. Case does not
    // matter.
    const struct {
        int16_t flags;
        const char* name;
        const char* found;  // null: nothing
    } cases[] = {
        {inFolders, "x", "two/x.spt"},
        {here, "x", nullptr},
        {inFolders, "X.SPT", "two/x.spt"},
        {inFolders, "both", "two/both.spt"},
        {here, "here", "here.spt"},
        {inFolders, "here", nullptr},
        {here, "plain", "plain"},
        {here | inFolders, "other", "one/other.spt"},
        {inFolders, "two\\both", "two/both"},
        {inFolders, "sub/x.spt", nullptr},
        {inFolders, "one/x", nullptr},
        {here, "", nullptr},
    };
    const char* const extensions[] = {"txt", "spt"};
    for (auto [flags, name, found] : cases) {
        char path[1024] = "";
        // The empty entry between the semicolons does not stand for the current folder, so "here"
        // is not found through the list. A slash at the end of a folder is accepted.
        ORX_ERROR result = OrxFSSearchPath(OrxiGetEngine(environment), flags, "one;;two/", name, 2,
                                           extensions, path, sizeof path);
        EXPECT_EQ(result, found ? 0 : 53) << name;
        EXPECT_EQ(path, found ? folder.Path(found) : "") << name;
    }
    OrxiStop(environment);
}
