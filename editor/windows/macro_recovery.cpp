#include "editor/windows/macro_recovery.h"

#include <QDataStream>
#include <QFile>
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
    if (KeepFormerTexts() && formerFile) formerFile->Remove();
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
    if (document.IsModified()) return Write();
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

// ---- Former texts

bool MacroRecovery::KeepFormerTexts() {
    UnsavedMacro macro = document.Unsaved();
    KnownLines known = discardedLines;
    bool areKept = true;
    for (std::string& contents : document.FormerContents(known)) {
        macro.contents = std::move(contents);
        areKept &= keepDiscarded(frame, macro);
    }
    if (areKept) discardedLines = std::move(known);
    return areKept;
}

void MacroRecovery::WriteFormerTexts() {
    const std::size_t taken = document.Text().Former().LettersTaken();
    if (taken == lettersTaken) return;
    QByteArray copy;
    QDataStream stream(&copy, QIODevice::WriteOnly);
    KnownLines known;
    for (const std::string& contents : document.FormerContents(known))
        stream << QByteArray::fromStdString(document.PathToSave()) << QByteArray::fromStdString(contents);
    if (!formerFile || !formerFile->lock) formerFile = formerFolder.NewFile();
    platform::FileReplacement replacement(formerFile->path.toStdString());
    if (!replacement.Write(copy.toStdString()) && !replacement.CommitUnflushed()) lettersTaken = taken;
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

void keepLostDialogs(MainFrame& frame) {
    for (const RecoveryFile& copy : dialogFolder.LostFiles()) {
        QFile dialog(copy.path);
        if (dialog.open(QFile::ReadOnly) && keepDiscardedDialog(frame, dialog.readAll().toStdString()))
            copy.Remove();
    }
}

QString folderOfFormerMacros() {
    return recoveryFolder.FolderOfDiscarded();
}

std::optional<QString> formerPathOf(const QString& discarded) {
    return recoveryFolder.FormerPath(discarded);
}

// ---- The file

void MacroRecovery::Write() {
    const UnsavedMacro macro = document.Unsaved();
    QByteArray copy;
    QDataStream stream(&copy, QIODevice::WriteOnly);
    stream << QByteArray::fromStdString(macro.path) << macro.isUntitled << macro.checksum
           << macro.lacksCharacters << QByteArray::fromStdString(macro.contents);
    if (!file || !file->lock) file = recoveryFolder.NewFile();
    std::error_code failure = platform::replaceFile(file->path.toStdString(), copy.toStdString());
    if (failure)
        frame.Bars().ShowPrompt("No recovery copy is kept: " + QString::fromStdString(failure.message()));
}

// Nothing: it can't be read.
static std::optional<UnsavedMacro> macroIn(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) return {};
    QDataStream stream(&file);
    UnsavedMacro macro;
    QByteArray macroPath, contents;
    stream >> macroPath >> macro.isUntitled >> macro.checksum >> macro.lacksCharacters >> contents;
    macro.path = macroPath.toStdString();
    macro.contents = contents.toStdString();
    return stream.status() == QDataStream::Ok ? std::optional(macro) : std::nullopt;
}

std::vector<LostMacro> findLostMacros() {
    recoveryFolder.RemoveOldDiscarded();
    std::vector<LostMacro> lost;
    for (RecoveryFile& copy : recoveryFolder.LostFiles())
        if (auto macro = macroIn(copy.path)) lost.push_back({std::move(copy), std::move(*macro)});
    return lost;
}

bool keepDiscarded(MainFrame& frame, const UnsavedMacro& macro) {
    if (macro.contents.find_first_not_of(" \r\n") == std::string::npos) return true;
    const std::string path = frame.Host().files.AddDefaultExtension(macro.path);
    const QString place = recoveryFolder.PlaceOfDiscarded(frame.NativeName(path));
    if (platform::replaceFile(place.toStdString(), macro.contents)) return false;
    frame.Bars().ShowPrompt("What was discarded or taken out stays for a week: File > Open Former Version");
    return true;
}

bool keepDiscardedDialog(MainFrame& frame, const std::string& text) {
    return keepDiscarded(frame, {.path = "Dialog.orx", .contents = text});
}
