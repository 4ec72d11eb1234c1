#include "designer/open_universes.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QMdiSubWindow>
#include <algorithm>
#include <filesystem>
#include <iterator>

#include "designer/designer_application.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/kept_input.h"
#include "platform/lists_in_words.h"
#include "platform/secrets/password_hash.h"
#include "reporting/files/file_error.h"
#include "windows/example_copy.h"

// Between a change and the copy of it.
static constexpr std::chrono::milliseconds shortestPause(2000);

OpenUniverses::OpenUniverses(DesignerFrame& programFrame, DesignerApplication& program)
    : frame(programFrame), application(program) {
    recoveryTimer.setSingleShot(true);
    recoveryTimer.setInterval(shortestPause);
    connect(&recoveryTimer, &QTimer::timeout, this, &OpenUniverses::KeepRecoveryCopies);
    connect(&linkedFiles, &QFileSystemWatcher::fileChanged, this, &OpenUniverses::FollowLinkedFile);
}

OpenUniverses::~OpenUniverses() {
    recoveryCopies.clear();
    for (UniverseWindows* universe : universes) delete universe;
}

UniverseWindows& OpenUniverses::Show(std::unique_ptr<UniverseDocument> document) {
    auto* universe = new UniverseWindows(frame, std::move(document));
    universes.push_back(universe);
    AddRecoveryCopy(universe->Document());
    WatchLinks(universe->Document());
    TellNamesakesApart();
    subscriptions[universe] = universe->Document().Listen([this, universe](DocumentChange change) {
        if (change == DocumentChange::contents) WatchLinks(universe->Document());
        if (change != DocumentChange::selection) TellNamesakesApart();
        if (change == DocumentChange::file) TellWarnings();
    });
    connect(universe, &UniverseWindows::aboutToSave, this, [universe](const std::string& path) {
        const UniverseDocument& present = universe->Document();
        if (path != present.Path() || present.HasChangedOnDisk()) keepReplaced(path);
    });
    connect(universe, &UniverseWindows::closed, this, [this, universe] {
        std::erase(universes, universe);
        RemoveRecoveryCopy(universe->Document());
        subscriptions.erase(universe);
        KeepWhatIsDiscarded(universe->Document());
        TellNamesakesApart();
        Q_EMIT closed();
    });
    TellWarnings();
    auto showClasses = [universe] {
        if (!universe->Windows().front()->isMinimized()) universe->Show();  // else it was saved like that
    };
    showClasses();
    universe->ReopenStructure();
    if (universe->Document().Universe().Tables().Count() == 0) showClasses();  // which can be pasted at once
    return *universe;
}

void OpenUniverses::TellNamesakesApart() {
    for (UniverseWindows* universe : universes)
        universe->ShowFileInTitles(std::ranges::count(universes, universe->Name(), &UniverseWindows::Name) >
                                   1);
}

UniverseWindows* OpenUniverses::FindOpen(const QString& path) const {
    auto open = std::ranges::find_if(universes, [&](const UniverseWindows* universe) {
        const std::string& known = universe->Document().Path();
        std::error_code failure;  // one of them may be gone
        return known == path.toStdString() || std::filesystem::equivalent(known, path.toStdString(), failure);
    });
    return open == universes.end() ? nullptr : *open;
}

UniverseWindows* OpenUniverses::Open(const QString& path) {
    auto confirm = [this](const QString& question, const QString& action) {
        return frame.Ask().Confirm(question, action);
    };
    std::optional<QString> whole = changeableFile(QFileInfo(path).absoluteFilePath(), confirm);
    if (!whole) return nullptr;
    if (UniverseWindows* open = FindOpen(*whole)) {
        open->Show();
        return open;
    }
    UniverseWindows* opened = Read(*whole);
    if (!opened) return nullptr;
    frame.Attempt([&] { opened->Updates().ReadMissingColumns(); });
    if (application.settings.checksIntegrityAfterOpen)
        frame.Attempt([&] { opened->Integrity().Check(true); });  // without a password, it can't
    if (opened->Document().FormerPath().empty())
        frame.RememberFile(*whole);
    else
        frame.ShowStatus("Former versions are kept for a week. Save this one to keep it longer.");
    if (!opened->Document().CanBeWritten())
        frame.ShowStatus(*whole + " is write-protected. Changes can be saved under another name.");
    for (const std::string& link : opened->Document().UnreadLinks())
        frame.Ask().ShowMessage(
            QString("The linked universe %1 can't be read. Its tables and classes are as they were before.")
                .arg(QString::fromStdString(link)));
    return opened;
}

