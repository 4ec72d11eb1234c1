#include "compiler/compile_error_sink.h"

#include <utility>

#include "compiler/parser.h"
#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/symbols/names_pause.h"

static constexpr int16_t fatalFlag = 2;

orxInstance* CompileErrorSink::Instance() {
    return &compiler.instance;
}

void CompileErrorSink::Stop(int16_t code) {
    hasStopped = true;
    throw orxError(code);
}

void CompileErrorSink::RaiseCode(int16_t code, int16_t flag) {
    RaiseText(code, formatErrorText(&compiler.instance, code, {}).c_str());
    if (flag & fatalFlag) Stop(code);
}

void CompileErrorSink::RaiseText(int16_t code, const char* message) {
    std::string behind = std::exchange(detail, {});
    if (!isWarning(code)) {
        const uint32_t line = compiler.scanner.LinesRead();
        // A token is often unexpected because of another error in its line.
        const bool isFirst = !compiler.syntax.HasUnexpectedToken() || lastErrorLine != line;
        if (!isFirst && code != Message::OutOfMemory) return;
        if (behind.empty()) behind = compiler.syntax.DetailOf(code);
        if (count < UINT16_MAX) count++;
        lastErrorLine = line;
        compiler.module.SetErrors();
    }
    // Programs know a message by what stands before its first colon.
    std::string text = message;
    if (!behind.empty()) text += (text.find(':') == text.npos ? ": " : "; ") + behind;
    if (int16_t answer = TellHost(code, text.c_str())) Stop(answer);
    if (code == Message::OutOfMemory) Stop(code);
}

int16_t CompileErrorSink::TellHost(int16_t code, const char* text) {
    constexpr int16_t warning = 20, error = 30;
    const auto& callback = compiler.callbacks.error;
    if (!callback) return 0;
    int16_t kind = isWarning(code) ? warning : error;
    auto line = int32_t(compiler.scanner.Line());
    const char* file = compiler.source.CurrentName();
    NamesPause pause(compiler.instance);
    orxInstance::MakeCurrent(&compiler.instance, nullptr);
    if (!callback.TakesContext()) return callback.Plain()(kind, code, line, file, text);
    compiler.context.readOnly = true;
    int16_t answer = callback.WithContext()(&compiler.context, kind, code, line, file, text);
    compiler.context.readOnly = false;
    return answer;
}
