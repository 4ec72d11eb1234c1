#pragma once

#include <array>
#include <atomic>
#include <bitset>
#include <list>
#include <memory>
#include <string>
#include <vector>

#include "core/codes/calls.h"
#include "core/errors/error_sink.h"
#include "core/host/handle_object.h"
#include "core/instance/context.h"
#include "core/instance/host_callbacks.h"
#include "core/memory/heap_object.h"
#include "core/threads/lock.h"

class Module;
class ScriptFile;
class SharedGlobals;
class InstanceBreakpoints;
class OleClassBinding;
class DdeState;
class SqlConnectionTable;
class FileHooks;
struct International;
struct NameScopes;

// A file number of the language.
struct FileSlot {
    ReentrantLock lock;                       // held while a statement works with the file
    std::atomic<ScriptFile*> file = nullptr;  // changed under the lock of the table
};

// Where the statements of the last compile stand that came from included files. Modules have no place for it.
struct IncludedStatements {
    std::list<std::string> files;  // full paths, which the statements name
    std::vector<ORX_INCLUDED_STATEMENT> statements;
};

// One independent engine: its memory, names, modules, threads, files and settings.
class orxInstance final : public HandleObject, public ErrorSink, public orxContext {
public:
    static constexpr int keywordCount = 500;
    static constexpr int moduleCapacity = 255;
    static constexpr int fileSlotCount = 256;

    static constexpr int hostDataLong = -2;  // of the reserved longs, the host's own

    // Throws the error that prevents it.
    static orxInstance* Create(ORX_WINDOW owner, int16_t hostLongs);
    // Does nothing but return the error while a thread is running.
    static ORX_ERROR End(orxInstance* instance);

    // The instance and the script thread that run on the calling thread of the operating system, or else the
    // last ones that started to run. Null when there is none.
    static orxInstance* Current();
    static orxThread* CurrentThread();
    static void MakeCurrent(orxInstance* instance, orxThread* thread);
    bool IsCurrent() const { return Current() == this; }

    // orxContext and ErrorSink
    orxInstance* Instance() override { return this; }
    orxHeap& Heap() override { return heapHolder->Heap(); }
    ErrorSink& Errors() override { return *this; }
    void Lock() override { errorLock.Enter(); }
    void Unlock() override { errorLock.Leave(); }
    ORX_ERROR GetModule(ORX_MODULE& module) override;
    void RaiseStoredError() override;  // it becomes the last error

    // Null text: the standard one.
    void SetLastError(int16_t code, const char* text = nullptr);
    template <typename... Inserts>
    void SetErrorText(int16_t code, const Inserts&... inserts) {
        SetErrorMessage(code, {MessageInsert(inserts)...});
    }
    struct ErrorText {
        int16_t code = 0;
        std::string text;
    };
    ErrorText LastError();

    // A text of the engine by its number, from the host's resource routine when there is one. Empty: none.
    std::string Text(int32_t number);

    bool HasFlag(ORX_INSTANCE_FLAGS flag) const { return flags & flag; }
    bool IsForbidden(uint16_t keyword) const { return keyword < keywordCount && keywordForbidden[keyword]; }

    // Through the host's hooks. Null when there is none or it finds nothing.
    ORX_LIBRARY LoadDll(const char* name);
    ORX_ENTRY GetDllProc(ORX_LIBRARY library, const char* name);
    void FreeDll(ORX_LIBRARY library);

    // Settings
    ORX_WINDOW ownerWindow = 0;
    uint32_t flags = 0;       // ORX_INSTANCE_FLAGS
    int16_t nameLength = 40;  // names are cut to it in messages
    std::string sourcePath;   // directories, separated by semicolons
    std::string binaryPath;   // where compiled modules are sought
    HostCallbacks callbacks;
    ORX_MODULE callbackModule = ORX_NO_MODULE;         // that the running host callback concerns
    std::array<int16_t, keywordCount> keywordEnabled;  // by keyword id; 0 switches a statement off
    std::bitset<keywordCount> keywordForbidden;        // also in compiled modules that are loaded
    std::array<int32_t, conventionCount> conventions;  // the one to use, by the one that was declared

    // Numbers that a host can set through its texts, read when the instance starts.
    int dialogFontSize = 8;
    int buttonWidth = 36;
    int buttonHeight = 14;
    int dialogLimit = 4;

    // State
    std::atomic<bool> compiling{false};
    bool unregistrationsPending = false;
    IncludedStatements included;

    // Each belongs to the subsystem that makes it in its start step and frees it in its stop step.
    NameScopes* names = nullptr;
    SharedGlobals* globals = nullptr;
    International* international = nullptr;
    FileHooks* fileHooks = nullptr;
    InstanceBreakpoints* breakpoints = nullptr;
    OleClassBinding* classBindings = nullptr;  // the newest; each owns the next
    uint16_t unknownClass = 0;                 // the handle of IUnknown; 0: automation is off
    uint16_t objectClass = 0;                  // that of `object`, of whose members the engine knows nothing
    DdeState* ddeState = nullptr;              // of the shared object `_DDE`; null: the host switched DDE off
    SqlConnectionTable* sqlConnections = nullptr;  // null: the host switched SQL off
    orxThread* firstThread = nullptr;              // the newest; each names the next
    std::array<Module*, moduleCapacity> modules{};
    uint16_t moduleGeneration = 0;  // the low half of the newest module's handle
    std::array<FileSlot, fileSlotCount> fileSlots;
    std::atomic<bool> holdsFiles{false};    // held_files.h tells what that is
    std::atomic<int64_t> heldTextSince{0};  // the moment when the first text that waits was written; 0: none

    // Lock order. A macro may hold the first lock while it calls the host. A compile holds the names, and
    // releases them while it asks the host.
    ReentrantLock globalsLock;  // the values of Globals
    ReentrantLock namesLock;    // names and types, and the files of compiled modules
    ReentrantLock moduleLock;
    ReentrantLock globalTableLock;
    ReentrantLock threadListLock;
    ReentrantLock fileTableLock;
    ReentrantLock breakpointLock;

protected:
    void RaiseCode(int16_t code, int16_t flag) override;
    void RaiseText(int16_t code, const char* text) override;

private:
    orxInstance(ORX_WINDOW owner, int16_t hostLongs);
    ~orxInstance() override = default;

    void ReadNumbers();
    void SetErrorMessage(int16_t code, MessageInserts inserts);
    static void Destroy(orxInstance* instance);

    std::unique_ptr<HeapHolder> heapHolder;
    ReentrantLock errorLock;
    ErrorText lastError;
};
