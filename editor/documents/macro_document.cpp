/*
 * Ties the text of an editor window to a file: reads it, notices changes by other programs, writes
 * it and marks lines for the debugger. A file's bytes pass through TextOf, which also settles
 * encoding and line ends; FileContents needs both to turn lines into bytes again. SetFileContents
 * follows a successful load or save and keeps the bytes for later comparison with the file. Save
 * and MayClose call ReloadIfChanged first, so that they decide by the present file. Line numbers
 * in calls begin at 1, the indexes of the text at 0.
 */
#include "editor/documents/macro_document.h"

#include <utility>

#include "editor/documents/dialog_blocks.h"
#include "editor/documents/source_words.h"
#include "platform/text_parts.h"
#include "runner/compiled_files.h"
#include "runner/macro_file.h"
#include "runner/scripts.h"

MacroDocument::MacroDocument(EngineHost& engineHost, EditableText& shownText, DocumentWindow& editorWindow,
                             std::string untitledName)
    : host(engineHost),
      text(shownText),
      window(editorWindow),
      path(std::move(untitledName)),
      proposedPath(path) {}

// In files other than macros, such as tables, Tab inserts a tab character.
void MacroDocument::SetPath(const std::string& file) {
    path = file;
    // A name without an extension counts as a macro.
    const bool isMacro = !hasExtension(path) || isScript(path) || isPlainMacro(path);
    text.rules.indentsByTabs = !isMacro;
    window.SetTitle(file);
}

// A new macro without a text counts as unmodified.
void MacroDocument::ShowModified() {
    const bool isEmptyMacro = isUntitled && text.Lines().End() == TextPosition{};
    // A file that is gone makes even an unchanged text modified, because only the window still
    // holds it.
    const bool modified = !isEmptyMacro && (fileState == FileState::gone || !text.IsAsSaved());
    // The window is told only when the state turns, not at every change of the text.
    if (std::exchange(isModified, modified) != modified) window.ShowModified(modified);
}

void MacroDocument::OnTextChanged() {
    ShowModified();
}

// ---- Files

bool MacroDocument::LoadMacroFile(const std::string& file) {
    std::optional<std::string> contents = readMacroFile(host, file);
    if (!contents) {
        host.ShowMessage("Not able to open file '" + file + "'");
        return false;
    }
    if (isCompiledMacro(*contents)) {
        host.ShowMessage("'" + file + "' is a compiled macro. Open its text, which ends in .orx or .spt.");
        return false;
    }
    // The returns above come before any change, so a file that can't be opened leaves the former
    // macro in place.
    isUntitled = false;
    SetPath(file);
    // This also sets lacksCharacters, which the notice below depends on.
    Take(*contents);
    window.AddToRecentFiles(file);
    window.Refresh();
    if (host.files.IsWriteProtected(file))
        window.ShowNotice(fileNameOf(file) + " is write-protected. Changes can be saved under another name.");
    else if (lacksCharacters)
        window.ShowNotice(fileNameOf(file) +
                          " has characters that macros can't hold, shown as ?. "
                          "Changes can be saved under another name.");
    return true;
}

std::string MacroDocument::TextOf(const std::string& contents) {
    const bool isUtf16 = platform::isMarkedUtf16(contents);
    encoding = platform::encodingOf(contents);
    std::string known = platform::engineTextOf(contents);
    // The text is turned back into the file's encoding; if that gives other bytes, characters were
    // lost on the way. UTF-16 is compared in its UTF-8 form.
    lacksCharacters =
        platform::fileTextOf(known, encoding) != (isUtf16 ? platform::utf8FileOf(contents) : contents) ||
        (!isUtf16 && contents.find('\0') != contents.npos);  // such as a picture
    // A single \r\n decides for \r\n, and so does a text without line ends: "a\nb" keeps \n, but
    // "a\r\nb\nc" gets \r\n throughout once it is changed and saved.
    const bool isOfLinux = known.find("\r\n") == known.npos && known.find('\n') != known.npos;
    lineEnd = isOfLinux ? "\n" : "\r\n";
    return known;
}

