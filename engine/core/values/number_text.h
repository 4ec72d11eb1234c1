#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// Numbers as text and back. No locale of the process changes any result.

// The text of one number, kept in place and ended by a NUL.
class NumberText {
public:
    operator std::string_view() const { return {characters, length}; }
    const char* Text() const { return characters; }

    void Append(char character) { characters[length++] = character; }
    void Append(std::string_view text) {
        for (char character : text) Append(character);
    }
    void Append(std::size_t count, char character) {
        while (count-- > 0) Append(character);
    }
    void AppendNumber(std::int64_t number, int minimumDigits = 1);

private:
    char characters[32] = {};
    std::uint8_t length = 0;
};

inline constexpr int singleDigits = 7;
inline constexpr int doubleDigits = 15;

// At most so many significant digits (up to 17), no leading blank, no zero before the decimal character.
NumberText doubleToText(double value, int digits, char decimalCharacter);

// The same with a blank in the place of the sign of a value that is not negative.
NumberText signedNumberText(double value, int digits, char decimalCharacter);

// Texts end at their first NUL. The decimal character in them is always the point.

// Blanks, a sign, digits with a point, an exponent (e, E, d or D), blanks. Empty text counts as a number.
bool isNumberText(std::string_view text);

// Blanks, a sign, digits, blanks.
bool isIntegerText(std::string_view text);

// 0, or 13 for text that is no number, or 6 for a number that no Double holds. Empty text is 0.
std::int16_t textToDouble(std::string_view text, double& value);

// Reads as much of the text as makes a number, without blanks, and returns how much that was. A number that
// no Double holds becomes infinite.
std::size_t readDecimal(std::string_view text, double& value);
