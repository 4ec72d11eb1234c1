#pragma once

#include <utility>
#include <vector>

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "interp/code/operation.h"
#include "interp/code/prepared_code.h"

struct Routine;

// The place of a load's operand.
enum class OperandArea : uint8_t {
    None,
    Local,
    LocalDescriptor,
    Parameter,
    ParameterMember,
    Module,
    ModuleDescriptor,
    Global,
    GlobalMember,
    DataTypes,
    Popped,
};

// Translates a block of p-code to prepared code. It simulates the working stack: a pushed value stays in its
// place, if the instruction that pops it can read it from there.
class CodePreparer {
public:
    explicit CodePreparer(PreparedCode& code) : code(code) {}

    // From an offset on, with so many cells on the stack, to the first instruction whose stack depth is
    // unknown.
    void Prepare(uint32_t offset, int cells);

private:
    static constexpr int unknownDepth = -1;

    enum class Kind : uint8_t {
        Stack,          // the value stands in its own place of the working stack
        Frame,          // in the frame at `offset`
        Constant,       // in `value`
        VariantValue,   // a Variant of type `offset` that holds `value`
        FrameAddress,   // the address of `offset` in the frame
        ModuleAddress,  // of `offset` in the module's data
        Pointer,        // the address that stands in the frame at `offset`, plus `value`
        // Copies of the String at `offset` in the frame, or at the address in the entry's own cell. They are
        // made at `copy` when an instruction needs them. `value` points to the operands of the copying
        // instruction.
        TextCopy,          // the address of a copy
        TextVariant,       // a copy as a Variant
        TextReference,     // the address of that Variant, which then moves to `reference`
        VariantReference,  // the address of a copy, at `reference`, of the Variant at `offset` in the frame
    };
    struct Entry {
        Kind kind;
        uint8_t cells;
        int32_t position = 0;  // where its own place in the frame is
        int32_t offset = 0;
        uint64_t value = 0;
        int32_t copy = 0;
        int32_t reference = 0;
        const uint8_t* literal = nullptr;  // of an address: the constant text with its length
        bool isInCell = false;             // of a put-off copy: its own cell has the String's address
        bool isProtected = false;          // a Variant whose String no one else can change
        bool isResult = false;   // a String or Variant in a place of its own, which is read only here
        bool isText = false;     // stands for the characters of the String whose address it is
        bool isLeftOut = false;  // the String to which the statement appends, replaced by an empty text
        int64_t maker = -1;      // the instruction that put it on the stack
    };
    // code_preparer.cpp: blocks, jumps and the stack
    void PrepareInstruction(Opcode opcode);
    void BeginAt(uint32_t offset);
    void Finish();
    uint32_t JumpTarget(const uint8_t* word) const;
    void JumpTo(uint32_t target, size_t instructionsBack = 0);  // completes a jump that was emitted
    void NoteStack(uint32_t offset, int cells);  // as it is wherever something leads to an offset
    std::vector<int32_t> Texts() const;          // positions of those that stand for characters
    void FindTexts(uint32_t offset);
    bool IsStatement(uint32_t offset) const;
    // The next instruction; NOP if it is a jump target.
    Opcode Following(uint32_t distance = 0) const;
    int Depth() const;  // cells on the stack

    void Emit(Operation operation, int32_t a = 0, int32_t b = 0, int32_t c = 0);
    void TakeBack();  // the last instruction
    void EmitData(uint64_t data, uint64_t more = 0);
    void EmitResult(Operation operation, int bytes, int32_t b = 0, int32_t c = 0);

    int32_t Top() const;
    void Push(Kind kind, int cells, int32_t offset = 0, uint64_t value = 0);
    void Push(const Entry& value) { Push(value.kind, value.cells, value.offset, value.value); }
    Entry Pop(int cells);
    Entry Take();  // the topmost one
    Entry PopAddress();
    int32_t PlaceOf(Entry& entry);  // the frame offset where the value can be read
    void Spill(Entry& entry);       // stores the value in its own place of the working stack
    void PutOff(Kind kind, int cells, int32_t copy);
    void CopyText(Entry& entry);          // does what was put off
    static void LeaveText(Entry& entry);  // the copy isn't needed
    void FindCharacters(int32_t firstPosition = 0);
    void SpillAll();
    static int ReadBytes(const Entry& entry);
    void SpillReads();                           // what a change of any variable would reach
    void SpillReads(int32_t offset, int bytes);  // those in this part of the frame, before it is changed

