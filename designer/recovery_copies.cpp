/*
 * Keeps a copy on disk of changes that aren't saved or applied, and in another folder the texts
 * that a universe has lost. RecoveryCopy listens to its document, and Update writes or removes the
 * copy. Before a copied or saved state is given up, FormerStates compares it with what comes next
 * and keeps the texts that would vanish. At the next start, findLostChanges turns the copies left
 * behind into documents. It reads the view numbers that Update wrote, so both sides must agree on
 * them.
 */
#include "designer/recovery_copies.h"

#include <QFileInfo>
#include <algorithm>
#include <filesystem>
#include <utility>

#include "designer/lost_texts.h"
#include "reporting/files/file_error.h"
#include "reporting/files/file_kinds.h"
#include "reporting/files/universe_links.h"
#include "reporting/files/universe_state.h"
#include "reporting/universe/universe_error.h"

// Beside the views that windows keep: the file that the copy belongs to, its name, and what it held.
constexpr int copiedPathView = 1001;
constexpr int copiedNameView = 1002;
// With this version, a recovered document can tell whether its file has changed since.
constexpr int copiedVersionView = 1004;
constexpr int appliedStateView = 1005;  // what is typed over it was not applied yet; missing: nothing

static const RecoveryFolder recoveryFolder("plinth", "universe");

// So that a state is whole without its file, and one that only names the same files otherwise has lost
// nothing.
static reporting::UniverseSnapshot withWholeNames(reporting::UniverseSnapshot state,
                                                  const UniverseDocument& document) {
    // The definition is held by a shared pointer, so the names are changed in a new one and the
    // document's own stays as it is.
    auto definition = std::make_shared<reporting::UniverseDefinition>(*state.definition);
    reporting::nameFilesInFull(*definition, document.Folder());
    state.definition = std::move(definition);
    return state;
}

// Former states are followed before onChange, so that an Update called from there already finds
// what this change took away. The subscription is the last member and ends first, while all that
// its function uses is still there.
RecoveryCopy::RecoveryCopy(UniverseDocument& copiedDocument, const std::function<void()>& onChange)
    : document(copiedDocument),
      saved(withWholeNames(document.Universe().Saved(), document)),
      formerStates(document),
      subscription(document.Listen([this, onChange](DocumentChange change) {
          if (change == DocumentChange::file) FollowFile();
          if (change != DocumentChange::contents) return;
          formerStates.Follow();
          onChange();
      })) {
    document.unapplied.onChange = onChange;
}

// The former saved state is compared before it is replaced, so texts that the file had and now
// lacks are kept.
void RecoveryCopy::FollowFile() {
    reporting::UniverseSnapshot present = withWholeNames(document.Universe().Saved(), document);
    formerStates.KeepLost(saved, present);
    saved = std::move(present);
    Close();  // a copy that is older than the file would take back what was saved
}

// The copy may hold typing that was never applied. What the universe lacks of it goes to the
// former states before the copy is removed.
void RecoveryCopy::Close() {
    formerStates.KeepLost(copied, withWholeNames(document.Universe().TakeSnapshot(), document));
    Remove();
}

// Keeps nothing of the copy, so callers hand copied to KeepLost first.
void RecoveryCopy::Remove() {
    if (file) file->Remove();
    file.reset();
    copied.reset();
    failure.clear();
}

static std::error_code causeOf(const reporting::FileError& error) {
    using enum reporting::FileFault;
    switch (error.Fault()) {
        case diskFull: return std::make_error_code(std::errc::no_space_on_device);
        case notPermitted: return std::make_error_code(std::errc::permission_denied);
        case writeProtected: return std::make_error_code(std::errc::read_only_file_system);
        case missing: return std::make_error_code(std::errc::no_such_file_or_directory);
        default: return std::make_error_code(std::errc::io_error);
    }
}

static std::error_code trySaving(reporting::UniverseFile& copy, const std::string& path) {
    try {
        copy.Save(path);
        return {};
    } catch (const reporting::FileError& error) {
        return causeOf(error);
    }
}

