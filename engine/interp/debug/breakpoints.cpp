#include "interp/debug/breakpoints.h"

#include <algorithm>

#include "core/codes/opcodes.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "interp/code/prepared_code.h"
#include "interp/modules/module_manager.h"

static std::vector<orxBreakpoints::Entry>& entriesOf(orxInstance& instance) {
    if (!instance.breakpoints) instance.breakpoints = new orxBreakpoints;
    return instance.breakpoints->entries;
}

static ORX_ERROR forgetAll(orxInstance& instance) {
    delete std::exchange(instance.breakpoints, nullptr);
    return 0;
}
static const orxInstanceStep stopStep(orxInstanceMoment::StopModules, forgetAll);

// ---- In the code

static void plant(const orxBreakpoints::Entry& entry, bool planted) {
    orxPreparedCode* code = entry.module->procedures[entry.procedure].prepared.get();
    if (code) code->SetBreakpoint(entry.statement, planted);
}

// Takes a breakpoint away. Its statement stays planted while another number names it.
static void remove(std::vector<orxBreakpoints::Entry>& entries, orxBreakpoints::Entry& removed) {
    orxBreakpoints::Entry old = std::exchange(removed, {});
    if (!old.module) return;
    bool isShared = std::ranges::any_of(entries, [&](const orxBreakpoints::Entry& other) {
        return other.module == old.module && other.procedure == old.procedure &&
               other.statement == old.statement;
    });
    if (!isShared) plant(old, false);
}

static void dropUnused(std::vector<orxBreakpoints::Entry>& entries) {
    while (!entries.empty() && !entries.back().module) entries.pop_back();
}

void orxApplyBreakPoints(orxInstance& instance, orxModule& module, uint16_t procedure) {
    orxLockGuard guard(instance.breakpointLock);
    for (const orxBreakpoints::Entry& entry : entriesOf(instance))
        if (entry.module == &module && entry.procedure == procedure) plant(entry, true);
}

bool orxModuleHasBreakPoints(orxInstance& instance, const orxModule& module) {
    orxLockGuard guard(instance.breakpointLock);
    return std::ranges::any_of(entriesOf(instance),
                               [&](const auto& entry) { return entry.module == &module; });
}

void orxRemoveModuleBreakPoints(orxInstance& instance, const orxModule& module) {
    orxLockGuard guard(instance.breakpointLock);
    for (orxBreakpoints::Entry& entry : entriesOf(instance))
        if (entry.module == &module) entry = {};
    dropUnused(entriesOf(instance));
}

// ---- By line

// The statement that begins in a line, or with `mayMove` the next one of the same procedure.
static orxBreakpoints::Entry find(orxInstance& instance, const ORX_BREAKPOINT& place, bool mayMove) {
    orxModule* module = orxFindModule(instance, place.module);
    if (!module) throw orxError(Message::InvalidModuleHandle);
    auto procedure = std::ranges::find_if(module->procedures, [&](const orxModuleProcedure& candidate) {
        return candidate.firstLine <= place.line && place.line <= candidate.lastLine;
    });
    if (procedure == module->procedures.end()) throw orxError(Message::NoStatementForBreakpoint);
    uint16_t number = uint16_t(procedure - module->procedures.begin());
    const orxPreparedCode& code = orxGetProcCode(instance, *module, number);
    uint16_t wanted = uint16_t(place.line - procedure->firstLine);
    for (uint32_t offset = code.StatementFrom(0); offset < code.size;) {
        uint16_t line = orxRead<uint16_t>(code.pcode + offset + 2);
        if (line == wanted || (line > wanted && mayMove)) {
            orxBreakpoints::Entry found{module, number, uint16_t(offset), place};
            found.place.line = uint16_t(procedure->firstLine + line);
            return found;
        }
        if (line > wanted) break;
        offset = code.StatementFrom(offset + orxOpcodeLength(orxOpcode::STATEMENT));
    }
    throw orxError(Message::NoStatementForBreakpoint);
}

ORX_ERROR OrxSetBreakPoint(orxInstance* instance, int16_t number, const ORX_BREAKPOINT* breakpoint, uint16_t,
                           uint16_t flags) {
    constexpr uint16_t clears = 1, mayMove = 2;
    if (number < 0 || number >= orxBreakpoints::capacity) return Message::NoSuchBreakpoint;
    return orxResultOf([&] {
        // The code is read before the breakpoints' lock is taken, which comes behind that of the modules.
        orxBreakpoints::Entry made;
        if (!(flags & clears)) made = find(*instance, *breakpoint, flags & mayMove);
        orxLockGuard guard(instance->breakpointLock);
        std::vector<orxBreakpoints::Entry>& entries = entriesOf(*instance);
        if (size_t(number) >= entries.size()) {
            if (flags & clears) return Message::NoSuchBreakpoint;
            entries.resize(size_t(number) + 1);
        }
        remove(entries, entries[size_t(number)]);
        if (made.module) {
            entries[size_t(number)] = made;
            plant(made, true);
        }
        dropUnused(entries);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetBreakPoint(orxInstance* instance, int16_t number, ORX_BREAKPOINT* breakpoint, uint16_t) {
    orxLockGuard guard(instance->breakpointLock);
    const std::vector<orxBreakpoints::Entry>& entries = entriesOf(*instance);
    if (number < 0 || size_t(number) >= entries.size()) return Message::NoSuchBreakpoint;
    if (!entries[size_t(number)].module) return Message::UnusedBreakpoint;
    *breakpoint = entries[size_t(number)].place;
    return 0;
}
