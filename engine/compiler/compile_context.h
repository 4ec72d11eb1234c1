#pragma once

#include "compiler/compiler_part.h"
#include "core/instance/context.h"

// Stands for the compile towards the host's callbacks and the evaluation of constant expressions.
class CompileContext : public orxContext, private CompilerPart {
public:
    explicit CompileContext(Parser& owner) : CompilerPart(owner) {}

    orxInstance* Instance() override;
    orxHeap& Heap() override;
    ErrorSink& Errors() override;
    void RaiseStoredError() override;  // as an error of the compile
};
