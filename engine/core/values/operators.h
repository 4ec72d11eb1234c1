#pragma once

#include <array>

#include "core/codes/opcodes.h"
#include "core/codes/types.h"
#include "core/orx.h"

// The operators and conversion functions of the language. One description of each serves the compiler, which
// writes code for it or computes constants with it, and running macros, which compute Variants with it.

// Computes with the values of Variants, at any address. Null stands for the value of a Null operand, and for
// the right one of an operator with one operand. Gives 0, `isNull`, or the number of an error. It may throw
// errors too, except for an overflow that a wider type could hold.
using Evaluator = int16_t (*)(orxContext& context, void* result, const void* left, const void* right);

struct OperatorRow {
    static constexpr int16_t isNull = -1;

    constexpr bool IsAllowed() const { return result != noVarType; }

    ORX_VARTYPE result = noVarType;
    Opcode opcode = Opcode::HALT;  // HALT: the value stays as it is
    Evaluator evaluate = nullptr;  // null for Variants, and where the value stays as it is
    bool takesTemporary = false;   // the instruction names a temporary for its String or Variant
};

class Operator {
public:
    // The type that operands of these types are brought to. Null: the result is Null. A type that has no row:
    // the operator isn't defined for the operands.
    constexpr ORX_VARTYPE ComputingType(ORX_VARTYPE left, ORX_VARTYPE right = ORX_VT_EMPTY) const {
        return ORX_VARTYPE((*types)[Index(left)][Index(right)]);
    }

    const OperatorRow& Row(ORX_VARTYPE computingType) const { return rows[Index(computingType)]; }

    static constexpr std::size_t typeCount = ORX_VT_VARIANT + 2;  // the last for all that have no rows
    using Types = std::array<std::array<uint8_t, typeCount>, typeCount>;

    const char* name;               // in messages
    const char* memberName;         // of the class member that does it for objects; null: none
    const char* reverseMemberName;  // the same when only the right operand is an object
    const Types* types;
    std::array<OperatorRow, typeCount> rows;  // by the type in which they compute
    const Operator* underCompareText;         // null but for comparisons

private:
    static constexpr std::size_t Index(ORX_VARTYPE type) {
        return type <= ORX_VT_VARIANT ? std::size_t{type} : typeCount - 1;
    }
};

namespace operators {

extern const Operator addition, plus;  // the same but for the name in messages; plus is that of Variants
extern const Operator subtraction, negation, multiplication, division, integerDivision, exponentiation;
extern const Operator modulo, concatenation;
extern const Operator notEqual, equal, less, lessOrEqual, greater, greaterOrEqual;
extern const Operator notEqualText, equalText, lessText, lessOrEqualText;  // without regard to case
extern const Operator greaterText, greaterOrEqualText;
extern const Operator logicalNot, logicalAnd, logicalOr, logicalXor, implication, equivalence;
extern const Operator toNull, toInteger, toLong, toSingle, toDouble, toCurrency, toDate, toString, toVariant;

}  // namespace operators

// The conversion function of a type; its rows go by the type of the source. Null for types without one, such
// as objects and Empty.
const Operator* conversionTo(ORX_VARTYPE target);
