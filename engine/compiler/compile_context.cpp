#include "compiler/compile_context.h"

#include "compiler/parser.h"

orxInstance* orxCompileContext::Instance() {
    return &compiler.instance;
}

orxHeap& orxCompileContext::Heap() {
    return compiler.instance.Heap();
}

orxErrorSink& orxCompileContext::Errors() {
    return compiler.errors;
}

void orxCompileContext::RaiseStoredError() {
    if (!HasError()) return;
    orxStoredError error = TakeError();
    if (error.text.empty())
        compiler.errors.Raise(error.code);
    else
        compiler.errors.RaiseArgs(error.code, error.text.c_str());
}
