/*
 * Gives debuggers the variables, calls and statement position of a thread. A Selection first
 * settles which level, module and data block are meant, then collect fills a VariableList from
 * them, and the result is either enumerated or searched for one name. Variables are gathered when
 * an enumeration begins, but their values are addresses into live storage. Calls are copied in
 * full at the beginning. Each enumerator belongs to the host until the matching end function
 * deletes it.
 */
#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "interp/debug/variable_list.h"
#include "interp/interpreter.h"
#include "interp/modules/module_data.h"
#include "interp/modules/module_manager.h"
#include "platform/letter_case.h"

// Functions for debuggers about the variables and calls of a thread.

static constexpr uint16_t ofProcedures =
    ORX_VARS_LOCALS | ORX_VARS_CALLERS_LOCALS | ORX_VARS_PARAMETERS | ORX_VARS_CALLERS_PARAMETERS;

namespace {

// The procedure or module whose variables are enumerated.
class Selection {
public:
    // Throws for invalid arguments.
    Selection(orxThread& thread, ORX_MODULE handle, uint16_t flags, int16_t askedLevel, void* object)
        : interpreter(*thread.interpreter) {
        // Levels and frames can be read only while the thread stands still, so a busy thread is
        // refused before Depth is asked.
        bool isStill = interpreter.WithPlace([](bool standsStill) { return standsStill; });
        if (!isStill) throw orxError(Message::ThreadIsBusy);
        int depth = interpreter.Depth();
        if (askedLevel < 0 || askedLevel > depth) throw orxError(Message::NoSuchFrameLevel);
        // Level 0 asks for the innermost procedure. With a depth of 3, 0 and 3 select the same
        // one, and 4 is refused above.
        level = askedLevel ? askedLevel : depth;
        constexpr uint16_t aboutModule = ORX_VARS_MODULE | ORX_VARS_DECLARED_GLOBALS;
        // The handle counts if only module matters are asked for or if nothing runs. A level given
        // by the host takes precedence: then the module is that of the procedure there and the
        // handle is ignored. At depth 0 no such level gets past the check above, so the other
        // branch always finds a running procedure.
        bool isNamed = (flags & aboutModule && !(flags & ofProcedures)) || depth == 0;
        if (isNamed && !askedLevel) {
            module = findModule(thread.instance, handle);
            if (!module) throw orxError(Message::InvalidModuleHandle);
            if (ORX_ERROR error = getModuleDataBlock(thread, *module, object, data)) throw orxError(error);
        } else {
            const Activation& selected = interpreter.activations[size_t(level)];
            module = &selected.code->module;
            data = selected.moduleData;
        }
        // A module without data is an error only if its variables are asked for and it has some.
        if (flags & ORX_VARS_MODULE && !data && !module->variables.variables.empty())
            throw orxError(Message::ModuleDataNotInitialized);
    }

    Interpreter& interpreter;
    int level;  // 0 when no procedure runs
    Module* module;
    uint8_t* data = nullptr;
};

}  // namespace

// ---- Variables

class orxVarEnumerator {
public:
    explicit orxVarEnumerator(orxThread& thread) : instance(thread.instance), list(thread) {}

    orxInstance& instance;
    VariableList list;
    size_t next = 0;
};

// Goes from the selected level outwards. At level 3, with the flags for parameters and for
// callers' locals, it adds the parameters of 3, then the locals of 2 and of 1. Module variables
// follow. The order matters to OrxGetVarInfoObject, which takes the first match, so a local hides
// a module variable of the same name.
static void collect(VariableList& list, const Selection& selection, uint16_t flags) {
    for (int level = selection.level; level > 0; level--) {
        bool isFirst = level == selection.level;
        if (flags & (isFirst ? ORX_VARS_PARAMETERS : ORX_VARS_CALLERS_PARAMETERS)) list.AddParameters(level);
        if (flags & (isFirst ? ORX_VARS_LOCALS : ORX_VARS_CALLERS_LOCALS)) list.AddLocals(level);
    }
    if (flags & ORX_VARS_MODULE) list.AddModuleVariables(*selection.module, selection.data);
    if (flags & ORX_VARS_DECLARED_GLOBALS) list.AddDeclaredGlobals(*selection.module);
}

ORX_ERROR OrxBeginEnumVarObject(orxThread* thread, ORX_MODULE module, uint16_t flags, int16_t level,
                                orxVarEnumerator** enumerator, void* object) {
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    return resultOf([&] {
        auto made = std::make_unique<orxVarEnumerator>(*thread);
        // Shared globals need no position in the program. If nothing else but constants is asked
        // for, neither handle nor level is checked, and the thread may be busy.
        bool onlyGlobals = (flags & ~ORX_VARS_CONSTANTS) == ORX_VARS_GLOBALS;
        if (!onlyGlobals) collect(made->list, Selection(*thread, module, flags, level, object), flags);
        if (flags & ORX_VARS_GLOBALS) made->list.AddSharedGlobals();
        // The list is built without regard to constants, which are dropped here unless the flags
        // ask for them. Names that begin with an underscore are never shown.
        std::erase_if(made->list.variables, [&](const ORX_VAR_INFO& variable) {
            bool isLeftOut = variable.scope & ORX_SCOPE_CONSTANT && !(flags & ORX_VARS_CONSTANTS);
            return isLeftOut || variable.name[0] == '_';
        });
        *enumerator = made.release();
        return 0;
    });
}

