#include "fuzz/targets.h"

#include <cstdio>
#include <cstdlib>
#include <string>

#include "core/instance/instance.h"
#include "core/orx.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"
#include "memory_files.h"

namespace {

void Require(bool holds, const char* what) {
    if (holds) return;
    std::fprintf(stderr, "%s\n", what);
    std::abort();
}

// An engine for one input, with files in memory and without libraries.
class Engine {
public:
    Engine() {
        Require(OrxInitiate(&instance, 0) == 0, "The engine did not start");
        MemoryFiles::Serve(instance);
        OrxSetDLLFuncs(instance, NoLibrary, nullptr, nullptr);
        OrxSetUserIOCallBackEx(instance, Answer, 1);
        OrxSetCallBack(instance, Stop, -statementLimit);
    }
    ~Engine() {
        Require(OrxTerminate(instance) == 0, "The engine did not end");
        Require(MemoryFiles::openCount == 0, "A file stayed open");
    }

    ORX_ERROR Compile(std::string source) {
        MemoryFiles::files["source"] = std::move(source);
        return OrxCompile(instance, "source", moduleName, nullptr, nullptr, "-O -ZA", nullptr);
    }

    void Run() {
        orxThread* thread = nullptr;
        Require(OrxCreateThread(instance, &thread) == 0, "No thread for the macro");
        OrxRun(thread, moduleName, "");
        OrxThreadHalt(thread);
        Require(OrxKillThread(thread) == 0, "The thread did not end");
        OrxReset(instance);
    }

    // Makes all its procedures ready to run.
    void Load() {
        ORX_MODULE handle = ORX_NO_MODULE;
        if (OrxLoad(instance, moduleName, &handle) != 0) return;
        orxModule& module = *orxFindModule(*instance, handle);
        for (uint16_t i = 0; i < module.procedures.size(); i++) orxGetProcCode(*instance, module, i);
        Require(OrxUnload(instance, handle) == 0, "The module stayed");
    }

    static constexpr const char* moduleName = "module";

private:
    static constexpr int16_t statementLimit = 2000;

    static ORX_LIBRARY NoLibrary(orxContext*, const char*) { return nullptr; }
    static ORX_ERROR Stop(ORX_ERROR reason) { return reason ? reason : ORX_HALTED; }
    static ORX_ERROR Answer(const ORX_DESCR*, ORX_DESCR* reply, orxContext* context) {
        ORX_ERROR inputPastEnd = 62;
        if (reply) OrxContext(context, ORX_CONTEXT_SETERROR, &inputPastEnd);
        return 0;
    }

    orxInstance* instance = nullptr;
};

}  // namespace

void orxFuzzCompiler(const uint8_t* source, size_t size) {
    Engine engine;
    if (engine.Compile({reinterpret_cast<const char*>(source), size}) == 0) engine.Run();
}

void orxFuzzModule(const uint8_t* module, size_t size) {
    Engine engine;
    MemoryFiles::files[Engine::moduleName].assign(reinterpret_cast<const char*>(module), size);
    engine.Load();
}
