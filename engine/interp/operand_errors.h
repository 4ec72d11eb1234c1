#pragma once

#include <string>

class FailedInstruction;

// Why the values with which an instruction has failed can't be worked with. Empty where nothing tells.
std::string aboutOverflow(const FailedInstruction& at);
std::string aboutNull(const FailedInstruction& at);
std::string aboutMismatch(const FailedInstruction& at);
std::string aboutDivision(const FailedInstruction& at);
std::string aboutElement(const FailedInstruction& at);
