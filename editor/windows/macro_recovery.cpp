#include "editor/windows/macro_recovery.h"

#include <QDataStream>
#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <algorithm>
#include <exception>

#include "editor/windows/main_frame.h"
#include "platform/file_replacement.h"
#include "windows/engine_text.h"

static const RecoveryFolder recoveryFolder("quillon", "macro"), formerFolder("quillon", "former"),
    dialogFolder("quillon", "dialog");

MacroRecovery::MacroRecovery(MainFrame& mainFrame, const MacroDocument& copiedDocument)
    : frame(mainFrame), document(copiedDocument) {
    timer.setSingleShot(true);
    timer.setInterval(std::chrono::seconds(2));
    QObject::connect(&timer, &QTimer::timeout, [this] { UpdateNow(); });
}

// A fault that ends the program asks nobody about the changes. Otherwise the user has discarded them. Where
// there is no room for them, the copies stay for the next start.
MacroRecovery::~MacroRecovery() {
    if (std::uncaught_exceptions() > 0 || isLeft) return;
    Update();
    const bool isKept = !document.IsModified() || keepDiscarded(frame, document.Unsaved());
    if (file && isKept) file->Remove();
    KeepFormerTexts();
}

void MacroRecovery::UpdateSoon() {
    if (!timer.isActive()) timer.start();
}

void MacroRecovery::Update() {
    if (timer.isActive()) UpdateNow();
}

void MacroRecovery::UpdateNow() {
    timer.stop();
    WriteFormerTexts();
    if (!document.IsInFile() || !drawn.block.empty()) return Write(true);
    if (file) file->Remove();
    file.reset();
}

void MacroRecovery::GoOnWith(RecoveryFile copy) {
    timer.stop();
    file = std::move(copy);
}

void MacroRecovery::LeaveForLater() {
    timer.stop();
    isLeft = true;
}

void MacroRecovery::KeepDrawn(const DrawnDialog& dialog) {
    drawn = dialog;
    if (drawn.block.empty()) return UpdateNow();
    Write(false);  // at once: both programs may be killed together
    UpdateSoon();
}

// ---- Former texts

std::vector<std::string> MacroRecovery::FormerContents(KnownLines& known) const {
    std::vector<std::string> contents = document.FormerContents(known);
    std::erase_if(contents, [this](const std::string& former) { return kept.contains(former); });
    return contents;
}

bool MacroRecovery::KeepFormerTexts() {
    UnsavedMacro macro = document.Unsaved();
    KnownLines known = discardedLines;
    bool areKept = true;
    for (std::string& contents : FormerContents(known)) {
        macro.contents = std::move(contents);
        if (keepDiscarded(frame, macro))
            kept.insert(macro.contents);
        else
            areKept = false;
    }
    if (!areKept) return false;
    discardedLines = std::move(known);
    if (formerFile) formerFile->Remove();
    formerFile.reset();
    return true;
}

void MacroRecovery::WriteFormerTexts() {
    const std::size_t taken = document.Text().Former().LettersTaken();
    if (taken == lettersTaken && document.IsModified()) return;  // else it was just saved
    QByteArray copy;
    QDataStream stream(&copy, QIODevice::WriteOnly);
    KnownLines known = discardedLines;
    for (const std::string& contents : FormerContents(known))
        stream << QByteArray::fromStdString(document.PathToSave()) << QByteArray::fromStdString(contents);
    if (copy.isEmpty() && !formerFile) return;
    auto write = [&](const std::string& path) {
        platform::FileReplacement replacement(path);
        const std::error_code failure = replacement.Write(copy.toStdString());
        return failure ? failure : replacement.CommitUnflushed();
    };
    if (!formerFolder.Write(formerFile, write)) lettersTaken = taken;
}

void keepLostFormerTexts(MainFrame& frame) {
    for (const RecoveryFile& copy : formerFolder.LostFiles()) {
        QFile former(copy.path);
        if (!former.open(QFile::ReadOnly)) continue;
        QDataStream stream(&former);
        bool areKept = true;
        while (!stream.atEnd()) {
            QByteArray path, contents;
            stream >> path >> contents;
            if (stream.status() != QDataStream::Ok) break;  // the program ended while it wrote
            areKept &= keepDiscarded(frame, {.path = path.toStdString(), .contents = contents.toStdString()});
        }
        if (areKept) copy.Remove();
    }
}

QString folderOfFormerMacros() {
    return recoveryFolder.FolderOfDiscarded();
}

std::optional<QString> formerPathOf(const QString& discarded) {
    return recoveryFolder.FormerPath(discarded);
}

// ---- The file

// Nothing: it can't be read.
static std::optional<UnsavedMacro> macroIn(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) return {};
    QDataStream stream(&file);
    UnsavedMacro macro;
    QByteArray macroPath, contents, dialog;
    stream >> macroPath >> macro.isUntitled >> macro.checksum >> macro.lacksCharacters >> contents;
    if (!stream.atEnd()) stream >> dialog;  // former versions of the editor left it out
    macro.path = macroPath.toStdString();
    macro.dialog = dialog.toStdString();
    macro.contents = contents.toStdString();
    return stream.status() == QDataStream::Ok ? std::optional(macro) : std::nullopt;
}

