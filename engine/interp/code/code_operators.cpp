#include <array>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "core/values/string.h"
#include "interp/code/code_preparer.h"
#include "interp/ops/routines.h"

enum class TypedForm : uint8_t { None, Binary, Comparison, Unary, Variants, VariantComparison };

// The operators and conversions on numbers, by opcode.
struct TypedRule {
    TypedForm form;
    uint8_t bytes;
    uint8_t resultBytes;
    Operation operation;
    Operation opposite;
};
static constexpr auto typedRules = [] {
    using StringAddress = uint32_t;
    std::array<TypedRule, opcodeCount> rules{};
    auto set = [&](Opcode opcode, TypedRule rule) { rules[uint16_t(opcode)] = rule; };
#define ORX_BINARY(name, function, type) \
    set(Opcode::name, {TypedForm::Binary, sizeof(type), sizeof(type), Operation::name, {}});
#define ORX_COMPARE(name, opposite, function, type) \
    set(Opcode::name, {TypedForm::Comparison, sizeof(type), 2, Operation::name, Operation::opposite});
#define ORX_UNARY(name, function, from, to) \
    set(Opcode::name, {TypedForm::Unary, sizeof(from), sizeof(to), Operation::name, {}});
#define ORX_LOAD(name, place, type)
#define ORX_STORE(name, place, type)
#define ORX_ELEMENT(name, place)
#define ORX_LOAD_ELEMENT(name, place, type)
#define ORX_STORE_ELEMENT(name, place, type)
#define ORX_VARIANT(name, operation) \
    set(Opcode::name, {TypedForm::Variants, variantSize, variantSize, Operation::name, {}});
#define ORX_VARIANT_COMPARE(name, operation) \
    set(Opcode::name, {TypedForm::VariantComparison, variantSize, variantSize, Operation::name, {}});
#define ORX_FROM_VARIANT(name, type, variantType) \
    set(Opcode::name, {TypedForm::Unary, variantSize, sizeof(type), Operation::name, {}});
#define ORX_TAG(name, type)
#define ORX_FOR(name, type)
#define ORX_OPERATION(name)
#include "interp/code/operation_table.inc"

    // A Date is a Double.
    auto copy = [&](Opcode to, Opcode from) { rules[uint16_t(to)] = rules[uint16_t(from)]; };
    using enum Opcode;
    copy(CVT_I_DT, CVT_I_D);
    copy(CVT_L_DT, CVT_L_D);
    copy(CVT_F_DT, CVT_F_D);
    copy(CVT_C_DT, CVT_C_D);
    copy(CVT_DT_I, CVT_D_I);
    copy(CVT_DT_L, CVT_D_L);
    copy(CVT_DT_F, CVT_D_F);
    copy(CVT_DT_C, CVT_D_C);
    return rules;
}();

static bool commutes(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
        case ADD_I:
        case ADD_L:
        case ADD_F:
        case ADD_D:
        case ADD_C:
        case MUL_I:
        case MUL_L:
        case MUL_F:
        case MUL_D:
        case MUL_C: return true;
        default: return false;
    }
}

bool CodePreparer::PrepareOperator(Opcode opcode) {
    return PrepareTyped(opcode) || PrepareVariant(opcode) || PrepareJump(opcode);
}

// The variant of an operation with a constant as its right operand follows the one that reads it from the
// frame.
static Operation withConstant(Operation operation) {
    return Operation(int(operation) + 1);
}

bool CodePreparer::IsNumeric(Opcode opcode) {
    if (uint16_t(opcode) >= opcodeCount) return false;
    const TypedRule& rule = typedRules[uint16_t(opcode)];
    return (rule.form == TypedForm::Binary || rule.form == TypedForm::Unary) && rule.bytes < variantSize;
}

