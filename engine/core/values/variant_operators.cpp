/*
 * Applies binary and unary operators to Variants. A binary operator first tries two short ways,
 * one for two numbers and one for two Strings, provided that the old result owns nothing.
 * Otherwise the operands are resolved to plain values and brought to the type that the operator
 * computes in; after an Overflow the type is widened and the computation repeated. This general
 * way builds its result apart and stores it last, because the result may also be an operand.
 */
#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"

namespace {

// One operand in the type that the operator computes in.
class Operand {
public:
    Operand(orxContext& callersContext, const ORX_VARIANT& variant)
        : context(callersContext), source(&variant) {}
    ~Operand() {
        // The Variant in referenced isn't cleared, since it only borrows what the reference points
        // to.
        if (own.type >= ORX_VT_STRING) clearVariant(context, own);
        if (converted.type >= ORX_VT_STRING) clearVariant(context, converted);
    }
    // After Resolve, source can point into this object, so a copy would go on pointing into the
    // original.
    Operand(const Operand&) = delete;
    Operand& operator=(const Operand&) = delete;

    // Looks through references, and takes the value of an object's default member.
    ORX_ERROR Resolve() {
        // The reference is followed first because it may lead to an object, whose default value is
        // then needed.
        if (source->type & ORX_VT_BYREF) {
            referenced = referencedVariant(*source);
            source = &referenced;
        }
        if (source->type != ORX_VT_OBJECT) return 0;
        if (!getObjectDefaultValue(context, *source, own)) return Message::IllegalArguments;
        source = &own;
        return 0;
    }

    ORX_VARTYPE Type() const { return ORX_VARTYPE(source->type); }

    // Converts from the source again at each call and not from the previous conversion, so
    // widening adds no rounding of its own. QuietNotANumber comes out as Overflow, which sends the
    // caller on to a wider type; other conversion errors become IllegalArguments.
    ORX_ERROR BringTo(ORX_VARTYPE type) {
        value = Type() == ORX_VT_NULL ? nullptr : valueOf(*source);
        if (!value || Type() == type) return 0;
        ORX_ERROR error = changeVariantType(context, converted, *source, type);
        value = valueOf(converted);
        if (!error) return 0;
        return error == Message::QuietNotANumber ? Message::Overflow : Message::IllegalArguments;
    }

    ORX_ERROR CopyAs(ORX_VARTYPE type, ORX_VARIANT& copy) {
        return changeVariantType(context, copy, *source, type);
    }

