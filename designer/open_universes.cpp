/*
 * Keeps the list of open universes and, for each, a recovery copy and a subscription to its
 * changes. Files pass through Open, Read and MayOpen to Show, where new and recovered universes
 * join them; Show enters a universe in all three collections, and its closed signal takes it out
 * of them again. Changes start a timer for a single shot, which writes the recovery copies of all
 * universes together. The pause before the next copies grows with the time that the last ones
 * took.
 */
#include "designer/open_universes.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QMdiSubWindow>
#include <algorithm>
#include <filesystem>

#include "designer/designer_application.h"
#include "designeragent/windows/designer_questions.h"
#include "platform/lists_in_words.h"
#include "platform/secrets/password_hash.h"
#include "reporting/files/file_error.h"
#include "windows/example_copy.h"

// The shortest time between a change and its recovery copy.
static constexpr std::chrono::milliseconds shortestPause(2000);

OpenUniverses::OpenUniverses(DesignerFrame& programFrame, DesignerApplication& program)
    : frame(programFrame), application(program) {
    recoveryTimer.setSingleShot(true);
    recoveryTimer.setInterval(shortestPause);
    connect(&recoveryTimer, &QTimer::timeout, this, &OpenUniverses::KeepRecoveryCopies);
}

OpenUniverses::~OpenUniverses() {
    // The recoveries were made for the documents of these universes, so they go first.
    recoveries.clear();
    for (UniverseWindows* universe : universes) delete universe;
}

UniverseWindows& OpenUniverses::Show(std::unique_ptr<UniverseDocument> document) {
    auto* universe = new UniverseWindows(frame, std::move(document));
    universes.push_back(universe);
    recoveries.try_emplace(universe, universe->Document(), [this] { KeepRecoveryCopiesSoon(); });
    KeepRecoveryCopiesSoon();  // a universe from the wizard is unsaved
    UpdateTitles();
    subscriptions[universe] = universe->Document().Listen([this](DocumentChange change) {
        if (change != DocumentChange::selection) UpdateTitles();
    });
    connect(universe, &UniverseWindows::closed, this, [this, universe] {
        // The signal at the end comes last, so whoever listens sees a list without this universe.
        // Its recovery copy is discarded, as an orderly closing leaves nothing to recover.
        std::erase(universes, universe);
        recoveries.at(universe).Discard();
        recoveries.erase(universe);
        subscriptions.erase(universe);
        UpdateTitles();
        Q_EMIT closed();
    });
    auto showClasses = [universe] {
        if (!universe->Windows().front()->isMinimized()) universe->Show();  // a minimized window stays so
    };
    showClasses();
    universe->ReopenStructure();
    // Classes can be pasted into a universe without tables.
    if (universe->Document().Universe().Tables().Count() == 0) showClasses();
    return *universe;
}

void OpenUniverses::UpdateTitles() {
    // With two universes named "Shop", both show their files. When one closes, the count falls to
    // 1 and the other shows its plain name again.
    for (UniverseWindows* universe : universes)
        universe->ShowFileInTitles(std::ranges::count(universes, universe->Name(), &UniverseWindows::Name) >
                                   1);
}

// The comparison of the texts also finds a universe whose file has been deleted, for which
// equivalent only reports a failure. equivalent in turn finds the same file under another path,
// such as a link.
UniverseWindows* OpenUniverses::FindOpen(const QString& path) const {
    auto open = std::ranges::find_if(universes, [&](const UniverseWindows* universe) {
        const std::string& known = universe->Document().Path();
        std::error_code failure;  // one of the files may be missing
        return known == path.toStdString() || std::filesystem::equivalent(known, path.toStdString(), failure);
    });
    return open == universes.end() ? nullptr : *open;
}

UniverseWindows* OpenUniverses::Open(const QString& path) {
    auto confirm = [this](const QString& question, const QString& action) {
        return frame.Ask().Confirm(question, action);
    };
    // The steps below use this path and not the one passed in, as the two can differ. Nothing: the
    // file isn't to be opened.
    std::optional<QString> whole = changeableFile(QFileInfo(path).absoluteFilePath(), confirm);
    if (!whole) return nullptr;
    if (UniverseWindows* open = FindOpen(*whole)) {
        open->Show();
        return open;
    }
    UniverseWindows* opened = Read(*whole);
    if (!opened) return nullptr;
    if (application.settings.checksIntegrityAfterOpen)
        frame.Attempt([&] { opened->Integrity().Check(true); });  // without a password, it can't
    frame.RememberFile(*whole);
    if (!opened->Document().CanBeWritten())
        frame.ShowStatus(*whole + " is write-protected. Changes can be saved under another name.");
    for (const std::string& problem : opened->Document().LinkProblems())
        frame.Ask().ShowMessage(QString::fromStdString(problem));
    return opened;
}

