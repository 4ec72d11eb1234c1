#pragma once

class Parser;

// A part of the compiler reaches the other parts through their owner.
class CompilerPart {
public:
    explicit CompilerPart(Parser& owner) : compiler(owner) {}
    CompilerPart(const CompilerPart&) = delete;
    CompilerPart& operator=(const CompilerPart&) = delete;

protected:
    Parser& compiler;
};
