/*
 * Puts one fuzz input through a fresh engine and aborts when the engine breaks a promise. An
 * Engine owns an instance whose files, libraries and user input are replaced by callbacks, and its
 * destructor checks that the instance ends without error and leaves no file open. Sources and
 * modules pass through MemoryFiles under fixed names, where compiling leaves the module that
 * running then loads. Macros run inside InThread, which grants a budget that WatchMacro uses up.
 * That budget and the files are static, so there can be one Engine at a time.
 */
#include "fuzz/targets.h"

#include <cstdio>
#include <cstdlib>
#include <string>

#include "core/memory/cells.h"
#include "core/modules/module_format.h"
#include "core/orx.h"
#include "fuzz/host_objects.h"
#include "memory_files.h"

namespace {

void require(bool holds, const char* what) {
    if (holds) return;
    std::fprintf(stderr, "%s\n", what);
    std::abort();
}

// An engine for one input, with files in memory and without libraries.
class Engine {
public:
    Engine() {
        require(OrxInitiate(&instance, 0) == 0, "The engine did not start");
        MemoryFiles::Serve(instance);
        OrxSetDLLFuncs(instance, NoLibrary, nullptr, nullptr);
        OrxSetUserIOCallBackEx(instance, Answer, 1);
        OrxSetCallBack(instance, WatchMacro, -20);
        shareHostObjects(instance);
    }
    ~Engine() {
        // Open files are counted after the engine has ended, so that those it closes on its way
        // out don't count as leaks.
        require(OrxTerminate(instance) == 0, "The engine did not end");
        require(MemoryFiles::openCount == 0, "A file stayed open");
    }

    ORX_ERROR Compile(std::string source, const char* options = "-O -ZA") {
        MemoryFiles::files["source"] = std::move(source);
        return OrxCompile(instance, "source", moduleName, nullptr, nullptr, options, nullptr);
    }

    ORX_ERROR Run() {
        ORX_ERROR error = 0;
        InThread([&](orxThread* thread) { error = OrxRun(thread, moduleName, ""); });
        return error;
    }

    // Runs its Main, and then each procedure that needs no arguments.
    ORX_ERROR RunModule() {
        // Main runs first and its error is the one returned, whatever the procedures do
        // afterwards.
        ORX_ERROR error = Run();
        ORX_MODULE handle = ORX_NO_MODULE;
        if (OrxLoad(instance, moduleName, &handle) != 0) return error;
        constexpr uint16_t mostProcedures = 50;
        // Procedures are tried by number, 0 to 49, without asking how many there are. An answer
        // other than 0 passes the number over.
        for (uint16_t procedure = 0; procedure < mostProcedures; procedure++) {
            ORX_DATATYPE result;
            int16_t parameters = OrxGetProcPrototype(instance, handle, procedure, &result, 1);
            if (parameters) continue;
            InThread([&](orxThread* thread) { OrxCallProc(thread, handle, procedure, nullptr); });
        }
        OrxUnload(instance, handle);
        OrxDumpModule(instance, moduleName);
        return error;
    }

    static constexpr const char* moduleName = "module";

private:
    template <typename Work>
    void InThread(Work&& work) {
        orxThread* thread = nullptr;
        require(OrxCreateThread(instance, &thread) == 0, "No thread for the macro");
        // The budget starts anew for each thread, so an endless Main leaves the later procedures
        // their full share.
        timesLeft = 96;
        work(thread);
        OrxThreadHalt(thread);
        require(OrxKillThread(thread) == 0, "The thread did not end");
        OrxReset(instance);
    }

    // A debugger looks at the variables now and then, and stops what takes too long.
    static ORX_ERROR WatchMacro(ORX_ERROR reason) {
        orxThread* thread = nullptr;
        ORX_THREAD_INFO running{};
        OrxGetCurrentThread(&thread);
        OrxGetThreadInfo(thread, &running, sizeof running);
        orxVarEnumerator* enumerator = nullptr;
        constexpr uint16_t everything = 0x33f;
        bool looks = timesLeft % 32 == 0;
        if (looks && OrxBeginEnumVar(thread, running.module, everything, 0, &enumerator) == 0) {
            ORX_VAR_INFO variable;
            while (OrxGetNextVar(enumerator, &variable, sizeof variable) == 0)
                if (variable.value) seen = *static_cast<const char*>(variable.value.Get());
            OrxEndEnumVar(enumerator);
        }
        return reason ? reason : --timesLeft > 0 ? ORX_ERROR{0} : ORX_HALTED;
    }

    static ORX_LIBRARY NoLibrary(orxContext*, const char*) { return nullptr; }
    // Where a reply is wanted, the macro gets an error instead of input, so it can't wait for a
    // user. Anything else is accepted and dropped.
    static ORX_ERROR Answer(const ORX_DESCR*, ORX_DESCR* reply, orxContext* context) {
        ORX_ERROR inputPastEnd = 62;
        if (reply) OrxContext(context, ORX_CONTEXT_SETERROR, &inputPastEnd);
        return 0;
    }

    // Static because the callback gets nothing but the reason, and so can't reach an Engine.
    static inline int timesLeft;
    // Being volatile, it forces the read of each variable's first byte to happen, so a stale
    // address is noticed.
    static inline volatile char seen;
    orxInstance* instance = nullptr;
};

}  // namespace

void fuzzCompiler(const uint8_t* source, size_t size) {
    Engine engine;
    // The string is built with its size, so zero bytes in the input reach the compiler.
    if (engine.Compile({reinterpret_cast<const char*>(source), size}) == 0) engine.Run();
}

ORX_ERROR fuzzModule(const uint8_t* module, size_t size) {
    Engine engine;
    MemoryFiles::files[Engine::moduleName].assign(reinterpret_cast<const char*>(module), size);
    return engine.RunModule();
}

// Both words of the checksum stand in padding, so the module stays as it is.
static void dropChecksum(std::string& module) {
    // Walks the records one after the other. A record is a frame, with the payload's length at
    // offset 2, and a payload that starts with its section number.
    for (size_t record = moduleHeaderSize; record + recordFrameSize < module.size();) {
        size_t payload = record + recordFrameSize;
        if (readAt<uint16_t>(&module[payload]) == uint16_t(ModuleSection::ModuleVariables))
            writeAt<uint16_t>(&module[payload + checksumInVariables], 0);
        if (readAt<uint16_t>(&module[payload]) == uint16_t(ModuleSection::RecordOffsets))
            writeAt<uint16_t>(&module[payload + checksumInRecordOffsets], 0);
        record = payload + readAt<uint32_t>(&module[record + 2]);
    }
}

std::string compileForFuzzing(const std::string& source, const char* options) {
    Engine engine;
    if (engine.Compile(source, options) != 0) return {};
    std::string module = MemoryFiles::files[Engine::moduleName];
    dropChecksum(module);
    return module;
}
