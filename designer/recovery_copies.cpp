#include "designer/recovery_copies.h"

#include <QRegularExpression>
#include <algorithm>
#include <filesystem>

#include "reporting/files/file_error.h"
#include "reporting/files/file_kinds.h"
#include "reporting/files/universe_links.h"
#include "reporting/universe/values_text.h"

// Beside the views that windows keep: the file that the copy belongs to, its name, and what it held.
constexpr int copiedPathView = 1001;
constexpr int copiedNameView = 1002;
constexpr int copiedVersionView = 1004;

static const RecoveryFolder recoveryFolder("plinth", "universe");

RecoveryCopy::RecoveryCopy(UniverseDocument& copiedDocument, const std::function<void()>& onChange)
    : document(copiedDocument),
      saved(document.Universe().Saved()),
      formerStates(document),
      subscription(document.Listen([this, onChange](DocumentChange change) {
          if (change == DocumentChange::file) FollowFile();
          if (change == DocumentChange::contents) onChange();
      })) {
    document.unapplied.onChange = onChange;
}

void RecoveryCopy::FollowFile() {
    const reporting::UniverseSnapshot& present = document.Universe().Saved();
    formerStates.KeepLost(saved, present);
    saved = present;
    Close();  // a copy that is older than the file would take back what was saved
}

void RecoveryCopy::Close() {
    if (copied) formerStates.KeepLost(*copied, document.Universe().TakeSnapshot());
    Remove();
}

void RecoveryCopy::Remove() {
    if (file) file->Remove();
    file.reset();
    copied.reset();
}

void RecoveryCopy::Update() {
    reporting::UniverseSnapshot present = document.unapplied.AppliedTo(document.Universe());
    if (copied) formerStates.KeepLost(*copied, present);
    if (!document.IsModified() && present.HasSameContent(document.Universe().TakeSnapshot())) return Remove();
    if (copied && present.HasSameContent(*copied)) return;
    if (!file || !file->lock) file = recoveryFolder.NewFile();
    reporting::UniverseFile copy;
    copy.Universe().Restore(present);
    copy.Universe().view = document.Universe().view;
    copy.Universe().view[copiedPathView] = document.Path();
    copy.Universe().view[copiedNameView] = document.Name();
    copy.Universe().view[copiedVersionView] = document.VersionOfFile().Text();
    copy.Save(file->path.toStdString());
    copied = std::move(present);
}

static QString placeOfDiscarded(const UniverseDocument& document) {
    std::string path = document.Path().empty() ? document.FormerPath() : document.Path();
    if (path.empty()) path = document.ProposedFileName();
    path = reporting::withExtension(path, reporting::FileKind::universe);
    return recoveryFolder.PlaceOfDiscarded(QString::fromStdString(path));
}

// ---- Former states

using Texts = std::map<reporting::ElementReference, std::string>;

static Texts textsIn(const reporting::UniverseSnapshot& state) {
    reporting::Universe universe;
    universe.Restore(state);
    Texts texts{{{}, reporting::writeValues(universe.Definition())}};
    universe.VisitLists([&](reporting::ElementKind kind, const auto& list) {
        for (const auto* element : list) texts[{kind, element->Id()}] = reporting::writeValues(**element);
    });
    return texts;
}

// What only moves isn't lost.
static QSet<QString> wordsIn(const std::string& text) {
    static const QRegularExpression gaps("\\W+", QRegularExpression::UseUnicodePropertiesOption);
    const QStringList words = QString::fromStdString(text).split(gaps);
    return {words.begin(), words.end()};
}

// A few letters are soon typed again, and numbers set.
static bool isWorkLost(const QSet<QString>& words) {
    constexpr std::ptrdiff_t someLetters = 20;
    auto isLetter = [](QChar character) { return character.isLetter(); };
    std::ptrdiff_t letters = 0;
    for (const QString& word : words) letters += std::ranges::count_if(word, isLetter);
    return letters > someLetters;
}

void FormerStates::KeepLost(const reporting::UniverseSnapshot& former,
                            const reporting::UniverseSnapshot& later) {
    if (former.HasSameContent(later)) return;
    const Texts texts = textsIn(former);
    Texts laterTexts = textsIn(later);
    const bool isLost = std::ranges::any_of(texts, [&](const auto& element) {
        const auto& [reference, text] = element;
        const std::string& laterText = laterTexts[reference];
        return text != laterText && isWorkLost(wordsIn(text) - wordsIn(laterText) - kept[reference]);
    });
    if (!isLost) return;
    try {
        Keep(former);
    } catch (const reporting::FileError&) {
        return;  // there is no room for it, and undo still has it
    }
    for (const auto& [reference, text] : texts) kept[reference] += wordsIn(text);
}

void FormerStates::Keep(const reporting::UniverseSnapshot& state) const {
    reporting::UniverseFile file;
    file.Universe().Restore(state);
    file.Universe().ModifyDefinition([this](reporting::UniverseDefinition& definition) {
        reporting::nameFilesInFull(definition, document.Folder());
    });
    file.Save(placeOfDiscarded(document).toStdString());
}

// ---- At the next start

static std::unique_ptr<UniverseDocument> documentAt(const std::string& path) {
    try {
        if (std::filesystem::exists(path)) return std::make_unique<UniverseDocument>(path);
    } catch (const reporting::FileError&) {
        // The changes are worth the more without their file.
    }
    return std::make_unique<UniverseDocument>();
}

static LostChanges changesIn(RecoveryFile& copy) {
    reporting::UniverseFile file(copy.path.toStdString());
    auto& kept = file.Universe().view;
    QString name = QString::fromStdString(kept[copiedNameView]);
    const QString path = QString::fromStdString(kept[copiedPathView]);
    if (!path.isEmpty()) name += " in " + path;  // others may have the same name
    LostChanges changes{
        .copy = {}, .name = name, .state = copy.State(), .document = documentAt(kept[copiedPathView])};
    changes.document->Recover(file.Universe().TakeSnapshot(),
                              platform::FileVersion::FromText(kept[copiedVersionView]));
    if (changes.document->HasChangedOnDisk()) changes.state += ", though others have changed its file since";
    changes.copy = std::move(copy);
    return changes;
}

std::vector<LostChanges> findLostChanges() {
    recoveryFolder.RemoveOldDiscarded();
    std::vector<LostChanges> lost;
    for (RecoveryFile& copy : recoveryFolder.LostFiles()) {
        try {
            lost.push_back(changesIn(copy));
        } catch (const reporting::FileError&) {
            // It stays, for a later version that can read it.
        }
    }
    return lost;
}

void keepDiscarded(UniverseDocument& document) {
    document.Save(placeOfDiscarded(document).toStdString());
}

void keepReplaced(const std::string& path) {
    try {
        if (!std::filesystem::exists(path)) return;
        UniverseDocument replaced(path);
        keepDiscarded(replaced);
    } catch (const std::exception&) {
        // It is no universe, or there is no room for it.
    }
}

QString folderOfFormerUniverses() {
    return recoveryFolder.FolderOfDiscarded();
}

std::optional<QString> formerPathOf(const QString& discarded) {
    return recoveryFolder.FormerPath(discarded);
}