    // code_moves.cpp: constants, loads, stores and references
    bool PrepareMove(Opcode opcode);
    bool PrepareConstant(Opcode opcode);
    bool PrepareLoad(Opcode opcode);
    static bool IsLoad(Opcode opcode);
    bool PrepareObject(Opcode opcode);
    bool PrepareStore(Opcode opcode);
    bool PrepareText(Opcode opcode);
    bool PrepareReference(Opcode opcode);
    bool PrepareAddress(Opcode opcode);
    void PushText(uint32_t poolOffset);
    Entry AddressIn(OperandArea area, int bytes);
    void* GlobalStorage(uint16_t number) const;
    int32_t FrameOffset(int32_t offset, int bytes) const;  // checked
    int32_t ModuleOffset(int32_t offset, int bytes) const;
    void Load(Entry address, int bytes);
    void Store(Entry address, Entry value, int bytes);
    void StoreInFrame(int32_t offset, Entry value, int bytes);
    void StoreVariant(Entry address, Entry value);
    void KeepInFrame(int bytes);
    void SetObjectClass(int32_t cell, uint16_t classHandle, int32_t isTemporary = 0);

    // code_appending.cpp: texts that get longer
    void BeginAppending();
    bool PrepareAppending(Opcode opcode);
    bool AppendsToFirst();
    bool AppendsToFirstVariant() const;
    static bool KeepsTexts(Opcode opcode, const uint8_t* instruction);

    // code_operators.cpp: typed operators, conversions, jumps and loops
    bool PrepareOperator(Opcode opcode);
    bool PrepareTyped(Opcode opcode);
    static bool IsNumeric(Opcode opcode);  // computes a number of numbers
    bool PrepareVariant(Opcode opcode);
    bool PrepareLiteral();
    void PrepareVariants(Operation operation);
    bool PrepareVariantJump(Operation operation);
    void PrepareBinary(Operation operation, int bytes, bool commutes);
    void EmitBinary(Operation operation, int bytes, Entry& left, Entry& right, int resultBytes);
    void PrepareComparison(Operation operation, Operation opposite, int bytes);
    Opcode FollowingJump() const;
    void TakeFollowingJump(size_t instructionsBack = 0);
    bool PrepareDoubleCondition(Opcode opcode);
    bool PrepareNegatedCondition(Opcode opcode);
    bool PrepareJump(Opcode opcode);
    void PrepareForNext(Operation operation);

    // code_calls.cpp: calls, arrays and what the loop leaves to routines
    bool PrepareCall(Opcode opcode);
    void PrepareBuiltin(uint16_t id);
    void PassTexts(BuiltinId id, int argumentBytes);
    bool PrepareSearch(BuiltinId id);
    void PrepareInvoke(uint16_t reference, const uint8_t* item, uint32_t itemSize);
    bool PrepareElement(Opcode opcode);
    void PrepareTableElement();
    bool TakeLongSubscript(Entry& subscript);
    int32_t TakeShift(Entry& subscript, bool isLong);
    bool PrepareLock(Opcode opcode);
    void PrepareLockList();
    const uint8_t* TakeLockList() { return std::exchange(lockList, nullptr); }
    void EmitBuiltin(BuiltinId id);
    void PrepareRoutine(const Routine& routine);
    void CheckPlaces(Opcode opcode) const;
    int PoppedCells(const Routine& routine) const;
    int Subscripts(Opcode opcode) const;
    void ProtectVariants(int cellsAbove);

    uint16_t Word(int operand = 0) const { return readAt<uint16_t>(operands + operand); }
    int16_t SignedWord(int operand = 0) const { return readAt<int16_t>(operands + operand); }

    PreparedCode& code;
    PreparedCode::Block block;
    std::vector<std::pair<uint32_t, size_t>>
        begun;  // positions that can be jumped to, with their instructions
    std::vector<std::pair<size_t, uint32_t>> jumps;  // instructions with their targets
    std::vector<Entry> stack;
    bool hasTexts = false;  // some of its entries may stand for characters

    uint32_t statement = 0;  // offset behind the instruction that began it
    bool appends = false;    // to the String that it gives its result
    uint32_t current = 0;    // offset of the instruction in hand
    uint32_t next = 0;       // of the one behind it
    const uint8_t* operands = nullptr;
    bool locksShared = false;           // the statement may hold the lock of something else than a parameter
    const uint8_t* lockList = nullptr;  // operands of the MAKE_LOCKLIST before the call in hand
    bool depthKnown = true;             // false behind a jump, until code that something else leads to

    // The last instruction, if it has pushed the topmost value: a store can make it write to the variable
    // directly.
    int64_t producer = -1;
    int producedBytes = 0;
    Operation producerToVariable{};  // its variant that does so, for Variants
};
