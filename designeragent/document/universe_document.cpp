/*
 * Ties an open universe to its file, its command history, the text in the formula bar and the
 * listeners. Run, RunMerged and what builds on them pass through RunBy, which stores a typed text,
 * refuses read-only documents, runs the command and then notifies. Reload goes to the history
 * directly. Save also adapts the paths in the definition, and those in the history, to the folder
 * of the new file.
 */
#include "designeragent/document/universe_document.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "designeragent/document/file_names.h"
#include "designeragent/structure/drawing_changes.h"
#include "platform/files.h"
#include "reporting/application/application.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/connections/known_servers.h"
#include "reporting/databases/connection_text.h"
#include "reporting/files/file_kinds.h"
#include "reporting/universe/linked_universes.h"
#include "reporting/universe/universe_error.h"

UniverseDocument::UniverseDocument() = default;

UniverseDocument::UniverseDocument(const reporting::UniverseSnapshot& contents) : UniverseDocument() {
    file.Universe().Restore(contents);
}

UniverseDocument::UniverseDocument(const std::string& path) : file(path) {
    linkProblems = reporting::refreshLinks(file);
    file.Universe().MarkSaved();  // updated links don't count as changes
    storedConnection = Universe().Definition().connectionText;
}

void UniverseDocument::Run(const std::string& name, const std::function<void(reporting::Universe&)>& action) {
    RunBy([&] { history.Run(name, [&] { action(file.Universe()); }); });
}

void UniverseDocument::RunMerged(const std::string& name,
                                 const std::function<void(reporting::Universe&)>& action) {
    RunBy([&] { history.RunMerged(name, [&] { action(file.Universe()); }); });
}

void UniverseDocument::RunBy(const std::function<void()>& run) {
    // A refused text throws here, so the command doesn't run and the user can mend the text first.
    formula.Accept();
    if (isReadOnly) throw reporting::UniverseError(Name() + " is open for reading only.");
    run();
    Notify(DocumentChange::contents);
}

void UniverseDocument::Undo() {
    // If storing the typed text runs a command, that is the one undone next.
    formula.Accept();
    history.Undo();
    Notify(DocumentChange::contents);
}

void UniverseDocument::Redo() {
    formula.Accept();
    history.Redo();
    Notify(DocumentChange::contents);
}

void UniverseDocument::RemoveAdded(reporting::ElementReference element) {
    if (!Universe().Exists(element)) return;
    // Clear may store a typed text and thereby add a command, so the history is asked for its last
    // command only afterwards.
    formula.Clear();
    if (history.HasLastAdded(element)) {
        history.DropLast();
        Notify(DocumentChange::contents);
    } else {
        Run("Delete", [&](reporting::Universe& universe) { universe.Remove({element}); });
    }
}

void UniverseDocument::Link(const std::string& path) {
    // Opened before the command starts, so a file that can't be linked leaves the history
    // untouched.
    auto linked = reporting::openToLink(file, path);
    Run("Link Universe", [&](reporting::Universe& universe) {
        reporting::addLink(universe, reporting::linkName(file, path), linked->Universe(),
                           distanceOfLinked(universe));
    });
}

void UniverseDocument::Select(reporting::Selection selection) {
    // Selecting the same again returns before Accept, so a text being typed isn't stored by it.
    if (selection == Universe().Selected()) return;
    formula.Accept();
    file.Universe().Select(std::move(selection));
    Notify(DocumentChange::selection);
}

void UniverseDocument::SetView(int number, const std::string& value) {
    file.Universe().view[number] = value;
}

void UniverseDocument::KeepPlaces(const StructureDrawing& drawing) {
    auto hasPlace = [](const reporting::Table* table) { return (*table)->place.has_value(); };
    if (std::ranges::all_of(Universe().Tables(), hasPlace)) return;
    const bool wasModified = IsModified();
    storePlaces(drawing, file.Universe());
    // Only a universe that was unmodified before is marked as saved; otherwise real unsaved
    // changes would be taken for saved ones.
    if (!wasModified) file.Universe().MarkSaved();
    Notify(DocumentChange::file);
}

bool UniverseDocument::Reload() {
    if (IsModified() || formula.IsTyped()) return false;
    // Read completely before anything changes here: if the file can't be opened, this throws and
    // the document stays as it was.
    const UniverseDocument present(Path());
    // Not through Run, whose read-only check would refuse it. Nothing is being typed at this
    // point, so no text is passed over.
    history.Run("Change by Another Program",
                [&] { file.Universe().Restore(present.Universe().TakeSnapshot()); });
    file.Universe().MarkSaved();
    // The version goes with the contents just loaded, since a newer one on disk counts as a
    // change.
    file.BeganWith(present.VersionOfFile());
    storedConnection = present.storedConnection;
    linkProblems = present.linkProblems;
    Notify(DocumentChange::contents);
    return true;
}

void UniverseDocument::Recover(const reporting::UniverseSnapshot& changed,
                               const platform::FileVersion& former) {
    Run("Recover", [&](reporting::Universe& universe) { universe.Restore(changed); });
    file.BeganWith(former);
}

