#pragma once

#include "core/codes/opcodes.h"

class orxInterpreter;
class orxLock;

// The lock that guards a variable shared with other threads, by its selector; null when there is none.
orxLock* orxSelectedLock(orxInterpreter& interpreter, uint16_t selector);

// Holds it for as long as this object lives.
class orxStatementLock {
public:
    orxStatementLock(orxInterpreter& interpreter, uint16_t selector);
    ~orxStatementLock();
    orxStatementLock(const orxStatementLock&) = delete;

private:
    orxLock* lock;
};
