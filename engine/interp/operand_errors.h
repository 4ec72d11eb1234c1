#pragma once

#include <cstdint>
#include <string>

class FailedInstruction;

// The name of a built-in routine in macros. Empty for noBuiltin, and for a routine that several statements
// use.
std::string writtenName(uint32_t builtin);

// Explain an error by the operands of the instruction that raised it. Empty: they don't tell.
std::string aboutOverflow(const FailedInstruction& at);
std::string aboutNull(const FailedInstruction& at);
std::string aboutMismatch(const FailedInstruction& at);
std::string aboutDivision(const FailedInstruction& at);
std::string aboutElement(const FailedInstruction& at);
