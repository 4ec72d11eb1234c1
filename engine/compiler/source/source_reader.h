#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/source/source_line.h"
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

    const char* CurrentName() const;                        // of the file being read, as it was written
    const char* IncludedFile() const;                       // its full path; null in the main source
    uint32_t LineOfProcedure(std::string_view name) const;  // in this file, wherever it stands; 0 for none
    bool Sets(std::string_view variable) const;             // anywhere in this file
    bool IsInInclude() const { return files.size() > 1; }

    // Lines that were read before, in this file or in another one, by their Scanner::LinesRead.
    SourceLine LineOf(uint32_t read) const;
    std::string TextOf(uint32_t read) const;                   // "line 5", or "line 5 of rates.inc"
    std::string TextOf(uint32_t read, uint32_t place) const;   // the same for a message about that place
    std::optional<SourceLine> EndBehind(uint32_t read) const;  // of its file; nothing: that is read still

    uint32_t IncludeLine() const {
        return includeLine;
    }  // of the outermost metacommand; 0 in the main source

    // Lines that include a file outside of procedures.
    struct Repetition {
        uint32_t first, second;
    };
    std::optional<Repetition> RepeatedFile() const;  // the file being read was included before
    void Refuse() { files.back().isRefused = true; }
    bool IsRefused() const { return std::ranges::any_of(files, &File::isRefused); }

private:
    struct File {
        std::string name;
        size_t number = 0;           // of all that were opened
        const char* path = nullptr;  // of an include; the instance keeps it
        orxFsFile* handle = nullptr;
        uint32_t resumeLine = 0;  // of the file around it
        std::string text;         // as the file has it, with endOfFile behind it
        size_t position = 0;
        bool isUtf8 = false;
        char pushedBack = 0;
        bool hasEnded = false;
        bool isRefused = false;  // nothing is reported of it any more
    };
    // Lines of one file that were read one after the other.
    struct Stretch {
        uint32_t read;  // the first one
        SourceLine first;
        size_t file;
    };
    struct Opening {
        std::string path;
        uint32_t includedAt = 0;
        bool isInProcedure = false;
        uint32_t lastLine = 0;  // 0: it is read still
    };
    const Stretch& StretchOf(uint32_t read) const;
    void BeginStretch(uint32_t line);
    void ReadText(File& file);
    void CheckCharacters(std::string_view line);

    std::vector<File> files;
    std::vector<Stretch> stretches;
    std::vector<Opening> openings;
    std::string folder;  // of the main source
    uint32_t includeLine = 0;
};