ORX_ERROR OrxBeginEnumVar(orxThread* thread, ORX_MODULE module, uint16_t flags, int16_t level,
                          orxVarEnumerator** enumerator) {
    return OrxBeginEnumVarObject(thread, module, flags, level, enumerator, nullptr);
}

ORX_ERROR OrxGetNextVar(orxVarEnumerator* enumerator, ORX_VAR_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadVariableInfoSize;
    if (enumerator->next == enumerator->list.variables.size()) return Message::EnumerationCompleted;
    const ORX_VAR_INFO& variable = enumerator->list.variables[enumerator->next];
    // A module may have been unloaded since the enumeration began, and the address would then
    // point into its former data. Shared globals have handle 0 and need no check.
    if (variable.moduleHandle && !findModule(enumerator->instance, variable.moduleHandle))
        return Message::InvalidModuleHandle;
    *info = variable;
    // Moves on only after success, so a call that fails can be repeated for the same variable.
    enumerator->next++;
    return 0;
}

ORX_ERROR OrxEndEnumVar(orxVarEnumerator* enumerator) {
    delete enumerator;
    return 0;
}

ORX_ERROR OrxGetVarInfoObject(orxThread* thread, ORX_MODULE module, const char* name, uint16_t flags,
                              int16_t level, ORX_VAR_INFO* info, uint16_t size, void* object) {
    if (size != sizeof *info) return Message::BadVariableInfoSize;
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    return resultOf([&] {
        // The search leaves out callers' variables and declared globals, though Selection still
        // sees the full flags when it chooses the module.
        constexpr uint16_t searched = ORX_VARS_PARAMETERS | ORX_VARS_LOCALS | ORX_VARS_MODULE;
        VariableList list(*thread);
        collect(list, Selection(*thread, module, flags, level, object), flags & searched);
        // Added last, so that parameters, locals and module variables of the same name are found
        // before a shared global.
        if (flags & ORX_VARS_GLOBALS) list.AddSharedGlobals();
        bool isExact = thread->instance.HasFlag(ORX_INSTANCE_CASE);
        for (const ORX_VAR_INFO& variable : list.variables) {
            std::string_view candidate = variable.name;
            if (isExact ? candidate != name : !platform::equalNoCase(candidate, name)) continue;
            *info = variable;
            return ORX_ERROR{0};
        }
        return Message::VariableNotFound;
    });
}

ORX_ERROR OrxGetVarInfo(orxThread* thread, ORX_MODULE module, const char* name, uint16_t flags, int16_t level,
                        ORX_VAR_INFO* info, uint16_t size) {
    return OrxGetVarInfoObject(thread, module, name, flags, level, info, size, nullptr);
}

// ---- Calls

class orxCallFrameEnumerator {
public:
    std::vector<ORX_CALLFRAME_INFO> calls;  // the outermost first
};

static ORX_CALLFRAME_INFO describe(const Activation& running, int level) {
    const Module& module = running.code->module;
    const ModuleProcedure& procedure = module.procedures[running.code->procedure];
    ORX_CALLFRAME_INFO info{};
    copyText(module.name, info.module, sizeof info.module);
    copyText(procedure.name, info.procedure, sizeof info.procedure);
    info.moduleHandle = module.handle;
    info.procedureIndex = running.code->procedure;
    // The running line counts from the procedure's first: 3 in a procedure that begins at 40 gives
    // 43.
    info.line = uint16_t(procedure.firstLine + running.Line());
    info.level = uint16_t(level);
    info.object = running.object;
    return info;
}

ORX_ERROR OrxBeginEnumCallFrame(orxThread* thread, orxCallFrameEnumerator** enumerator) {
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    auto made = std::make_unique<orxCallFrameEnumerator>();
    const Interpreter& interpreter = *thread->interpreter;
    // A busy thread gives an empty enumeration instead of an error. The calls are copied within
    // WithPlace, so the thread may go on afterwards.
    interpreter.WithPlace([&](bool isStill) {
        for (int level = 1; isStill && level <= interpreter.Depth(); level++)
            made->calls.push_back(describe(interpreter.activations[size_t(level)], level));
    });
    *enumerator = made.release();
    return 0;
}

ORX_ERROR OrxGetNextCallFrame(orxCallFrameEnumerator* enumerator, ORX_CALLFRAME_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadCallFrameInfoSize;
    // Taking from the back hands out the innermost call first: levels 3, 2, 1.
    if (enumerator->calls.empty()) return Message::EnumerationCompleted;
    *info = enumerator->calls.back();
    enumerator->calls.pop_back();
    return 0;
}

// Unlike the enumeration of calls, this reports a busy thread as an error, and also a thread in
// which no procedure runs.
ORX_ERROR OrxGetStatementOffset(orxThread* thread, int16_t level, uint16_t* offset) {
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    const Interpreter& interpreter = *thread->interpreter;
    // The return type is written out because the plain 0 below would otherwise be deduced as
    // another type than the messages.
    return interpreter.WithPlace([&](bool isStill) -> ORX_ERROR {
        if (!isStill) return Message::ThreadIsBusy;
        const int depth = interpreter.Depth();
        if (depth == 0 || level < 0 || level > depth) return Message::NoSuchFrameLevel;
        const Activation& asked = interpreter.activations[size_t(level ? level : depth)];
        *offset = asked.code->OffsetOf(asked.statement);
        return 0;
    });
}

ORX_ERROR OrxEndEnumCallFrame(orxCallFrameEnumerator* enumerator) {
    delete enumerator;
    return 0;
}
