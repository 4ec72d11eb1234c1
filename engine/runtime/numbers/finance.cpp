/*
 * Computes payments, rates, present and future values and depreciation in doubles. The functions
 * for regular payments look at the growth factor (1 + rate) ^ periods first, handle a rate of 0
 * and extreme growth as cases of their own, and otherwise use closed formulas. The interest and
 * principal parts come from periodicPayment and a walk over the balance. Both rate searches use
 * Newton steps and turn to bisection when these end too low. Results pass finiteOnly or a range
 * test where they could leave the range.
 */
#include "runtime/numbers/finance.h"

#include <cmath>
#include <limits>

#include "core/errors/error.h"

namespace {

constexpr int mostSteps = 21;
constexpr double mostPeriods = 1e7;  // that are computed one by one
constexpr double lastStepLimit = 1e-7;
constexpr double lowestRate = -1 + lastStepLimit;  // solutions below are no interest rates

double finiteOnly(double value) {
    // NaN isn't finite either, so it raises Overflow as well.
    if (!std::isfinite(value)) throw orxError(Message::Overflow);
    return value;
}

double divide(double dividend, double divisor) {
    // 0 / 0 raises Overflow; another dividend over 0 raises DivisionByZero.
    if (divisor == 0) throw orxError(dividend == 0 ? Message::Overflow : Message::DivisionByZero);
    return dividend / divisor;
}

// A power that raises an error when it has no value.
struct Power {
    Power(double base, double exponent) : value(std::pow(base, exponent)) {
        // pow gives infinity here, which would otherwise count as tooLarge.
        if (base == 0 && exponent < 0) throw orxError(Message::DivisionByZero);
        // A negative base with a fractional exponent has no real power: a rate of -3 over 2.5
        // periods is -2 ^ 2.5, which gives NaN.
        undefined = std::isnan(value);
        tooLarge = std::isinf(value);
    }