void MacroDocument::Take(const std::string& contents) {
    text.Load(TextOf(contents));
    SetFileContents(contents);
}

// Marks the text as that of the file.
void MacroDocument::SetFileContents(const std::string& contents) {
    fileContents = contents;
    // ShowModified looks at fileState and the saved mark, so both are set before it.
    fileState = FileState::asKnown;
    text.MarkSaved();
    ShowModified();
}

void MacroDocument::ReloadIfChanged() {
    if (isUntitled) return;
    const std::optional<std::string> present = readMacroFile(host, path);
    // Only a text without changes gives way to the file. Otherwise the code below just records
    // what became of the file.
    if (present && present != fileContents && text.IsAsSaved()) {
        text.ChangeTo(TextOf(*present));
        SetFileContents(*present);
        window.Refresh();
        return window.ShowNotice("Another program has changed " + fileNameOf(path) + ".");
    }
    FileState state = FileState::asKnown;
    // A missing value differs from any contents. FileExists gives 0 for a file that is there, so
    // one that exists but can't be read counts as changed, not as gone.
    if (present != fileContents)
        state = present || host.files.FileExists(path) == 0 ? FileState::changed : FileState::gone;
    // The user is told once for each turn of the state, however often this is called. fileContents
    // keeps the old bytes, so a file that gets them back is as known again.
    if (std::exchange(fileState, state) == state) return;
    ShowModified();
    std::string notice;
    if (state == FileState::gone) notice = fileNameOf(path) + " is gone. Save the macro to keep it.";
    if (state == FileState::changed)
        notice =
            "Another program has changed " + fileNameOf(path) + " too. Save asks before it replaces that.";
    window.ShowNotice(notice);
}

SaveResult MacroDocument::Save() {
    if (isUntitled) return SaveAs();
    // This may reload the text, and then nothing is left to save, or find the file gone, and then
    // even an unchanged text is written again.
    ReloadIfChanged();
    if (!isModified) return SaveResult::done;
    std::string reason;
    if (host.files.IsWriteProtected(path))
        reason = "' is write-protected. Choose another name.";
    else if (lacksCharacters)
        reason = "' has characters that macros can't hold, shown as ?. To keep them, choose another name.";
    if (!reason.empty()) {
        host.ShowMessage("'" + path + reason);
        return SaveAs();
    }
    if (fileState == FileState::changed && !window.ConfirmReplacing(path)) return SaveResult::cancelled;
    return WriteMacroFile() ? SaveResult::done : SaveAs();  // its folder may be gone, or the disk full
}

SaveResult MacroDocument::SaveAs() {
    // ChooseSaveName already sets the new path, because WriteMacroFile writes to it. Both values
    // are put back if writing fails.
    const std::string before = path;
    const bool wasUntitled = isUntitled;
    if (!ChooseSaveName()) return SaveResult::cancelled;
    if (WriteMacroFile()) {
        ForgetErrors();
        return SaveResult::done;
    }
    SetPath(before);
    isUntitled = wasUntitled;
    return SaveResult::failed;
}

bool MacroDocument::ChooseSaveName() {
    MacroName name;
    // Each call leaves its answer in name, so the last one gives the path below.
    auto complete = [&](const std::string& typed) {
        if (isModuleName(typed))
            return name = {typed, "Compiled macros have names that end in .orb. Choose another name."};
        if (typed.ends_with('.')) return name = {typed, "Invalid file name"};
        // If namesKind turns down "notes.v2" and no such file exists, the name is completed: a
        // macro that uses documents gets "notes.v2.spt".
        const bool isComplete =
            namesKind(typed) || (hasExtension(typed) && host.files.FileExists(typed) == 0);
        // The path is still the former one here, so a script stays a script under its new name.
        const bool usesDocuments = isScript(path) || namesDocuments(FileContents());
        const std::string ending = usesDocuments ? ".spt" : host.SourceExtension();
        name = {host.files.CanonicalName(isComplete ? typed : typed + ending)};
        // The macro's own window doesn't count, so its present name can be chosen again.
        const EditedMacro* shown = host.files.FindSourceWindow(name.path);
        if (shown && shown != this)
            name.refusal =
                "'" + name.path + "' is open in another window. Close it first, or choose another name.";
        return name;
    };
    if (!window.ChooseSaveName(isUntitled ? proposedPath : path, complete)) return false;
    SetPath(name.path);
    isUntitled = false;
    return true;
}