UniverseWindows* OpenUniverses::Read(const QString& path) {
    UniverseWindows* opened = nullptr;
    bool isRead = frame.Attempt([&] {
        std::unique_ptr<UniverseDocument> document;
        {
            // Ends with this block, before MayOpen, so the program doesn't appear busy while it
            // waits for a password.
            reporting::BusyTime reading(application.progress);
            document = std::make_unique<UniverseDocument>(path.toStdString());
        }
        if (MayOpen(*document)) opened = &Show(std::move(document));
    });
    // Only a failed reading takes the file off the recent ones. If the user cancels the password,
    // the file stays there, although the result is null in both cases.
    if (!isRead) application.recentFiles.Remove(path.toStdString());
    return opened;
}

bool OpenUniverses::MayOpen(UniverseDocument& document) {
    const reporting::UniverseDefinition& definition = document.Universe().Definition();
    QString name = QString::fromStdString(document.Name());
    // An empty hash means that no password is set. Otherwise it asks until the password is right
    // or the user cancels; from the second time on, the question begins with "This isn't the
    // password."
    auto ask = [&](const std::string& hash, const QString& question) {
        if (hash.empty()) return true;
        QString beforeQuestion;
        while (auto typed = frame.Ask().AskForPassword(beforeQuestion + question)) {
            if (platform::isPassword(typed->toStdString(), hash)) return true;
            beforeQuestion = "This isn't the password. ";
        }
        return false;
    };
    // Cancelling this question keeps the universe closed, whereas cancelling the next one only
    // makes it read-only.
    if (!ask(definition.readPassword, "Password for reading " + name + ":")) return false;
    document.isReadOnly = !ask(definition.writePassword,
                               "Password for changing " + name + " (Cancel opens it for reading only):");
    return true;
}

// ---- Files and their copies

// Not while a dialog is open, which may show the universe.
void OpenUniverses::ReloadChangedFiles() {
    if (QApplication::activeModalWidget()) return;
    for (UniverseWindows* universe : universes) {
        UniverseDocument& document = universe->Document();
        // If the file is gone there is nothing to load, so the open universe stays as it is.
        if (!document.HasChangedOnDisk() || !QFileInfo::exists(QString::fromStdString(document.Path())))
            continue;
        frame.Attempt([&] {
            // False from Reload means that the universe wasn't replaced by the file, and the
            // message then says that both have changed.
            const QString end = document.Reload() ? "." : " too. Save asks before it replaces that.";
            frame.ShowStatus("Another program has changed " + universe->Name() + end);
        });
    }
}

void OpenUniverses::KeepRecoveryCopiesSoon() {
    if (!application.settings.keepsRecoveryCopies) return recoveryTimer.stop();
    // A running timer isn't started anew, so steady work can't put off the copy: with a pause of 2
    // s, changes at 0 s and 1.5 s lead to one copy at 2 s.
    if (!recoveryTimer.isActive()) recoveryTimer.start();
}

void OpenUniverses::KeepRecoveryCopies() {
    using std::chrono::milliseconds;
    constexpr int pauseFactor = 20;  // writing copies takes at most a twentieth of the time
    // std::clamp needs this to be no less than shortestPause, so the setting has to be at least
    // one minute.
    const milliseconds longestPause = std::chrono::minutes(application.settings.minutesBetweenSaves);
    QElapsedTimer watch;
    watch.start();
    std::string problem;
    // Comes before the copies, so that they contain the current layout of the windows.
    for (UniverseWindows* universe : universes) universe->StoreLayout();
    for (auto& [universe, recovery] : recoveries)
        if (const std::string reason = recovery.Update(); !reason.empty()) problem = reason;
    // Copies that took 150 ms give a pause of 3000 ms. At 50 ms the product is 1000 ms, which is
    // raised to the shortest pause of 2000 ms.
    recoveryTimer.setInterval(
        std::clamp(milliseconds(watch.elapsed() * pauseFactor), shortestPause, longestPause));
    if (problem.empty()) return;
    frame.ShowStatus("No recovery copy is kept: " + QString::fromStdString(problem));
    KeepRecoveryCopiesSoon();  // tries again
}

void OpenUniverses::RecoverUniverses() {
    for (LostUniverse& lost : findLostUniverses()) {
        // Passwords hold for recovered universes too. Without the one for reading, the universe is
        // skipped and the others still follow.
        if (!MayOpen(*lost.document)) continue;
        UniverseWindows& universe = Show(std::move(lost.document));
        // Show has just made a recovery for this universe, so at() finds it. It goes on with the
        // copy that was found instead of beginning another.
        recoveries.at(&universe).GoOnWith(std::move(lost.copy));
        frame.ShowStatus("The changes of " + universe.Name() +
                         " were recovered. Save keeps them, and Undo takes them back.");
    }
}
