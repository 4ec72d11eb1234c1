#pragma once

#include <cstdint>
#include <string>

#include "compiler/compiler_part.h"

// Tells what a syntax error is about: the token that the grammar doesn't expect, or the block that is open.
class SyntaxErrors : private CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void NoteUnexpectedToken();       // the last one that was read
    bool HasUnexpectedToken() const;  // the current line has one
    std::string DetailOf(int16_t code) const;

    // The innermost block that earlier lines have opened.
    struct Block {
        int token = 0;      // that begins it; 0: none is open
        uint32_t line = 0;  // Scanner::LinesRead
    };
    Block OpenBlock() const;
    std::string TextOf(const Block& block) const;

private:
    uint32_t line = 0;
    std::string token;     // empty: the end of the line
    bool isFirst = false;  // of its line
    bool endsBlock = false, beginsProcedure = false;
};