// An unchanged text gives the file byte for byte.
std::string MacroDocument::FileContents() const {
    return text.IsAsSaved() ? fileContents : FileContents(text.Lines());
}

std::string MacroDocument::FileContents(const TextLines& lines) const {
    std::string contents;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        contents += lines[line].text;
        // An empty last line gets no line end. So "a" gives the same file with or without an empty
        // line below it, and an empty text gives an empty file.
        if (line + 1 < lines.Count() || !lines[line].text.empty()) contents += lineEnd;
    }
    return platform::fileTextOf(contents, encoding);
}

bool MacroDocument::WriteMacroFile() {
    const std::string contents = FileContents();
    if (const std::string problem = writeMacroFile(host, path, contents); !problem.empty()) {
        host.ShowMessage(problem);
        return false;
    }
    // This has to come before SetFileContents, which replaces the former bytes.
    const bool wasUtf16 = platform::isMarkedUtf16(fileContents) && !platform::isMarkedUtf16(contents);
    // Other bytes were made from the text, where ? already stands for what was lost, so the new
    // file lacks nothing that the text has. The same bytes, from an unchanged text, still hold
    // those characters.
    lacksCharacters = lacksCharacters && contents == fileContents;
    SetFileContents(contents);
    window.ShowNotice(wasUtf16 ? fileNameOf(path) + " was in UTF-16, and is in UTF-8 now." : "");
    window.AddToRecentFiles(path);
    return true;
}

bool MacroDocument::MayClose() {
    if (!isIdleState(host.GetRunState())) {  // the debugger needs the text
        host.WarnBeep("Stop the macro before you close its window.");
        return false;
    }
    // A file that is gone turns up as a change here, so closing asks before the last copy is lost.
    ReloadIfChanged();
    if (!isModified) return true;
    const SaveAnswer answer = window.AskToSave(path);
    // Saving that fails or is cancelled keeps the window open, as does any answer other than save
    // and discard.
    return answer == SaveAnswer::save ? Save() == SaveResult::done : answer == SaveAnswer::discard;
}

UnsavedMacro MacroDocument::Unsaved(const std::string& drawnDialog) const {
    UnsavedMacro macro{isUntitled ? proposedPath : path, isUntitled, fileContents, FileContents()};
    if (!drawnDialog.empty()) macro.contents = FileContents(linesWithDialog(text, drawnDialog));
    return macro;
}

void MacroDocument::Recover(const UnsavedMacro& lost) {
    // If another window shows the path already, this macro becomes untitled, so that two windows
    // don't stand for one file.
    isUntitled = lost.isUntitled || host.files.FindSourceWindow(lost.path);  // its changes stay
    proposedPath = lost.path;
    SetPath(isUntitled ? fileNameOf(lost.path) : lost.path);
    // The former contents become the saved state, and the lost ones are laid over them as a
    // change. Encoding and line ends are to come from the former, so the lost ones go through
    // engineTextOf and not through TextOf, which would set them anew.
    Take(lost.fileContents);
    text.ChangeTo(platform::engineTextOf(lost.contents));
    ShowModified();
    window.ShowNotice("These changes were recovered. Save keeps them, and Undo takes them back.");
    // This comes after ChangeTo: while the text is as saved, a file that has changed since would
    // replace it.
    ReloadIfChanged();
    window.ShowSurroundings();
}

// Otherwise the list would lead to a file that no window shows.
void MacroDocument::ForgetErrors() {
    if (hasErrorMarks) host.errors.ClearErrorList();
}

