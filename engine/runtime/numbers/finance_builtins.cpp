#include <span>

#include "core/values/array.h"
#include "runtime/builtins/adapter.h"
#include "runtime/numbers/finance.h"

namespace {

std::span<const double> ValuesOf(const ORX_DESCR& array) {
    ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (!block) return {};
    return {reinterpret_cast<const double*>(block->Elements()), array.length};
}

double FV(orxContext&, double rate, double periods, double payment, double presentValue, double due) {
    return orxFutureValue(rate, periods, payment, presentValue, due != 0);
}
double PV(orxContext&, double rate, double periods, double payment, double futureValue, double due) {
    return orxPresentValue(rate, periods, payment, futureValue, due != 0);
}
double Pmt(orxContext&, double rate, double periods, double presentValue, double futureValue, double due) {
    return orxPayment(rate, periods, presentValue, futureValue, due != 0);
}
double IPmt(orxContext&, double rate, double period, double periods, double presentValue, double futureValue,
            double due) {
    return orxInterestPayment(rate, period, periods, presentValue, futureValue, due != 0);
}
double PPmt(orxContext&, double rate, double period, double periods, double presentValue, double futureValue,
            double due) {
    return orxPrincipalPayment(rate, period, periods, presentValue, futureValue, due != 0);
}
double Rate(orxContext&, double periods, double payment, double presentValue, double futureValue, double due,
            double guess) {
    return orxInterestRate(periods, payment, presentValue, futureValue, due != 0, guess);
}
double NPV(orxContext&, double rate, const ORX_DESCR& values) {
    return orxNetPresentValue(rate, ValuesOf(values));
}
double IRR(orxContext&, const ORX_DESCR& values, double guess) {
    return orxInternalRate(ValuesOf(values), guess);
}
int16_t NPer(orxContext&, double rate, double payment, double presentValue, double futureValue,
             int16_t type) {
    return orxPeriodCount(rate, payment, presentValue, futureValue, type);
}

double SLN(orxContext&, double cost, double salvage, int32_t life) {
    return orxStraightLine(cost, salvage, life);
}
double DDB(orxContext&, double cost, double salvage, int32_t life, int32_t period, double factor) {
    return orxDecliningBalance(cost, salvage, life, period, factor);
}
double SYD(orxContext&, double cost, double salvage, int32_t life, int32_t period) {
    return orxSumOfYears(cost, salvage, life, period);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::FV, FV>,     orxHandler<orxBuiltinId::PV, PV>,
    orxHandler<orxBuiltinId::Pmt, Pmt>,   orxHandler<orxBuiltinId::IPmt, IPmt>,
    orxHandler<orxBuiltinId::PPmt, PPmt>, orxHandler<orxBuiltinId::Rate, Rate>,
    orxHandler<orxBuiltinId::NPV, NPV>,   orxHandler<orxBuiltinId::IRR, IRR>,
    orxHandler<orxBuiltinId::NPer, NPer>, orxHandler<orxBuiltinId::SLN, SLN>,
    orxHandler<orxBuiltinId::DDB, DDB>,   orxHandler<orxBuiltinId::SYD, SYD>,
};

}  // namespace
