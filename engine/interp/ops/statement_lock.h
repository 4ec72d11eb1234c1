#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "core/codes/opcodes.h"
#include "core/memory/cells.h"

class orxInterpreter;
class orxLock;

// The lock that guards a variable shared with other threads, by its selector; null when there is none.
orxLock* orxSelectedLock(const orxInterpreter& interpreter, uint16_t selector);

// All locks of variables that the running procedure can reach.
std::vector<orxLock*> orxKnownLocks(const orxInterpreter& interpreter);

// What the operands of a MAKE_LOCKLIST name, in the order of the arguments.
inline std::span<const uint8_t> orxLockSelectors(const uint8_t* operands) {
    constexpr int instructionStart = 4;  // the length counts the opcode and itself
    if (!operands) return {};
    int count = orxRead<uint16_t>(operands) - instructionStart;
    return {operands + sizeof(uint16_t), size_t(std::max(count, 0))};
}

// Holds it for as long as this object lives.
class orxStatementLock {
public:
    orxStatementLock(orxInterpreter& interpreter, uint16_t selector);
    ~orxStatementLock();
    orxStatementLock(const orxStatementLock&) = delete;

private:
    orxLock* lock;
};
