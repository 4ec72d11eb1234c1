#include "core/values/operators.h"

#include <functional>
#include <initializer_list>

#include "core/values/evaluators.h"
#include "core/values/operator_types.h"

namespace {

using namespace orxEvaluators;
using namespace orxOperatorTypes;
using enum orxOpcode;

struct Entry {
    ORX_VARTYPE type;
    orxOpcode opcode;
    orxEvaluator evaluate = nullptr;
    bool takesTemporary = false;
};
constexpr bool temporary = true;

struct Names {
    const char* name;
    const char* member = nullptr;
    const char* reverseMember = nullptr;
};

constexpr orxOperator Describe(Names names, const orxOperator::Types& typeTable,
                               std::initializer_list<Entry> entries) {
    orxOperator description{names.name, names.member, names.reverseMember, &typeTable, {}, {}};
    description.rows.fill({});  // g++ 12 zeroes rows that nothing but their initialisers has set
    for (const Entry& entry : entries) {
        description.rows[entry.type] = {entry.type, entry.opcode, entry.evaluate, entry.takesTemporary};
    }
    return description;
}

constexpr orxOperator Addition(const char* name) {
    return Describe({name, ".+", ".REV+"}, types<AdditionType>,
                    {{ORX_VT_INTEGER, ADD_I, Compute<int16_t, add>},
                     {ORX_VT_LONG, ADD_L, Compute<int32_t, add>},
                     {ORX_VT_SINGLE, ADD_F, Compute<float, add>},
                     {ORX_VT_DOUBLE, ADD_D, Compute<double, add>},
                     {ORX_VT_CURRENCY, ADD_C, Apply<ORX_CURRENCY, orxCurrencyAdd>},
                     {ORX_VT_DATE, ADD_D, Compute<double, add>},
                     {ORX_VT_STRING, STRCAT, Concatenate, temporary},
                     {ORX_VT_VARIANT, ADD_V, nullptr, temporary}});
}

struct ComparisonOpcodes {
    orxOpcode integer, longInteger, single, doubleNumber, currency, text, binaryText, variant;
};

template <typename Relation>
constexpr orxOperator Comparison(Names names, ComparisonOpcodes opcodes) {
    orxOperator description =
        Describe(names, types<ComparisonType>,
                 {{ORX_VT_INTEGER, opcodes.integer, Compare<int16_t, Relation>},
                  {ORX_VT_LONG, opcodes.longInteger, Compare<int32_t, Relation>},
                  {ORX_VT_SINGLE, opcodes.single, Compare<float, Relation>},
                  {ORX_VT_DOUBLE, opcodes.doubleNumber, Compare<double, Relation>},
                  {ORX_VT_CURRENCY, opcodes.currency, Compare<ORX_CURRENCY, Relation>},
                  {ORX_VT_DATE, opcodes.doubleNumber, Compare<double, Relation>},
                  {ORX_VT_STRING, opcodes.text, Compare<CompareStringsText, Relation>}});
    for (orxOperatorRow& row : description.rows) {
        if (row.IsAllowed()) row.result = ORX_VT_INTEGER;
    }
    description.binaryStringRow = {ORX_VT_INTEGER, opcodes.binaryText,
                                   Compare<CompareStringsBinary, Relation>};
    description.rows[ORX_VT_VARIANT] = {ORX_VT_VARIANT, opcodes.variant};
    return description;
}

constexpr orxOperator Conversion(const char* name, ORX_VARTYPE target, std::initializer_list<Entry> entries) {
    orxOperator description = Describe({name}, types<ConversionType>, entries);
    for (orxOperatorRow& row : description.rows) {
        if (row.IsAllowed()) row.result = target;
    }
    return description;
}

}  // namespace

