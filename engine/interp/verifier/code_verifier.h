#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "core/codes/calls.h"
#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "interp/verifier/code_state.h"
#include "interp/verifier/data_map.h"

class PreparedCode;
struct NativeCall;
struct ProcDescriptor;

// Checks the p-code of a procedure before its first run, as modules aren't trusted: it must pop only values
// that were pushed, use only addresses as addresses, and write values only to places of their types. So it
// can't access memory that isn't its own.
//
// Statements begin with an empty stack, so each one is checked separately, and each instruction once.
//
// Code with unknown patterns is refused. A new pattern of the compiler needs a rule here.
class CodeVerifier {
public:
    // Stores the results that the preparation needs in the code.
    explicit CodeVerifier(PreparedCode& preparedCode);

    // Throws BadModuleFormat, with the position in its text.
    void Verify();

    // Continues after a call of another module's procedure, whose prototype is known only when it is called,
    // to the end of the statement. The object has to exist until then.
    bool HasExternalCalls() const { return !externalCalls.empty(); }
    void VerifyExternalCall(uint32_t offset, const Module& called, uint16_t procedure);

private:
    using Cell = KnownCell;
    enum class Access { Read, Write };

    // code_verifier.cpp: the paths through the code
    void NoteLoops();
    void VerifyRest();
    void VerifyAt(uint32_t offset);
    void Enter();
    void VerifyInstruction(Opcode opcode);
    void CheckLocks(Opcode opcode);
    void FollowJumps(Opcode opcode);
    void CheckHandler(Opcode opcode) const;
    void LeadTo(uint32_t target);  // with the present state
    void Join(CodeState known) const;
    uint32_t JumpTarget(uint32_t wordOffset) const;
    bool IsStatement(uint32_t offset) const;
    const ModuleProcedure& Procedure() const;
    [[noreturn]] void Refuse(const char* reason) const;
    void Require(bool holds, const char* reason) const {
        if (!holds) Refuse(reason);
    }

    // effects.cpp: the letters of an effect
    void ReadOperands(Opcode opcode);
    void CheckLock(uint16_t selector) const;
    void ApplyEffect(Opcode opcode, std::string_view effect);
    void Take(char letter);
    void Store(char letter);
    void Leave(Opcode opcode, char letter);

    // places.cpp: the uses of cells, and of the places at their addresses
    void Push(Cell cell) { state.Push(cell); }
    void PushNumber(int cells);
    void PushObject(uint16_t classHandle) { Push({Cell::Object, 0, 0, classHandle}); }
    Cell Pop();
    const Cell& Top() const;
    void PopCells(int count);
    void PopVariant(bool orReference = false);
    bool IsVariable(const Cell& address, TypeCode type) const;
    void UseBytes(const Cell& address, uint32_t bytes, Access access);
    void UseString(const Cell& address, Access access);
    void UseVariant(const Cell& address) const;
    void ChangeVariant(const Cell& address) const;
    void NoteChange(const Cell& address, int32_t bytes) const;
    void UseArray(const Cell& address) const;
    void UseArrayOf(const Cell& address, ORX_DATATYPE elementType, const Module& typesOf) const;
    void UseRecord(const Cell& address, uint16_t type, const Module& typesOf);
    void LeaveValue(const Cell& address, uint32_t bytes);

    bool IsA(uint16_t derived, uint16_t base) const;
    int ClassAt(const Cell& address) const;
    bool IsNothingAt(const Cell& address) const;
    void UseObject(const Cell& object, uint16_t classHandle) const;
    void UseObjectVariable(const Cell& address, uint16_t classHandle, Access access) const;
    void KeepObject(const Cell& address, const Cell& object, uint16_t classHandle);
    void LeaveObjectOf(const Cell& address);
    void Clear(const Cell& address);
    bool IsCounterSlot(const Cell& address) const;

    // calls.cpp
    void VerifyCall(uint16_t number);
    void VerifyBuiltin(uint16_t id);
    void VerifyNativeCall(uint16_t reference, const uint8_t* item, uint32_t itemSize);
    void VerifyFurtherArguments(const NativeCall& call, size_t list);
    void VerifyHostArgument(ORX_DATATYPE type, const ProcDescriptor& routine);
    void VerifyAnyArgument(SlotCode slotCode);
    void VerifySlot(SlotCode slotCode);
    void VerifyLateAccess(Opcode opcode);
    // An argument, whose type has the words of the procedure's module.
    void UseReference(const Cell& address, ORX_DATATYPE type, const Module& typesOf);
    void TakeResult(ORX_DATATYPE type, uint16_t classHandle);
    void ReceiveVariant(const Cell& address);
    void ReceiveObject(const Cell& address, uint16_t classHandle);

    // own_rules.cpp: instructions that no letters describe
    void VerifyOwn(Opcode opcode);
    void VerifyElement(Opcode opcode);
    void VerifyCopyBack();
    void VerifyReference(ORX_VARTYPE type);
    void VerifyLoopStart(int loopType);
    void VerifyLoopEnd(int loopType);
    void UseLoopValue(const Cell& address, int loopType, Access access);

    uint16_t Word(int operand = 0) const { return readAt<uint16_t>(operands + operand); }
    int16_t SignedWord(int operand = 0) const { return readAt<int16_t>(operands + operand); }

    struct Loop {
        int32_t counterSlot;  // where the frame keeps the address of its variable
        int type;
    };

    PreparedCode& code;
    const DataMap data;
    std::vector<Loop> loops;
    std::map<uint32_t, CodeState> comingStates;  // of jump targets that aren't verified yet
    std::map<uint32_t, CodeState> knownStates;   // from then on
    CodeState state;
    bool isReached = false;  // false behind a jump, until something else leads on
    bool isLocked = false;   // the statement has locks of variables

    // The instruction in hand
    uint32_t current = 0;
    uint32_t next = 0;
    const uint8_t* operands = nullptr;
    Cell place;           // that the operands name, or the address that it took
    int32_t member = 0;   // behind that place
    uint16_t types[2]{};  // that the operands name
    Cell taken;           // the last cell that it took for itself

    uint32_t behindCall = 0;  // the last call of a procedure

    struct ExternalCall {
        CodeState before;
        ORX_MODULE module = ORX_NO_MODULE;  // for which the code behind the call was verified
        uint16_t procedure = 0;
    };
    std::map<uint32_t, ExternalCall> externalCalls;
};