UniverseWindows* OpenUniverses::Read(const QString& path) {
    UniverseWindows* opened = nullptr;
    bool isRead = frame.Attempt([&] {
        std::unique_ptr<UniverseDocument> document;
        {
            reporting::BusyTime reading(application.progress);
            document = std::make_unique<UniverseDocument>(path.toStdString());
            if (auto former = formerPathOf(path)) document->LeaveFile(former->toStdString());
        }
        if (MayOpen(*document)) opened = &Show(std::move(document));
    });
    if (!isRead) application.recentFiles.Remove(path.toStdString());
    return opened;
}

bool OpenUniverses::MayOpen(UniverseDocument& document) {
    const reporting::UniverseDefinition& definition = document.Universe().Definition();
    QString name = QString::fromStdString(document.Name());
    auto ask = [&](const std::string& hash, const QString& question) {
        if (hash.empty()) return true;
        QString beforeQuestion;
        while (auto typed = frame.Ask().AskForPassword(beforeQuestion + question)) {
            if (platform::isPassword(typed->toStdString(), hash)) return true;
            beforeQuestion = "This isn't the password. ";
        }
        return false;
    };
    if (!ask(definition.readPassword, "Password for reading " + name + ":")) return false;
    document.isReadOnly = !ask(definition.writePassword,
                               "Password for changing " + name + " (Cancel opens it for reading only):");
    return true;
}

// Empty: linked universes still have all that this one names.
static QString textOfIncomplete(const UniverseDocument& document) {
    constexpr std::size_t mostNamed = 3;  // the classes and the drawing need the room
    const std::vector<std::string>& names = document.NewlyIncomplete();
    if (names.empty()) return "";
    const QString text =
        "The universes that %1 links no longer have what these name: %2. They are whole again once it is "
        "back.";
    return text.arg(QString::fromStdString(document.Name()),
                    QString::fromStdString(platform::namesText(names, mostNamed)));
}

void OpenUniverses::TellWarnings() {
    QStringList warnings{TextOfMissingCopies()};
    for (const UniverseWindows* universe : universes) warnings << textOfIncomplete(universe->Document());
    warnings.removeAll("");
    Q_EMIT warned(warnings.join('\n'));
}

// ---- Linked universes

void OpenUniverses::WatchLinks(const UniverseDocument& document) {
    for (const std::string& file : document.LinkedFiles()) linkedFiles.addPath(QString::fromStdString(file));
}

// A save puts another file in the place of the one that was watched. Some programs take the former one away
// before that.
void OpenUniverses::FollowLinkedFile(const QString& path) {
    linkedFiles.removePath(path);
    std::vector<UniverseWindows*> users;
    std::ranges::copy_if(universes, std::back_inserter(users), [&](const UniverseWindows* universe) {
        return std::ranges::count(universe->Document().LinkedFiles(), path.toStdString()) > 0;
    });
    if (!users.empty() && !QFileInfo::exists(path))
        return QTimer::singleShot(shortestPause, this, [this, path] { FollowLinkedFile(path); });
    for (UniverseWindows* universe : users) RefreshLinks(*universe);
}

