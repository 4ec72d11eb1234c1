#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "core/orx.h"

// What stands on a line before a comment.
std::string_view codeOf(std::string_view line);

// The lines of the main source and of the files that it includes.
class SourceReader : public CompilerPart {
public:
    static constexpr char endOfFile = 26;
    static constexpr size_t deepestInclude = 8;

    using CompilerPart::CompilerPart;
    ~SourceReader();

    int16_t OpenMainSource(const char* name);
    void OpenInclude(const std::string& name);  // ends the compile when it can't

    // Appends the next line of the current file. It ends with a line feed, whatever the file has, or with
    // endOfFile. False when the file has ended before.
    bool ReadLine(std::string& text);
    void PushBack(char lineEnd) { files.back().pushedBack = lineEnd; }  // comes next, as a line of its own
    // At the end of a file: false when it was an include. Reading goes on behind its metacommand then.
    bool WrapInput();

    const char* CurrentName() const;   // of the file being read, as it was written
    const char* IncludedFile() const;  // its full path; null in the main source
    bool IsInInclude() const { return files.size() > 1; }
    uint32_t IncludeLine() const { return includeLine; }  // of the outermost one; 0 in the main source

    // "line 5", or "line 5 of rates.inc" in another file, of a line by its Scanner::LinesRead.
    std::string PlaceOf(uint32_t read) const;
    // Tells where a procedure of this file stands that can't be called yet; empty when there is none.
    std::string LaterProcedure(std::string_view name) const;

private:
    struct File {
        std::string name;
        const char* path = nullptr;  // of an include; the instance keeps it
        orxFsFile* handle = nullptr;
        uint32_t resumeLine = 0;  // of the file around it
        std::string text;         // as the file has it, with endOfFile behind it
        size_t position = 0;
        bool isUtf8 = false;
        char pushedBack = 0;
        bool hasEnded = false;
    };
    // Lines of one file that were read one after the other.
    struct Stretch {
        std::string file;
        uint32_t line;  // the first one
        uint32_t read;  // the same by Scanner::LinesRead
    };
    void BeginStretch(uint32_t line);
    void ReadText(File& file);
    void CheckCharacters(std::string_view line);

    std::vector<File> files;
    std::vector<Stretch> stretches;
    std::string folder;  // of the main source
    uint32_t includeLine = 0;
};
