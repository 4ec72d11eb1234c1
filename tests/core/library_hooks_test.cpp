#include <gtest/gtest.h>

#include "core/instance/instance.h"
#include "tests/temporary_folder.h"

namespace {

class LibraryHooks : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    orxInstance* instance = nullptr;
};

}  // namespace

TEST_F(LibraryHooks, FindLibrariesByNameAndPath) {
    TemporaryFolder folder;
    std::string longest = folder.Path("") + std::string(127 - folder.Path("").size(), 'x');
    for (const std::string& link : {folder.Path("Tools.so"), longest})
        std::filesystem::create_symlink("/lib/x86_64-linux-gnu/libm.so.6", link);

    for (const std::string& name :
         {std::string("libm.so.6"), std::string("LIBM.SO.6"), std::string("./Tools.so"),
          std::string(".\\TOOLS.SO"), longest + std::string(73, 'y')}) {
        ORX_LIBRARY library = instance->LoadDll(name.c_str());
        ASSERT_TRUE(library) << name;
        auto cosine = reinterpret_cast<double (*)(double)>(instance->GetDllProc(library, "cos"));
        ASSERT_TRUE(cosine) << name;
        EXPECT_EQ(cosine(0), 1);
        EXPECT_FALSE(instance->GetDllProc(library, "nosuch"));
        instance->FreeDll(library);
    }
    for (const char* name : {"", "nosuch.so", "Tools.so", "./nosuch.so", "D:\\Tools.so"})
        EXPECT_FALSE(instance->LoadDll(name)) << name;
}

TEST_F(LibraryHooks, GiveFixedHandlesForSystemLibraries) {
    ORX_LIBRARY kernel = instance->LoadDll("Kernel");
    ASSERT_TRUE(kernel);
    instance->FreeDll(kernel);
    EXPECT_EQ(instance->LoadDll("KERNEL"), kernel);
    EXPECT_NE(instance->LoadDll("gdi"), kernel);
    EXPECT_FALSE(instance->GetDllProc(kernel, "cos"));
}

TEST_F(LibraryHooks, GiveWayToThoseOfTheHost) {
    ORX_LOADLIBRARY_HOOK load = nullptr;
    ORX_FREELIBRARY_HOOK free = nullptr;
    OrxGetDLLFuncs(instance, &load, nullptr, &free);
    EXPECT_TRUE(load && free);
    static int own;
    OrxSetDLLFuncs(
        instance, [](orxContext*, const char*) -> ORX_LIBRARY { return &own; }, nullptr, nullptr);
    ORX_LIBRARY library = instance->LoadDll("libm.so.6");
    EXPECT_EQ(library, &own);
    EXPECT_FALSE(instance->GetDllProc(library, "cos"));
    instance->FreeDll(library);
}
