#pragma once

#include <cstdint>
#include <span>
#include <string>

enum class BuiltinId : uint16_t;

// What the p-code of a statement tells about its error, as the error itself doesn't say which operation
// failed.
class FailedStatement {
public:
    explicit FailedStatement(std::span<const uint8_t> code) : code(code) {}

    bool Calls(BuiltinId routine) const;
    bool TakesWholeNumbers() const;  // it has Mod, "\" or a logical operator for Variants
    std::string AboutOverflow() const;

    static constexpr char wholeNumbers[] =
        "Mod, \\ and logical operators take whole numbers up to 2147483647";

private:
    template <typename Visit>
    void ForEachInstruction(Visit visit) const;

    std::span<const uint8_t> code;
};
