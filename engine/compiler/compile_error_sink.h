#pragma once

#include <cstdint>
#include <string>

#include "compiler/compiler_part.h"
#include "core/errors/error_sink.h"

// Sends the errors of a compile to the host as they are found. The compile goes on unless an error is fatal,
// so code that reports one leaves valid data behind.
class CompileErrorSink : public ErrorSink, private CompilerPart {
public:
    explicit CompileErrorSink(Parser& owner) : CompilerPart(owner) {}

    uint16_t count = 0;          // warnings don't count; it stops at 65535
    uint32_t lastErrorLine = 0;  // Scanner::LinesRead

    // What the next message says behind its text, in place of what SyntaxErrors tells.
    CompileErrorSink& With(std::string text) {
        detail = std::move(text);
        return *this;
    }

    template <typename... Inserts>
    void RaiseErrorOnce(int16_t code, const Inserts&... inserts) {
        ErrorSink::RaiseErrorOnce(code, inserts...);
        detail.clear();
    }

    [[noreturn]] void Stop(int16_t code);  // ends the compile with that result
    bool HasStopped() const { return hasStopped; }

    // ErrorSink
    orxInstance* Instance() override;
    void RaiseCode(int16_t code, int16_t flag) override;  // flag bit 1: fatal
    void RaiseText(int16_t code, const char* message) override;

private:
    int16_t TellHost(int16_t code, const char* text);

    std::string detail;
    bool hasStopped = false;
};
