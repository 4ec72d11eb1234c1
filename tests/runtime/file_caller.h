#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "builtin_caller.h"
#include "core/memory/heap.h"

// Calls the routines for files, in a folder of their own that is the current one.
class FileCaller : public BuiltinCaller {
protected:
    // Modes of Open, with the access that the compiler adds.
    enum Mode : int16_t { forInput = 0x11, forOutput = 0x22, forAppend = 0x23, forBinary = 4, forRandom = 5 };

    FileCaller() {
        std::string name = std::filesystem::temp_directory_path() / "orx-files-XXXXXX";
        folder = mkdtemp(name.data());
        std::filesystem::current_path(folder);
    }
    ~FileCaller() override {
        std::filesystem::current_path(before);
        std::filesystem::remove_all(folder);
    }

    void Open(const char* name, int mode, int number = 1, int recordLength = 0) {
        Call<void>(orxBuiltinId::Open, name, int16_t(mode), int16_t(number), int16_t(recordLength));
    }
    void Close(int number = 1) { Call<void>(orxBuiltinId::Close, int16_t(number)); }

    static void Make(const std::string& name, std::string_view content) {
        std::ofstream(name, std::ios::binary) << content;
    }
    static std::string ContentOf(const std::string& name) {
        std::ifstream file(name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // What a routine stores in a variable of the macro.
    template <typename T>
    T Stored(orxBuiltinId id) {
        void* variable = thread->Heap().Alloc(sizeof(T));
        Call<void>(id, orxCellOf(variable));
        T value = orxRead<T>(variable);
        orxHeap::Free(variable);
        return value;
    }
    std::string StoredText(orxBuiltinId id) {
        auto string = Stored<ORX_DESCR>(id);
        std::string text(orxTextOf(string));
        OrxFreeDescr(&string);
        return text;
    }

    std::filesystem::path folder;

private:
    std::filesystem::path before = std::filesystem::current_path();
};
