#pragma once

class orxParser;

// A part of the compiler reaches the other parts through their owner.
class orxCompilerPart {
public:
    explicit orxCompilerPart(orxParser& owner) : compiler(owner) {}
    orxCompilerPart(const orxCompilerPart&) = delete;
    orxCompilerPart& operator=(const orxCompilerPart&) = delete;

protected:
    orxParser& compiler;
};
