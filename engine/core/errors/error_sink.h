#pragma once

#include <cstdint>

#include "core/errors/message_format.h"
#include "core/errors/message_names.h"

class orxInstance;

// Receives an error. An instance keeps it, a script thread throws it into the running macro and does not
// return, a compile reports it at the current line and goes on.
class ErrorSink {
public:
    virtual ~ErrorSink() = default;

    // Its name length and its texts serve the messages. May be null.
    virtual orxInstance* Instance() = 0;

    int16_t Raise(int16_t code, int16_t flag = 0);
    void RaiseArgs(int16_t code, const char* text);

    // With the message of the code. A warning leaves the sink as it was.
    template <typename... Inserts>
    void RaiseError(int16_t code, const Inserts&... inserts) {
        RaiseMessage(code, {MessageInsert(inserts)...});
    }
    // Nothing when the sink has failed already.
    template <typename... Inserts>
    void RaiseErrorOnce(int16_t code, const Inserts&... inserts) {
        if (failed) return;
        RaiseMessage(code, {MessageInsert(inserts)...});
        failed = true;
    }

    bool Failed() const { return failed; }
    void ClearFailed() { failed = false; }

protected:
    // What the flag means is the sink's: a compile ends with bit 1, a macro can't trap an error with bit 0.
    virtual void RaiseCode(int16_t code, int16_t flag) = 0;
    virtual void RaiseText(int16_t code, const char* text) = 0;

private:
    void RaiseMessage(int16_t code, MessageInserts inserts);

    bool failed = false;
};

constexpr bool isWarning(int16_t code) {
    return code >= -9999 && code <= -9000;
}
