#pragma once

#include <cstdint>
#include <span>

// Time value of money and depreciation. Payments fall at the end of each period, or at its beginning when
// `due` is set. Money paid out is negative. Arguments without a meaning raise IllegalFunctionCall, results
// out of range Overflow and divisions by zero DivisionByZero.

double orxFutureValue(double rate, double periods, double payment, double presentValue, bool due);
double orxPresentValue(double rate, double periods, double payment, double futureValue, bool due);
double orxPayment(double rate, double periods, double presentValue, double futureValue, bool due);

// The two parts of the payment in one period, counted from 1.
double orxInterestPayment(double rate, double period, double periods, double presentValue, double futureValue,
                          bool due);
double orxPrincipalPayment(double rate, double period, double periods, double presentValue,
                           double futureValue, bool due);

// Searched from the guess on; 5 when the search doesn't settle.
double orxInterestRate(double periods, double payment, double presentValue, double futureValue, bool due,
                       double guess);
double orxInternalRate(std::span<const double> values, double guess);

double orxNetPresentValue(double rate, std::span<const double> values);

// Rounded to a whole number of periods. The type is 0 or 1.
std::int16_t orxPeriodCount(double rate, double payment, double presentValue, double futureValue, int type);

double orxStraightLine(double cost, double salvage, std::int32_t life);
double orxDecliningBalance(double cost, double salvage, std::int32_t life, std::int32_t period,
                           double factor);  // 0: the usual factor, 2
double orxSumOfYears(double cost, double salvage, std::int32_t life, std::int32_t period);