    const void* value = nullptr;  // null for a Null operand

private:
    orxContext& context;
    const ORX_VARIANT* source;
    ORX_VARIANT referenced{}, own{}, converted{};
};

// Integer goes to Long and then to Double. Types without a wider one give noVarType, which ends
// the widening.
ORX_VARTYPE widenType(ORX_VARTYPE type) {
    switch (type) {
        case ORX_VT_INTEGER: return ORX_VT_LONG;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
        case ORX_VT_DATE: return ORX_VT_DOUBLE;
        default: return noVarType;
    }
}

// Expects an Empty `computed`. After an error its content is dropped without clearing, so an
// evaluator that fails must not leave a String there. The code isNull is no failure: it makes the
// result Null and returns 0.
ORX_ERROR compute(orxContext& context, const OperatorRow& row, ORX_VARIANT& computed, const void* left,
                  const void* right) {
    computed.type = row.result;
    ORX_ERROR error = resultOf([&] { return row.evaluate(context, valueOf(computed), left, right); });
    if (error) computed = {};
    if (error != OperatorRow::isNull) return error == Message::QuietNotANumber ? Message::Overflow : error;
    computed.type = ORX_VT_NULL;
    return 0;
}

// `right` is null for an operator with one operand.
ORX_ERROR computeAndWiden(orxContext& context, const Operator& operation, ORX_VARIANT& computed,
                          Operand& left, Operand* right) {
    ORX_VARTYPE type = operation.ComputingType(left.Type(), right ? right->Type() : ORX_VT_EMPTY);
    if (type == ORX_VT_NULL) {
        computed.type = ORX_VT_NULL;
        return 0;
    }
    if (!operation.Row(type).IsAllowed()) return Message::IllegalArguments;
    // The conversion to its own type, or to a Variant.
    if (!operation.Row(type).evaluate) return left.CopyAs(type, computed);
    // An Overflow moves both operands one type up. Integers 30000 + 30000 make 60000, beyond
    // 32767, so the sum is computed again as Long. When the wider type isn't allowed for the
    // operator, the Overflow goes to the caller.
    for (;;) {
        ORX_ERROR error = left.BringTo(type);
        if (!error && right) error = right->BringTo(type);
        if (!error)
            error =
                compute(context, operation.Row(type), computed, left.value, right ? right->value : nullptr);
        if (error != Message::Overflow) return error;
        type = widenType(type);
        if (!operation.Row(type).IsAllowed()) return Message::Overflow;
    }
}

constexpr bool isNumber(uint16_t type) {
    return type >= ORX_VT_INTEGER && type <= ORX_VT_DATE;
}

// The value of a number in another number type, null when it has none there.
const void* numberIn(ORX_VARTYPE type, orxContext& context, const ORX_VARIANT& number, void* room) {
    if (number.type == type) return valueOf(number);
    Evaluator convert = conversionTo(type)->rows[number.type].evaluate;
    return convert(context, room, valueOf(number), nullptr) ? nullptr : room;
}

// The common case, without temporaries and in place. False when there is an error to find out about: nothing
// has changed then.
bool computeNumbers(orxContext& context, const Operator& operation, ORX_VARIANT& result,
                    const ORX_VARIANT& left, const ORX_VARIANT& right) try {
    ORX_VARTYPE type = operation.ComputingType(ORX_VARTYPE(left.type), ORX_VARTYPE(right.type));
    ORX_ERROR error = Message::Overflow;
    for (; error == Message::Overflow && isNumber(type); type = widenType(type)) {
        const OperatorRow& row = operation.rows[type];
        uint64_t leftRoom, rightRoom;
        const void* leftValue = numberIn(type, context, left, &leftRoom);
        const void* rightValue = numberIn(type, context, right, &rightRoom);
        if (!row.evaluate || !leftValue || !rightValue) return false;
        // The evaluator writes straight into the result, which may be one of the operands. It
        // therefore has to read both values before writing, and leave the place alone when it
        // fails, or the next attempt would read a spoiled operand.
        error = row.evaluate(context, valueOf(result), leftValue, rightValue);
        // Set after success only, because a retry in a wider type still needs the operand's old
        // type.
        if (!error) result.type = row.result;
    }
    return !error;
} catch (const orxError&) {
    // The general way then repeats the computation and reports the error.
    return false;
}

// Joins and compares texts where they stand. False when the operator does something else with them.
bool computeTexts(orxContext& context, const Operator& operation, ORX_VARIANT& result,
                  const ORX_VARIANT& left, const ORX_VARIANT& right, ORX_ERROR& error) {
    if (operation.ComputingType(ORX_VT_STRING, ORX_VT_STRING) != ORX_VT_STRING) return false;
    const OperatorRow& row = operation.Row(ORX_VT_STRING);
    if (!row.evaluate) return false;
    ORX_VARIANT computed{};
    error = compute(context, row, computed, valueOf(left), valueOf(right));
    // Overwrites without clearing, which the caller allows by checking that the result owns
    // nothing.
    result = computed;
    return true;
}

// The old value may be an operand's, so it goes last.
void Store(orxContext& context, ORX_VARIANT& result, const ORX_VARIANT& computed) {
    ORX_VARIANT old = result;
    result = computed;
    clearVariant(context, old);
}

}  // namespace

ORX_ERROR applyBinaryOperator(orxContext& context, const Operator& operation, ORX_VARIANT& result,
                              const ORX_VARIANT& left, const ORX_VARIANT& right) {
    // A result that holds a String or an object rules out both short ways, as they don't release
    // the old value. Appending to a String variable in place thus goes the general way.
    if (isNumber(left.type) && isNumber(right.type) && result.type < ORX_VT_STRING &&
        computeNumbers(context, operation, result, left, right)) {
        return 0;
    }
    bool areTexts = left.type == ORX_VT_STRING && right.type == ORX_VT_STRING && result.type < ORX_VT_STRING;
    if (ORX_ERROR error = 0; areTexts && computeTexts(context, operation, result, left, right, error))
        return error;
    Operand leftOperand(context, left), rightOperand(context, right);
    ORX_VARIANT computed{};
    ORX_ERROR error = leftOperand.Resolve();
    if (!error) error = rightOperand.Resolve();
    if (!error) error = computeAndWiden(context, operation, computed, leftOperand, &rightOperand);
    // Also done after an error, when `computed` is Empty, so a failed operator leaves no old value
    // in the result.
    Store(context, result, computed);
    return error;
}

ORX_ERROR applyUnaryOperator(orxContext& context, const Operator& operation, ORX_VARIANT& result,
                             const ORX_VARIANT& operand) {
    Operand onlyOperand(context, operand);
    ORX_VARIANT computed{};
    ORX_ERROR error = onlyOperand.Resolve();
    if (!error) error = computeAndWiden(context, operation, computed, onlyOperand, nullptr);
    Store(context, result, computed);
    return error;
}