bool CodePreparer::PrepareTyped(Opcode opcode) {
    if (opcode == Opcode::INC_I) {
        Entry value = Pop(1);
        int32_t place = PlaceOf(value);
        EmitResult(withConstant(Operation::ADD_I), 2, place, 1);
        return true;
    }
    if (uint16_t(opcode) >= opcodeCount) return false;
    const TypedRule& rule = typedRules[uint16_t(opcode)];
    switch (rule.form) {
        case TypedForm::None: return false;
        case TypedForm::Binary:
            if (!PrepareDoubleCondition(opcode)) PrepareBinary(rule.operation, rule.bytes, commutes(opcode));
            return true;
        case TypedForm::Comparison: PrepareComparison(rule.operation, rule.opposite, rule.bytes); return true;
        case TypedForm::Variants: PrepareVariants(rule.operation); return true;
        case TypedForm::VariantComparison:
            if (!PrepareVariantJump(rule.operation)) PrepareVariants(rule.operation);
            return true;
        case TypedForm::Unary: {
            if (PrepareNegatedCondition(opcode)) return true;
            Entry value = Pop(cellsOf(rule.bytes));
            int32_t place = PlaceOf(value);
            EmitResult(rule.operation, rule.resultBytes, place);
            return true;
        }
    }
    return false;
}

void CodePreparer::PrepareBinary(Operation operation, int bytes, bool commutes) {
    Entry right = Pop(cellsOf(bytes));
    Entry left = Pop(cellsOf(bytes));
    if (commutes && left.kind == Kind::Constant) std::swap(left, right);
    EmitBinary(operation, bytes, left, right, bytes);
}

void CodePreparer::EmitBinary(Operation operation, int bytes, Entry& left, Entry& right, int resultBytes) {
    if (right.kind != Kind::Constant) {
        int32_t rightPlace = PlaceOf(right);
        EmitResult(operation, resultBytes, PlaceOf(left), rightPlace);
        return;
    }
    EmitResult(withConstant(operation), resultBytes, PlaceOf(left), int32_t(right.value));
    if (bytes == 8) EmitData(right.value);
}

// The conditional jump that follows the current instruction, if there is one.
Opcode CodePreparer::FollowingJump() const {
    Opcode following = Following();
    bool jumps = following == Opcode::JUMPIF_TRUE || following == Opcode::JUMPIF_FALSE;
    return jumps ? following : Opcode::NOP;
}

// Skips the jump, as the emitted instruction jumps itself.
void CodePreparer::TakeFollowingJump(size_t instructionsBack) {
    JumpTo(JumpTarget(code.pcode + next + 2), instructionsBack);
    next += 4;
}

// And or Or of two conditions, before a conditional jump.
bool CodePreparer::PrepareDoubleCondition(Opcode opcode) {
    if (opcode != Opcode::AND_I && opcode != Opcode::OR_I) return false;
    if (FollowingJump() != Opcode::JUMPIF_FALSE) return false;
    Entry right = Pop(1);
    Entry left = Pop(1);
    SpillAll();
    int32_t rightPlace = PlaceOf(right), leftPlace = PlaceOf(left);
    Emit(opcode == Opcode::AND_I ? Operation::JUMP_UNLESS_AND : Operation::JUMP_UNLESS_OR, leftPlace,
         rightPlace);
    TakeFollowingJump();
    return true;
}

// The same with Not, whose result is 0 for -1 alone.
bool CodePreparer::PrepareNegatedCondition(Opcode opcode) {
    Opcode following = FollowingJump();
    if (opcode != Opcode::NOT_I || following == Opcode::NOP) return false;
    Entry condition = Pop(1);
    SpillAll();
    int32_t place = PlaceOf(condition);
    Emit(following == Opcode::JUMPIF_FALSE ? Operation::EQ_I_JUMP_K : Operation::NE_I_JUMP_K, place, -1);
    TakeFollowingJump();
    return true;
}

