#pragma once

#include <atomic>
#include <string>

#include "core/errors/error_sink.h"
#include "core/orx.h"

struct StoredError {
    static constexpr int16_t lowestPriority = -32768;
    static constexpr uint32_t waitForHandler = 1;  // not raised while the running frame's handler is active

    int16_t code = 0;
    int16_t priority = lowestPriority;
    uint32_t extra = 0;
    std::string text;  // empty: the standard text of the code
};

// The caller of a built-in routine, a host method or a callback. The routine stores its error here; the error
// is raised when the routine has returned.
class orxContext {
public:
    virtual ~orxContext() = default;

    virtual orxInstance* Instance() = 0;
    virtual orxThread* Thread() { return nullptr; }
    virtual orxHeap& Heap() = 0;  // for what scripts will hold
    virtual ErrorSink& Errors() = 0;

    virtual void Lock() {}
    virtual void Unlock() {}

    // About the running procedure. A context without one answers RequestNotApplicable.
    virtual ORX_ERROR GetStatementOffset(uint16_t& offset);
    virtual ORX_ERROR SetStatementOffset(uint16_t offset);
    virtual ORX_ERROR GetObjectData(void*& data);
    virtual ORX_ERROR GetModule(ORX_MODULE& module);
    virtual ORX_ERROR GetClassOfMe(ORX_DATATYPE& type);
    virtual ORX_ERROR GetClassName(const char*& name);

    // The last error stored wins, unless it has a lower priority than the one before: then EarlierErrorKept.
    ORX_ERROR SetError(int16_t code, bool keepText = false);
    ORX_ERROR SetText(const char* text);
    ORX_ERROR SetErrorInfo(StoredError error);

    bool HasError() const { return hasError.load(std::memory_order_relaxed); }
    const StoredError& Error() const { return stored; }  // under the lock: a halt may come at any time
    int16_t ErrorCode();
    StoredError TakeError();  // and clears it
    void ClearError() { TakeError(); }

    // After a routine returned: raises what it stored, and does nothing when that is nothing.
    virtual void RaiseStoredError() = 0;

    bool readOnly = false;  // while the host's callback for statements or compile errors runs

protected:
    virtual void ErrorStored() {}  // by SetErrorInfo

private:
    void Store(StoredError error);

    StoredError stored;
    std::atomic<bool> hasError{false};  // other threads may store an error to halt a macro
};