static void setTime(const QString& path, const QDateTime& time) {
    QFile file(path);
    if (file.open(QFile::ReadWrite)) file.setFileTime(time, QFileDevice::FileModificationTime);
}

// Its time tells when the macro became what it is.
static std::error_code writeCopy(const std::string& path, const UnsavedMacro& macro, bool waitsForDisk) {
    const QString place = QString::fromStdString(path);
    const auto former = macroIn(place);
    const QDateTime formerTime = QFileInfo(place).lastModified();
    QByteArray copy;
    QDataStream stream(&copy, QIODevice::WriteOnly);
    stream << QByteArray::fromStdString(macro.path) << macro.isUntitled << macro.checksum
           << macro.lacksCharacters << QByteArray::fromStdString(macro.contents)
           << QByteArray::fromStdString(macro.dialog);
    platform::FileReplacement replacement(path);
    if (std::error_code failure = replacement.Write(copy.toStdString())) return failure;
    const std::error_code failure = waitsForDisk ? replacement.Commit() : replacement.CommitUnflushed();
    if (!failure && former && former->contents == macro.contents) setTime(place, formerTime);
    return failure;
}

UnsavedMacro MacroRecovery::Unsaved() const {
    UnsavedMacro macro = document.Unsaved();
    if (drawn.block.empty()) return macro;
    macro.contents = document.FileContents(linesWithDialog(document.Text(), drawn));
    macro.dialog = drawn.block;
    return macro;
}

void MacroRecovery::Write(bool waitsForDisk) {
    auto write = [&](const std::string& path) { return writeCopy(path, Unsaved(), waitsForDisk); };
    if (const std::error_code failure = recoveryFolder.Write(file, write))
        frame.Bars().ShowPrompt("No recovery copy is kept: " + QString::fromStdString(failure.message()));
}

namespace {

struct LostDialog {
    std::string block;
    std::string former;  // as the macro editor had it last
};

}  // namespace

static LostDialog dialogIn(const RecoveryFile& copy) {
    QFile file(copy.path);
    const std::string contents = file.open(QFile::ReadOnly) ? file.readAll().toStdString() : "";
    const std::size_t end = std::min(contents.find('\0'), contents.size());
    return {contents.substr(0, end), contents.substr(std::min(end + 1, contents.size()))};
}

void forgetLostDialog(const std::string& block) {
    for (const RecoveryFile& copy : dialogFolder.LostFiles())
        if (dialogIn(copy).block == block) copy.Remove();
}

void putLostDialogs(const MainFrame& frame) {
    for (const RecoveryFile& copy : dialogFolder.LostFiles()) {
        const LostDialog dialog = dialogIn(copy);
        for (MacroWindow* editor : frame.Editors()) {
            if (!putLaterDialog(editor->Pane().Text(), dialog.former, dialog.block)) continue;
            editor->ShowSurroundings();
            editor->ShowNotice("The dialog \"" + nameOfDialog(dialog.block) +
                               "\" is as it was drawn last. Undo brings back what it was before.");
            editor->Recovery().UpdateNow();
            copy.Remove();
            break;
        }
    }
}

std::vector<LostMacro> makeMacrosOfLostDialogs() {
    std::vector<LostMacro> lost;
    for (const RecoveryFile& copy : dialogFolder.LostFiles()) {
        const std::string block = dialogIn(copy).block;
        std::optional<RecoveryFile> made;
        UnsavedMacro macro{.path = nameOfDialog(block), .contents = procedureAround(block), .dialog = block};
        auto write = [&](const std::string& path) { return writeCopy(path, macro, true); };
        if (recoveryFolder.Write(made, write)) continue;
        setTime(made->path, QFileInfo(copy.path).lastModified());
        copy.Remove();
        lost.push_back({std::move(*made), std::move(macro)});
    }
    return lost;
}

std::vector<LostMacro> findLostMacros() {
    recoveryFolder.RemoveOldDiscarded();
    for (const RecoveryFile& copy : recoveryFolder.LostFiles())
        if (const auto macro = macroIn(copy.path)) forgetLostDialog(macro->dialog);
    std::vector<LostMacro> lost;
    for (RecoveryFile& copy : recoveryFolder.LostFiles())
        if (auto macro = macroIn(copy.path)) lost.push_back({std::move(copy), std::move(*macro)});
    return lost;
}

bool keepDiscarded(MainFrame& frame, const UnsavedMacro& macro) {
    if (macro.contents.find_first_not_of(" \r\n") == std::string::npos) return true;
    const std::string path = frame.Host().files.AddDefaultExtension(macro.path);
    const QString place = recoveryFolder.PlaceOfDiscarded(frame.NativeName(path));
    if (platform::replaceFile(place.toStdString(), macro.contents)) {
        QFile::remove(place);  // or an empty file would be listed
        return false;
    }
    frame.Bars().ShowPrompt("What was discarded or taken out stays for a week: File > Open Former Version");
    return true;
}
