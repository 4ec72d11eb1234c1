#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"

// Cuts the source into tokens.
class orxScanner : public orxCompilerPart {
public:
    explicit orxScanner(orxParser& owner);

    int NextToken(orxOperand& value);  // 0 at the end of the input
    uint32_t Line() const { return line; }
    std::string_view TokenText() const { return text; }  // of a LABEL, without its colon
    std::string_view StringLiteral() const { return literal; }

    void Restart(uint32_t firstLine);  // another file begins or goes on

private:
    uint32_t line = 1;
    std::string text, literal;
};