// Joins a comparison with the conditional jump that follows.
void CodePreparer::PrepareComparison(Operation operation, Operation opposite, int bytes) {
    Entry right = Pop(cellsOf(bytes));
    Entry left = Pop(cellsOf(bytes));
    Opcode following = FollowingJump();
    if (following == Opcode::NOP) return EmitBinary(operation, bytes, left, right, 2);
    constexpr int jumping = int(Operation::LT_I_JUMP) - int(Operation::LT_I);
    SpillAll();
    int32_t leftPlace = PlaceOf(left);
    auto jump = Operation(int(following == Opcode::JUMPIF_TRUE ? operation : opposite) + jumping);
    if (right.kind == Kind::Constant)
        Emit(withConstant(jump), leftPlace, int32_t(right.value));
    else
        Emit(jump, leftPlace, PlaceOf(right));
    if (right.kind == Kind::Constant && bytes == 8) EmitData(right.value);
    TakeFollowingJump(right.kind == Kind::Constant && bytes == 8);
}

// Results that can be Strings are stored in a Variant of the frame, which owns them.
void CodePreparer::PrepareVariants(Operation operation) {
    constexpr int toVariable = int(Operation::ADD_V_TO) - int(Operation::ADD_V);
    Entry right = Pop(4);
    Entry left = Pop(4);
    auto storing = Operation(int(operation) + toVariable);
    bool isOwned = operation == Operation::ADD_V || operation == Operation::CAT_V;
    int32_t result = Top();
    if (isOwned) {
        result = FrameOffset(SignedWord(), variantSize);
        SpillReads(result, variantSize);
    }
    int32_t rightPlace = right.kind == Kind::VariantValue ? 0 : PlaceOf(right);
    int32_t leftPlace = PlaceOf(left);
    size_t index = block.instructions.size();
    if (right.kind == Kind::VariantValue) {
        Emit(withConstant(isOwned ? storing : operation), result, leftPlace);
        EmitData(uint16_t(right.offset), right.value);
        storing = withConstant(storing);
    } else {
        Emit(isOwned ? storing : operation, result, leftPlace, rightPlace);
    }
    if (isOwned)
        Push(Kind::Frame, 4, result);
    else
        Push(Kind::Stack, 4);
    stack.back().isResult = isOwned;
    producer = int64_t(index);
    producedBytes = variantSize;
    producerToVariable = storing;
}

// A comparison before a conditional jump.
bool CodePreparer::PrepareVariantJump(Operation operation) {
    constexpr int unlessHolds = int(Operation::EQ_V_UNLESS) - int(Operation::EQ_V);
    constexpr uint32_t conversion = 2, jump = 4;
    if (Following() != Opcode::CVT_V_I_FORIF || Following(conversion) != Opcode::JUMPIF_FALSE) return false;
    Entry right = Pop(4);
    Entry left = Pop(4);
    SpillAll();
    bool isConstant = right.kind == Kind::VariantValue;
    int32_t rightPlace = isConstant ? 0 : PlaceOf(right);
    int32_t leftPlace = PlaceOf(left);
    auto jumping = Operation(int(operation) + unlessHolds);
    Emit(isConstant ? withConstant(jumping) : jumping, leftPlace, rightPlace);
    if (isConstant) EmitData(uint16_t(right.offset), right.value);
    JumpTo(JumpTarget(code.pcode + next + conversion + 2), isConstant);
    next += conversion + jump;
    return true;
}

// A constant text as a Variant in the code. Routines that can take Strings get these instead.
bool CodePreparer::PrepareLiteral() {
    const uint8_t* literal = stack.empty() ? nullptr : stack.back().literal;
    if (!literal || Following() == Opcode::GENREF_V) return false;
    Pop(1);
    std::string_view text(reinterpret_cast<const char*>(literal + 2), readAt<uint16_t>(literal));
    code.literals.push_back(makeString(text));
    if (!code.literals.back()) throw orxError(Message::OutOfMemory);
    Push(Kind::VariantValue, 4, ORX_VT_STRING, orxCellOf(code.literals.back()));
    return true;
}