// Here applied is the universe as it stands, and present has the unapplied typing on top. If the
// document isn't modified and both are equal, its file is enough and the copy goes.
void RecoveryCopy::Update() {
    const reporting::UniverseSnapshot applied = document.Universe().TakeSnapshot();
    const reporting::UniverseSnapshot present = document.unapplied.AppliedTo(document.Universe());
    reporting::UniverseSnapshot whole = withWholeNames(present, document);
    formerStates.KeepLost(copied, whole);
    const bool isAllApplied = present.HasSameContent(applied);
    if (!document.IsModified() && isAllApplied) return Remove();
    // If writing change B failed and the user went back to A, which the copy has, the copy is
    // right again and the failure is over.
    if (copied && whole.HasSameContent(*copied)) return failure.clear();
    reporting::UniverseFile copy;
    // File names go in as they stand, not in full as in whole; changesIn completes them only if
    // the universe's own file is gone.
    copy.Universe().Restore(present);
    copy.Universe().view = document.Universe().view;
    copy.Universe().view[copiedPathView] = document.Path();
    copy.Universe().view[copiedNameView] = document.Name();
    copy.Universe().view[copiedVersionView] = document.VersionOfFile().Text();
    // Two states are needed only if there are both kinds of change. If there is only typing, the
    // universe's file has the applied state already.
    if (document.IsModified() && !isAllApplied)
        copy.Universe().view[appliedStateView] = reporting::writeState(applied);
    failure = recoveryFolder.Write(file, [&](const std::string& path) { return trySaving(copy, path); });
    // After a failure copied stays as it was, so the next Update tries again.
    if (!failure) copied = std::move(whole);
}

static QString placeOfDiscarded(const UniverseDocument& document) {
    std::string path = document.Path().empty() ? document.FormerPath() : document.Path();
    if (path.empty()) path = document.ProposedFileName();
    path = reporting::withExtension(path, reporting::FileKind::universe);
    return recoveryFolder.PlaceOfDiscarded(QString::fromStdString(path));
}

// ---- Former states

FormerStates::FormerStates(const UniverseDocument& ofDocument)
    : document(ofDocument), present(withWholeNames(ofDocument.Universe().TakeSnapshot(), ofDocument)) {}

// Judges the step from present to changed. If A and then B were typed and both are undone, the
// first Undo passes on the state with A and B. The second takes away A, which that state still
// has, so nothing is added. A command to redo is the sign of an undone change.
void FormerStates::Follow() {
    reporting::UniverseSnapshot changed = withWholeNames(document.Universe().TakeSnapshot(), document);
    std::vector<LostText> lost = textsLost(present, changed);
    const bool isUndone = !document.RedoName().empty();
    bool areChoicesLost = false;
    if (!passed.empty()) {
        const reporting::UniverseSnapshot& last = passed.back().state;
        leaveOutKept(present, last, lost);  // such as all but the first of many undone
        areChoicesLost = !isUndone && lacksGoneElements(last, present, changed);
    }
    if (!lost.empty() || areChoicesLost) passed.push_back({std::move(present), isUndone});
    present = std::move(changed);
}

// passed is emptied at once, so each state is judged a single time. former counts as undone, so
// only its lost texts matter. A state that can't be written keeps isWritten false and is tried
// again at the next call.
void FormerStates::KeepLost(const std::optional<reporting::UniverseSnapshot>& former,
                            const reporting::UniverseSnapshot& later) {
    for (const PassedState& state : std::exchange(passed, {})) Add(state, later);
    if (former) Add({*former, true}, later);
    try {
        for (KeptState& kept : keptStates) Write(kept);
    } catch (const reporting::FileError&) {
        // There is no room for it until the next time, and undo still has it.
    }
}

// Two lost texts of City give false, one of City and one of Country give true, if both elements
// are gone. Without a gone element, first is the end and nothing is searched.
static bool areSeveralGone(const std::vector<LostText>& lost) {
    const auto first = std::ranges::find_if(lost, &LostText::isElementGone);
    return std::any_of(first, lost.end(), [&](const LostText& text) {
        return text.isElementGone && text.element != first->element;
    });
}

// If the kept states have all that former loses, nothing happens. A small loss goes into the
// comments of the last kept state. Otherwise former itself is stored, either over the last state,
// if nothing of that one is lost by it, or as a new one.
void FormerStates::Add(const PassedState& passedState, const reporting::UniverseSnapshot& later) {
    const reporting::UniverseSnapshot& former = passedState.state;
    std::vector<LostText> lost = textsLost(former, later);
    bool areChoicesLost = !passedState.isUndone && !keptStates.empty();
    for (const KeptState& kept : keptStates) {
        leaveOutKept(former, kept.state, lost);
        // Compared by the text alone, so a text that was lost at two places is kept once.
        std::erase_if(lost, [&](const LostText& text) { return kept.textsAdded.contains(text.text); });
        areChoicesLost = areChoicesLost && lacksGoneElements(kept.state, former, later);
    }
    if (lost.empty() && !areChoicesLost) return;
    if (keptStates.empty()) keptStates.emplace_back();
    KeptState* last = &keptStates.back();
    const bool isReplaced = !areChoicesLost && hasTextsOf(last->state, former, later);
    if (!isReplaced && !areChoicesLost && !areSeveralGone(lost)) {
        for (const LostText& text : lost)
            if (last->textsAdded.insert(text.text).second)
                last->comments += '\n' + text.element + ", " + text.field + ": " + text.text;
    } else {
        // A new entry has no path yet and gets a file of its own; a replaced one keeps its path,
        // and its file is written over.
        if (!isReplaced) last = &keptStates.emplace_back();
        last->state = former;
    }
    last->isWritten = false;
}

