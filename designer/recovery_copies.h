#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <system_error>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "windows/recovery_files.h"

// Texts that a universe had, and neither it nor a state that is kept has any more: undo brings them back only
// as long as the universe is open. States that have them stay for some days in the folder of discarded ones.
//
// Elements that go together are kept with all that surrounded them, and again when they go once more after
// something else was chosen for them. What a single one loses is added to the comments of the last state, so
// that many small steps leave one file.
class FormerStates {
public:
    explicit FormerStates(const UniverseDocument& ofDocument);

    void Follow();  // after each change
    // The later state takes the place of the former one on disk, if there was one.
    void KeepLost(const std::optional<reporting::UniverseSnapshot>& former,
                  const reporting::UniverseSnapshot& later);

private:
    struct KeptState {
        reporting::UniverseSnapshot state = reporting::Universe().TakeSnapshot();
        std::set<std::string> textsAdded{};
        std::string comments{};  // the same texts, with the places where they stood
        QString path{};
        bool isWritten = false;
    };
    struct PassedState {
        reporting::UniverseSnapshot state;
        bool isUndone;  // what was there then is older than what Undo began with
    };
    void Add(const PassedState& former, const reporting::UniverseSnapshot& later);
    void Write(KeptState& kept) const;

    const UniverseDocument& document;
    reporting::UniverseSnapshot present;
    std::vector<PassedState> passed;  // that had what the next change took away
    std::vector<KeptState> keptStates;
};

// A copy of a universe with the changes that aren't saved or applied yet. It stands there until the universe
// is saved or closed, however the program ends.
class RecoveryCopy {
public:
    RecoveryCopy(UniverseDocument& copiedDocument, const std::function<void()>& onChange);

    void Update();                                              // does nothing while nothing has changed
    const std::error_code& Failure() const { return failure; }  // why the last changes are in no copy
    void Close();

private:
    void FollowFile();
    void Remove();

    UniverseDocument& document;
    std::optional<RecoveryFile> file;
    std::error_code failure;
    std::optional<reporting::UniverseSnapshot> copied;  // nothing: there is no copy
    reporting::UniverseSnapshot saved;                  // what the universe's own file has
    FormerStates formerStates;
    Subscription subscription;
};

// What programs that ended by force have left behind.
struct LostChanges {
    RecoveryFile copy;
    QString name;
    QString state;                               // for the question whether to recover them
    std::unique_ptr<UniverseDocument> document;  // as it was saved, with the changes as one command
};
std::vector<LostChanges> findLostChanges();
// What the user discards stays for some days, in a universe that can be opened. Throws a FileError.
void keepDiscarded(UniverseDocument& document);
void keepReplaced(const std::string& path);  // a file that the user has agreed to replace
QString folderOfRecoveryCopies();
QString folderOfFormerUniverses();
std::optional<QString> formerPathOf(const QString& discarded);  // nothing: the file isn't one of those
