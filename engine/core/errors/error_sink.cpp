#include "core/errors/error_sink.h"

#include "core/errors/error_text.h"
#include "platform/spelled_names.h"

// A sink may leave by an exception, so it is marked before it is called.

int16_t ErrorSink::Raise(int16_t code, int16_t flag) {
    failed = true;
    RaiseCode(code, flag);
    return code;
}

void ErrorSink::RaiseArgs(int16_t code, const char* text) {
    failed = true;
    RaiseText(code, text);
}

void ErrorSink::RaiseMessage(int16_t code, MessageInserts inserts) {
    if (!isWarning(code)) failed = true;
    const std::string text = formatErrorText(Instance(), code, inserts);
    RaiseText(code, platform::beginningInBytes(text, raisedTextLimit).c_str());
}
