#pragma once

#include "builtin_caller.h"
#include "temporary_folder.h"

// Calls the routines for files, in a folder of their own.
class FileCaller : public BuiltinCaller {
protected:
    // Modes of Open, with the access that the compiler adds.
    enum Mode : int16_t { forInput = 0x11, forOutput = 0x22, forAppend = 0x23, forBinary = 4, forRandom = 5 };

    void Open(const char* name, int mode, int number = 1, int recordLength = 0) {
        Call<void>(BuiltinId::Open, name, int16_t(mode), int16_t(number), int16_t(recordLength));
    }
    void Close(int number = 1) { Call<void>(BuiltinId::Close, int16_t(number)); }

    void Make(const char* name, std::string_view content) const { folder.Write(name, content); }
    std::string ContentOf(const char* name) const { return folder.Read(name); }

    TemporaryFolder folder;
};
