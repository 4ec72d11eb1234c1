#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

// In small letters, and in one spelling where English has two: colour and color, organise and organize.
std::string plainText(std::string_view text);

std::vector<std::string_view> wordsOf(std::string_view text);
bool isLetterOfWord(char c);

// What the forms of a word have in common: "stop" of "stopping", "quer" of "queries".
std::string stemOf(std::string_view word);

// The words that texts have, to find the one that is meant by one with a wrong letter.
class KnownWords {
public:
    void Add(std::string_view plain);
    // "breakpoint" for "breakpont", "for loop" for "forloop"; empty: it is like none.
    std::string MeantBy(std::string_view word) const;

private:
    std::string TwoIn(std::string_view word) const;

    std::map<std::string, int, std::less<>> counts;
};
