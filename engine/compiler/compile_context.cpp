#include "compiler/compile_context.h"

#include "compiler/parser.h"

orxInstance* CompileContext::Instance() {
    return &compiler.instance;
}

orxHeap& CompileContext::Heap() {
    return compiler.instance.Heap();
}

ErrorSink& CompileContext::Errors() {
    return compiler.errors;
}

void CompileContext::RaiseStoredError() {
    if (!HasError()) return;
    StoredError error = TakeError();
    if (error.text.empty())
        compiler.errors.Raise(error.code);
    else
        compiler.errors.RaiseArgs(error.code, error.text.c_str());
}
