#pragma once

#include "compiler/compiler_part.h"
#include "core/instance/context.h"

// Stands for the compile towards the host's callbacks and the evaluation of constant expressions.
class orxCompileContext : public orxContext, private orxCompilerPart {
public:
    explicit orxCompileContext(orxParser& owner) : orxCompilerPart(owner) {}

    orxInstance* Instance() override;
    orxHeap& Heap() override;
    orxErrorSink& Errors() override;
    void RaiseStoredError() override;  // as an error of the compile
};
