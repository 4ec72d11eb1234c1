#include "editor/documents/macro_document.h"

#include <algorithm>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "editor/documents/source_words.h"
#include "editor/text/known_lines.h"
#include "editor/text/line_matching.h"
#include "editor/text/quote_reader.h"
#include "editor/text/rewording.h"
#include "platform/checksum.h"
#include "platform/files.h"
#include "platform/include_instruction.h"
#include "platform/letter_case.h"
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
      proposedPath(path) {
    text.rules.keptTabs = KeptTabs::quoted;
}

void MacroDocument::SetPath(const std::string& file) {
    path = file;
    ChooseTabs(text.Lines().TextIn({{}, text.Lines().End()}));
    window.SetTitle(file);
}

static bool readsAsMacro(const std::string& written) {
    std::istringstream lines(written);
    for (std::string line; std::getline(lines, line);) {
        SourceWords words(std::string_view(line).substr(0, line.find('\r')));
        if (!words.Take("end")) continue;
        for (const char* block : {"sub", "function", "type", "dialog"})
            if (words.Take(block)) return true;
    }
    return false;
}

// Macros may have any extension. Their tabs only indent them, where those of a table part its columns.
void MacroDocument::ChooseTabs(const std::string& written) {
    const bool isMacro = !hasExtension(path) || isScript(path) || isPlainMacro(path) || readsAsMacro(written);
    text.rules.keptTabs = isMacro ? KeptTabs::quoted : KeptTabs::all;
}

void MacroDocument::SetModified(bool modified) {
    modified ? text.ForgetSaved() : text.MarkSaved();
    ShowModified(modified);
}

void MacroDocument::ShowModified(bool modified) {
    if (std::exchange(isModified, modified) != modified) window.ShowModified(modified);
}

// ---- Files

static std::uint32_t checksumOf(const std::string& contents) {
    return platform::crc32(0, contents.data(), contents.size());
}

static std::string whereTextIs(const EngineHost& host, const std::string& compiledMacro) {
    for (const char* extension : {".orx", ".spt"}) {
        const std::string source = replaceExtension(compiledMacro, extension);
        if (host.files.FileExists(source) == 0) return "Its text is in '" + source + "'.";
    }
    return "Its text isn't beside it.";
}

