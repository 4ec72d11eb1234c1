#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "core/files/file_hooks.h"
#include "core/files/file_name.h"
#include "core/instance/instance.h"
#include "platform/spelled_names.h"
#include "temporary_folder.h"

namespace {

// A host that keeps one file in memory and notes what its hooks are asked for.
struct MemoryFile {
    std::string content;
    std::size_t position = 0;
    std::vector<int> transfers;
    uint16_t writeLimit = 0xffff;
    bool readFails = false;
};
MemoryFile memory;

constexpr ORX_FILE_SYSTEM memoryHooks = {
    OrxSearchPath,
    [](const char* name, uint16_t) { return std::strcmp(name, "memory") == 0 ? ORX_FILE{7} : ORX_NO_FILE; },
    [](const char*, uint16_t, void*) { return ORX_FILE{7}; },
    [](ORX_FILE) { return 0; },
    [](ORX_FILE, int32_t offset, uint16_t origin) {
        std::size_t bases[] = {0, memory.position, memory.content.size()};
        memory.position = bases[origin] + static_cast<std::size_t>(offset);
        return static_cast<int32_t>(memory.position);
    },
    [](ORX_FILE, void* buffer, uint16_t count) -> uint16_t {
        if (memory.readFails) return 0xffff;
        memory.transfers.push_back(count);
        auto got = static_cast<uint16_t>(memory.content.copy(
            static_cast<char*>(buffer), count, std::min(memory.position, memory.content.size())));
        memory.position += got;
        return got;
    },
    [](ORX_FILE, const void* bytes, uint16_t count) -> uint16_t {
        memory.transfers.push_back(count);
        count = std::min(count, memory.writeLimit);
        memory.content.resize(std::max(memory.content.size(), memory.position + count));
        std::memcpy(memory.content.data() + memory.position, bytes, count);
        memory.position += count;
        return count;
    },
    nullptr,
};

class Files : public testing::Test {
protected:
    void SetUp() override {
        memory = {};
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    orxFsFile* OpenMemory() {
        EXPECT_EQ(OrxSetFileSystem(instance, &memoryHooks, sizeof(memoryHooks)), 0);
        return OrxFSOpenFile(instance, "memory", 0);
    }

    std::string Search(int16_t flags, const char* directories, const char* name,
                       std::vector<const char*> extensions = {"orx"}) {
        char result[4096];
        ORX_ERROR error =
            OrxFSSearchPath(instance, flags, directories, name, static_cast<uint16_t>(extensions.size()),
                            extensions.data(), result, sizeof(result));
        return error ? std::to_string(error) : result;
    }

    orxInstance* instance = nullptr;
};

}  // namespace

TEST_F(Files, ReadingAndWritingGoByBlocks) {
    orxFsFile* file = OpenMemory();
    memory.content.assign(10000, 'x');
    std::string text(5000, ' ');
    EXPECT_EQ(OrxFSReadFile(file, text.data(), 10), 10);
    EXPECT_EQ(OrxFSReadFile(file, text.data(), 5000), 5000);
    EXPECT_EQ(memory.transfers, (std::vector<int>{2048, 2048, 2048}));
    EXPECT_EQ(OrxFSLseekFile(file, 0, 1), 5010);
    EXPECT_EQ(OrxFSLseekFile(file, 0, 2), 10000);
    EXPECT_EQ(OrxFSReadFile(file, text.data(), 10), 0);
    EXPECT_EQ(OrxFSWriteFile(file, "a", 1), 0) << "a file that is being read can't be written";
    EXPECT_EQ(OrxFSCloseFile(file), 0);
    EXPECT_EQ(OrxFSCloseFile(file), 52);

    memory = {};
    file = OrxFSCreatFile(instance, "memory", 0, nullptr);
    EXPECT_EQ(OrxFSWriteFile(file, "a", 1), 1);
    EXPECT_TRUE(memory.transfers.empty());
    EXPECT_EQ(OrxFSCloseFile(file), 0);
    EXPECT_EQ(memory.transfers, std::vector<int>{1});
}

TEST_F(Files, FailuresAreToldFromTheEnd) {
    orxFsFile* file = OpenMemory();
    char byte;
    EXPECT_EQ(OrxFSReadFile(file, &byte, 1), 0);
    EXPECT_FALSE(file->Failed());
    memory.readFails = true;
    EXPECT_EQ(OrxFSReadFile(file, &byte, 1), 0);
    EXPECT_TRUE(file->Failed());
    OrxFSCloseFile(file);

    file = OrxFSOpenFile(instance, "memory", 1);
    EXPECT_FALSE(file->Failed());
    EXPECT_EQ(OrxFSWriteFile(file, "abc", 3), 3);
    memory.writeLimit = 2;
    EXPECT_EQ(OrxFSCloseFile(file), -1);
    EXPECT_EQ(OrxFSOpenFile(instance, "other", 0), nullptr);
}

TEST_F(Files, HookTablesAreGivenInTheirOwnForm) {
    ORX_FILE_SYSTEM plain;
    ORX_FILE_SYSTEM_EX withInstance;
    uint32_t information = 9;
    EXPECT_EQ(OrxGetFileSystemEx(instance, &withInstance, sizeof(withInstance)), 0);
    EXPECT_EQ(withInstance.open, &OrxOpenFileEx);
    EXPECT_EQ(OrxGetFileSystem(instance, &plain, sizeof(plain) - 8), -1071);
    OrxGetInstanceInfo(instance, &information, sizeof(information));
    EXPECT_EQ(information, 0u);

    EXPECT_EQ(OrxSetFileSystem(instance, &memoryHooks, 12), -1071);
    plain = memoryHooks;
    plain.create = nullptr;
    EXPECT_EQ(OrxSetFileSystem(instance, &plain, sizeof(plain)), -1071);
    EXPECT_EQ(OrxSetFileSystem(instance, &memoryHooks, sizeof(memoryHooks) - sizeof(void*)), 0);
    EXPECT_EQ(OrxFSFileDateTime(instance, "/etc/passwd"), 0u) << "the older table has no such hook";
    EXPECT_EQ(OrxGetFileSystemEx(instance, &withInstance, sizeof(withInstance)), -1071);
    OrxGetInstanceInfo(instance, &information, sizeof(information));
    EXPECT_EQ(information, 1u);

    EXPECT_EQ(OrxSetFileSystemEx(instance, &withInstance, sizeof(withInstance)), 0);
    EXPECT_EQ(OrxGetFileSystem(instance, &plain, sizeof(plain)), -1071);
}

TEST_F(Files, NamesAreSplitAndChecked) {
    std::string longName(256, 'n'), spelled;
    for (int i = 0; i < 60; i++) spelled += platform::nameFromUtf8("\u0436 ");
    struct {
        std::string name, parts;
        int faults;
    } cases[] = {
        {"d:prog", "D||prog|", 0},
        {"dir.old\\file", "|dir.old\\|file|", 0},
        {"a.b.c", "||a.b|c", 0},
        {"C:/x/y.orx", "C|/x/|y|orx", 0},
        {"1:prog", "||1:prog|", 0},
        {"ab:c/d", "|ab:c/|d|", 0},
        {longName, "||" + longName + "|", badBaseName},
        {spelled, "||" + spelled + "|", 0},  // 120 characters
    };
    for (const auto& [name, parts, faults] : cases) {
        FileName found;
        EXPECT_EQ(splitPath(name, found), faults) << name;
        EXPECT_EQ(found.drive + "|" + found.directory + "|" + found.baseName + "|" + found.extension, parts);
    }
}

TEST_F(Files, AreFoundByNameExtensionAndDirectory) {
    TemporaryFolder folder;
    folder.Write("Here.ORX");
    folder.Write("plain");
    folder.Write(".hidden.orx");
    folder.Write("one/first.orx");
    folder.Write("Two/b\xc3\x89.orx");
    std::filesystem::create_directory(folder.Path("folder.orx"));

    EXPECT_EQ(Search(1, nullptr, "here"), folder.Path("Here.ORX"));
    EXPECT_EQ(Search(1, nullptr, "here.orx"), folder.Path("Here.ORX"));
    EXPECT_EQ(Search(1, nullptr, "here.txt"), "53") << "a name with an extension is tried with no other";
    EXPECT_EQ(Search(1, nullptr, "plain"), "53");
    EXPECT_EQ(Search(1, nullptr, "plain", {"orx", ""}), folder.Path("plain"));
    EXPECT_EQ(Search(1, nullptr, ".hidden"), "53");
    EXPECT_EQ(Search(1, nullptr, "folder"), "53");

    EXPECT_EQ(Search(3, "nowhere;one;two", "b\xe9"), folder.Path("Two/b\xc9.orx"));
    EXPECT_EQ(Search(2, "one;;two", "here"), folder.Path("Here.ORX"))
        << "an empty entry is the current directory";
    EXPECT_EQ(Search(2, "one;two", "here"), "53");
    EXPECT_EQ(Search(1, "one", "first"), "53");
    EXPECT_EQ(Search(0, nullptr, ".\\ONE\\First"), folder.Path("one/first.orx"));
    EXPECT_EQ(Search(0, nullptr, ("c:" + folder.Path("one/first")).c_str()), folder.Path("one/first.orx"));
    EXPECT_EQ(Search(1, nullptr, "d:here"), "53");
    EXPECT_EQ(Search(1, nullptr, "1:here"), "53");
    EXPECT_EQ(Search(1, nullptr, nullptr), "64");

    char small[8];
    EXPECT_EQ(OrxSearchPath(1, nullptr, "here.orx", 0, nullptr, small, sizeof(small)), 64);
}

TEST_F(Files, AreWrittenToDisk) {
    TemporaryFolder folder;
    orxFsFile* file = OrxFSCreatFile(instance, "New.txt", 0, nullptr);
    ASSERT_TRUE(file);
    OrxFSWriteFile(file, "one", 3);
    EXPECT_EQ(OrxFSCloseFile(file), 0);

    file = OrxFSOpenFile(instance, "new.TXT", 2);
    EXPECT_EQ(OrxFSLseekFile(file, 0, 2), 3);
    OrxFSWriteFile(file, " more", 5);
    EXPECT_EQ(OrxFSCloseFile(file), 0);
    EXPECT_EQ(folder.Read("New.txt"), "one more");
    EXPECT_NE(OrxFSFileDateTime(instance, "NEW.txt"), 0u);

    std::filesystem::permissions(folder.Path("New.txt"), std::filesystem::perms::owner_read);
    EXPECT_EQ(OrxFSOpenFile(instance, "New.txt", 2), nullptr);
    EXPECT_EQ(OrxFSCreatFile(instance, "new.txt", 0, nullptr), nullptr);
    EXPECT_EQ(OrxFSOpenFile(instance, folder.Path("").c_str(), 0), nullptr);
    EXPECT_EQ(OrxFSOpenFile(instance, "missing", 0), nullptr);
}
