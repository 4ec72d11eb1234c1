/*
 * Builds the descriptions of all operators and conversions as constants. A user asks a description
 * for the computing type of its operands, then takes the row of that type, which holds the opcode
 * for compiled code and the evaluator for computing at once. The helpers at the top turn short
 * lists of entries into such rows; comparisons and conversions then correct the result type, which
 * differs from the type they compute in. A type without an entry has a row that isn't allowed, and
 * so the lists also decide what an operator accepts.
 */
#include "core/values/operators.h"

#include <functional>
#include <initializer_list>

#include "core/values/evaluators.h"
#include "core/values/operator_types.h"

namespace {

using namespace evaluators;
using namespace operatorTypes;
using enum Opcode;

// One row before it is placed. The type serves as the index of the row and as its result type,
// until comparison or conversion replaces the latter.
struct Entry {
    ORX_VARTYPE type;
    Opcode opcode;
    Evaluator evaluate = nullptr;
    bool takesTemporary = false;
};
// Makes the last value of an Entry readable in the lists below.
constexpr bool temporary = true;

// The member names stay null for conversions, which objects can't take over by a member. Negation
// has no reverse member, since it has no right operand.
struct Names {
    const char* name;
    const char* member = nullptr;
    const char* reverseMember = nullptr;
};

constexpr Operator describe(Names names, const Operator::Types& typeTable,
                            std::initializer_list<Entry> entries) {
    // Only the address of the type table is kept, so the table needs static storage, as the
    // variable templates in operator_types.h have.
    Operator description{names.name, names.member, names.reverseMember, &typeTable, {}, nullptr};
    description.rows.fill({});  // g++ 12 zeroes rows that nothing but their initialisers has set
    for (const Entry& entry : entries) {
        // Rows that no entry reaches keep noVarType as their result, which is what IsAllowed
        // tests. If a list named a type twice, the later entry would win.
        description.rows[entry.type] = {entry.type, entry.opcode, entry.evaluate, entry.takesTemporary};
    }
    return description;
}

// The rows for both names of the addition. Dates use the Double instruction and evaluator. The
// String row, which additionType picks for two Strings or a String with Empty, shares STRCAT with
// the concatenation operator.
constexpr Operator describeAddition(const char* name) {
    return describe({name, ".+", ".REV+"}, types<additionType>,
                    {{ORX_VT_INTEGER, ADD_I, compute<int16_t, add>},
                     {ORX_VT_LONG, ADD_L, compute<int32_t, add>},
                     {ORX_VT_SINGLE, ADD_F, compute<float, add>},
                     {ORX_VT_DOUBLE, ADD_D, compute<double, add>},
                     {ORX_VT_CURRENCY, ADD_C, apply<ORX_CURRENCY, currencyAdd>},
                     {ORX_VT_DATE, ADD_D, compute<double, add>},
                     {ORX_VT_STRING, STRCAT, concatenate, temporary},
                     {ORX_VT_VARIANT, ADD_V, nullptr, temporary}});
}

// The lists below fill this by position, and all fields have the same type, so the compiler
// wouldn't notice two swapped opcodes. Dates have no field because they use doubleNumber.
struct ComparisonOpcodes {
    Opcode integer, longInteger, single, doubleNumber, currency, text, variant;
};

// Builds a comparison that regards case in Strings. The Relation is a standard function object
// such as std::less, applied by the evaluator of each type.
template <typename Relation>
constexpr Operator comparison(Names names, ComparisonOpcodes opcodes, const Operator& underCompareText) {
    Operator description =
        describe(names, types<comparisonType>,
                 {{ORX_VT_INTEGER, opcodes.integer, storeComparison<int16_t, Relation>},
                  {ORX_VT_LONG, opcodes.longInteger, storeComparison<int32_t, Relation>},
                  {ORX_VT_SINGLE, opcodes.single, storeComparison<float, Relation>},
                  {ORX_VT_DOUBLE, opcodes.doubleNumber, storeComparison<double, Relation>},
                  {ORX_VT_CURRENCY, opcodes.currency, storeComparison<ORX_CURRENCY, Relation>},
                  {ORX_VT_DATE, opcodes.doubleNumber, storeComparison<double, Relation>},
                  {ORX_VT_STRING, opcodes.text, storeComparison<compareStringsBinary, Relation>}});
    // Up to here each row has its operand type as its result, but a comparison of two Doubles,
    // say, gives an Integer.
    for (OperatorRow& row : description.rows) {
        if (row.IsAllowed()) row.result = ORX_VT_INTEGER;
    }
    // Added after the loop, so that its result stays Variant. Placed before it, the row would
    // become Integer as well.
    description.rows[ORX_VT_VARIANT] = {ORX_VT_VARIANT, opcodes.variant};
    // Takes only the address, so the other description may still be undefined at this point.
    description.underCompareText = &underCompareText;
    return description;
}

// The same comparison without regard to case.
template <typename Relation>
constexpr Operator ignoringCase(Operator description, Opcode text, Opcode variant) {
    // The description came by value, so these changes leave the original alone. The rows for
    // numbers stay the same, as case doesn't matter there.
    OperatorRow& strings = description.rows[ORX_VT_STRING];
    strings.opcode = text;
    strings.evaluate = storeComparison<compareStringsText, Relation>;
    description.rows[ORX_VT_VARIANT].opcode = variant;
    // The copied pointer would lead from this description to itself.
    description.underCompareText = nullptr;
    return description;
}

// The rows go by the source type, while all allowed ones get the target as their result. For CINT
// the Double row is found under Double but gives an Integer.
constexpr Operator conversion(const char* name, ORX_VARTYPE target, std::initializer_list<Entry> entries) {
    Operator description = describe({name}, types<conversionType>, entries);
    for (OperatorRow& row : description.rows) {
        // Without the test, the rows of sources that can't be converted would become allowed too.
        if (row.IsAllowed()) row.result = target;
    }
    return description;
}

}  // namespace

