#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "core/orx.h"

// The characters of the main source and its include files. Every line end arrives as CR LF.
class orxSourceReader : public orxCompilerPart {
public:
    static constexpr int endOfInput = -1;
    static constexpr int endOfMainSource = 26;
    static constexpr size_t deepestInclude = 8;

    explicit orxSourceReader(orxParser& owner);
    ~orxSourceReader();

    int16_t OpenMainSource(const char* name);
    void OpenInclude(const std::string& name);  // ends the compile when it can't

    int ReadChar();
    void PushBack(int character) { pushedBack = character; }  // one at the most
    bool WrapInput();  // false: an include has ended, reading goes on behind its metacommand

    const char* CurrentName() const;  // of the file being read, as it was written
    bool IsInInclude() const { return files.size() > 1; }
    uint32_t IncludeLine() const {
        return includeLine;
    }  // of the outermost metacommand, 0 in the main source

private:
    struct File {
        std::string name;
        orxFsFile* handle = nullptr;
        std::vector<uint8_t> block;
        size_t position = 0;
        int lineEndState = 0;
        uint32_t resumeLine = 0;  // of the file around it
    };
    int NextByte();
    void CloseCurrent();

    std::vector<File> files;
    int pushedBack = endOfInput;
    bool endReached = false;
    uint32_t includeLine = 0;
};