void FormerStates::Write(KeptState& kept) const {
    if (kept.isWritten) return;
    reporting::UniverseFile file;
    file.Universe().Restore(kept.state);
    file.Universe().view = document.Universe().view;
    file.Universe().ModifyDefinition([&](reporting::UniverseDefinition& definition) {
        // The texts go into the file's definition and not into kept.state, so writing the state
        // again doesn't repeat them.
        if (!kept.comments.empty())
            definition.comments += "\n\nOther texts that were written over or deleted:" + kept.comments;
    });
    if (kept.path.isEmpty()) kept.path = placeOfDiscarded(document);
    file.Save(kept.path.toStdString());
    kept.isWritten = true;
}

// ---- At the next start

static std::unique_ptr<UniverseDocument> documentAt(const std::string& path) {
    // An empty path, a missing file or an unreadable one gives a document without a path, by which
    // changesIn knows that the file is gone.
    try {
        if (std::filesystem::exists(path)) return std::make_unique<UniverseDocument>(path);
    } catch (const reporting::FileError&) {
        // The changes are worth the more without their file.
    }
    return std::make_unique<UniverseDocument>();
}

// Nothing: all was applied, or this can't be read.
static std::unique_ptr<reporting::Universe> appliedStateIn(const std::string& text) {
    if (text.empty()) return nullptr;
    auto universe = std::make_unique<reporting::Universe>();
    try {
        reporting::readState(text, *universe);
        return universe;
    } catch (const reporting::UniverseError&) {
        return nullptr;  // what was typed over it is worth the more
    }
}

// Before they can't be found any more: they were counted from the folder of the universe.
static void nameFilesInFull(reporting::Universe& universe, const QString& folder) {
    universe.ModifyDefinition([&](reporting::UniverseDefinition& definition) {
        reporting::nameFilesInFull(definition, folder.toStdString());
    });
}

static LostChanges changesIn(RecoveryFile& copy) {
    reporting::UniverseFile file(copy.path.toStdString());
    auto& kept = file.Universe().view;
    // An entry that Update left out reads as empty, which gives a null pointer here. Recover then
    // gets the whole copy at once, without a separate step for the typing.
    const std::unique_ptr<reporting::Universe> applied = appliedStateIn(kept[appliedStateView]);
    QString name = QString::fromStdString(kept[copiedNameView]);
    const QString path = QString::fromStdString(kept[copiedPathView]);
    if (!path.isEmpty()) name += " in " + path;  // others may have the same name
    LostChanges changes{
        .copy = {}, .name = name, .state = copy.State(), .document = documentAt(kept[copiedPathView])};
    for (const auto& [number, view] : kept)  // such as the places of tables that nobody has moved yet
        if (number < copiedPathView) changes.document->SetView(number, view);
    const bool isFileGone = changes.document->Path().empty() && !path.isEmpty();
    // This comes before the snapshots are taken, or the recovered states would have names that
    // lead nowhere.
    for (reporting::Universe* universe : {&file.Universe(), applied.get()})
        if (universe && isFileGone) nameFilesInFull(*universe, QFileInfo(path).path());
    const reporting::UniverseSnapshot present = file.Universe().TakeSnapshot();
    changes.document->Recover(applied ? applied->TakeSnapshot() : present,
                              platform::FileVersion::FromText(kept[copiedVersionView]));
    if (applied)  // so that Undo leads to it
        changes.document->Run("Recover Typing", [&](reporting::Universe& universe) {
            universe.Restore(present);
            return true;
        });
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

// Call this before the file is replaced, as it reads the old one from disk. Failures are
// swallowed, so they don't stop the replacing.
void keepReplaced(const std::string& path) {
    try {
        if (!std::filesystem::exists(path)) return;
        UniverseDocument replaced(path);
        keepDiscarded(replaced);
    } catch (const std::exception&) {
        // It is no universe, or there is no room for it.
    }
}

QString folderOfRecoveryCopies() {
    return recoveryFolder.Path();
}

QString folderOfFormerUniverses() {
    return recoveryFolder.FolderOfDiscarded();
}

std::optional<QString> formerPathOf(const QString& discarded) {
    return recoveryFolder.FormerPath(discarded);
}
