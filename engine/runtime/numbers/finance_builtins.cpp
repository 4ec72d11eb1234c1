/*
 * Binds the financial builtins to the calculations that finance.h declares. A handler takes typed
 * arguments, adapts them where the calculation wants another form, and returns the result as it
 * comes; the context goes unused and no state is kept between calls. Arrays reach the calculations
 * as spans, and the `due` argument as a bool. The `handlers` table at the end ties each function
 * to its BuiltinId.
 */
#include <span>

#include "core/values/array.h"
#include "runtime/builtins/adapter.h"
#include "runtime/numbers/finance.h"

namespace {

// Views the elements in place and copies nothing, so the span holds only as long as the array
// keeps its block. An array without a block gives an empty span, which the calculation then has to
// deal with. The elements are taken as doubles without a check of their type.
std::span<const double> valuesOf(const ORX_DESCR& array) {
    ORX_ARRAY_BLOCK* block = arrayBlock(array);
    if (!block) return {};
    return {reinterpret_cast<const double*>(block->Elements()), array.length};
}

// `due` is a number here, and whatever differs from 0 counts as true: 1, -1 and 0.5 all mean the
// same.
double fv(orxContext&, double rate, double periods, double payment, double presentValue, double due) {
    return futureValue(rate, periods, payment, presentValue, due != 0);
}
double pv(orxContext&, double rate, double periods, double payment, double futureValue, double due) {
    return presentValue(rate, periods, payment, futureValue, due != 0);
}
double pmt(orxContext&, double rate, double periods, double presentValue, double futureValue, double due) {
    return periodicPayment(rate, periods, presentValue, futureValue, due != 0);
}
double iPmt(orxContext&, double rate, double period, double periods, double presentValue, double futureValue,
            double due) {
    return interestPayment(rate, period, periods, presentValue, futureValue, due != 0);
}
double pPmt(orxContext&, double rate, double period, double periods, double presentValue, double futureValue,
            double due) {
    return principalPayment(rate, period, periods, presentValue, futureValue, due != 0);
}
double rate(orxContext&, double periods, double payment, double presentValue, double futureValue, double due,
            double guess) {
    return interestRate(periods, payment, presentValue, futureValue, due != 0, guess);
}
double npv(orxContext&, double rate, const ORX_DESCR& values) {
    return netPresentValue(rate, valuesOf(values));
}
double irr(orxContext&, const ORX_DESCR& values, double guess) {
    return internalRate(valuesOf(values), guess);
}
// Unlike the other handlers, this one passes `type` on as the number it is, not as a bool, and its
// result is a 16-bit whole number.
int16_t nPer(orxContext&, double rate, double payment, double presentValue, double futureValue,
             int16_t type) {
    return periodCount(rate, payment, presentValue, futureValue, type);
}

double sln(orxContext&, double cost, double salvage, int32_t life) {
    return straightLine(cost, salvage, life);
}
double ddb(orxContext&, double cost, double salvage, int32_t life, int32_t period, double factor) {
    return decliningBalance(cost, salvage, life, period, factor);
}
double syd(orxContext&, double cost, double salvage, int32_t life, int32_t period) {
    return sumOfYears(cost, salvage, life, period);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::FV, fv>,     builtinHandler<BuiltinId::PV, pv>,
    builtinHandler<BuiltinId::Pmt, pmt>,   builtinHandler<BuiltinId::IPmt, iPmt>,
    builtinHandler<BuiltinId::PPmt, pPmt>, builtinHandler<BuiltinId::Rate, rate>,
    builtinHandler<BuiltinId::NPV, npv>,   builtinHandler<BuiltinId::IRR, irr>,
    builtinHandler<BuiltinId::NPer, nPer>, builtinHandler<BuiltinId::SLN, sln>,
    builtinHandler<BuiltinId::DDB, ddb>,   builtinHandler<BuiltinId::SYD, syd>,
};

}  // namespace
