/*
 * Compiles For and Next into an enter and a next instruction that share hidden slots for step and
 * limit. Push opens a record on the `innermost` stack, BeginForVariable finds the control variable
 * and leaves its address on the stack, and EmitForEnter writes the entry with an exit jump still
 * open. EmitNext writes the closing instruction, patches both jumps and pops the record. Push has
 * to come first, because BeginForVariable and EmitForEnter use `innermost` without testing it.
 */
#include "compiler/emit/for_loops.h"

#include <utility>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/variable_symbol.h"

namespace {

struct LoopOpcodes {
    Opcode enter, next;
};

LoopOpcodes opcodesOf(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::Integer: return {Opcode::FOR_ENTER_I, Opcode::FOR_NEXT_I};
        case TypeCode::Long: return {Opcode::FOR_ENTER_L, Opcode::FOR_NEXT_L};
        case TypeCode::Single: return {Opcode::FOR_ENTER_F, Opcode::FOR_NEXT_F};
        case TypeCode::Double: return {Opcode::FOR_ENTER_D, Opcode::FOR_NEXT_D};
        case TypeCode::Currency: return {Opcode::FOR_ENTER_C, Opcode::FOR_NEXT_C};
        default: return {Opcode::FOR_ENTER_V, Opcode::FOR_NEXT_V};
    }
}

// The loop instructions know Variants and numbers; a Date variable has neither form.
bool canControlLoop(const Symbol& symbol) {
    if (symbol.kind == SymbolKind::Procedure || symbol.kind == SymbolKind::Type) return false;
    if (symbol.type & ORX_DATATYPE_ARRAY) return false;
    TypeCode code = typeCodeOf(symbol.type);
    // A Date let through here would get the Variant instructions, by the default case of
    // opcodesOf.
    return code == TypeCode::Variant || (isNumericType(code) && code != TypeCode::Date);
}

}  // namespace

void ForLoops::Push() {
    ForRecord* record = compiler.arena.New<ForRecord>();
    record->line = compiler.scanner.LinesRead();
    // The label number is also the id that CurrentBlockId gives for this loop, so it must differ
    // from loop to loop.
    record->exitLabel = compiler.jumps.NextLabelNumber();
    record->outer = innermost;
    innermost = record;
}

void ForLoops::Pop() {
    innermost = innermost->outer;
}

VariableSymbol* ForLoops::BeginForVariable(const char* name, ORX_DATATYPE suffixType) {
    Symbol* symbol = lookupSymbol(name, compiler.instance);
    if (!symbol) symbol = compiler.declarations.DeclareImplicit(name, suffixType);
    if (!symbol || !canControlLoop(*symbol)) {
        compiler.errors.RaiseError(Message::InvalidForVariable, name);
        return nullptr;
    }
    auto* variable = static_cast<VariableSymbol*>(symbol);
    // Starts at the outer record, since the new one has no variable yet. For i inside For i is
    // reported here, but compiling goes on so that the matching Next still finds its loop.
    for (const ForRecord* outer = innermost->outer; outer; outer = outer->outer)
        if (outer->variable == variable) compiler.errors.RaiseError(Message::ForVariableReused);
    innermost->variable = variable;
    // The flag for optional parameters is dropped, so the hidden step and limit get the plain
    // type.
    innermost->loopType = variable->type & ~ORX_DATATYPE_OPTIONAL;
    if (variable->kind == SymbolKind::Constant) {
        compiler.errors.RaiseError(Message::InvalidForVariable, name);
        return variable;
    }
    compiler.variables.UseVariable(*variable);
    // The counter keeps its frame slot when an outer loop reaches this For again, so emitted code
    // clears it at each start instead of relying on a fresh frame.
    innermost->counterSlot = compiler.storage.AllocateLocal(ORX_DATATYPE_LONG);
    compiler.variables.EmitAddress(StorageKind::Local, ORX_DATATYPE_LONG, innermost->counterSlot);
    compiler.code.Emit(Opcode::CLEARA);
    compiler.variables.PushSymbolAddress(*variable);
    return variable;
}

// Hidden locals and not temporaries: they keep their values from statement to statement.
uint16_t ForLoops::HiddenSlot(ORX_DATATYPE type) {
    if (typeCodeOf(type) != TypeCode::Variant) return compiler.storage.AllocateLocal(type);
    // A Variant is declared and registered like a named variable, as FrameStorage does for its
    // pooled Variants. Other types need only their bytes in the frame.
    VariableSymbol* hidden =
        compiler.declarations.DeclareVariable("_", 0, type, nullptr, LocalStorage::Automatic);
    compiler.image.RegisterVariable(*hidden);
    return hidden->offset;
}

void ForLoops::EmitForEnter() {
    ForRecord& loop = *innermost;
    // Shortening the statement later would move the code behind it, and the offsets kept below
    // would be wrong.
    compiler.code.OptimizeStatement();
    // The variable was refused. The body is still compiled, and this jump leads past it to the
    // label that EmitNext defines.
    if (!loop.loopType) {
        compiler.jumps.EmitJumpToNumberedLabel(nullptr, Opcode::JUMP, loop.exitLabel);
        return;
    }
    loop.stepSlot = HiddenSlot(loop.loopType);
    loop.limitSlot = HiddenSlot(loop.loopType);
    loop.lockId = VariableCode::LockIdOf(*loop.variable);
    compiler.code.Emit(opcodesOf(loop.loopType).enter, loop.stepSlot, loop.limitSlot);
    compiler.code.EmitWord(loop.lockId);
    // A placeholder: the end of the loop is known only in EmitNext. The body starts right behind
    // this word.
    loop.exitJump = compiler.code.EmitWord(0);
    loop.bodyStart = compiler.code.Offset();
}

void ForLoops::EmitNext(const char* name) {
    if (!innermost) {
        compiler.errors.RaiseError(Message::NextWithoutFor);
        return;
    }
    ForRecord& loop = *innermost;
    // A refused For has no variable to compare with. After a mismatch the innermost loop is closed
    // all the same, which keeps the nesting in step.
    if (name && loop.variable && !compiler.SameName(loop.variable->name, name))
        compiler.errors.RaiseError(Message::NextDoesNotMatchFor, name, loop.variable->name);
    if (loop.loopType) {
        compiler.code.Emit(opcodesOf(loop.loopType).next, loop.counterSlot, loop.stepSlot);
        compiler.code.EmitWord(loop.limitSlot);
        compiler.code.EmitWord(loop.lockId);
        uint16_t back = compiler.code.EmitWord(0);
        compiler.jumps.PatchJump(back, loop.bodyStart);
        // The exit lands behind the whole next instruction, so its operands have to be written
        // first.
        compiler.jumps.PatchJump(loop.exitJump, compiler.code.Offset());
    }
    compiler.code.OptimizeStatement();
    // Defined for a refused For too, because the jump in EmitForEnter needs its target.
    compiler.jumps.DefineNumberedLabel(loop.exitLabel, compiler.code.Offset());
    Pop();
}

void ForLoops::CheckSameBlock(int32_t idAtStart) {
    // If a block starts inside loop 7 and opens loop 8 without its Next, the ids at its end are 7
    // and 8. A Next in the block that closes loop 7 itself is caught the same way.
    if (idAtStart != CurrentBlockId()) compiler.errors.RaiseError(Message::ForAndNextInDifferentBlocks);
}