bool MacroDocument::LoadMacroFile(const std::string& file) {
    std::optional<std::string> contents = readMacroFile(host, file);
    // Where it runs, it is shown as it runs, and follows its file afterwards.
    if (contents && host.runs.Depth() > 0)
        contents = host.freshModules.LoadedTextOf(file).value_or(*contents);
    if (!contents) {
        host.ShowMessage("Not able to open file '" + file + "'");
        return false;
    }
    if (isCompiledMacro(*contents)) {
        host.ShowMessage("'" + file + "' is a compiled macro. " + whereTextIs(host, file));
        return false;
    }
    isUntitled = false;
    SetPath(file);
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

void MacroDocument::LeaveFile(const std::string& formerPath) {
    isUntitled = true;
    proposedPath = formerPath;
    SetPath(fileNameOf(formerPath));
}

// What is in UTF-16 becomes UTF-8 with the first change.
static std::string readableFile(const std::string& contents) {
    return platform::isMarkedUtf16(contents) ? platform::utf8FileOf(contents) : contents;
}

std::string MacroDocument::TextOf(const std::string& contents) {
    encoding = platform::encodingOf(contents);
    std::string known = platform::engineTextOf(contents);
    lacksCharacters = platform::fileTextOf(known, encoding) != readableFile(contents);
    bool isOfLinux = known.find("\r\n") == known.npos && known.find('\n') != known.npos;
    lineEnd = isOfLinux ? "\n" : "\r\n";
    checksum = checksumOf(contents);
    isGone = false;
    return known;
}

// A table for other programs is still one when somebody has corrected a row.
void MacroDocument::KnowTabs(const std::string& written) {
    ChooseTabs(written);
    tabbedLines.clear();
    EditableText read;
    read.rules = text.rules;
    std::istringstream lines(written);
    for (std::string line; std::getline(lines, line);) {
        if (line.find('\t') == line.npos) continue;
        if (line.ends_with('\r')) line.pop_back();
        read.Load(line);
        if (read.Lines().Count() == 1) tabbedLines.emplace(read.Lines()[0].text, line);
    }
}

bool MacroDocument::IsWrittenAs(const std::string& contents, const TextLines& lines) const {
    const std::string written = FileContents(lines);  // whose last line ends
    return written == contents || written == contents + std::string(lineEnd);
}

// Whatever is changed in a picture, or the like, nobody could read it again.
void MacroDocument::NoteLosses(const std::string& contents) {
    shownContents.clear();
    readContents.clear();
    isWrittenAsRead = IsWrittenAs(contents, text.Lines());
    const bool isText = platform::isMarkedUtf16(contents) || contents.find('\0') == contents.npos;
    lacksCharacters |= !isWrittenAsRead && !isText;
    if (!lacksCharacters) return;
    shownContents = FileContents();
    readContents = readableFile(contents);
}

void MacroDocument::Take(const std::string& contents) {
    const std::string written = TextOf(contents);
    KnowTabs(written);
    text.Load(written);
    NoteLosses(contents);
    savedHere.clear();
    notMissed = {};
    BeginWith(text.Lines());
    SetModified(false);
}

// The file has this text, by somebody else or under its new name.
void MacroDocument::BeginWith(const TextLines& lines) {
    knownLines = lines;
    openedLines = lines;
    hasReplacedOpened = false;
}

// Nulls are what a disk that failed has left; the last characters name the encoding.
static bool isBlank(const std::string& contents) {
    using std::operator""sv;
    return contents.find_first_not_of("\0 \t\r\n\xef\xbb\xbf\xfe\xff"sv) == contents.npos;
}

// Too large, or closed to this user: whatever others have put there is no text to compare with.
bool MacroDocument::IsFileUnreadable() const {
    const std::optional<platform::FileStatus> file =
        platform::fileStatus(host.files.NativePath(path).native());
    return file && file->size > 0 && !readMacroFile(host, path);
}

void MacroDocument::FollowFile() {
    if (isUntitled) return;
    const std::optional<std::string> contents = readMacroFile(host, path);
    const std::string own = FileContents();
    const bool isEmptied =
        contents && checksumOf(*contents) != checksum && isBlank(*contents) && !isBlank(own);
    if (!contents || isEmptied) {
        const char* state =
            IsFileUnreadable() ? " was replaced by a file that can't be read" : " is gone or empty";
        if (!std::exchange(isGone, true))
            window.ShowNotice(fileNameOf(path) + state + ". Save the macro to keep it.");
        return ShowModified(true);
    }
    const bool isBack = isGone && checksumOf(*contents) == checksum;
    if (isBack || (contents == own && checksum != checksumOf(own))) {
        isGone = false;
        checksum = checksumOf(*contents);
        ShowModified(!text.IsAsSaved());
        window.ShowNotice("");
    }
    const bool isChangedHere = isModified && (isGone || checksumOf(own) != checksum);
    if (isChangedHere) return TellOfOthers(checksumOf(*contents));
    if (checksumOf(*contents) == checksum) return SetModified(false);
    Follow(*contents);
    window.ShowNotice("Another program has changed " + fileNameOf(path) + ". Undo brings back what it was.");
    toldOfUndo = true;
}

void MacroDocument::OnTextChanged() {
    if (std::exchange(toldOfUndo, false)) window.ShowNotice("");  // Undo brings something else back now
    ShowModified(isGone || !text.IsAsSaved());
}

// Once, or it would take the place of other messages again and again.
void MacroDocument::TellOfOthers(std::uint32_t present) {
    if (present == checksum || std::exchange(toldOf, present) == present) return;
    window.ShowNotice("Another program has changed " + fileNameOf(path) +
                      " too. Save shows what it would replace.");
}

static bool isBlankLine(const std::string& line) {
    return line.find_first_not_of(" \t") == line.npos;
}

// Blank ones are no loss.
static std::string linesOnlyIn(const std::vector<std::string>& lines, const TextLines& others) {
    const std::vector<std::string> texts = others.Texts();
    const std::unordered_set<std::string> known(texts.begin(), texts.end());
    std::string missing;
    for (const std::string& line : lines)
        if (!known.contains(line) && !isBlankLine(line)) missing += line + '\n';
    return missing;
}

void MacroDocument::Follow(const std::string& contents) {
    if (hasReplacedOpened) window.KeepFormerTexts();  // what others have written is opened instead
    const std::vector<std::string> before = text.Lines().Texts();
    const TextPosition caret = text.Caret();
    const std::vector<int> breakpoints = BreakpointMarks();
    const std::string written = TextOf(contents);
    KnowTabs(written);
    text.Follow(written);
    NoteKnowinglyGone(before);  // others have taken them out
    NoteLosses(contents);
    SetModified(false);
    BeginWith(text.Lines());
    const LineMatching matching(before, text.Lines().Texts());
    text.MoveCaret({matching.PlaceOf(caret.line), caret.column});  // first: marking lines shows it
    auto placeOf = [&](int line) {
        return static_cast<int>(matching.PlaceOf(static_cast<std::size_t>(line) - 1)) + 1;
    };
    for (int line : BreakpointMarks()) MarkBreakpoint(line, false);
    for (int line : breakpoints) MarkBreakpoint(placeOf(line), true);
    window.Refresh();
}

// They changed the file since it was read here, or undo has taken their changes away.
bool MacroDocument::ReplacesWorkOfOthers() const {
    if (isUntitled) return false;
    const std::optional<std::string> contents = readMacroFile(host, path);
    return contents && !isBlank(*contents) && (checksumOf(*contents) != checksum || !text.HasFollowed());
}

// Others may stand between them.
static bool hasInOrder(const TextLines& text, const TextLines& former) {
    std::size_t place = 0;
    for (std::size_t line = 0; line < former.Count(); line++) {
        if (isBlankLine(former[line].text)) continue;
        while (place < text.Count() && text[place].text != former[line].text) place++;
        if (place++ == text.Count()) return false;
    }
    return true;
}

using Lines = std::vector<std::string>;

// Equal lines count: others may have put one more of them there.
static Lines linesMoreIn(const Lines& lines, const Lines& others) {
    std::unordered_map<std::string_view, std::size_t> left;
    for (const std::string& line : others) left[line]++;
    Lines more;
    for (const std::string& line : lines) {
        if (isBlankLine(line)) continue;
        if (std::size_t& count = left[line]; count > 0)
            count--;
        else
            more.push_back(line);
    }
    return more;
}

static std::string joined(const Lines& lines) {
    std::string text;
    for (const std::string& line : lines) text += line + '\n';
    return text;
}

ReplacedLines MacroDocument::WorkOfOthers() const {
    const TextLines file = SavedLines();
    const Lines theirs = file.Texts(), own = text.Lines().Texts(),
                former = hasReplacedOpened ? savedHere : openedLines.Texts();
    const std::unordered_set<std::string> known(former.begin(), former.end());
    const Lines added = linesMoreIn(own, theirs);
    Lines back = added;
    std::erase_if(back, [&](const std::string& line) { return !known.contains(line); });
    ReplacedLines lines{.gone = joined(linesMoreIn(theirs, own)), .back = joined(back)};
    if (!lines.gone.empty() || !lines.back.empty()) return lines;
    lines.areMoved = !hasInOrder(text.Lines(), file);
    if (!lines.areMoved) lines.added = joined(added);
    return lines;
}

// They may save again while the question stands there, which showed what they have replaced.
bool MacroDocument::MayReplaceWorkOfOthers() {
    while (ReplacesWorkOfOthers()) {
        const std::optional<std::string> shown = readMacroFile(host, path);
        if (!window.ConfirmReplacing(path, WorkOfOthers())) return false;
        if (readMacroFile(host, path) == shown) break;
    }
    return true;
}

SaveResult MacroDocument::Save() {
    if (isUntitled) return SaveAs();
    FollowFile();
    if (!isModified) return SaveResult::done;
    if (IsFileUnreadable()) {
        host.ShowMessage("'" + path +
                         "' can't be read any more: another program has put another file there. "
                         "Choose another name.");
        return SaveAs();
    }
    if (host.files.IsWriteProtected(path)) {
        host.ShowMessage("'" + path + "' is write-protected. Choose another name.");
        return SaveAs();
    }
    if (!MayReplaceWorkOfOthers()) return SaveResult::cancelled;
    if (lacksCharacters) return SaveAs();
    return WriteMacroFile() ? SaveResult::done : SaveAs();  // its folder may be gone, or the disk full
}

void MacroDocument::SaveCommand() {
    if (Save() != SaveResult::done) return;
    knownLines = text.Lines();
    NoteTidiedUp();
}

// Procedures that were moved into another file aren't missed.
void MacroDocument::NoteKeptElsewhere() {
    for (const EditedMacro* macro : host.OpenMacros()) {
        const auto* other = dynamic_cast<const MacroDocument*>(macro);
        if (other && other != this && !other->isUntitled && !other->isModified)
            notMissed.Add(other->text.Lines());
    }
}

// After a slip of the hand, another text has taken the place of all, or Undo went too far.
void MacroDocument::NoteTidiedUp() {
    constexpr double nearlyAll = 0.75;
    NoteKeptElsewhere();
    if (text.CanRedo()) return;
    for (const FormerText& former : text.Former().BeforeMostWent())
        if (ShareLost(*former, notMissed) <= nearlyAll) NoteKnowinglyGone(former->Texts());
}

void MacroDocument::NoteKnowinglyGone(const std::vector<std::string>& former) {
    notMissed.Add(LinesOf(linesOnlyIn(former, text.Lines())));
}

bool MacroDocument::IsUnchangedByOthers() const {
    const std::optional<std::string> contents = readMacroFile(host, path);
    return contents && checksumOf(*contents) == checksum;
}

bool MacroDocument::IsInFile() const {
    return !isModified && (isUntitled || IsUnchangedByOthers());
}

// Changes that the user hasn't saved.
bool MacroDocument::HasRunSaved() const {
    return hasReplacedOpened && IsUnchangedByOthers() &&
           readMacroFile(host, path) != FileContents(knownLines);
}

// Whoever begins the next version under another name expects the former one in its file.
void MacroDocument::OfferFormerFile(const std::string& file, const std::string& former) {
    const std::string fromRun = readMacroFile(host, file).value_or("");
    if (window.ConfirmKeepingRun(file)) return;
    if (readMacroFile(host, file) != fromRun)
        return host.ShowMessage("Another program has changed '" + file + "' meanwhile. It stays as it is.");
    const std::string problem = writeMacroFile(host, file, former);
    problem.empty() ? window.KeepReplaced(file, fromRun) : host.ShowMessage(problem);
}

SaveResult MacroDocument::SaveAs() {
    if (lacksCharacters && isModified)
        host.ShowMessage("'" + path + "' has characters that macros can't hold, shown as ?. " +
                         (isUntitled ? "They are saved as ? too." : "To keep them, choose another name."));
    std::string before = path;
    bool wasUntitled = isUntitled;
    const bool hasRunSaved = HasRunSaved();
    const std::string former = FileContents(knownLines);
    const TextLines formerFile = isUntitled ? TextLines() : SavedLines();
    if (!ChooseSaveName()) return SaveResult::cancelled;
    if (WriteMacroFile()) {
        knownLines = text.Lines();
        if (path != before) {
            notMissed.Add(formerFile);
            BeginWith(knownLines);
            if (!wasUntitled && !lacksCharacters) readContents = shownContents = "";  // of the former file
        }
        window.CloseOthersOf(path);  // two windows of one file would overwrite each other's changes
        text.ForgetFollowed();       // what others changed is in the former file
        ForgetErrors();
        if (hasRunSaved && path != before) OfferFormerFile(before, former);
        return SaveResult::done;
    }
    SetPath(before);
    isUntitled = wasUntitled;
    return SaveResult::failed;
}

bool MacroDocument::ChooseSaveName() {
    MacroName name;
    auto complete = [&](const std::string& typed) {
        if (isModuleName(typed))
            return name = {typed, "Compiled macros have names that end in .orb. Choose another name."};
        const bool isComplete =
            namesKind(typed) || (hasExtension(typed) && host.files.FileExists(typed) == 0);
        const bool usesDocuments = isScript(path) || namesDocuments(FileContents());
        const std::string ending = usesDocuments ? ".spt" : host.SourceExtension();
        name = {host.files.CanonicalName(isComplete ? typed : typed + ending)};
        const EditedMacro* shown = host.files.FindSourceWindow(name.path);
        const bool isInUse = shown && shown != this && (shown->IsModified() || host.runs.Depth() > 0);
        if (typed.ends_with('.')) {
            name.refusal = "Invalid file name";
        } else if (isInUse) {
            const char* const reason = shown->IsModified()                ? ", with changes that aren't saved"
                                       : !isIdleState(host.GetRunState()) ? ", and a macro runs"
                                                                          : "";  // one is about to begin
            name.refusal = "'" + name.path + "' is open in another window" + reason +
                           ". Close it first, or choose another name.";
        }
        name.replaced = platform::repairedUtf8(readMacroFile(host, name.path).value_or(""));
        name.isOwn = shown == this && !lacksCharacters && !ReplacesWorkOfOthers();
        return name;
    };
    if (!window.ChooseSaveName(PathToSave(), complete)) return false;
    if (!isUntitled) window.KeepFormerTexts();  // under their own name
    SetPath(name.path);
    isUntitled = false;
    return true;
}

std::string MacroDocument::FileContents(const TextLines& lines) const {
    std::string contents;
    for (std::size_t line = 0; line < lines.Count(); line++) {
        const std::string& shown = lines[line].text;
        const auto tabbed = tabbedLines.find(shown);
        contents += tabbed == tabbedLines.end() ? shown : tabbed->second;
        if (line + 1 < lines.Count() || !shown.empty()) contents += lineEnd;
    }
    contents = platform::fileTextOf(contents, encoding);
    return contents == shownContents ? readContents : contents;
}

bool MacroDocument::WriteMacroFile() {
    std::string contents = FileContents();
    const std::string replaced = readMacroFile(host, path).value_or("");
    const bool isAllHere = checksumOf(replaced) == checksum && !lacksCharacters && isWrittenAsRead;
    if (!isAllHere && replaced != contents) window.KeepReplaced(path, replaced);
    if (const std::string problem = writeMacroFile(host, path, contents); !problem.empty()) {
        host.ShowMessage(problem);
        return false;
    }
    checksum = checksumOf(contents);
    isGone = false;
    lacksCharacters = !readContents.empty() && contents == readContents;
    isWrittenAsRead = true;
    savedHere = text.Lines().Texts();
    hasReplacedOpened = true;
    if (!text.HasFollowed()) text.ForgetFollowed();  // the user has agreed
    SetModified(false);
    window.ShowNotice(
        platform::isMarkedUtf16(replaced) ? fileNameOf(path) + " was in UTF-16, and is in UTF-8 now." : "");
    window.AddToRecentFiles(path);
    return true;
}

UnsavedMacro MacroDocument::Unsaved() const {
    const std::uint32_t known = text.HasFollowed() ? checksum.value_or(0) : 0;
    return {PathToSave(), isUntitled, known, lacksCharacters, FileContents()};
}

std::vector<std::string> MacroDocument::FormerContents(KnownLines& known) const {
    std::vector<std::string> contents;
    auto add = [&](const TextLines& former) {
        contents.push_back(FileContents(former));
        known.Add(former);
    };
    if (hasReplacedOpened && !hasInOrder(text.Lines(), openedLines)) add(openedLines);
    const FormerText undone = text.BeforeUndo();
    if (undone && !hasInOrder(text.Lines(), *undone)) add(*undone);
    for (const FormerText& former : text.Former().All())
        if (known.LettersLost(*former, text.Lines()) > someLetters) add(*former);
    return contents;
}

// Without its file, and beside another window of it, the macro needs a new name.
void MacroDocument::Recover(const UnsavedMacro& lost) {
    isUntitled =
        lost.isUntitled || host.files.FileExists(lost.path) != 0 || host.files.FindSourceWindow(lost.path);
    isUntitled ? LeaveFile(lost.path) : SetPath(lost.path);
    Take(lost.contents);
    checksum = lost.checksum;
    lacksCharacters = lost.lacksCharacters;
    if (!isUntitled) {
        BeginWith(SavedLines());
        isWrittenAsRead = IsWrittenAs(readMacroFile(host, path).value_or(""), knownLines);
        ContinueFrom(knownLines);
        text.MoveCaret(text.Lines().Limited({EqualLines(knownLines, text.Lines()).atStart, 0}));
    }
    SetModified(true);
    window.ShowSurroundings();
}

// As if the text had just become what it is: Undo leads to the former one, and closing asks what went.
void MacroDocument::ContinueFrom(const TextLines& former) {
    const std::string present = text.Lines().TextIn({{}, text.Lines().End()});
    text.Load(former.TextIn({{}, former.End()}));
    text.SelectAll();
    text.Replace(present);
}

TextLines MacroDocument::LinesOf(const std::string& written) const {
    EditableText lines;
    lines.rules = text.rules;
    lines.Load(written);
    return lines.Lines();
}

TextLines MacroDocument::SavedLines() const {
    return LinesOf(platform::engineTextOf(readMacroFile(host, path).value_or("")));
}

// How much of the former text went; nothing where most is there, if with other words, or it was short and is
// written anew.
double MacroDocument::ShareLost(const TextLines& former, const KnownLines& known) const {
    constexpr std::size_t shortMacro = 200;  // letters
    const std::size_t all = known.LettersLost(former, TextLines());
    const std::size_t lost = known.LettersLost(former, text.Lines());
    if (lost <= std::max(all / 2, aFewLines)) return 0;
    const bool isRewritten = HasMain() && KnownLines().LettersLost(former, TextLines()) < shortMacro;
    return isRewritten || isRewording(former, text.Lines()) ? 0 : double(lost) / double(all);
}

// Whoever replaces all by a slip of the hand may run the macro next, or save it by habit.
std::string MacroDocument::LinesLostUnnoticed() const {
    if (ShareLost(knownLines, {}) > 0) return linesOnlyIn(knownLines.Texts(), text.Lines());
    for (const FormerText& former : text.Former().BeforeMostWent()) {
        const bool isWrittenAnew = text.Former().LettersTyped() > former->Length() / 2;
        if (!isWrittenAnew && ShareLost(*former, notMissed) > 0)
            return linesOnlyIn(former->Texts(), text.Lines());
    }
    return "";
}

bool MacroDocument::QueryClose() {
    if (!window.MayClose(path)) return false;
    FollowFile();
    NoteKeptElsewhere();
    if (!isModified) {  // others may have taken out of the file what was saved here
        std::string inUndoAlone = linesOnlyIn(savedHere, text.Lines());
        if (inUndoAlone.empty()) inUndoAlone = LinesLostUnnoticed();
        return inUndoAlone.empty() || window.ConfirmForgetting(path, inUndoAlone);
    }
    if (isUntitled && text.WasHardlyUsed()) return true;
    SaveAnswer answer = window.AskToSave(path, LinesLostUnnoticed());
    if (answer != SaveAnswer::save) return answer == SaveAnswer::discard;
    if (Save() != SaveResult::done) return false;
    knownLines = text.Lines();
    return true;
}

void MacroDocument::OnClose() {
    ForgetErrors();
}

// The list would lead to a file that no window shows under that name.
void MacroDocument::ForgetErrors() {
    if (hasErrorMarks) host.errors.ClearErrorList();
}

// ---- Lines

static TextPosition startOf(int line) {
    return {static_cast<std::size_t>(line > 0 ? line - 1 : 0), 0};
}

bool MacroDocument::HasMain() const {
    for (std::size_t line = 0; line < text.Lines().Count(); line++)
        if (beginsMain(text.Lines()[line].text)) return true;
    return false;
}

// An Else by itself, and remarks above a Case, stand for the end of the branch above. Who wants to pause
// there means what follows.
int MacroDocument::StatementLine() const {
    auto textOf = [&](int line) { return std::string_view(text.Lines()[std::size_t(line) - 1].text); };
    auto isBlank = [](std::string_view code) { return platform::trimmed(withoutRemark(code)).empty(); };
    const int last = int(text.Lines().Count());
    int line = CaretLine();
    while (line > 1 && goesOnBelow(textOf(line - 1))) line--;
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
    TextPosition start = text.Lines().Limited(startOf(line));
    text.MoveCaret({start.line, text.Lines()[start.line].text.size()});
    text.MoveCaret(start, true);  // the beginning of a long line is what has to be seen
    shownLine = text.Selection();
    window.BringToTop();
    window.ShowSurroundings();
}

// Where nobody knows the line in the included file, or can show it, the macro stands at the instruction.
void MacroDocument::MarkPause(int line, const std::string& procedure) {
    if (line == 0 && text.Selection() == shownLine) {  // as if the macro still stood there
        text.MoveCaret(shownLine.start);
        window.Refresh();
    }
    const bool isIncluded =
        line > 0 &&
        !platform::behindInclude(text.Lines()[text.Lines().Limited(startOf(line)).line].text).empty();
    window.MarkPause(line, isIncluded ? "The macro stands in this file, in " + procedure +
                                            ". Its own lines can't be shown."
                                      : "");
}

void MacroDocument::SetReadOnly(bool readOnly) {
    // The line of the last pause would be replaced by what is typed next.
    if (text.rules.isReadOnly && !readOnly) text.MoveCaret(text.Selection().start);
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

void MacroDocument::ChangeMarks(int line, std::uint8_t removed, std::uint8_t added) {
    std::size_t place = startOf(line).line;
    if (place >= text.Lines().Count()) return;
    text.Lines().SetMarks(place, static_cast<std::uint8_t>((text.Lines()[place].marks & ~removed) | added));
    window.Refresh();
}

void MacroDocument::MarkBreakpoint(int line, bool marked) {
    ChangeMarks(line, valueMark | breakpointMark, marked ? breakpointMark : 0);
}

void MacroDocument::MarkError(int line, std::uint32_t number) {
    hasErrorMarks = true;
    ChangeMarks(line, 0, errorMark);
    if (std::size_t place = startOf(line).line; place < text.Lines().Count())
        text.Lines().SetTag(place, number);
}

int MacroDocument::LineOfError(std::uint32_t number) const {
    std::optional<std::size_t> line = text.Lines().FindTag(number);
    return line ? static_cast<int>(*line) + 1 : 0;
}

void MacroDocument::ClearErrorMarks() {
    hasErrorMarks = false;
    text.ClearMarks(errorMark);
    window.Refresh();
}
