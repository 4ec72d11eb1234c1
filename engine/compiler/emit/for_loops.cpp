#include "compiler/emit/for_loops.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/variable_symbol.h"

namespace {

struct LoopOpcodes {
    orxOpcode enter, next;
};

LoopOpcodes OpcodesOf(ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::Integer: return {orxOpcode::FOR_ENTER_I, orxOpcode::FOR_NEXT_I};
        case orxTypeCode::Long: return {orxOpcode::FOR_ENTER_L, orxOpcode::FOR_NEXT_L};
        case orxTypeCode::Single: return {orxOpcode::FOR_ENTER_F, orxOpcode::FOR_NEXT_F};
        case orxTypeCode::Double: return {orxOpcode::FOR_ENTER_D, orxOpcode::FOR_NEXT_D};
        case orxTypeCode::Currency: return {orxOpcode::FOR_ENTER_C, orxOpcode::FOR_NEXT_C};
        default: return {orxOpcode::FOR_ENTER_V, orxOpcode::FOR_NEXT_V};
    }
}

// The loop instructions know Variants and numbers; a Date variable has neither form.
bool CanControlLoop(const orxSymbol& symbol) {
    if (symbol.kind == orxSymbolKind::Procedure || symbol.kind == orxSymbolKind::Type) return false;
    if (symbol.type & ORX_DATATYPE_ARRAY) return false;
    orxTypeCode code = orxTypeCodeOf(symbol.type);
    return code == orxTypeCode::Variant || (orxIsNumericType(code) && code != orxTypeCode::Date);
}

}  // namespace

void orxForLoops::Push() {
    orxForRecord* record = compiler.arena.New<orxForRecord>();
    record->line = compiler.scanner.Line();
    record->outer = innermost;
    innermost = record;
}

void orxForLoops::Pop() {
    innermost = innermost->outer;
}

orxVariableSymbol* orxForLoops::BeginForVariable(const char* name, ORX_DATATYPE suffixType) {
    orxSymbol* symbol = LookupSymbol(name, compiler.instance);
    if (!symbol) symbol = compiler.declarations.DeclareImplicit(name, suffixType);
    if (!symbol || !CanControlLoop(*symbol)) {
        compiler.errors.RaiseError(Message::InvalidForVariable, name);
        Pop();
        return nullptr;
    }
    auto* variable = static_cast<orxVariableSymbol*>(symbol);
    for (const orxForRecord* outer = innermost->outer; outer; outer = outer->outer)
        if (outer->variable == variable) compiler.errors.RaiseError(Message::ForVariableReused);
    innermost->variable = variable;
    innermost->loopType = variable->type & ~ORX_DATATYPE_OPTIONAL;
    if (variable->kind == orxSymbolKind::Constant) {
        compiler.errors.RaiseError(Message::InvalidForVariable, name);
        return variable;
    }
    compiler.variables.UseVariable(*variable);
    innermost->counterSlot = compiler.storage.AllocateLocal(ORX_DATATYPE_LONG);
    compiler.variables.EmitAddress(orxStorageKind::Local, ORX_DATATYPE_LONG, innermost->counterSlot);
    compiler.code.Emit(orxOpcode::CLEARA);
    compiler.variables.PushSymbolAddress(*variable);
    return variable;
}

// Hidden locals and not temporaries: they keep their values from statement to statement.
uint16_t orxForLoops::HiddenSlot(ORX_DATATYPE type) {
    if (orxTypeCodeOf(type) != orxTypeCode::Variant) return compiler.storage.AllocateLocal(type);
    orxVariableSymbol* hidden =
        compiler.declarations.DeclareVariable("_", 0, type, nullptr, orxLocalStorage::Automatic);
    compiler.image.RegisterVariable(*hidden);
    return hidden->offset;
}

void orxForLoops::EmitForEnter() {
    orxForRecord& loop = *innermost;
    compiler.code.OptimizeStatement();
    loop.exitLabel = compiler.jumps.NextLabelNumber();
    if (!loop.loopType) {
        compiler.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, loop.exitLabel);
        return;
    }
    loop.stepSlot = HiddenSlot(loop.loopType);
    loop.limitSlot = HiddenSlot(loop.loopType);
    loop.lockId = orxVariableCode::LockIdOf(*loop.variable);
    compiler.code.Emit(OpcodesOf(loop.loopType).enter, loop.stepSlot, loop.limitSlot);
    compiler.code.EmitWord(loop.lockId);
    loop.exitJump = compiler.code.EmitWord(0);
    loop.bodyStart = compiler.code.Offset();
}

void orxForLoops::EmitNext(const char* name) {
    if (!innermost) {
        compiler.errors.RaiseError(Message::NextWithoutFor);
        return;
    }
    orxForRecord& loop = *innermost;
    if (name && (!loop.variable || !compiler.SameName(loop.variable->name, name)))
        compiler.errors.RaiseError(Message::NextDoesNotMatchFor, name,
                                   loop.variable ? loop.variable->name.c_str() : "unknown");
    if (loop.loopType) {
        compiler.code.Emit(OpcodesOf(loop.loopType).next, loop.counterSlot, loop.stepSlot);
        compiler.code.EmitWord(loop.limitSlot);
        compiler.code.EmitWord(loop.lockId);
        uint16_t back = compiler.code.EmitWord(0);
        compiler.jumps.PatchJump(back, loop.bodyStart);
        compiler.jumps.PatchJump(loop.exitJump, compiler.code.Offset());
    }
    compiler.code.OptimizeStatement();
    compiler.jumps.DefineNumberedLabel(loop.exitLabel, compiler.code.Offset());
    Pop();
}

void orxForLoops::CheckSameBlock(int32_t idAtStart) {
    if (idAtStart != CurrentBlockId()) compiler.errors.RaiseError(Message::ForAndNextInDifferentBlocks);
}
