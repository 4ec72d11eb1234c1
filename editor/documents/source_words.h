#pragma once

#include <string_view>

// Reads a line of a macro word by word, without regard to letter case.
class SourceWords {
public:
    explicit SourceWords(std::string_view line) : rest(line) {}

    // Skips the word if it is the next one.
    bool Take(std::string_view word);
    std::string_view TakeName();  // without the character for its type
    bool TakeProcedure();         // skips the beginning of a procedure, up to its name
    std::string_view Rest() const { return rest; }

private:
    void SkipBlanks();

    std::string_view rest;
};

std::string_view withoutRemark(std::string_view line);
bool endsWithContinuation(std::string_view line);  // by "_", which a comment may follow
