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
        if (own.type >= ORX_VT_STRING) ClearVariant(context, own);
        if (converted.type >= ORX_VT_STRING) ClearVariant(context, converted);
    }
    Operand(const Operand&) = delete;
    Operand& operator=(const Operand&) = delete;

    // Looks through references, and takes the value of an object's default member.
    ORX_ERROR Resolve() {
        if (source->type & ORX_VT_BYREF) {
            referenced = orxReferencedVariant(*source);
            source = &referenced;
        }
        if (source->type != ORX_VT_OBJECT) return 0;
        if (!GetObjectDefaultValue(context, *source, own)) return Message::IllegalArguments;
        source = &own;
        return 0;
    }

    ORX_VARTYPE Type() const { return ORX_VARTYPE(source->type); }

    ORX_ERROR BringTo(ORX_VARTYPE type) {
        value = Type() == ORX_VT_NULL ? nullptr : orxValueOf(*source);
        if (!value || Type() == type) return 0;
        ORX_ERROR error = ChangeVariantType(context, converted, *source, type);
        value = orxValueOf(converted);
        if (!error) return 0;
        return error == Message::QuietNotANumber ? Message::Overflow : Message::IllegalArguments;
    }

    ORX_ERROR CopyAs(ORX_VARTYPE type, ORX_VARIANT& copy) {
        return ChangeVariantType(context, copy, *source, type);
    }

    const void* value = nullptr;  // null for a Null operand

private:
    orxContext& context;
    const ORX_VARIANT* source;
    ORX_VARIANT referenced{}, own{}, converted{};
};

ORX_VARTYPE WidenType(ORX_VARTYPE type) {
    switch (type) {
        case ORX_VT_INTEGER: return ORX_VT_LONG;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
        case ORX_VT_DATE: return ORX_VT_DOUBLE;
        default: return orxNoVarType;
    }
}

ORX_ERROR Compute(orxContext& context, const orxOperatorRow& row, ORX_VARIANT& computed, const void* left,
                  const void* right) {
    computed.type = row.result;
    ORX_ERROR error = orxResultOf([&] { return row.evaluate(context, orxValueOf(computed), left, right); });
    if (error) computed = {};
    if (error != orxOperatorRow::isNull) return error == Message::QuietNotANumber ? Message::Overflow : error;
    computed.type = ORX_VT_NULL;
    return 0;
}

// `right` is null for an operator with one operand.
ORX_ERROR ComputeAndWiden(orxContext& context, const orxOperator& operation, ORX_VARIANT& computed,
                          Operand& left, Operand* right) {
    ORX_VARTYPE type = operation.ComputingType(left.Type(), right ? right->Type() : ORX_VT_EMPTY);
    if (type == ORX_VT_NULL) {
        computed.type = ORX_VT_NULL;
        return 0;
    }
    if (!operation.Row(type).IsAllowed()) return Message::IllegalArguments;
    // The conversion to its own type, or to a Variant.
    if (!operation.Row(type).evaluate) return left.CopyAs(type, computed);
    for (;;) {
        ORX_ERROR error = left.BringTo(type);
        if (!error && right) error = right->BringTo(type);
        if (!error)
            error =
                Compute(context, operation.Row(type), computed, left.value, right ? right->value : nullptr);
        if (error != Message::Overflow) return error;
        type = WidenType(type);
        if (!operation.Row(type).IsAllowed()) return Message::Overflow;
    }
}

constexpr bool IsNumber(uint16_t type) {
    return type >= ORX_VT_INTEGER && type <= ORX_VT_DATE;
}

// The value of a number in another number type, null when it has none there.
const void* NumberIn(ORX_VARTYPE type, orxContext& context, const ORX_VARIANT& number, void* room) {
    if (number.type == type) return orxValueOf(number);
    orxEvaluator convert = orxConversionTo(type)->rows[number.type].evaluate;
    return convert(context, room, orxValueOf(number), nullptr) ? nullptr : room;
}

// The common case, without temporaries and in place. False when there is an error to find out about: nothing
// has changed then.
bool ComputeNumbers(orxContext& context, const orxOperator& operation, ORX_VARIANT& result,
                    const ORX_VARIANT& left, const ORX_VARIANT& right) try {
    ORX_VARTYPE type = operation.ComputingType(ORX_VARTYPE(left.type), ORX_VARTYPE(right.type));
    ORX_ERROR error = Message::Overflow;
    for (; error == Message::Overflow && IsNumber(type); type = WidenType(type)) {
        const orxOperatorRow& row = operation.rows[type];
        uint64_t leftRoom, rightRoom;
        const void* leftValue = NumberIn(type, context, left, &leftRoom);
        const void* rightValue = NumberIn(type, context, right, &rightRoom);
        if (!row.evaluate || !leftValue || !rightValue) return false;
        error = row.evaluate(context, orxValueOf(result), leftValue, rightValue);
        if (!error) result.type = row.result;
    }
    return !error;
} catch (const orxError&) {
    return false;
}

// The old value may be an operand's, so it goes last.
void Store(orxContext& context, ORX_VARIANT& result, const ORX_VARIANT& computed) {
    ORX_VARIANT old = result;
    result = computed;
    ClearVariant(context, old);
}

}  // namespace

ORX_ERROR ApplyBinaryOperator(orxContext& context, const orxOperator& operation, ORX_VARIANT& result,
                              const ORX_VARIANT& left, const ORX_VARIANT& right) {
    if (IsNumber(left.type) && IsNumber(right.type) && result.type < ORX_VT_STRING &&
        ComputeNumbers(context, operation, result, left, right)) {
        return 0;
    }
    Operand leftOperand(context, left), rightOperand(context, right);
    ORX_VARIANT computed{};
    ORX_ERROR error = leftOperand.Resolve();
    if (!error) error = rightOperand.Resolve();
    if (!error) error = ComputeAndWiden(context, operation, computed, leftOperand, &rightOperand);
    Store(context, result, computed);
    return error;
}

ORX_ERROR ApplyUnaryOperator(orxContext& context, const orxOperator& operation, ORX_VARIANT& result,
                             const ORX_VARIANT& operand) {
    Operand onlyOperand(context, operand);
    ORX_VARIANT computed{};
    ORX_ERROR error = onlyOperand.Resolve();
    if (!error) error = ComputeAndWiden(context, operation, computed, onlyOperand, nullptr);
    Store(context, result, computed);
    return error;
}