    double value;
    bool undefined;
    bool tooLarge;
};

// The payment when the growth over all periods is too large for a Double.
double paymentForEndlessGrowth(double rate, double presentValue, bool due) {
    // The limit of usualPayment for endless growth: the future value vanishes and the payment
    // covers just the interest. 1000 at 0.1 gives -100.
    double interest = -presentValue * rate;
    return due ? divide(interest, 1 + rate) : interest;
}

// For a growth of 0, by which usualPayment would divide. Its limit leaves the future value times
// the rate, divided by 1 + rate when payments are due at the beginning.
double paymentWithoutGrowth(double rate, double futureValue, bool due) {
    if (!due) return futureValue * rate;
    return divide(-futureValue * rate, -(1 + rate));
}

double usualPayment(double rate, double periods, double presentValue, double futureValue, bool due,
                    double growth) {
    // A payment at the beginning earns interest for one more period, so it is smaller by the
    // factor 1 + rate. With 1000 at 0.1 over 2 periods, growth is 1.21 and the payment -576.19, or
    // -523.81 when due.
    double paid = due ? Power(1 + rate, periods - 1).value : growth;
    return divide((divide(-futureValue, growth) - presentValue) * rate * paid, growth - 1);
}

struct Instalment {
    double interest;
    double principal;
};

Instalment instalmentOf(double rate, double period, double payment, double presentValue, bool due) {
    // The balance has the sign of the payments. For 1000 at 0.1 and a payment of -576.19 it starts
    // at -1000, so period 1 has interest -100 and principal -476.19; period 2 starts at -523.81
    // and has interest -52.38.
    double balance = -presentValue;
    Instalment instalment;
    // A payment at the beginning of period 1 comes before any interest has arisen.
    instalment.interest = due ? 0 : rate * balance;
    instalment.principal = payment - instalment.interest;
    for (double current = 2; current <= period; ++current) {
        if (current > mostPeriods) throw orxError(Message::IllegalFunctionCall);
        double before = balance;
        balance -= instalment.principal;
        // At rate 0 the parts don't change. An unchanged balance means that the principal is too
        // small to alter the double, so further rounds would repeat the same numbers.
        if (rate == 0 || balance == before) break;  // all further ones are equal
        instalment.interest = rate * balance;
        instalment.principal = payment - instalment.interest;
    }
    return instalment;
}

void checkPeriod(double period, double periods) {
    // Written as a negation so that NaN fails too.
    if (!(periods > 0 && period >= 1 && period <= periods)) throw orxError(Message::IllegalFunctionCall);
}

// Value and slope of the function whose zero is searched.
struct Slope {
    double value;
    double derivative;
};

// The rate is right when the value is 0: for 1000, -576.19, 2 periods and 0.1 it is 1210 - 1210.
// Both fields divide by the rate, which therefore must not be 0.
Slope balanceAtEnd(double rate, double periods, double payment, double presentValue, double futureValue) {
    double growth = std::pow(1 + rate, periods);
    double growthBefore = std::pow(1 + rate, periods - 1);
    return {payment * growth / rate + presentValue * growth - payment / rate + futureValue,
            payment * periods * growthBefore / rate - payment * growth / (rate * rate) +
                presentValue * periods * growthBefore + payment / (rate * rate)};
}

// Each payment grows for one period more than in balanceAtEnd, hence the power with periods + 1.
// The rate must not be 0 here either.
Slope balanceAtEndWhenDue(double rate, double periods, double payment, double presentValue,
                          double futureValue) {
    double growth = std::pow(1 + rate, periods);
    double growthBefore = std::pow(1 + rate, periods - 1);
    double growthAfter = std::pow(1 + rate, periods + 1);
    return {payment * growthAfter / rate - payment * (1 + rate) / rate + presentValue * growth + futureValue,
            payment * (periods + 1) * growth / rate - payment * growthAfter / (rate * rate) +
                payment * (1 + rate) / (rate * rate) - payment / rate +
                presentValue * periods * growthBefore};
}

// Finds the rate by bisection, after an iteration that has ended below the lowest rate.
template <typename Balance>
double rateWithoutBalance(double low, Balance balance) {
    double high = 10;
    bool isNegative = std::signbit(balance(low));
    // Bisection needs different signs at the two ends; with equal ones no zero is known to lie
    // between them.
    if (std::signbit(balance(high)) == isNegative) throw orxError(Message::IllegalFunctionCall);
    // Ends when low and high are neighbouring doubles, since their middle then equals one of them.
    // low keeps the sign it began with and high the other one, so the change of sign stays between
    // them.
    for (double middle = (low + high) / 2; middle > low && middle < high; middle = (low + high) / 2) {
        if (std::signbit(balance(middle)) == isNegative)
            low = middle;
        else
            high = middle;
    }
    return low;
}

void checkDepreciation(double cost, double salvage, std::int32_t life, std::int32_t period) {
    // A life of 0 passes only together with period 0.
    if (period < 0 || life < 0 || period > life || salvage > cost)
        throw orxError(Message::IllegalFunctionCall);
}

}  // namespace

double futureValue(double rate, double periods, double payment, double presentValue, bool due) {
    if (rate == -1) return 0;
    // The formula below divides by the rate. Without interest the payments just add up: 10 of -100
    // give 1000.
    if (rate == 0) return finiteOnly(-payment * periods - presentValue);
    Power growth(1 + rate, periods);
    if (growth.undefined || growth.tooLarge) throw orxError(Message::IllegalFunctionCall);
    // For a payment of -100 at 0.1 over 2 periods, growth is 1.21 and this gives 210; due at the
    // beginning, 231.
    double payments = (growth.value - 1) * -payment / rate;
    if (due) payments *= 1 + rate;
    return finiteOnly(payments - presentValue * growth.value);
}

double presentValue(double rate, double periods, double payment, double futureValue, bool due) {
    if (rate == 0) return finiteOnly(-payment * periods - futureValue);
    Power growth(1 + rate, periods);
    if (growth.undefined) throw orxError(Message::IllegalFunctionCall);
    double payments = -payment / rate;
    if (due) payments *= 1 + rate;
    // Endless growth discounts the future value to nothing and leaves the value of an endless
    // series of payments.
    if (growth.tooLarge) return finiteOnly(payments);
    // A payment of -100 at 0.1 over 2 periods gives (1 - 1 / 1.21) * 1000, about 173.55.
    return finiteOnly((1 - divide(1, growth.value)) * payments - futureValue / growth.value);
}

