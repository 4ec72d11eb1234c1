#pragma once

#include <string>

class orxInstance;

// How an instance writes and reads numbers, amounts, dates and times.
struct International {
    // Keeps the order of day, month and year that the format shows.
    void SetShortDate(std::string format);

    bool hours24 = false;
    bool leadingZero = false;  // of the hour
    char timeSeparator = ':';
    char dateSeparator = '/';
    std::string am = "AM";
    std::string pm = "PM";
    std::string shortDate = "M/d/yy";
    std::string longDate = "dddd, MMMM dd, yyyy";
    std::string currencySymbol = "$";
    char thousandsSeparator = ',';
    char decimalSeparator = '.';
    int currencyFormat = 0;          // 0 to 3: where the symbol stands
    int negativeCurrencyFormat = 0;  // 0 to 15: where the sign stands
    bool monthBeforeDay = true;
    bool yearFirst = false;
};

// What the user's settings file says, with the values above for what it leaves out.
International readInternational();

void reloadInternationalSettings(orxInstance& instance);
