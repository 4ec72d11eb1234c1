/*
 * Compiles sources that were cut off or altered and judges the outcome, not the messages. Damage
 * derives the variants from one source, Compile runs each and compares its result with the file it
 * left, and IsSound loads the module that came out. A crash or an endless compile shows as the
 * test run itself failing.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <random>
#include <set>
#include <string>

#include "core/errors/error.h"
#include "core/orx_class.h"
#include "file_contents.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"
#include "memory_files.h"
#include "platform/files.h"

// Whatever the source text is, a compile comes to its end, and success means that there is a module that the
// engine takes.

namespace {

// Gives the modules a class to implement and the sources a "New Thing(a)" that takes arguments.
class Thing : public OrxObject {
public:
    static constexpr const char* className = "Thing";
};

class DamagedSource : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        MemoryFiles::Serve(instance);
        type = OrxRegisterObjects<Thing>(instance, ORX_CLASS_CREATABLE | ORX_CLASS_NEW_ARGUMENTS);
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    // Cuts the source off after every step and changes it in as many places.
    void Damage(const std::string& source, std::size_t step) {
        // The fixed seed repeats the same damage in each run, so a failure can be found again. The
        // source must not be empty, for its size is a divisor below.
        std::mt19937 random(1);
        // The end is included, so a step of 1 also compiles the undamaged source.
        for (std::size_t i = 0; i <= source.size(); i += step) {
            Compile(source.substr(0, i));
            std::string changed = source;
            changed[random() % source.size()] = static_cast<char>(random());
            Compile(changed);
            std::string shorter = source;
            Compile(shorter.erase(random() % source.size(), random() % 20));
        }
    }

    orxInstance* instance = nullptr;

private:
    // Every other time as a module that implements a class.
    void Compile(const std::string& source) {
        MemoryFiles::files["main"] = source;
        // A failed compile leaves an older module in place, which would look like the result of
        // this one.
        MemoryFiles::files.erase("module");
        ORX_DATATYPE implemented = ++compiles % 2 ? ORX_DATATYPE_VOID : type;
        int16_t result =
            OrxCompileClass(instance, "main", "module", nullptr, nullptr, "-O -ZA", nullptr, implemented);
        // Wrong both ways: success without a module and a module in spite of errors.
        if ((result == 0) != MemoryFiles::files.contains("module"))
            ADD_FAILURE() << result << " for\n" << source;
        if (result == 0 && !IsSound()) ADD_FAILURE() << "bad module for\n" << source;
    }

    // A good module may still miss its libraries, or other types for its Globals.
    bool IsSound() {
        constexpr ORX_ERROR badFormat = -1013;
        ORX_MODULE handle = ORX_NO_MODULE;
        if (ORX_ERROR error = OrxLoad(instance, "module", &handle)) return error != badFormat;
        Module& module = *findModule(*instance, handle);
        bool isSound = true;
        // Loading alone doesn't prove the code of the procedures, so each is fetched as well. One
        // bad format stays remembered in isSound.
        for (uint16_t i = 0; i < module.procedures.size(); i++)
            isSound &= resultOf([&] { return getProcCode(*instance, module, i), ORX_ERROR{0}; }) != badFormat;
        // The unload stands first so that it also happens for a bad module; otherwise modules
        // would pile up in the instance.
        return OrxUnload(instance, handle) == 0 && isSound;
    }

    ORX_DATATYPE type = 0;
    int compiles = 0;
};

}  // namespace

TEST_F(DamagedSource, IsNotReadWithoutEnd) {
    constexpr ORX_ERROR outOfMemory = 7;
    // All of it is one comment, so only the length can be at fault: with the apostrophe it is one
    // byte over the limit.
    MemoryFiles::files["main"] = "'" + std::string(platform::largestWholeFile, ' ');
    EXPECT_EQ(OrxCompile(instance, "main", "module", nullptr, nullptr, "", nullptr), outOfMemory);
}

TEST_F(DamagedSource, NeverCrashesACompile) {
    Damage(contentsOf("tests/fuzz/corpus/compiler/every_statement"), 2);
    Damage("Sub New(a, b As Thing) As Thing(b, a)\nSet Me.x = New Thing(a)\nEnd Sub\n", 1);
    // Directories are listed in no certain order. The sorted set keeps it the same, and with it
    // which variants are compiled as a class.
    std::set<std::filesystem::path> macros;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("tests/macros"))
        if (entry.path().extension() == ".orx") macros.insert(entry.path());
    // Without this the test would pass with no macro compiled.
    EXPECT_FALSE(macros.empty());
    // Each step costs three compiles: 5000 characters by 100 are 51 steps and 153 compiles.
    for (const std::filesystem::path& macro : macros) Damage(contentsOf(macro), 100);
}
