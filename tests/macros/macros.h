#pragma once

#include <gtest/gtest.h>

#include "core/memory/heap.h"
#include "core/orx.h"
#include "memory_files.h"

// Compiles sources and runs them, with files and console in memory.
class Macros : public testing::Test {
protected:
    void SetUp() override {
        textsBefore = CountTexts();
        ASSERT_EQ(OrxInitiate(&instance, ownerWindow), 0);
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        MemoryFiles::Serve(instance);
        OrxSetUserIOCallBackEx(instance, Show, 1);
    }
    void TearDown() override {
        EXPECT_EQ(OrxTerminate(instance), 0);
        EXPECT_EQ(MemoryFiles::openCount, 0);
        EXPECT_EQ(CountTexts(), textsBefore) << "texts outlived their instance";
    }

    // An unknown statement is the name of another module. A class gets a module that implements it.
    void Compile(const std::string& module, const std::string& source, ORX_DATATYPE implementedClass = 0) {
        MemoryFiles::files["source"] = source;
        auto isModule = [](const char*) -> int16_t { return 10; };
        EXPECT_EQ(OrxCompileClass(instance, "source", module.c_str(), Complain, isModule, nullptr, nullptr,
                                  implementedClass),
                  0);
    }

    // What the module's Main shows, and the error that ends it.
    std::string Run(const char* module, const char* commandLine = "") {
        shown.clear();
        ORX_ERROR outcome = OrxRun(thread, module, commandLine);
        if (outcome == 0) return shown;
        ORX_ERROR_INFO error{};
        OrxGetErrorInfo(thread, &error, sizeof error);
        EXPECT_EQ(OrxThreadHalt(thread), 0);
        return shown + "E" + std::to_string(error.error ? error.error : outcome);
    }
    std::string RunMain(const std::string& statements) {
        Compile("main", "Sub Main\n" + statements + "\nEnd Sub\n");
        return Run("main");
    }

    static inline std::string shown;
    ORX_WINDOW ownerWindow = 0;
    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;

private:
    // Those that instances and hosts share: an instance's own memory ends with it.
    static std::size_t CountTexts() {
        OrxFreeString(OrxAllocString("makes the heap"));
        return OrxGetBstrHeap()->LiveBlocks();
    }
    static ORX_ERROR Show(const ORX_DESCR* text, ORX_DESCR*, orxContext*) {
        shown.append(text->data, text->length);
        return 0;
    }
    static ORX_ERROR Complain(int16_t, ORX_ERROR code, int32_t line, const char*, const char* text) {
        ADD_FAILURE() << "line " << line << ": " << code << " " << text;
        return 0;
    }

    std::size_t textsBefore = 0;
};
