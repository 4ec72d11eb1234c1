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

// Reading stopped in a line that has an error already.
bool CompileErrorSink::FollowsFromAnother(int16_t code) const {
    bool isAboutStop = compiler.advice.IsStopped() && !isWarning(code) && code != Message::OutOfMemory;
    return isAboutStop && lastErrorLine == compiler.scanner.LinesRead();
}

void CompileErrorSink::SkipLine() {
    compiler.advice.NoteStop();
    compiler.advice.NoteError(0);
    lastErrorLine = compiler.scanner.LinesRead();
}

void CompileErrorSink::RaiseText(int16_t code, const char* message) {
    std::string text = message;
    Advice advice = std::exchange(givenAdvice, {});
    if (compiler.source.IsRefused() && code != Message::OutOfMemory) return;
    if (FollowsFromAnother(code)) return compiler.advice.NoteError(code);
    if (Advice repeated = compiler.advice.AboutRepeatedFile(code); repeated.place) {
        advice = std::move(repeated);
        compiler.source.Refuse();
    }
    if (!isWarning(code)) {
        if (advice.text.empty()) advice = compiler.advice.For(code);
        if (count < UINT16_MAX) count++;
        compiler.advice.NoteError(code);
        lastErrorLine = compiler.scanner.LinesRead();
        compiler.module.SetErrors();
    }
    // Programs know a message by what stands before its first colon.
    if (!advice.text.empty()) text += (text.find(':') == text.npos ? ": " : "; ") + advice.text;
    const SourceLine here{compiler.source.CurrentName(), compiler.scanner.Line()};
    if (int16_t answer = TellHost(code, text.c_str(), advice.place.value_or(here))) Stop(answer);
    if (code == Message::OutOfMemory) Stop(code);
}

int16_t CompileErrorSink::TellHost(int16_t code, const char* text, const SourceLine& place) {
    constexpr int16_t warning = 20, error = 30;
    const auto& callback = compiler.callbacks.error;
    if (!callback) return 0;
    int16_t kind = isWarning(code) ? warning : error;
    auto line = int32_t(place.number);
    const char* file = place.file.c_str();
    NamesPause pause(compiler.instance);
    orxInstance::MakeCurrent(&compiler.instance, nullptr);
    if (!callback.TakesContext()) return callback.Plain()(kind, code, line, file, text);
    compiler.context.readOnly = true;
    int16_t answer = callback.WithContext()(&compiler.context, kind, code, line, file, text);
    compiler.context.readOnly = false;
    return answer;
}
