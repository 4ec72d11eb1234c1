#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "core/memory/layout.h"
#include "interp/calls/native_call.h"
#include "interp/code/instruction.h"
#include "interp/code/operation.h"
#include "interp/modules/module.h"

class CodeVerifier;

// The executable form of a procedure's p-code: operands are decoded and read in place, and most pushes and
// pops are eliminated. Positions are still offsets in the p-code.
class PreparedCode {
public:
    struct Block {  // never moves: running procedures point into it
        Instructions instructions;
        // By instruction:
        std::vector<Operation> operations;
        std::vector<uint16_t> offsets;  // in the p-code
        std::vector<uint16_t> takers;   // the same, of what takes its result; 0: unknown
    };

    // Throws BadModuleFormat for damaged code.
    PreparedCode(orxInstance& instance, Module& module, uint16_t procedure);
    ~PreparedCode();

    // The instruction for a position in the p-code, with so many cells on the working stack.
    const Instruction* At(uint32_t offset, int cells = 0);
    uint16_t OffsetOf(const Instruction* instruction) const;
    const Block* BlockOf(const Instruction* instruction) const;  // null: it is no instruction of this code

    // The places in the frame where a running statement keeps addresses of variables.
    std::vector<int32_t> KeptAddresses(const Instruction* statement) const;

    // Called before the call of another module's procedure at an offset.
    void VerifyExternalCall(uint32_t offset, const Module& called, uint16_t calledProcedure);

    // The first statement from an offset on, or the size of the code.
    uint32_t StatementFrom(uint32_t offset) const;
    // Sets or removes a breakpoint at a statement, also while threads run the code.
    void SetBreakpoint(uint32_t offset, bool planted);

    orxInstance& instance;
    Module& module;
    const uint16_t procedure;
    uint8_t* const pcode;
    const uint32_t size;  // of the p-code

    const Instruction* entry;
    const Instruction* beforeFirstStatement;  // stands for a statement in the procedure's first line
    int32_t localBytes = 0;                   // behind them the working stack begins
    int32_t descriptorsStart = 0;             // frame offset of the procedure's descriptors
    std::atomic<int32_t> stackNeed{0};        // from a caller's stack top to the end of the working stack
    std::vector<int32_t> counterSlots;        // frame offsets of the addresses that For loops keep
    VariableLayout frameVariables;            // those that need more than to begin as zeros and be forgotten
    bool initialisesLocals = false;
    bool releasesLocals = false;

private:
    friend class CodePreparer;
    friend class CodeVerifier;

    static constexpr uint8_t instructionStart = 1;
    static constexpr uint8_t jumpTarget = 2;
    static constexpr int16_t unknownDepth = -1;

    struct OpenJump {
        Instruction* instruction;
        uint32_t target;
    };

    void Scan();
    void ScanOperands(uint32_t offset);
    void MarkTarget(uint32_t wordOffset);
    void ResolveRecordOffset(uint32_t offset);
    void ReadEnter();
    void NoteLoops();

    // Results of the verification: whether Variants on the working stack need Strings of their own, as their
    // variables are changed; and by the offsets of instructions, the number of subscripts of a fixed array's
    // element, and the place in the frame where an address is kept.
    bool ownsVariants = false;
    std::map<uint32_t, uint8_t> subscripts;
    std::map<uint32_t, int32_t> keptAddresses;

    std::unique_ptr<CodeVerifier> verifier;  // while the code may call other modules
    mutable std::mutex mutex;
    uint32_t start = 0;  // of the instructions behind ENTER
    int32_t workingBytes = frameReserve;
    std::deque<Block> blocks;
    std::deque<NativeCall> nativeCalls;  // instructions point at them
    std::vector<ORX_BSTR> literals;      // as Variants have them
    std::vector<OpenJump> openJumps;
    std::vector<Instruction*> byOffset;
    std::vector<uint8_t> marks;
    std::vector<int16_t> depths;  // cells on the working stack at jump targets
    // Those of them that stand for the characters of the Strings whose addresses they hold.
    std::map<uint32_t, std::vector<int32_t>> texts;
};
