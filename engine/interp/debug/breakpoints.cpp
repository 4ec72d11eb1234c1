/*
 * Keeps an instance's breakpoints by number and plants them in the code of its procedures. The
 * number is the index in the list, and an entry without a module is unused. Setting one first
 * finds the statement for a line, then replaces the entry and changes the code under
 * breakpointLock. If a procedure is not prepared yet, only the entry is made, and applyBreakPoints
 * plants it later.
 */
#include "interp/debug/breakpoints.h"

#include <algorithm>

#include "core/codes/opcodes.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "interp/code/prepared_code.h"
#include "interp/modules/module_manager.h"

// Creates the list at its first use. The caller must hold breakpointLock.
static std::vector<InstanceBreakpoints::Entry>& entriesOf(orxInstance& instance) {
    if (!instance.breakpoints) instance.breakpoints = new InstanceBreakpoints;
    return instance.breakpoints->entries;
}

static ORX_ERROR forgetAll(orxInstance& instance) {
    // The pointer becomes null, so a later use begins with an empty list.
    delete std::exchange(instance.breakpoints, nullptr);
    return 0;
}
static const InstanceStep stopStep(InstanceMoment::StopModules, forgetAll);

// ---- In the code

static void plant(const InstanceBreakpoints::Entry& entry, bool planted) {
    PreparedCode* code = entry.module->procedures[entry.procedure].prepared.get();
    // Without prepared code there is nothing to change yet.
    if (code) code->SetBreakpoint(entry.statement, planted);
}

// Removes a breakpoint, unless another number has the same statement.
static void remove(std::vector<InstanceBreakpoints::Entry>& entries, InstanceBreakpoints::Entry& removed) {
    // The entry is emptied before the search, or it would find itself and count as shared.
    InstanceBreakpoints::Entry old = std::exchange(removed, {});
    if (!old.module) return;
    bool isShared = std::ranges::any_of(entries, [&](const InstanceBreakpoints::Entry& other) {
        return other.module == old.module && other.procedure == old.procedure &&
               other.statement == old.statement;
    });
    if (!isShared) plant(old, false);
}

// Only unused entries at the end can go, as the others keep the numbers behind them in place. With
// 0 and 3 in use, removing 3 leaves a list of one entry.
static void dropUnused(std::vector<InstanceBreakpoints::Entry>& entries) {
    while (!entries.empty() && !entries.back().module) entries.pop_back();
}

// Has an effect only once the procedure's prepared code is stored in the module.
void applyBreakPoints(orxInstance& instance, Module& module, uint16_t procedure) {
    LockGuard guard(instance.breakpointLock);
    for (const InstanceBreakpoints::Entry& entry : entriesOf(instance))
        if (entry.module == &module && entry.procedure == procedure) plant(entry, true);
}

bool moduleHasBreakPoints(orxInstance& instance, const Module& module) {
    LockGuard guard(instance.breakpointLock);
    return std::ranges::any_of(entriesOf(instance),
                               [&](const auto& entry) { return entry.module == &module; });
}

void removeModuleBreakPoints(orxInstance& instance, const Module& module) {
    LockGuard guard(instance.breakpointLock);
    for (InstanceBreakpoints::Entry& entry : entriesOf(instance))
        if (entry.module == &module) entry = {};
    dropUnused(entriesOf(instance));
}

// ---- By line

// The line of an ElseIf has two statements: a jump that ends the branch above, and the condition.
static uint32_t conditionBehind(const PreparedCode& code, uint32_t statement) {
    // Looks at a fixed pattern: the statement, directly behind it a jump, and directly behind that
    // another statement.
    const uint32_t jump = statement + opcodeLength(Opcode::STATEMENT);
    const uint32_t next = jump + opcodeLength(Opcode::JUMP);
    auto operandOf = [&](uint32_t offset) { return readAt<int16_t>(code.pcode + offset + 2); };
    auto jumps = [&](uint32_t offset) {
        const Opcode opcode{readAt<uint16_t>(code.pcode + offset)};
        return opcode == Opcode::JUMP || opcode == Opcode::JUMPIF_FALSE;
    };
    // The jump that ends a branch leads forwards, so its distance is positive. The check of the
    // size comes first, because the operands are read from the code.
    const bool endsBranch = next < code.size && jumps(jump) && operandOf(jump) > 0;
    // The operand of a statement is its line, so the last comparison requires both to be in the
    // same line.
    if (!endsBranch || code.StatementFrom(jump) != next || operandOf(next) != operandOf(statement))
        return statement;
    // Two statements in one line can look the same, as with a GoTo before a colon. It is an ElseIf
    // only if an earlier jump, that of the condition above, leads to the second statement: one at
    // 20, 4 bytes long and with the operand 36, leads to 60.
    for (uint32_t offset = 0; offset < statement;
         offset += instructionLength(code.pcode + offset, code.size - offset)) {
        if (jumps(offset) && offset + opcodeLength(Opcode::JUMP) + operandOf(offset) == next) return next;
    }
    return statement;
}

