#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "interp/debug/breakpoints.h"
#include "interp/interpreter.h"
#include "interp/modules/module_data.h"
#include "interp/modules/module_manager.h"
#include "interp/modules/procedures.h"
#include "interp/ops/routines.h"

// Calls of procedures in other modules, which load when they are first needed.

static orxModuleUse useExternal(orxInterpreter& interpreter, uint16_t number) {
    orxModule& caller = interpreter.activation->code->module;
    return interpreter.CallOut([&] { return orxUseExternalModule(interpreter.instance, caller, number); });
}

static uint16_t findProcedure(orxInterpreter& interpreter, const orxModule& module,
                              orxExternalFunction& function) {
    orxLockGuard guard(interpreter.instance.moduleLock);
    if (function.procedure != orxExternalFunction::unresolved) return function.procedure;
    int number = orxFindProcedure(interpreter.instance, module, function.name);
    if (number == orxNoProcedure || module.procedures[size_t(number)].flags & orxModuleProcedure::isPrivate) {
        throw orxError(Message::ExternalProcedureNotFound);
    }
    if (module.procedures[size_t(number)].signature != function.signature)
        throw orxError(Message::ExternalProcedureMismatch);
    return function.procedure = uint16_t(number);
}

static const orxInstruction* callProcedure(orxStack& stack, uint16_t classHandle, void* object,
                                           int operandBytes) {
    orxInterpreter& interpreter = stack.interpreter;
    orxModule& caller = interpreter.activation->code->module;
    if (stack.Word() >= caller.externalFunctions.size()) throw orxError(Message::BadModuleFormat);
    orxExternalFunction& function = caller.externalFunctions[stack.Word()];
    orxModuleUse module = useExternal(interpreter, function.externalModule);
    if (module->classHandle != classHandle) throw orxError(Message::ExternalProcedureNotFound);
    uint16_t procedure = findProcedure(interpreter, *module, function);
    constexpr uint32_t opcodeBytes = 2;
    interpreter.activation->code->VerifyExternalCall(stack.OperandsOffset() - opcodeBytes, *module,
                                                     procedure);

    uint8_t* arguments = stack.top;
    stack.top -= module->procedures[procedure].parameterTypes.size() * orxCellSize;
    interpreter.activation->next = stack.GoOnBehind(operandBytes);
    return interpreter.Call(std::move(module), procedure, object, arguments);
}

static const orxInstruction* callExternal(orxStack& stack) {
    return callProcedure(stack, 0, nullptr, 2);
}

static const orxInstruction* callMethod(orxStack& stack) {
    void* object = stack.PopAddress();
    return callProcedure(stack, stack.interpreter.activation->code->module.ClassHandle(stack.Word(2)), object,
                         4);
}

// ---- A statement that names another module runs its MAIN, with a text as its command line

static const orxInstruction* runModule(orxStack& stack) {
    orxInterpreter& interpreter = stack.interpreter;
    std::string commandLine(orxTextOf(*stack.PopAddress<ORX_DESCR>()));
    orxModuleUse module = useExternal(interpreter, stack.Word());
    int procedure = orxFindProcedure(interpreter.instance, *module, "MAIN");
    if (procedure == orxNoProcedure) throw orxError(Message::ModuleWithoutMain);
    if (!module->procedures[size_t(procedure)].parameterTypes.empty())
        throw orxError(Message::ExternalProcedureMismatch);
    stack.Push<ORX_MODULE>(module->handle);
    void* object = module->IsClassModule() ? interpreter.activation->object : nullptr;
    interpreter.activation->next = stack.instruction + 1;
    const orxInstruction* entry = interpreter.Call(std::move(module), uint16_t(procedure), object, stack.top);
    interpreter.activation->outerCommandLine =
        std::make_unique<std::string>(std::exchange(interpreter.thread.commandLine, std::move(commandLine)));
    interpreter.activation->needsCleanUp = true;
    return entry;
}

// The module was there for this run only, unless the host watches it.
static void endModule(orxStack& stack) {
    orxInstance& instance = stack.interpreter.instance;
    auto handle = stack.Pop<ORX_MODULE>();
    stack.interpreter.CallOut([&] {
        orxLoadGuard guard(instance);
        orxModule* module = orxFindModule(instance, handle);
        if (!module) return;
        if (orxModuleHasBreakPoints(instance, *module))
            orxClearModuleData(instance, *module);
        else
            orxUnloadModule(instance, *module);
    });
}

static constexpr orxRoutine calling(orxOpcode opcode, const orxInstruction* (*control)(orxStack& stack),
                                    orxResultPlace result = orxResultPlace::Unknown) {
    return {opcode, 0, 0, nullptr, control, result};
}

static const orxRoutines family{
    calling(orxOpcode::CALLX, callExternal),
    calling(orxOpcode::CALLXM, callMethod),
    {orxOpcode::RUN_IMPLICIT, 1, 1, nullptr, runModule},
    {orxOpcode::RESTORE_CMD, 1, 0, endModule},
};
