#include "designer/recovery_copies.h"

#include <QFile>
#include <QFileInfo>
#include <filesystem>

#include "reporting/files/file_error.h"
#include "reporting/files/file_kinds.h"
#include "reporting/files/universe_links.h"

// Beside the views that windows keep: the file that the copy belongs to, its name, and what it held.
constexpr int copiedPathView = 1001;
constexpr int copiedNameView = 1002;
constexpr int copiedVersionView = 1004;

static const RecoveryFolder recoveryFolder("plinth", "universe");

RecoveryCopy::RecoveryCopy(UniverseDocument& copiedDocument, const std::function<void()>& onChange)
    : document(copiedDocument), subscription(document.Listen([this, onChange](DocumentChange change) {
          // A copy that is older than the file would take back what was saved.
          if (change == DocumentChange::file) Remove();
          if (change == DocumentChange::contents) onChange();
      })) {
    document.unapplied.onChange = onChange;
}

void RecoveryCopy::Remove() {
    if (file) file->Remove();
    file.reset();
    copied.reset();
}

void RecoveryCopy::Update() {
    reporting::UniverseSnapshot present = document.unapplied.AppliedTo(document.Universe());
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
    QFile::setPermissions(file->path, QFile::ReadOwner | QFile::WriteOwner);
    copied = std::move(present);
}

static QString placeOfDiscarded(const UniverseDocument& document) {
    const std::string name =
        reporting::withExtension(document.ProposedFileName(), reporting::FileKind::universe);
    return recoveryFolder.PlaceOfDiscarded(QString::fromStdString(name));
}

FormerUniverse::FormerUniverse(const UniverseDocument& opened)
    : path(opened.Path()),
      version(opened.VersionOfFile().Text()),
      contents(opened.Universe().TakeSnapshot()) {}

void FormerUniverse::KeepIfReplaced(const UniverseDocument& document) const {
    const bool isReplaced =
        !path.empty() && document.Path() == path && document.VersionOfFile().Text() != version;
    if (!isReplaced || contents.HasSameContent(document.Universe().TakeSnapshot())) return;
    reporting::UniverseFile former;
    former.Universe().Restore(contents);
    former.Universe().ModifyDefinition([this](reporting::UniverseDefinition& definition) {
        reporting::nameFilesInFull(definition, std::filesystem::path(path).parent_path());
    });
    former.Save(placeOfDiscarded(document).toStdString());
}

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

QString keepDiscarded(UniverseDocument& document) {
    const QString place = placeOfDiscarded(document);
    document.Save(place.toStdString());
    return QFileInfo(place).path();
}