// The absolute path of a folder; an empty one stands for the current folder.
static std::string wholeFolder(const std::string& folder) {
    // The folder has to end with its separator: "/data/" becomes "/data/any", whose parent is
    // "/data". An empty one becomes "any" in the current folder.
    return std::filesystem::path(platform::absolutePath(folder + "any")).parent_path();
}

// Whether the database file has been moved to the universe's new folder.
static bool isDatabaseMoved(const reporting::UniverseDefinition& definition, const std::string& former,
                            const std::string& later) {
    const std::filesystem::path name = reporting::ConnectionText(definition.connectionText).DatabaseFile();
    std::error_code ignored;
    // With an absolute name, both paths are that name itself, so the result is false. An error
    // while looking counts as a file that isn't there.
    return !std::filesystem::exists(former / name, ignored) && std::filesystem::exists(later / name, ignored);
}

void UniverseDocument::Save(const std::string& path) {
    formula.Accept();
    const std::string former = wholeFolder(Folder()), later = wholeFolder(reporting::folderOfUniverse(path));
    // Real paths are compared, so that two spellings of one folder don't count as a move.
    const bool isMoved = platform::realPath(former) != platform::realPath(later) &&
                         !isDatabaseMoved(Universe().Definition(), former, later);
    // When a universe is saved in the same file, absolute paths stay, since copies of the file may need them.
    const bool isKept = path == Path() && Universe().Definition().connectionText == storedConnection;
    // A relative path would mean another place in the new folder, so it is made absolute from the
    // former folder before it is made relative to the later one. If the database file has moved
    // along, the first step is left out and its relative path holds in the new folder.
    auto nameFiles = [&](reporting::UniverseDefinition& definition) {
        if (isMoved) reporting::makePathsAbsolute(definition, former);
        if (!isKept) reporting::makePathsRelative(definition, later);
    };
    // Needed twice: to restore the paths if saving fails, and to see afterwards whether they have
    // changed.
    reporting::UniverseSnapshot before = Universe().TakeSnapshot();
    try {
        file.Universe().ModifyDefinition(nameFiles);
        file.Save(path);
    } catch (...) {
        file.Universe().Restore(before);
        throw;
    }
    // Undo and redo bring back definitions from the history, so these get the same treatment.
    // Otherwise an undo after saving elsewhere could bring back paths that start from the former
    // folder.
    if (isMoved || *before.definition != Universe().Definition()) history.ModifyDefinitions(nameFiles);
    storedConnection = Universe().Definition().connectionText;
    Notify(DocumentChange::file);
}

reporting::UniverseFile& UniverseDocument::FileToExport() {
    // The export would otherwise lack a text that is still in the formula bar.
    formula.Accept();
    return file;
}

std::string UniverseDocument::Name() const {
    const std::string& given = Universe().Definition().name;
    if (!given.empty()) return given;
    return Path().empty() ? UnnamedFile() : reporting::nameOfFile(Path());
}

std::string UniverseDocument::ProposedFileName() const {
    // Unlike in Name, the file comes before the universe's own name here, so a saved universe is
    // proposed under the file name it has.
    if (!Path().empty()) return reporting::nameOfFile(Path());
    std::string proposed = proposedFileName(Universe().Definition().name);
    return proposed.empty() ? UnnamedFile() : proposed;
}

const std::string& UniverseDocument::UnnamedFile() const {
    // Kept for later calls, so that Name and ProposedFileName agree and one document doesn't use
    // up several numbers.
    if (newName.empty()) newName = nextUnnamedFile();
    return newName;
}

std::unique_ptr<reporting::Connection> UniverseDocument::Connect() const {
    const reporting::UniverseDefinition& definition = Universe().Definition();
    auto connection = std::make_unique<reporting::Connection>(definition.connectionText, Folder());
    connection->UseName(definition.connectionName);
    reporting::Application* application = reporting::Application::Current();
    if (application && application->accountOf) {
        reporting::Account account = application->accountOf(file.DefinitionWithPath());
        connection->UseAccount(account.user, account.password);
    }
    // If this throws, the caller gets no connection.
    requireKnownServer(file.DefinitionWithPath());
    return connection;
}

void UniverseDocument::AccountWasRefused() const {
    reporting::Application* application = reporting::Application::Current();
    if (application && application->onAccountRefused)
        application->onAccountRefused(file.DefinitionWithPath());
}

Subscription UniverseDocument::Listen(std::function<void(DocumentChange)> listener) {
    auto kept = std::make_shared<std::function<void(DocumentChange)>>(std::move(listener));
    // Only a weak pointer is kept, so the caller must hold the returned one as long as it wants to
    // listen.
    listeners.push_back(kept);
    return kept;
}

void UniverseDocument::Notify(DocumentChange change) {
    std::erase_if(listeners, [](const auto& listener) { return listener.expired(); });
    // Listeners may be added and removed during the calls.
    for (const auto& known : std::vector(listeners)) {
        // A listener that ended earlier in this round is skipped, and the one being called stays
        // alive until it returns.
        if (auto listener = known.lock()) (*listener)(change);
    }
}