namespace operators {

// constinit has the compiler insist on a constant initialiser, so the descriptions are ready
// before any static object elsewhere is constructed.
constinit const Operator addition = describeAddition("addition");
constinit const Operator plus = describeAddition("+");

// There is no String row, because subtractionType never gives String: a String minus an Integer
// computes in Double, and so do two Strings.
constinit const Operator subtraction =
    describe({"subtraction", ".-", ".REV-"}, types<subtractionType>,
             {{ORX_VT_INTEGER, SUB_I, compute<int16_t, subtract>},
              {ORX_VT_LONG, SUB_L, compute<int32_t, subtract>},
              {ORX_VT_SINGLE, SUB_F, compute<float, subtract>},
              {ORX_VT_DOUBLE, SUB_D, compute<double, subtract>},
              {ORX_VT_CURRENCY, SUB_C, apply<ORX_CURRENCY, currencySubtract>},
              {ORX_VT_DATE, SUB_D, compute<double, subtract>},
              {ORX_VT_VARIANT, SUB_V}});

// An operand of a numeric type keeps its type. Empty takes the Integer row and a String the Double
// row.
constinit const Operator negation =
    describe({"negation", ".-"}, types<negationType>,
             {{ORX_VT_INTEGER, MINUS_I, computeOne<int16_t, negate>},
              {ORX_VT_LONG, MINUS_L, computeOne<int32_t, negate>},
              {ORX_VT_SINGLE, MINUS_F, computeOne<float, negate>},
              {ORX_VT_DOUBLE, MINUS_D, computeOne<double, negate>},
              {ORX_VT_CURRENCY, MINUS_C, applyOne<ORX_CURRENCY, currencyNegate>},
              {ORX_VT_DATE, MINUS_D, computeOne<double, negate>},
              {ORX_VT_VARIANT, NEG_V}});

// Two Integers compute in 16 bits: 300 * 200 is 60000, beyond the limit of 32767, and the table
// doesn't choose Long for them. The Date row serves Date with Date, Empty or String, as the other
// numbers turn a Date into a Double.
constinit const Operator multiplication =
    describe({"multiplication", ".*", ".REV*"}, types<multiplicationType>,
             {{ORX_VT_INTEGER, MUL_I, compute<int16_t, multiply>},
              {ORX_VT_LONG, MUL_L, compute<int32_t, multiplyLongs>},
              {ORX_VT_SINGLE, MUL_F, compute<float, multiply>},
              {ORX_VT_DOUBLE, MUL_D, compute<double, multiply>},
              {ORX_VT_CURRENCY, MUL_C, apply<ORX_CURRENCY, currencyMultiply>},
              {ORX_VT_DATE, MUL_D, compute<double, multiply>},
              {ORX_VT_VARIANT, MUL_V}});

// There is no Integer row: 7 / 2 with Integers computes in Single and gives 3.5. A Long on either
// side makes it Double.
constinit const Operator division = describe({"division", "./", ".REV/"}, types<divisionType>,
                                             {{ORX_VT_SINGLE, DIV_F, compute<float, divide>},
                                              {ORX_VT_DOUBLE, DIV_D, compute<double, divide>},
                                              {ORX_VT_VARIANT, DIV_V}});

// Works on whole numbers only. Any operand besides Integer and Empty, a Double for example, makes
// both sides Long before the division.
constinit const Operator integerDivision = describe({"integer division", ".\\", ".REV\\"}, types<wholeType>,
                                                    {{ORX_VT_INTEGER, DIV_I, compute<int16_t, divide>},
                                                     {ORX_VT_LONG, DIV_L, compute<int32_t, divide>},
                                                     {ORX_VT_VARIANT, IDIV_V}});

// Computes in Double even for two Integers, so the only other row is that for Variants.
constinit const Operator exponentiation =
    describe({"exponentiation", ".^", ".REV^"}, types<doubleType>,
             {{ORX_VT_DOUBLE, POW_D, apply<double, power>}, {ORX_VT_VARIANT, POW_V}});

// Uses the same type rule as integer division, so that quotient and remainder of the same operands
// come from the same whole numbers.
constinit const Operator modulo = describe({"MOD", ".MOD", ".REVMOD"}, types<wholeType>,
                                           {{ORX_VT_INTEGER, MOD_I, apply<int16_t, arithmetic::modulo>},
                                            {ORX_VT_LONG, MOD_L, apply<int32_t, arithmetic::modulo>},
                                            {ORX_VT_VARIANT, MOD_V}});

// Numbers are brought to String too, unlike in an addition. Only two Nulls give Null: for one Null
// the type stays String, and the evaluator gets a null pointer for that operand.
constinit const Operator concatenation =
    describe({"concatenation", ".&", ".REV&"}, types<stringType, NullRule::Both>,
             {{ORX_VT_STRING, STRCAT, concatenate, temporary}, {ORX_VT_VARIANT, CAT_V, nullptr, temporary}});

// The comparisons are constexpr rather than constinit, because ignoringCase reads the finished
// description while the compiler computes the next one. The header has declared the text variant,
// so its address can be taken before its definition.
constexpr Operator notEqual = comparison<std::not_equal_to<>>(
    {"<>", ".<>", ".REV<>"}, {NE_I, NE_L, NE_F, NE_D, NE_C, NE_STR_BIN, NE_V}, notEqualText);
// Has to follow notEqual, whose value it copies. The pairs below keep the same order.
constexpr Operator notEqualText = ignoringCase<std::not_equal_to<>>(notEqual, NE_STR, NE_V_TEXT);
constexpr Operator equal = comparison<std::equal_to<>>(
    {"=", ".EQ", ".REVEQ"}, {EQ_I, EQ_L, EQ_F, EQ_D, EQ_C, EQ_STR_BIN, EQ_V}, equalText);
constexpr Operator equalText = ignoringCase<std::equal_to<>>(equal, EQ_STR, EQ_V_TEXT);
constexpr Operator less =
    comparison<std::less<>>({"<", ".<", ".REV<"}, {LT_I, LT_L, LT_F, LT_D, LT_C, LT_STR_BIN, LT_V}, lessText);
constexpr Operator lessText = ignoringCase<std::less<>>(less, LT_STR, LT_V_TEXT);
constexpr Operator lessOrEqual = comparison<std::less_equal<>>(
    {"<=", ".<=", ".REV<="}, {LE_I, LE_L, LE_F, LE_D, LE_C, LE_STR_BIN, LE_V}, lessOrEqualText);
constexpr Operator lessOrEqualText = ignoringCase<std::less_equal<>>(lessOrEqual, LE_STR, LE_V_TEXT);
// Has opcodes of its own, so the operands needn't be swapped to use those of less.
constexpr Operator greater = comparison<std::greater<>>(
    {">", ".>", ".REV>"}, {GT_I, GT_L, GT_F, GT_D, GT_C, GT_STR_BIN, GT_V}, greaterText);
constexpr Operator greaterText = ignoringCase<std::greater<>>(greater, GT_STR, GT_V_TEXT);
constexpr Operator greaterOrEqual = comparison<std::greater_equal<>>(
    {">=", ".>=", ".REV>="}, {GE_I, GE_L, GE_F, GE_D, GE_C, GE_STR_BIN, GE_V}, greaterOrEqualText);
constexpr Operator greaterOrEqualText = ignoringCase<std::greater_equal<>>(greaterOrEqual, GE_STR, GE_V_TEXT);

// Has rows for whole numbers only. A Single or Double is brought to Long, while a String or Null
// gets the type Double, which has no row here.
constinit const Operator logicalNot = describe({"NOT", ".NOT", ".REVNOT"}, notTypes,
                                               {{ORX_VT_INTEGER, NOT_I, applyOne<int16_t, bitNot<int16_t>>},
                                                {ORX_VT_LONG, NOT_L, applyOne<int32_t, bitNot<int32_t>>},
                                                {ORX_VT_VARIANT, NOT_V}});
// One Null must not settle the result, since 0 AND x is 0 whatever x is. Null with an Integer
// therefore computes in Long, and combine receives a null pointer for the Null.
constinit const Operator logicalAnd = describe({"AND", ".AND", ".REVAND"}, types<wholeType, NullRule::Both>,
                                               {{ORX_VT_INTEGER, AND_I, combine<Logic::And, int16_t>},
                                                {ORX_VT_LONG, AND_L, combine<Logic::And, int32_t>},
                                                {ORX_VT_VARIANT, AND_V}});
// Needs NullRule::Both like AND, but here a value with all bits set, -1, decides the result alone.
constinit const Operator logicalOr = describe({"OR", ".OR", ".REVOR"}, types<wholeType, NullRule::Both>,
                                              {{ORX_VT_INTEGER, OR_I, combine<Logic::Or, int16_t>},
                                               {ORX_VT_LONG, OR_L, combine<Logic::Or, int32_t>},
                                               {ORX_VT_VARIANT, OR_V}});
// No value of one operand decides an exclusive or, so a single Null already makes the result Null
// in the type table.
constinit const Operator logicalXor = describe({"XOR", ".XOR", ".REVXOR"}, types<wholeType>,
                                               {{ORX_VT_INTEGER, XOR_I, apply<int16_t, bitXor>},
                                                {ORX_VT_LONG, XOR_L, apply<int32_t, bitXor>},
                                                {ORX_VT_VARIANT, XOR_V}});
// Either side can decide this one: 0 IMP x and x IMP -1 are both -1 for every x. Hence
// NullRule::Both again.
constinit const Operator implication =
    describe({"IMP", ".IMP", ".REVIMP"}, types<wholeType, NullRule::Both>,
             {{ORX_VT_INTEGER, IMP_I, combine<Logic::Implication, int16_t>},
              {ORX_VT_LONG, IMP_L, combine<Logic::Implication, int32_t>},
              {ORX_VT_VARIANT, IMP_V}});
// Depends on both operands for each bit, as XOR does, so it keeps the default rule for Null.
constinit const Operator equivalence = describe({"EQV", ".EQV", ".REVEQV"}, types<wholeType>,
                                                {{ORX_VT_INTEGER, EQV_I, apply<int16_t, bitEqv>},
                                                 {ORX_VT_LONG, EQV_L, apply<int32_t, bitEqv>},
                                                 {ORX_VT_VARIANT, EQV_V}});

// Accepts Null alone. Even Empty fails, because conversionType treats it as an Integer, which has
// no row here.
constinit const Operator toNull = conversion("CNUL", ORX_VT_NULL, {{ORX_VT_NULL, HALT}});

// HALT marks the source that already has the target type. Dates share the evaluator of Doubles but
// have an opcode of their own.
constinit const Operator toInteger =
    conversion("CINT", ORX_VT_INTEGER,
               {{ORX_VT_INTEGER, HALT},
                {ORX_VT_LONG, CVT_L_I, applyOne<int32_t, arithmetic::toInteger>},
                {ORX_VT_SINGLE, CVT_F_I, convertFinite<float, roundTo<int16_t>>},
                {ORX_VT_DOUBLE, CVT_D_I, convertFinite<double, roundTo<int16_t>>},
                {ORX_VT_CURRENCY, CVT_C_I, applyOne<ORX_CURRENCY, currencyToInteger>},
                {ORX_VT_DATE, CVT_DT_I, convertFinite<double, roundTo<int16_t>>},
                {ORX_VT_STRING, CVT_STR_I, readNumber<roundTo<int16_t>>},
                {ORX_VT_VARIANT, CVT_V_I}});

// An Integer always fits into a Long and is just widened, while the sources that may have a
// fraction go through roundTo.
constinit const Operator toLong =
    conversion("CLNG", ORX_VT_LONG,
               {{ORX_VT_INTEGER, CVT_I_L, applyOne<int16_t, widen<int32_t, int16_t>>},
                {ORX_VT_LONG, HALT},
                {ORX_VT_SINGLE, CVT_F_L, convertFinite<float, roundTo<int32_t>>},
                {ORX_VT_DOUBLE, CVT_D_L, convertFinite<double, roundTo<int32_t>>},
                {ORX_VT_CURRENCY, CVT_C_L, applyOne<ORX_CURRENCY, currencyToLong>},
                {ORX_VT_DATE, CVT_DT_L, convertFinite<double, roundTo<int32_t>>},
                {ORX_VT_STRING, CVT_STR_L, readNumber<roundTo<int32_t>>},
                {ORX_VT_VARIANT, CVT_V_L}});

// A Long is accepted though a Single can't hold each one exactly: 16777217 becomes 16777216.
constinit const Operator toSingle =
    conversion("CSNG", ORX_VT_SINGLE,
               {{ORX_VT_INTEGER, CVT_I_F, applyOne<int16_t, widen<float, int16_t>>},
                {ORX_VT_LONG, CVT_L_F, applyOne<int32_t, widen<float, int32_t>>},
                {ORX_VT_SINGLE, HALT},
                {ORX_VT_DOUBLE, CVT_D_F, doubleToSingle},
                {ORX_VT_CURRENCY, CVT_C_F, applyOne<ORX_CURRENCY, currencyToSingle>},
                {ORX_VT_DATE, CVT_DT_F, doubleToSingle},
                {ORX_VT_STRING, CVT_STR_F, readNumber<arithmetic::toSingle>},
                {ORX_VT_VARIANT, CVT_V_F}});

// A Date holds a double already, so its evaluator only copies the number. It still isn't HALT,
// because the type changes.
constinit const Operator toDouble =
    conversion("CDBL", ORX_VT_DOUBLE,
               {{ORX_VT_INTEGER, CVT_I_D, applyOne<int16_t, widen<double, int16_t>>},
                {ORX_VT_LONG, CVT_L_D, applyOne<int32_t, widen<double, int32_t>>},
                {ORX_VT_SINGLE, CVT_F_D, applyOne<float, widen<double, float>>},
                {ORX_VT_DOUBLE, HALT},
                {ORX_VT_CURRENCY, CVT_C_D, applyOne<ORX_CURRENCY, currencyToDouble>},
                {ORX_VT_DATE, CVT_DT_D, applyOne<double, widen<double, double>>},
                {ORX_VT_STRING, CVT_STR_D, readNumber<widen<double, double>>},
                {ORX_VT_VARIANT, CVT_V_D}});

// Integers share the evaluator of Longs. Strings are read by textToAmount instead of the
// readNumber that the plain number types use.
constinit const Operator toCurrency =
    conversion("CCUR", ORX_VT_CURRENCY,
               {{ORX_VT_INTEGER, CVT_I_C, applyOne<int16_t, longToCurrency>},
                {ORX_VT_LONG, CVT_L_C, applyOne<int32_t, longToCurrency>},
                {ORX_VT_SINGLE, CVT_F_C, convertFinite<float, doubleToCurrency>},
                {ORX_VT_DOUBLE, CVT_D_C, convertFinite<double, doubleToCurrency>},
                {ORX_VT_CURRENCY, HALT},
                {ORX_VT_DATE, CVT_DT_C, convertFinite<double, doubleToCurrency>},
                {ORX_VT_STRING, CVT_STR_C, readText<textToAmount>},
                {ORX_VT_VARIANT, CVT_V_C}});

// The number itself becomes the Date: a Double of 2.5 gives the Date whose value is 2.5.
constinit const Operator toDate =
    conversion("CVDATE", ORX_VT_DATE,
               {{ORX_VT_INTEGER, CVT_I_DT, applyOne<int16_t, widen<double, int16_t>>},
                {ORX_VT_LONG, CVT_L_DT, applyOne<int32_t, widen<double, int32_t>>},
                {ORX_VT_SINGLE, CVT_F_DT, applyOne<float, widen<double, float>>},
                {ORX_VT_DOUBLE, CVT_D_DT, applyOne<double, widen<double, double>>},
                {ORX_VT_CURRENCY, CVT_C_DT, applyOne<ORX_CURRENCY, currencyToDouble>},
                {ORX_VT_DATE, HALT},
                {ORX_VT_STRING, CVT_STR_DT, readText<textToDate>},
                {ORX_VT_VARIANT, CVT_V_DT}});

// The instructions that produce a new text name a temporary for it. A String stays as it is and
// needs none.
constinit const Operator toString =
    conversion("CSTR", ORX_VT_STRING,
               {{ORX_VT_INTEGER, CVT_I_STR, writeText<ORX_VT_INTEGER>, temporary},
                {ORX_VT_LONG, CVT_L_STR, writeText<ORX_VT_LONG>, temporary},
                {ORX_VT_SINGLE, CVT_F_STR, writeText<ORX_VT_SINGLE>, temporary},
                {ORX_VT_DOUBLE, CVT_D_STR, writeText<ORX_VT_DOUBLE>, temporary},
                {ORX_VT_CURRENCY, CVT_C_STR, writeText<ORX_VT_CURRENCY>, temporary},
                {ORX_VT_DATE, CVT_DT_STR, writeText<ORX_VT_DATE>, temporary},
                {ORX_VT_STRING, HALT},
                {ORX_VT_VARIANT, CVT_V_STR, nullptr, temporary}});

// No row has an evaluator, so a caller must check for null before computing with it. Only the
// String row names a temporary.
constinit const Operator toVariant = conversion("CVAR", ORX_VT_VARIANT,
                                                {{ORX_VT_INTEGER, CVT_I_V},
                                                 {ORX_VT_LONG, CVT_L_V},
                                                 {ORX_VT_SINGLE, CVT_F_V},
                                                 {ORX_VT_DOUBLE, CVT_D_V},
                                                 {ORX_VT_CURRENCY, CVT_C_V},
                                                 {ORX_VT_DATE, CVT_DT_V},
                                                 {ORX_VT_STRING, CVT_STR_V, nullptr, temporary},
                                                 {ORX_VT_VARIANT, HALT}});

}  // namespace operators

// The type code is the index, so the list must keep the order of the codes. The empty places are
// Empty at 0 and the three codes between String and Variant. Codes above Variant give null without
// touching the list.
const Operator* conversionTo(ORX_VARTYPE target) {
    static constexpr const Operator* conversions[] = {
        nullptr,
        &operators::toNull,
        &operators::toInteger,
        &operators::toLong,
        &operators::toSingle,
        &operators::toDouble,
        &operators::toCurrency,
        &operators::toDate,
        &operators::toString,
        nullptr,
        nullptr,
        nullptr,
        &operators::toVariant,
    };
    return target <= ORX_VT_VARIANT ? conversions[target] : nullptr;
}
