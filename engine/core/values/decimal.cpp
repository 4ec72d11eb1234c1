/*
 * Converts a double to many more digits than wanted and then rounds these in decimal, so that
 * halves are judged on the digits and not by binary arithmetic.
 */
#include "core/values/decimal.h"

#include <charconv>
#include <cmath>

void Decimal::Append(char digit) {
    // Digits beyond the capacity are dropped without notice.
    if (count < capacity) digits[count++] = digit;
}

void Decimal::Round(int wanted) {
    if (wanted >= count) return;
    bool up = wanted >= 0 && digits[wanted] >= '5';
    count = wanted < 0 ? 0 : wanted;
    if (up) {
        while (count > 0 && digits[count - 1] == '9') --count;
        if (count > 0) {
            ++digits[count - 1];
        } else {
            // The carry ran through all digits: 9.96 to two digits drops both nines and becomes
            // 0.1 x 10^2.
            digits[count++] = '1';
            ++exponent;
        }
    }
    DropTrailingZeros();
}

void Decimal::DropTrailingZeros() {
    while (count > 0 && digits[count - 1] == '0') --count;
    if (count == 0) exponent = 0;
}

Decimal doubleToDecimal(double value, int significantDigits) {
    Decimal decimal;
    decimal.negative = std::signbit(value);
    if (value == 0) return decimal;

    // Enough digits to tell an exact half from a value just beside it.
    char text[Decimal::capacity + 8];  // d.ddd...e-308
    char* end = std::to_chars(text, text + sizeof text, std::fabs(value), std::chars_format::scientific,
                              Decimal::capacity - 1)
                    .ptr;
    decimal.Append(text[0]);
    const char* at = text + 2;
    while (*at != 'e') decimal.Append(*at++);
    ++at;
    if (*at == '+') ++at;
    std::from_chars(at, end, decimal.exponent);
    // Scientific form has one digit before the point, Decimal none: 5e0 is 0.5 x 10^1.
    ++decimal.exponent;

    decimal.DropTrailingZeros();
    decimal.Round(significantDigits);
    return decimal;
}