double periodicPayment(double rate, double periods, double presentValue, double futureValue, bool due) {
    if (periods == 0) throw orxError(Message::IllegalFunctionCall);
    if (rate == 0) return finiteOnly((-futureValue - presentValue) / periods);
    Power growth(1 + rate, periods);
    if (growth.undefined) return 0;
    if (growth.tooLarge) return finiteOnly(paymentForEndlessGrowth(rate, presentValue, due));
    if (growth.value == 0) return finiteOnly(paymentWithoutGrowth(rate, futureValue, due));
    // Only here is growth finite and not 0, as the divisions in usualPayment need it.
    return finiteOnly(usualPayment(rate, periods, presentValue, futureValue, due, growth.value));
}

double interestPayment(double rate, double period, double periods, double presentValue, double futureValue,
                       bool due) {
    checkPeriod(period, periods);
    Power growth(1 + rate, periods);
    if (growth.undefined) return 0;
    // Nothing discounts the future value.
    if (growth.value == 0) throw orxError(futureValue == 0 ? Message::Overflow : Message::DivisionByZero);
    double payment = periodicPayment(rate, periods, presentValue, futureValue, due);
    return finiteOnly(instalmentOf(rate, period, payment, presentValue, due).interest);
}

double principalPayment(double rate, double period, double periods, double presentValue, double futureValue,
                        bool due) {
    checkPeriod(period, periods);
    if (Power(1 + rate, periods).undefined) return 0;
    double payment = periodicPayment(rate, periods, presentValue, futureValue, due);
    return finiteOnly(instalmentOf(rate, period, payment, presentValue, due).principal);
}

double interestRate(double periods, double payment, double presentValue, double futureValue, bool due,
                    double guess) {
    if (periods == 0 || (presentValue == 0 && futureValue == 0)) throw orxError(Message::IllegalFunctionCall);
    constexpr double tolerance = 2e-17;
    constexpr double flattestSlope = 1e-5;

    double rate = guess;
    // Infinity lets the loop start, and it makes the test after the loop raise if the first round
    // already breaks off.
    double step = std::numeric_limits<double>::infinity();
    for (int steps = 0; steps < mostSteps && std::fabs(step) > tolerance; ++steps) {
        // Both balance functions divide by the rate, so a 0 from the guess or from a step is moved
        // away.
        if (rate == 0) rate = 0.01;
        auto balance = due ? balanceAtEndWhenDue : balanceAtEnd;
        Slope slope = balance(rate, periods, payment, presentValue, futureValue);
        // An infinite slope would end the search at any rate.
        if (!std::isfinite(slope.derivative) || std::fabs(slope.derivative) <= flattestSlope) break;
        step = slope.value / slope.derivative;
        rate -= step;
    }
    // The loop aims at a far smaller step, but a last step of up to 1e-7 is good enough, also
    // after all rounds are used or a flat slope has ended them.
    if (std::fabs(step) > lastStepLimit) throw orxError(Message::IllegalFunctionCall);
    if (rate > lowestRate) return finiteOnly(rate);
    // Searches from -0.1 to 10 for the rate whose present value is the given one. The :: is needed
    // because the parameter hides the function.
    return rateWithoutBalance(-0.1, [&](double tried) {
        return ::presentValue(tried, periods, payment, futureValue, due) - presentValue;
    });
}

double internalRate(std::span<const double> values, double guess) {
    if (values.empty()) throw orxError(Message::IllegalFunctionCall);
    Power growth(1 + guess, static_cast<double>(values.size()));
    // The guess must give a usable power for the last value. This also refuses a guess of -1,
    // where the growth is 0.
    if (growth.undefined || growth.tooLarge || growth.value == 0)
        throw orxError(Message::IllegalFunctionCall);
    constexpr double tolerance = 1e-5;
    constexpr double flattestSlope = 1e-29;

    double rate = guess;
    double step = std::numeric_limits<double>::infinity();
    int steps = 0;
    for (; steps < mostSteps && std::fabs(step) > tolerance; ++steps) {
        Slope slope{0, 0};
        double period = 0;
        for (double value : values) {
            ++period;
            // The first value is discounted by one period already, as in netPresentValue: -100 and
            // 110 at 0.1 give -90.91 + 90.91, so 0.1 is their rate.
            slope.value += value / std::pow(1 + rate, period);
            slope.derivative -= period * value / std::pow(1 + rate, period + 1);
        }
        // The negated comparison catches a NaN slope too.
        if (!(std::fabs(slope.derivative) > flattestSlope)) throw orxError(Message::IllegalFunctionCall);
        step = slope.value / slope.derivative;
        rate -= step;
    }
    // A search that ended early has met the tolerance of 1e-5. One that has used all its rounds
    // must meet the stricter 1e-7.
    if (steps == mostSteps && std::fabs(step) > lastStepLimit) throw orxError(Message::IllegalFunctionCall);
    if (rate > lowestRate) return finiteOnly(rate);
    return rateWithoutBalance(-0.5, [&](double tried) { return netPresentValue(tried, values); });
}

