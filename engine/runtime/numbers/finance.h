#pragma once

#include <cstdint>
#include <span>

// Time value of money and depreciation. Payments fall at the end of each period, or at its beginning when
// `due` is set. Money paid out is negative. Arguments without a meaning raise IllegalFunctionCall, results
// out of range Overflow and divisions by zero DivisionByZero.

double futureValue(double rate, double periods, double payment, double presentValue, bool due);
double presentValue(double rate, double periods, double payment, double futureValue, bool due);
double periodicPayment(double rate, double periods, double presentValue, double futureValue, bool due);

// The two parts of the payment in one period, counted from 1.
double interestPayment(double rate, double period, double periods, double presentValue, double futureValue,
                       bool due);
double principalPayment(double rate, double period, double periods, double presentValue, double futureValue,
                        bool due);

// Found by iteration from the guess. Raises IllegalFunctionCall when that doesn't converge.
double interestRate(double periods, double payment, double presentValue, double futureValue, bool due,
                    double guess);
double internalRate(std::span<const double> values, double guess);

double netPresentValue(double rate, std::span<const double> values);

// Rounded to a whole number of periods. The type is 0 or 1.
std::int16_t periodCount(double rate, double payment, double presentValue, double futureValue, int type);

double straightLine(double cost, double salvage, std::int32_t life);
double decliningBalance(double cost, double salvage, std::int32_t life, std::int32_t period,
                        double factor);  // 0: the usual factor, 2
double sumOfYears(double cost, double salvage, std::int32_t life, std::int32_t period);
