#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "core/codes/opcodes.h"
#include "core/memory/cells.h"

class Interpreter;
class ReentrantLock;

// The lock of a shared variable, by its selector, or null.
ReentrantLock* selectedLock(const Interpreter& interpreter, uint16_t selector);

// All locks of variables that the running procedure can reach.
std::vector<ReentrantLock*> knownLocks(const Interpreter& interpreter);

// The selectors in the operands of a MAKE_LOCKLIST, in the order of the arguments.
inline std::span<const uint8_t> lockSelectors(const uint8_t* operands) {
    constexpr int instructionStart = 4;  // the length counts the opcode and itself
    if (!operands) return {};
    int count = readAt<uint16_t>(operands) - instructionStart;
    return {operands + sizeof(uint16_t), size_t(std::max(count, 0))};
}

// Holds the lock as long as this object exists.
class StatementLock {
public:
    StatementLock(Interpreter& interpreter, uint16_t selector);
    ~StatementLock();
    StatementLock(const StatementLock&) = delete;

private:
    ReentrantLock* lock;
};