void OpenUniverses::RefreshLinks(UniverseWindows& universe) {
    UniverseDocument& document = universe.Document();
    // The refresh would store half a text, or take away what a dialog still lists.
    if (document.formula.IsTyped() || QApplication::activeModalWidget())
        return QTimer::singleShot(shortestPause, &universe, [this, &universe] { RefreshLinks(universe); });
    frame.Attempt([&] { document.RefreshLinks(); });
    TellWarnings();
    WatchLinks(document);
}

// ---- Recovery

void OpenUniverses::KeepRecoveryCopiesSoon() {
    if (!application.settings.keepsRecoveryCopies) return recoveryTimer.stop();
    if (!recoveryTimer.isActive()) recoveryTimer.start();
}

void OpenUniverses::AddRecoveryCopy(UniverseDocument& document) {
    std::unique_ptr<RecoveryCopy>& copy = recoveryCopies[&document];
    if (copy) return;
    copy = std::make_unique<RecoveryCopy>(document, [this] { KeepRecoveryCopiesSoon(); });
    if (document.IsModified()) KeepRecoveryCopiesSoon();  // it comes from the wizard
}

void OpenUniverses::RemoveRecoveryCopy(const UniverseDocument& document) {
    if (auto copy = recoveryCopies.extract(&document)) copy.mapped()->Close();
    TellWarnings();
}

QString OpenUniverses::TextOfMissingCopies() const {
    std::vector<std::string> names;
    std::error_code failure;
    for (const auto& [document, copy] : recoveryCopies) {
        if (!copy->Failure()) continue;
        names.push_back(document->Name());
        failure = copy->Failure();
    }
    if (names.empty()) return "";
    const std::string reason =
        failure == std::errc::no_space_on_device ? "The disk is full" : failure.message();
    const QString text =
        "%1, so a crash would lose all changes of %2 that aren't saved. The copies for it need room in %3.";
    return text.arg(QString::fromStdString(reason), QString::fromStdString(platform::namesText(names)),
                    folderOfRecoveryCopies());
}

bool OpenUniverses::KeepRecoveryCopies() {
    using std::chrono::milliseconds;
    constexpr int pauseFactor = 20;  // whoever works on a large universe is hardly held up
    const milliseconds longestPause = std::chrono::minutes(application.settings.minutesBetweenSaves);
    QElapsedTimer watch;
    watch.start();
    for (UniverseWindows* universe : universes) universe->StoreLayout();
    for (const auto& [document, copy] : recoveryCopies) copy->Update();
    recoveryTimer.setInterval(
        std::clamp(milliseconds(watch.elapsed() * pauseFactor), shortestPause, longestPause));
    TellWarnings();
    const bool areKept =
        std::ranges::none_of(recoveryCopies, [](const auto& entry) { return bool(entry.second->Failure()); });
    if (!areKept) KeepRecoveryCopiesSoon();  // until there is room again
    return areKept;
}

void OpenUniverses::KeepWhatIsDiscarded(UniverseDocument& document) {
    try {
        if (!document.IsModified()) return;
        keepDiscarded(document);
        frame.ShowStatus("Discarded changes stay for a week: File > Open Former Version.");
    } catch (const reporting::FileError&) {
        // There is no room for them, and the user didn't want them.
    }
}

void OpenUniverses::OfferLostChanges() {
    for (const QString& input : takeLostInput()) frame.Ask().ShowResult(input);
    bool isAnyDiscarded = false;
    for (LostChanges& lost : findLostChanges()) {
        RecoveryAnswer answer = frame.Ask().AskToRecover(lost.name, lost.state);
        if (answer == RecoveryAnswer::discard) {
            frame.Attempt([&] {
                keepDiscarded(*lost.document);
                lost.copy.Remove();
                isAnyDiscarded = true;
            });
        } else if (answer == RecoveryAnswer::recover && MayOpen(*lost.document)) {
            Show(std::move(lost.document));
            if (KeepRecoveryCopies()) lost.copy.Remove();  // else it is the only one
        }
    }
    if (isAnyDiscarded)
        frame.Ask().ShowResult("The discarded changes stay for a week: File > Open Former Version.");
}
