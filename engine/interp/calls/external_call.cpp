/*
 * Enters procedures of other modules from the interpreter. A call gets the module, finds the
 * procedure by name, checks its signature, and continues at the entry that Interpreter::Call
 * returns. Running a module as a statement enters its MAIN instead: the module's handle goes on
 * the stack and the thread gets a new command line. The routine for RESTORE_CMD later pops that
 * handle and ends the module, so the two opcodes have to come in pairs.
 */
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

// Calls of procedures in other modules, which are loaded by the first call.

static ModuleUse useExternal(Interpreter& interpreter, uint16_t number) {
    Module& caller = interpreter.activation->code->module;
    return interpreter.CallOut([&] { return useExternalModule(interpreter.instance, caller, number); });
}

static uint16_t findCalledProcedure(Interpreter& interpreter, const Module& module,
                                    ExternalFunction& function) {
    // Held over both search and store, so that a number found by one thread is complete before
    // another uses it.
    LockGuard guard(interpreter.instance.moduleLock);
    if (function.procedure != ExternalFunction::unresolved) return function.procedure;
    int number = findProcedure(interpreter.instance, module, function.name);
    // A private procedure is reported as if it didn't exist.
    if (number == noProcedure || module.procedures[size_t(number)].flags & ModuleProcedure::isPrivate) {
        throw orxError(Message::ExternalProcedureNotFound);
    }
    if (module.procedures[size_t(number)].signature != function.signature)
        throw orxError(Message::ExternalProcedureMismatch);
    // Stored after both checks have passed, so later calls skip them, while a failed call searches
    // again.
    return function.procedure = uint16_t(number);
}

static const Instruction* callProcedure(Stack& stack, uint16_t classHandle, void* object, int operandBytes) {
    Interpreter& interpreter = stack.interpreter;
    Module& caller = interpreter.activation->code->module;
    if (stack.Word() >= caller.externalFunctions.size()) throw orxError(Message::BadModuleFormat);
    ExternalFunction& function = caller.externalFunctions[stack.Word()];
    ModuleUse module = useExternal(interpreter, function.externalModule);
    // A plain call passes 0 and a method call the handle of its class, so neither can enter a
    // module of the other kind.
    if (module->classHandle != classHandle) throw orxError(Message::ExternalProcedureNotFound);
    uint16_t procedure = findCalledProcedure(interpreter, *module, function);
    constexpr uint32_t opcodeBytes = 2;
    // The operands start behind the two-byte opcode: with operands at offset 102, the call itself
    // is at 100.
    interpreter.activation->code->VerifyExternalCall(stack.OperandsOffset() - opcodeBytes, *module,
                                                     procedure);

    // Keeps the old top for the callee, while the caller's stack drops by one cell for each
    // parameter, so that the arguments are already gone from it on return.
    uint8_t* arguments = stack.top;
    stack.top -= module->procedures[procedure].parameterTypes.size() * cellSize;
    // Has to be stored before Call, after which the callee's activation is the current one.
    interpreter.activation->next = stack.GoOnBehind(operandBytes);
    return interpreter.Call(std::move(module), procedure, object, arguments);
}

static const Instruction* callExternal(Stack& stack) {
    return callProcedure(stack, 0, nullptr, 2);
}

static const Instruction* callMethod(Stack& stack) {
    // The object lies above the arguments and must come off first, or callProcedure would take it
    // for one of them.
    void* object = stack.PopAddress();
    return callProcedure(stack, stack.interpreter.activation->code->module.ClassHandle(stack.Word(2)), object,
                         4);
}

// ---- A statement that names another module runs its MAIN, with a text as its command line

// A name without a module, as the compiler takes an unknown procedure for a module.
static ModuleUse useNamedModule(Interpreter& interpreter, uint16_t number) try {
    return useExternal(interpreter, number);
} catch (orxError& error) {
    const Module& caller = interpreter.activation->code->module;
    // The number may itself be the reason for the error, so it is checked before it is used as an
    // index.
    const std::string name =
        number < caller.externalModules.size() ? caller.externalModules[number].name : "";
    // The longer text is given only when the caller has a procedure of that name; otherwise the
    // error goes on unchanged.
    if (error.code == Message::FileNotFound &&
        findProcedure(interpreter.instance, caller, name) != noProcedure)
        error.text = "File '" + name + "' not found. The procedure " + name +
                     " stands below its call: move it up, or Declare it above";
    throw;
}

static const Instruction* runModule(Stack& stack) {
    Interpreter& interpreter = stack.interpreter;
    std::string commandLine(textOf(*stack.PopAddress<ORX_DESCR>()));
    ModuleUse module = useNamedModule(interpreter, stack.Word());
    int procedure = findProcedure(interpreter.instance, *module, "MAIN");
    if (procedure == noProcedure) throw orxError(Message::ModuleWithoutMain);
    // No arguments are passed to MAIN, so one with parameters can't be entered.
    if (!module->procedures[size_t(procedure)].parameterTypes.empty())
        throw orxError(Message::ExternalProcedureMismatch);
    // Lies beneath whatever MAIN puts on the stack, and waits there for endModule.
    stack.Push<ORX_MODULE>(module->handle);
    void* object = module->IsClassModule() ? interpreter.activation->object : nullptr;
    interpreter.activation->next = stack.instruction + 1;
    const Instruction* entry = interpreter.Call(std::move(module), uint16_t(procedure), object, stack.top);
    // The current activation is now that of MAIN. It keeps the outer command line, and
    // needsCleanUp marks that it has something to put in order at its end.
    interpreter.activation->outerCommandLine =
        std::make_unique<std::string>(std::exchange(interpreter.thread.commandLine, std::move(commandLine)));
    interpreter.activation->needsCleanUp = true;
    return entry;
}

// Unloads a module that was loaded for this run, unless the host has a callback for it.
static void endModule(Stack& stack) {
    orxInstance& instance = stack.interpreter.instance;
    auto handle = stack.Pop<ORX_MODULE>();
    stack.interpreter.CallOut([&] {
        LoadGuard guard(instance);
        Module* module = findModule(instance, handle);
        // The stack holds a handle and not a pointer, as the module may have been unloaded in the
        // meantime; there is nothing left to do then.
        if (!module) return;
        // A module with break points stays loaded and loses just its data.
        if (moduleHasBreakPoints(instance, *module))
            clearModuleData(instance, *module);
        else
            unloadModule(instance, *module);
    });
}

static constexpr Routine calling(Opcode opcode, const Instruction* (*control)(Stack& stack),
                                 ResultPlace result = ResultPlace::Unknown) {
    return {opcode, 0, 0, nullptr, control, result};
}

static const Routines family{
    calling(Opcode::CALLX, callExternal),
    calling(Opcode::CALLXM, callMethod),
    {Opcode::RUN_IMPLICIT, 1, 1, nullptr, runModule},
    {Opcode::RESTORE_CMD, 1, 0, endModule},
};