double netPresentValue(double rate, std::span<const double> values) {
    if (values.empty()) return 0;
    Power growth(1 + rate, static_cast<double>(values.size()));
    if (growth.undefined) return 0;
    if (growth.tooLarge) return finiteOnly(values[0] / (1 + rate));
    if (growth.value == 0) throw orxError(Message::IllegalFunctionCall);
    double sum = 0;
    double period = 0;
    for (double value : values) sum += value / std::pow(1 + rate, ++period);
    return finiteOnly(sum);
}

std::int16_t periodCount(double rate, double payment, double presentValue, double futureValue, int type) {
    if (type != 0 && type != 1) throw orxError(Message::IllegalFunctionCall);
    double periods;
    if (rate > 0) {
        // With a payment of -576.19 for 1000 at 0.1, perRate is -5761.9 and the ratio -5761.9 /
        // -4761.9 = 1.21; log 1.21 / log 1.1 gives 2 periods.
        double perRate = (1 + rate * type) * payment / rate;
        periods = divide(std::log(divide(perRate - futureValue, perRate + presentValue)), std::log(1 + rate));
    } else {
        periods = divide(-(futureValue + presentValue), payment);
    }
    double below = std::floor(periods);
    // Halves go up: 2.5 becomes 3 and -2.5 becomes -2.
    double nearest = periods - below < 0.5 ? below : std::ceil(periods);
    // The log of a negative ratio is NaN, which fails both comparisons and so raises Overflow
    // instead of reaching the cast.
    if (!(nearest >= -32768 && nearest <= 32767)) throw orxError(Message::Overflow);
    return static_cast<std::int16_t>(nearest);
}

double straightLine(double cost, double salvage, std::int32_t life) {
    // A life of 0 raises in divide: Overflow when cost and salvage are equal, otherwise
    // DivisionByZero.
    return finiteOnly(divide(cost - salvage, life));
}

double decliningBalance(double cost, double salvage, std::int32_t life, std::int32_t period, double factor) {
    checkDepreciation(cost, salvage, life, period);
    if (factor < 0 || period > mostPeriods) throw orxError(Message::IllegalFunctionCall);
    if (factor == 0) factor = 2;
    double book = cost;
    double depreciation = 0;
    for (std::int64_t current = 1; current <= period; ++current) {
        // Each period takes its share of what is left: 1000 over 5 periods with factor 2 loses
        // 400, then 240 of the remaining 600. For period 0 the loop doesn't run and the result is
        // 0.
        depreciation = book * factor / life;
        // Only the last period of the whole life stops at the salvage value.
        if (current == life && book - depreciation < salvage) depreciation = book - salvage;
        book -= depreciation;
    }
    return finiteOnly(depreciation);
}

double sumOfYears(double cost, double salvage, std::int32_t life, std::int32_t period) {
    checkDepreciation(cost, salvage, life, period);
    if (life == 0) throw orxError(Message::IllegalFunctionCall);
    if (period == 0) return 0;
    // The sum 1 + 2 + ... + life, 15 for a life of 5. Period 1 then takes 5/15 of the loss in
    // value and period 5 takes 1/15. Adding 1.0 keeps the sum in doubles, where the largest life
    // can't overflow.
    double years = 0.5 * life * (life + 1.0);
    return finiteOnly((cost - salvage) * (life - period + 1.0) / years);
}