// ---- Lines

static TextPosition startOf(int line) {
    return {static_cast<std::size_t>(line > 0 ? line - 1 : 0), 0};
}

// The line where the macro can pause for the caret's line. The compiler counts an Else by itself, and
// comments above a Case, to the branch before them, so the next statement is taken.
int MacroDocument::StatementLine() const {
    auto textOf = [&](int line) { return std::string_view(text.Lines()[std::size_t(line) - 1].text); };
    auto isBlank = [](std::string_view code) { return platform::trimmed(withoutRemark(code)).empty(); };
    const int last = int(text.Lines().Count());
    // A statement over several lines counts by its first one, so the search goes up while the line
    // above is continued.
    int line = CaretLine();
    while (line > 1 && endsWithContinuation(textOf(line - 1))) line--;
    SourceWords words(textOf(line));
    const bool isElse = words.Take("else") && isBlank(words.Rest());
    int next = std::min(isElse ? line + 1 : line, last);
    while (next < last && isBlank(textOf(next))) next++;
    return isElse || SourceWords(textOf(next)).Take("case") ? next : line;
}

void MacroDocument::SetCaretLine(int line) {
    text.MoveCaret(startOf(line));
    window.ShowSurroundings();
}

void MacroDocument::ShowLine(int line) {
    TextPosition start = text.Lines().Clamped(startOf(line));
    text.MoveCaret({start.line, text.Lines()[start.line].text.size()});
    text.MoveCaret(start, true);  // shows the beginning of a long line
    // MarkPause tells by this whether the selection is still the one made here.
    shownLine = text.Selection();
    window.BringToTop();
    window.ShowSurroundings();
}

// Only a selection that ShowLine made is dropped; one that the user has made since stays.
void MacroDocument::MarkPause(int line) {
    if (line == 0 && text.Selection() == shownLine) {  // the selected line would look like a pause
        text.MoveCaret(shownLine.start);
        window.Refresh();
    }
    window.MarkPause(line);
}

void MacroDocument::SetReadOnly(bool readOnly) {
    text.rules.isReadOnly = readOnly;
    window.Refresh();
}

// ---- Marks

std::vector<int> MacroDocument::BreakpointMarks() const {
    std::vector<int> marked;
    for (std::size_t line = 0; line < text.Lines().Count(); line++)
        if (text.Lines()[line].marks & breakpointMark) marked.push_back(static_cast<int>(line) + 1);
    return marked;
}

// The removed marks go first, so a mark that is in both sets ends up set. A line past the end is
// ignored.
void MacroDocument::ChangeMarks(int line, std::uint8_t removed, std::uint8_t added) {
    std::size_t place = startOf(line).line;
    if (place >= text.Lines().Count()) return;
    text.Lines().SetMarks(place, static_cast<std::uint8_t>((text.Lines()[place].marks & ~removed) | added));
    window.Refresh();
}

void MacroDocument::MarkBreakpoint(int line, bool marked) {
    // breakpointMark is removed in either case and comes back if marked is true; valueMark goes
    // both times.
    ChangeMarks(line, valueMark | breakpointMark, marked ? breakpointMark : 0);
}

void MacroDocument::MarkError(int line, std::uint32_t number) {
    hasErrorMarks = true;
    ChangeMarks(line, 0, errorMark);
    // The number is kept at the line itself as a tag, and LineOfError searches for it there
    // instead of relying on a stored line number.
    if (std::size_t place = startOf(line).line; place < text.Lines().Count())
        text.Lines().SetTag(place, number);
}

int MacroDocument::LineOfError(std::uint32_t number) const {
    std::optional<std::size_t> line = text.Lines().FindTag(number);
    // 0 means that no line has the number, as lines count from 1.
    return line ? static_cast<int>(*line) + 1 : 0;
}

void MacroDocument::ClearErrorMarks() {
    hasErrorMarks = false;
    text.ClearMarks(errorMark);
    window.Refresh();
}