namespace orxOperators {

constinit const orxOperator addition = Addition("addition");
constinit const orxOperator plus = Addition("+");

constinit const orxOperator subtraction =
    Describe({"subtraction", ".-", ".REV-"}, types<SubtractionType>,
             {{ORX_VT_INTEGER, SUB_I, Compute<int16_t, subtract>},
              {ORX_VT_LONG, SUB_L, Compute<int32_t, subtract>},
              {ORX_VT_SINGLE, SUB_F, Compute<float, subtract>},
              {ORX_VT_DOUBLE, SUB_D, Compute<double, subtract>},
              {ORX_VT_CURRENCY, SUB_C, Apply<ORX_CURRENCY, orxCurrencySubtract>},
              {ORX_VT_DATE, SUB_D, Compute<double, subtract>},
              {ORX_VT_VARIANT, SUB_V}});

constinit const orxOperator negation =
    Describe({"negation", ".-"}, types<NegationType>,
             {{ORX_VT_INTEGER, MINUS_I, ComputeOne<int16_t, negate>},
              {ORX_VT_LONG, MINUS_L, ComputeOne<int32_t, negate>},
              {ORX_VT_SINGLE, MINUS_F, ComputeOne<float, negate>},
              {ORX_VT_DOUBLE, MINUS_D, ComputeOne<double, negate>},
              {ORX_VT_CURRENCY, MINUS_C, ApplyOne<ORX_CURRENCY, orxCurrencyNegate>},
              {ORX_VT_DATE, MINUS_D, ComputeOne<double, negate>},
              {ORX_VT_VARIANT, NEG_V}});

constinit const orxOperator multiplication =
    Describe({"multiplication", ".*", ".REV*"}, types<MultiplicationType>,
             {{ORX_VT_INTEGER, MUL_I, Compute<int16_t, multiply>},
              {ORX_VT_LONG, MUL_L, Compute<int32_t, MultiplyLongs>},
              {ORX_VT_SINGLE, MUL_F, Compute<float, multiply>},
              {ORX_VT_DOUBLE, MUL_D, Compute<double, multiply>},
              {ORX_VT_CURRENCY, MUL_C, Apply<ORX_CURRENCY, orxCurrencyMultiply>},
              {ORX_VT_DATE, MUL_D, Compute<double, multiply>},
              {ORX_VT_VARIANT, MUL_V}});

constinit const orxOperator division = Describe({"division", "./", ".REV/"}, types<DivisionType>,
                                                {{ORX_VT_SINGLE, DIV_F, Compute<float, divide>},
                                                 {ORX_VT_DOUBLE, DIV_D, Compute<double, divide>},
                                                 {ORX_VT_VARIANT, DIV_V}});

constinit const orxOperator integerDivision =
    Describe({"integer division", ".\\", ".REV\\"}, types<WholeType>,
             {{ORX_VT_INTEGER, DIV_I, Compute<int16_t, divide>},
              {ORX_VT_LONG, DIV_L, Compute<int32_t, divide>},
              {ORX_VT_VARIANT, IDIV_V}});

constinit const orxOperator exponentiation =
    Describe({"exponentiation", ".^", ".REV^"}, types<DoubleType>,
             {{ORX_VT_DOUBLE, POW_D, Apply<double, power>}, {ORX_VT_VARIANT, POW_V}});

constinit const orxOperator modulo = Describe({"MOD", ".MOD", ".REVMOD"}, types<WholeType>,
                                              {{ORX_VT_INTEGER, MOD_I, Apply<int16_t, orxArithmetic::modulo>},
                                               {ORX_VT_LONG, MOD_L, Apply<int32_t, orxArithmetic::modulo>},
                                               {ORX_VT_VARIANT, MOD_V}});

constinit const orxOperator concatenation =
    Describe({"concatenation", ".&", ".REV&"}, types<StringType, NullRule::Both>,
             {{ORX_VT_STRING, STRCAT, Concatenate, temporary}, {ORX_VT_VARIANT, CAT_V, nullptr, temporary}});

constinit const orxOperator notEqual = Comparison<std::not_equal_to<>>(
    {"<>", ".<>", ".REV<>"}, {NE_I, NE_L, NE_F, NE_D, NE_C, NE_STR, NE_STR_BIN, NE_V});
constinit const orxOperator equal = Comparison<std::equal_to<>>(
    {"=", ".EQ", ".REVEQ"}, {EQ_I, EQ_L, EQ_F, EQ_D, EQ_C, EQ_STR, EQ_STR_BIN, EQ_V});
constinit const orxOperator less =
    Comparison<std::less<>>({"<", ".<", ".REV<"}, {LT_I, LT_L, LT_F, LT_D, LT_C, LT_STR, LT_STR_BIN, LT_V});
constinit const orxOperator lessOrEqual = Comparison<std::less_equal<>>(
    {"<=", ".<=", ".REV<="}, {LE_I, LE_L, LE_F, LE_D, LE_C, LE_STR, LE_STR_BIN, LE_V});
constinit const orxOperator greater = Comparison<std::greater<>>(
    {">", ".>", ".REV>"}, {GT_I, GT_L, GT_F, GT_D, GT_C, GT_STR, GT_STR_BIN, GT_V});
constinit const orxOperator greaterOrEqual = Comparison<std::greater_equal<>>(
    {">=", ".>=", ".REV>="}, {GE_I, GE_L, GE_F, GE_D, GE_C, GE_STR, GE_STR_BIN, GE_V});

constinit const orxOperator logicalNot =
    Describe({"NOT", ".NOT", ".REVNOT"}, notTypes,
             {{ORX_VT_INTEGER, NOT_I, ApplyOne<int16_t, bitNot<int16_t>>},
              {ORX_VT_LONG, NOT_L, ApplyOne<int32_t, bitNot<int32_t>>},
              {ORX_VT_VARIANT, NOT_V}});
constinit const orxOperator logicalAnd =
    Describe({"AND", ".AND", ".REVAND"}, types<WholeType, NullRule::Both>,
             {{ORX_VT_INTEGER, AND_I, Combine<Logic::And, int16_t>},
              {ORX_VT_LONG, AND_L, Combine<Logic::And, int32_t>},
              {ORX_VT_VARIANT, AND_V}});
constinit const orxOperator logicalOr = Describe({"OR", ".OR", ".REVOR"}, types<WholeType, NullRule::Both>,
                                                 {{ORX_VT_INTEGER, OR_I, Combine<Logic::Or, int16_t>},
                                                  {ORX_VT_LONG, OR_L, Combine<Logic::Or, int32_t>},
                                                  {ORX_VT_VARIANT, OR_V}});
constinit const orxOperator logicalXor = Describe({"XOR", ".XOR", ".REVXOR"}, types<WholeType>,
                                                  {{ORX_VT_INTEGER, XOR_I, Apply<int16_t, bitXor>},
                                                   {ORX_VT_LONG, XOR_L, Apply<int32_t, bitXor>},
                                                   {ORX_VT_VARIANT, XOR_V}});
constinit const orxOperator implication =
    Describe({"IMP", ".IMP", ".REVIMP"}, types<WholeType, NullRule::Both>,
             {{ORX_VT_INTEGER, IMP_I, Combine<Logic::Implication, int16_t>},
              {ORX_VT_LONG, IMP_L, Combine<Logic::Implication, int32_t>},
              {ORX_VT_VARIANT, IMP_V}});
constinit const orxOperator equivalence = Describe({"EQV", ".EQV", ".REVEQV"}, types<WholeType>,
                                                   {{ORX_VT_INTEGER, EQV_I, Apply<int16_t, bitEqv>},
                                                    {ORX_VT_LONG, EQV_L, Apply<int32_t, bitEqv>},
                                                    {ORX_VT_VARIANT, EQV_V}});

constinit const orxOperator toNull = Conversion("CNUL", ORX_VT_NULL, {{ORX_VT_NULL, HALT}});

constinit const orxOperator toInteger =
    Conversion("CINT", ORX_VT_INTEGER,
               {{ORX_VT_INTEGER, HALT},
                {ORX_VT_LONG, CVT_L_I, ApplyOne<int32_t, orxArithmetic::toInteger>},
                {ORX_VT_SINGLE, CVT_F_I, ConvertFinite<float, roundTo<int16_t>>},
                {ORX_VT_DOUBLE, CVT_D_I, ConvertFinite<double, roundTo<int16_t>>},
                {ORX_VT_CURRENCY, CVT_C_I, ApplyOne<ORX_CURRENCY, orxCurrencyToInteger>},
                {ORX_VT_DATE, CVT_DT_I, ConvertFinite<double, roundTo<int16_t>>},
                {ORX_VT_STRING, CVT_STR_I, ReadNumber<roundTo<int16_t>>},
                {ORX_VT_VARIANT, CVT_V_I}});

constinit const orxOperator toLong =
    Conversion("CLNG", ORX_VT_LONG,
               {{ORX_VT_INTEGER, CVT_I_L, ApplyOne<int16_t, widen<int32_t, int16_t>>},
                {ORX_VT_LONG, HALT},
                {ORX_VT_SINGLE, CVT_F_L, ConvertFinite<float, roundTo<int32_t>>},
                {ORX_VT_DOUBLE, CVT_D_L, ConvertFinite<double, roundTo<int32_t>>},
                {ORX_VT_CURRENCY, CVT_C_L, ApplyOne<ORX_CURRENCY, orxCurrencyToLong>},
                {ORX_VT_DATE, CVT_DT_L, ConvertFinite<double, roundTo<int32_t>>},
                {ORX_VT_STRING, CVT_STR_L, ReadNumber<roundTo<int32_t>>},
                {ORX_VT_VARIANT, CVT_V_L}});

constinit const orxOperator toSingle =
    Conversion("CSNG", ORX_VT_SINGLE,
               {{ORX_VT_INTEGER, CVT_I_F, ApplyOne<int16_t, widen<float, int16_t>>},
                {ORX_VT_LONG, CVT_L_F, ApplyOne<int32_t, widen<float, int32_t>>},
                {ORX_VT_SINGLE, HALT},
                {ORX_VT_DOUBLE, CVT_D_F, DoubleToSingle},
                {ORX_VT_CURRENCY, CVT_C_F, ApplyOne<ORX_CURRENCY, orxCurrencyToSingle>},
                {ORX_VT_DATE, CVT_DT_F, DoubleToSingle},
                {ORX_VT_STRING, CVT_STR_F, ReadNumber<orxArithmetic::toSingle>},
                {ORX_VT_VARIANT, CVT_V_F}});

constinit const orxOperator toDouble =
    Conversion("CDBL", ORX_VT_DOUBLE,
               {{ORX_VT_INTEGER, CVT_I_D, ApplyOne<int16_t, widen<double, int16_t>>},
                {ORX_VT_LONG, CVT_L_D, ApplyOne<int32_t, widen<double, int32_t>>},
                {ORX_VT_SINGLE, CVT_F_D, ApplyOne<float, widen<double, float>>},
                {ORX_VT_DOUBLE, HALT},
                {ORX_VT_CURRENCY, CVT_C_D, ApplyOne<ORX_CURRENCY, orxCurrencyToDouble>},
                {ORX_VT_DATE, CVT_DT_D, ApplyOne<double, widen<double, double>>},
                {ORX_VT_STRING, CVT_STR_D, ReadNumber<widen<double, double>>},
                {ORX_VT_VARIANT, CVT_V_D}});

constinit const orxOperator toCurrency =
    Conversion("CCUR", ORX_VT_CURRENCY,
               {{ORX_VT_INTEGER, CVT_I_C, ApplyOne<int16_t, orxLongToCurrency>},
                {ORX_VT_LONG, CVT_L_C, ApplyOne<int32_t, orxLongToCurrency>},
                {ORX_VT_SINGLE, CVT_F_C, ConvertFinite<float, orxDoubleToCurrency>},
                {ORX_VT_DOUBLE, CVT_D_C, ConvertFinite<double, orxDoubleToCurrency>},
                {ORX_VT_CURRENCY, HALT},
                {ORX_VT_DATE, CVT_DT_C, ConvertFinite<double, orxDoubleToCurrency>},
                {ORX_VT_STRING, CVT_STR_C, ReadText<orxTextToAmount>},
                {ORX_VT_VARIANT, CVT_V_C}});

constinit const orxOperator toDate =
    Conversion("CVDATE", ORX_VT_DATE,
               {{ORX_VT_INTEGER, CVT_I_DT, ApplyOne<int16_t, widen<double, int16_t>>},
                {ORX_VT_LONG, CVT_L_DT, ApplyOne<int32_t, widen<double, int32_t>>},
                {ORX_VT_SINGLE, CVT_F_DT, ApplyOne<float, widen<double, float>>},
                {ORX_VT_DOUBLE, CVT_D_DT, ApplyOne<double, widen<double, double>>},
                {ORX_VT_CURRENCY, CVT_C_DT, ApplyOne<ORX_CURRENCY, orxCurrencyToDouble>},
                {ORX_VT_DATE, HALT},
                {ORX_VT_STRING, CVT_STR_DT, ReadText<orxTextToDate>},
                {ORX_VT_VARIANT, CVT_V_DT}});

constinit const orxOperator toString =
    Conversion("CSTR", ORX_VT_STRING,
               {{ORX_VT_INTEGER, CVT_I_STR, WriteText<ORX_VT_INTEGER>, temporary},
                {ORX_VT_LONG, CVT_L_STR, WriteText<ORX_VT_LONG>, temporary},
                {ORX_VT_SINGLE, CVT_F_STR, WriteText<ORX_VT_SINGLE>, temporary},
                {ORX_VT_DOUBLE, CVT_D_STR, WriteText<ORX_VT_DOUBLE>, temporary},
                {ORX_VT_CURRENCY, CVT_C_STR, WriteText<ORX_VT_CURRENCY>, temporary},
                {ORX_VT_DATE, CVT_DT_STR, WriteText<ORX_VT_DATE>, temporary},
                {ORX_VT_STRING, HALT},
                {ORX_VT_VARIANT, CVT_V_STR, nullptr, temporary}});

constinit const orxOperator toVariant = Conversion("CVAR", ORX_VT_VARIANT,
                                                   {{ORX_VT_INTEGER, CVT_I_V},
                                                    {ORX_VT_LONG, CVT_L_V},
                                                    {ORX_VT_SINGLE, CVT_F_V},
                                                    {ORX_VT_DOUBLE, CVT_D_V},
                                                    {ORX_VT_CURRENCY, CVT_C_V},
                                                    {ORX_VT_DATE, CVT_DT_V},
                                                    {ORX_VT_STRING, CVT_STR_V, nullptr, temporary},
                                                    {ORX_VT_VARIANT, HALT}});

}  // namespace orxOperators

void orxSetOptionCompare(orxStringComparison comparison) {
    orxOperator::comparesBinary = comparison == orxStringComparison::Binary;
}

const orxOperator* orxConversionTo(ORX_VARTYPE target) {
    static constexpr const orxOperator* conversions[] = {
        nullptr,
        &orxOperators::toNull,
        &orxOperators::toInteger,
        &orxOperators::toLong,
        &orxOperators::toSingle,
        &orxOperators::toDouble,
        &orxOperators::toCurrency,
        &orxOperators::toDate,
        &orxOperators::toString,
        nullptr,
        nullptr,
        nullptr,
        &orxOperators::toVariant,
    };
    return target <= ORX_VT_VARIANT ? conversions[target] : nullptr;
}
