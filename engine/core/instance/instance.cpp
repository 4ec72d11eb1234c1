#include "core/instance/instance.h"

#include <atomic>
#include <charconv>
#include <numeric>
#include <utility>

#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/errors/messages.h"
#include "core/instance/current_guard.h"
#include "core/instance/instance_step.h"

static constexpr int16_t reservedLongs = 6;
static constexpr std::size_t resourceTextLimit = 256;

static constinit std::atomic<orxInstance*> latestInstance{nullptr};
static constinit std::atomic<orxThread*> latestThread{nullptr};

// Of the calling thread of the operating system.
[[gnu::tls_model("initial-exec")]] static constinit thread_local orxInstance* ownInstance = nullptr;
[[gnu::tls_model("initial-exec")]] static constinit thread_local orxThread* ownThread = nullptr;

orxInstance* orxInstance::Current() {
    return ownInstance ? ownInstance : latestInstance.load();
}
orxThread* orxInstance::CurrentThread() {
    return ownInstance ? ownThread : latestThread.load();
}

void orxInstance::MakeCurrent(orxInstance* instance, orxThread* thread) {
    ownInstance = instance;
    ownThread = thread;
    // Without the barrier of a plain assignment: this stands behind every call of a host's routine.
    latestInstance.store(instance, std::memory_order_release);
    latestThread.store(thread, std::memory_order_release);
}

CurrentGuard::CurrentGuard(orxInstance& instance, orxThread* thread)
    : previous(ownInstance), previousThread(ownThread), previousLatest(latestInstance), current(thread) {
    orxInstance::MakeCurrent(&instance, thread);
}

CurrentGuard::~CurrentGuard() {
    ownInstance = previous;
    ownThread = previousThread;
    latestInstance = previousLatest;
    // Another thread may have begun to work meanwhile.
    latestThread.compare_exchange_strong(current, previousThread);
}

// The map from declared calling conventions to those that calls use.
static void setDefaultConventions(orxInstance& instance) {
    constexpr ORX_CONVENTION_PAIR defaults[] = {{0, 18}, {1, 16}, {2, 17},  {3, 19},
                                                {8, 23}, {9, 21}, {10, 22}, {11, 24}};
    std::iota(instance.conventions.begin(), instance.conventions.end(), 0);
    for (auto [from, to] : defaults) instance.conventions[from] = to;
}

orxInstance::orxInstance(ORX_WINDOW owner, int16_t hostLongs)
    : HandleObject(hostLongs, reservedLongs), ownerWindow(owner) {
    keywordEnabled.fill(1);
    setDefaultConventions(*this);
    ReadNumbers();
}

orxInstance* orxInstance::Create(ORX_WINDOW owner, int16_t hostLongs) {
    LockGuard guard(instanceLock);
    auto holder = std::make_unique<HeapHolder>("instanceAlloc");
    auto* instance = new (holder->Heap()) orxInstance(owner, hostLongs);
    instance->heapHolder = std::move(holder);
    ORX_ERROR error =
        InstanceStep::RunUntilError(*instance, InstanceMoment::StartNames, InstanceMoment::StartSql);
    if (error) {
        Destroy(instance);
        throw orxError(error);
    }
    latestInstance = instance;
    return instance;
}

ORX_ERROR orxInstance::End(orxInstance* instance) {
    LockGuard guard(instanceLock);
    if (instance->compiling) {
        instance->SetLastError(Message::ActiveThread, "A compile of this instance is still running");
        return Message::ActiveThread;
    }
    ORX_ERROR error = InstanceStep::RunUntilError(*instance, InstanceMoment::Halt, InstanceMoment::Halt);
    if (error) return error;
    Destroy(instance);
    return 0;
}

void orxInstance::Destroy(orxInstance* instance) {
    InstanceStep::RunAll(*instance, InstanceMoment::StopFiles, InstanceMoment::StopWindows);
    // The instance lies in its own heap, which therefore goes last.
    std::unique_ptr<HeapHolder> heap = std::move(instance->heapHolder);
    delete instance;
    latestInstance.compare_exchange_strong(instance, nullptr);
}

ORX_ERROR orxInstance::GetModule(ORX_MODULE& module) {
    if (callbackModule == ORX_NO_MODULE) return Message::RequestNotApplicable;
    module = callbackModule;
    return 0;
}

void orxInstance::RaiseStoredError() {
    if (!HasError()) return;
    StoredError error = TakeError();
    SetLastError(error.code, error.text.c_str());
}

void orxInstance::SetLastError(int16_t code, const char* text) {
    LockGuard guard(errorLock);
    if (!text && code == lastError.code) return;
    lastError.code = code;
    lastError.text = std::string_view(text ? text : "").substr(0, storedTextLimit);
}

orxInstance::ErrorText orxInstance::LastError() {
    LockGuard guard(errorLock);
    return lastError;
}

void orxInstance::SetErrorMessage(int16_t code, MessageInserts inserts) {
    SetLastError(code, formatErrorText(this, code, inserts).c_str());
}

void orxInstance::RaiseCode(int16_t code, int16_t) {
    SetLastError(code);
}
void orxInstance::RaiseText(int16_t code, const char* text) {
    SetLastError(code, text);
}

std::string orxInstance::Text(int32_t number) {
    if (!callbacks.resources) {
        const char* text = messageText(number);
        return text ? text : "";
    }
    char buffer[resourceTextLimit + 1] = {};
    std::size_t length = callbacks.resources(this, resourceIndex(number), buffer, resourceTextLimit);
    return std::string(buffer).substr(0, length);
}

void orxInstance::ReadNumbers() {
    for (auto [number, value] :
         {std::pair(Message::DialogFontSize, &dialogFontSize), std::pair(Message::ButtonWidth, &buttonWidth),
          std::pair(Message::ButtonHeight, &buttonHeight),
          std::pair(Message::ActiveDialogLimit, &dialogLimit)}) {
        std::string text = Text(number);
        std::from_chars(text.data(), text.data() + text.size(), *value);
    }
}

ORX_LIBRARY orxInstance::LoadDll(const char* name) {
    return callbacks.loadLibrary ? callbacks.loadLibrary(this, name) : nullptr;
}

ORX_ENTRY orxInstance::GetDllProc(ORX_LIBRARY library, const char* name) {
    return callbacks.getProc ? callbacks.getProc(this, library, name) : nullptr;
}

void orxInstance::FreeDll(ORX_LIBRARY library) {
    if (library && callbacks.freeLibrary) callbacks.freeLibrary(this, library);
}
