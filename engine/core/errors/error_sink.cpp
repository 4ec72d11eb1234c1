#include "core/errors/error_sink.h"

#include "core/errors/error_text.h"

// A sink may leave by an exception, so it is marked before it is called.

int16_t orxErrorSink::Raise(int16_t code, int16_t flag) {
    failed = true;
    RaiseCode(code, flag);
    return code;
}

void orxErrorSink::RaiseArgs(int16_t code, const char* text) {
    failed = true;
    RaiseText(code, text);
}

void orxErrorSink::RaiseMessage(int16_t code, orxInserts inserts) {
    if (!orxIsWarning(code)) failed = true;
    RaiseText(code, FormatErrorText(Instance(), code, inserts).substr(0, orxRaisedTextLimit).c_str());
}