// Results in a Variant of the frame, and conversions of numbers to Variants.
bool CodePreparer::PrepareVariant(Opcode opcode) {
    using enum Opcode;
    auto tag = [&](Operation operation, int type, int cells) {
        Entry value = Pop(cells);
        if (value.kind == Kind::Constant) {
            Push(Kind::VariantValue, 4, type, value.value);
            return true;
        }
        int32_t place = PlaceOf(value);
        EmitResult(operation, variantSize, type, place);
        return true;
    };
    switch (opcode) {
        case CVT_I_V: return tag(Operation::TAG2, ORX_VT_INTEGER, 1);
        case CVT_L_V: return tag(Operation::TAG4, ORX_VT_LONG, 1);
        case CVT_F_V: return tag(Operation::TAG4, ORX_VT_SINGLE, 1);
        case CVT_D_V: return tag(Operation::TAG8, ORX_VT_DOUBLE, 2);
        case CVT_C_V: return tag(Operation::TAG8, ORX_VT_CURRENCY, 2);
        case CVT_DT_V: return tag(Operation::TAG8, ORX_VT_DATE, 2);
        case SAME_V: {
            Entry right = Pop(4);
            Entry left = Pop(4);
            int32_t rightPlace = PlaceOf(right);
            EmitResult(Operation::SAME_V, 2, PlaceOf(left), rightPlace);
            return true;
        }
        case CVT_V_I_FORIF: {
            Entry value = Pop(4);
            int32_t place = PlaceOf(value);
            EmitResult(Operation::CONDITION, 2, place);
            return true;
        }
        case CVT_BYREF_V:
            if (Word() == ORX_VT_STRING) return false;
            return tag(Operation::TAG4, Word() | ORX_VT_BYREF, 1);
        case CVT_STR_V:
            if (!PrepareLiteral()) PutOff(Kind::TextVariant, 4, FrameOffset(SignedWord(), variantSize));
            return true;
        case CLEARV: {
            if (stack.empty() || stack.back().kind != Kind::FrameAddress) return false;
            int32_t variant = stack.back().offset;
            SpillReads(variant, variantSize);
            Emit(Operation::CLEAR_VARIANT, variant);
            return true;
        }
        case CVT_D_DT:
        case CVT_DT_D:
        case DEREF_BYVAL_V: return true;  // the value has that form already
        default: return false;
    }
}

bool CodePreparer::PrepareJump(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
        case JUMP:
            SpillAll();
            Emit(Operation::JUMP);
            JumpTo(JumpTarget(operands));
            depthKnown = false;
            return true;
        case JUMPIF_TRUE:
        case JUMPIF_FALSE: {
            Entry condition = Pop(1);
            SpillAll();
            int32_t place = PlaceOf(condition);
            Emit(opcode == JUMPIF_TRUE ? Operation::JUMP_TRUE : Operation::JUMP_FALSE, place);
            JumpTo(JumpTarget(operands));
            return true;
        }
        case FOR_NEXT_I: PrepareForNext(Operation::FOR_NEXT_I); return true;
        case FOR_NEXT_L: PrepareForNext(Operation::FOR_NEXT_L); return true;
        case FOR_NEXT_F:
        case FOR_NEXT_D:
            // With a lock it takes the long way.
            if (Word(6) != uint16_t(LockSelector::None)) return false;
            PrepareForNext(opcode == FOR_NEXT_F ? Operation::FOR_NEXT_F : Operation::FOR_NEXT_D);
            return true;
        default: return false;
    }
}

void CodePreparer::PrepareForNext(Operation operation) {
    SpillAll();
    Emit(operation, FrameOffset(SignedWord(), cellSize), FrameOffset(SignedWord(2), 2),
         FrameOffset(SignedWord(4), 2));
    EmitData(0);
    JumpTo(JumpTarget(operands + 8));
}
