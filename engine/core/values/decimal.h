#pragma once

// A number as decimal digits: 0.d1d2d3... x 10^exponent, without leading or trailing zeros. Zero has none.
struct Decimal {
    static constexpr int capacity = 40;

    char digits[capacity];
    int count = 0;
    int exponent = 0;
    bool negative = false;

    bool IsZero() const { return count == 0; }

    void Append(char digit);

    // Keeps that many digits, halves going away from zero. With none to keep, half a unit or more still
    // becomes 1; a negative number of digits gives zero.
    void Round(int wanted);
    void DropTrailingZeros();
};

// The finite value, rounded to so many significant digits (at most 17).
Decimal doubleToDecimal(double value, int significantDigits);
