/*
 * Collects the messages of a compile, marks their lines in the editors and walks through them on
 * command. AddCompileMessage appends to the list, and the walk follows that order. An editor knows
 * a message by a number that comes from its place in the list, so the list and the marks have to
 * be cleared together.
 */
#include "runner/compile_errors.h"

#include <algorithm>

#include "runner/engine_host.h"

void CompileErrors::AddCompileMessage(int16_t kind, ORX_ERROR code, int32_t line, const std::string& file,
                                      const std::string& text) {
    host.Printf(ConsoleText::error, "%s(%d) %s-%04d: %s\r\n", host.ShownName(file).c_str(), line,
                kind == warningMessage ? "W" : "E", code, text.c_str());
    std::string path = host.files.CanonicalName(file);
    messages.push_back({kind, code, line, path, text});
    EditedMacro* macro = host.files.FindSource(path, host.OpenFilesOnDemand());
    if (!macro) return;
    macro->MarkError(line, NumberOf(messages.back()));
    // The first message of the list alone moves the caret; later ones leave it there.
    if (messages.size() == 1) macro->SetCaretLine(line);
}

void CompileErrors::ShowFirstFile() {
    EditedMacro* macro = messages.empty() ? nullptr : host.files.FindSourceWindow(messages.front().file);
    if (macro) macro->BringToTop();
}

// Messages of one line share that of the first.
std::uint32_t CompileErrors::NumberOf(const CompileMessage& message) const {
    auto first = std::ranges::find_if(messages, [&](const CompileMessage& other) {
        return other.line == message.line && other.file == message.file;
    });
    return static_cast<std::uint32_t>(first - messages.begin()) + 1;
}

void CompileErrors::ClearErrorList() {
    for (EditedMacro* macro : host.OpenMacros()) macro->ClearErrorMarks();
    messages.clear();
    current.reset();
    // SetRunState calls this method again for the editing state. It has stored the new state by
    // then, so the inner call doesn't come back here.
    if (host.GetRunState() == RunState::error) host.SetRunState(RunState::editing);
}

int CompileErrors::CountOf(int16_t kind) const {
    return static_cast<int>(std::ranges::count(messages, kind, &CompileMessage::kind));
}

void CompileErrors::NextError() {
    Walk(1);
}
void CompileErrors::PreviousError() {
    Walk(-1);
}

// Skips errors in files that can't be shown any more.
void CompileErrors::Walk(int step) {
    if (messages.empty()) return host.WarnBeep();
    do {
        std::size_t beforeFirst = step > 0 ? std::size_t(-1) : messages.size();
        // Unsigned wrap-around is intended. With 3 messages and no current one, a step forward
        // gives -1 + 1 = 0, a step back 3 - 1 = 2. A step back from 0 wraps to a huge number,
        // which the next line turns into no current message.
        std::size_t next = current.value_or(beforeFirst) + std::size_t(step);
        current = next < messages.size() ? std::optional(next) : std::nullopt;
    } while (current && !host.files.FindSource(messages[*current].file, true));
    ShowCurrentError(step > 0);
}

void CompileErrors::ShowCurrentError(bool forward) {
    std::string path = current ? messages[*current].file : lastCompiled;
    EditedMacro* macro = host.files.FindSourceWindow(path);
    if (macro) macro->BringToTop();
    if (!current) return host.StatusPrintf(forward ? "End of error list." : "Beginning of error list");

    const CompileMessage& message = messages[*current];
    int line = macro ? macro->LineOfError(NumberOf(message)) : 0;
    // Without an editor, or when it no longer knows the number, the line that the compiler gave
    // has to do.
    if (line == 0) line = message.line;
    if (macro) macro->SetCaretLine(line);
    host.StatusPrintf("%s(%d) %s: %s", path.c_str(), line,
                      message.kind == warningMessage ? "Warning" : "Error", message.text.c_str());
}