// The statement that begins in a line, or with `mayMove` the next one of the same procedure.
static InstanceBreakpoints::Entry find(orxInstance& instance, const ORX_BREAKPOINT& place, bool mayMove) {
    Module* module = findModule(instance, place.module);
    if (!module) throw orxError(Message::InvalidModuleHandle);
    auto procedure = std::ranges::find_if(module->procedures, [&](const ModuleProcedure& candidate) {
        return candidate.firstLine <= place.line && place.line <= candidate.lastLine;
    });
    if (procedure == module->procedures.end()) throw orxError(Message::NoStatementForBreakpoint);
    uint16_t number = uint16_t(procedure - module->procedures.begin());
    const PreparedCode& code = getProcCode(instance, *module, number);
    uint16_t wanted = uint16_t(place.line - procedure->firstLine);
    for (uint32_t offset = code.StatementFrom(0); offset < code.size;) {
        uint16_t line = readAt<uint16_t>(code.pcode + offset + 2);
        if (line == wanted || (line > wanted && mayMove)) {
            InstanceBreakpoints::Entry found{module, number, uint16_t(conditionBehind(code, offset)), place};
            // Keeps the line that was really found, so OrxGetBreakPoint reports where a moved
            // breakpoint is.
            found.place.line = uint16_t(procedure->firstLine + line);
            return found;
        }
        if (line > wanted) break;
        offset = code.StatementFrom(offset + opcodeLength(Opcode::STATEMENT));
    }
    throw orxError(Message::NoStatementForBreakpoint);
}

// To clear a breakpoint, the place is not read. If no statement is found for a new one, the old
// breakpoint of that number stays, as nothing has been changed by then.
ORX_ERROR OrxSetBreakPoint(orxInstance* instance, int16_t number, const ORX_BREAKPOINT* breakpoint, uint16_t,
                           uint16_t flags) {
    constexpr uint16_t clears = 1, mayMove = 2;
    if (number < 0 || number >= InstanceBreakpoints::capacity) return Message::NoSuchBreakpoint;
    return resultOf([&] {
        // Reading the code takes the modules' lock, which comes before that of the breakpoints.
        InstanceBreakpoints::Entry made;
        if (!(flags & clears)) made = find(*instance, *breakpoint, flags & mayMove);
        LockGuard guard(instance->breakpointLock);
        std::vector<InstanceBreakpoints::Entry>& entries = entriesOf(*instance);
        if (size_t(number) >= entries.size()) {
            if (flags & clears) return Message::NoSuchBreakpoint;
            // The numbers between become unused entries: setting 5 in a list of two makes it six
            // long.
            entries.resize(size_t(number) + 1);
        }
        // The old breakpoint goes before the new one is planted. If both have the same statement,
        // the other order would take the new one out of the code again.
        remove(entries, entries[size_t(number)]);
        if (made.module) {
            entries[size_t(number)] = made;
            plant(made, true);
        }
        dropUnused(entries);
        return ORX_ERROR{0};
    });
}

// A number behind the end of the list and an unused one within it give different errors. The place
// returned is the one that find settled on.
ORX_ERROR OrxGetBreakPoint(orxInstance* instance, int16_t number, ORX_BREAKPOINT* breakpoint, uint16_t) {
    LockGuard guard(instance->breakpointLock);
    const std::vector<InstanceBreakpoints::Entry>& entries = entriesOf(*instance);
    if (number < 0 || size_t(number) >= entries.size()) return Message::NoSuchBreakpoint;
    if (!entries[size_t(number)].module) return Message::UnusedBreakpoint;
    *breakpoint = entries[size_t(number)].place;
    return 0;
}
