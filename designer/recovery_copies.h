#pragma once

#include <QSet>
#include <QString>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "windows/recovery_files.h"

// What a universe had, and neither its file nor the copy of its changes has any more: undo brings it back
// only as long as the universe is open. States that have it stay for some days in the folder of discarded
// ones.
class FormerStates {
public:
    explicit FormerStates(const UniverseDocument& ofDocument) : document(ofDocument) {}

    // The later state takes the place of the former one on disk.
    void KeepLost(const reporting::UniverseSnapshot& former, const reporting::UniverseSnapshot& later);

private:
    void Keep(const reporting::UniverseSnapshot& state) const;

    const UniverseDocument& document;
    std::map<reporting::ElementReference, QSet<QString>> kept;  // words that a kept state has, by element
};

// A copy of a universe with the changes that aren't saved or applied yet. It stands in the user's data folder
// until the universe is saved or closed, however the program ends.
class RecoveryCopy {
public:
    RecoveryCopy(UniverseDocument& copiedDocument, const std::function<void()>& onChange);

    void Update();  // does nothing while nothing has changed; throws a FileError
    void Close();

private:
    void FollowFile();
    void Remove();

    UniverseDocument& document;
    std::optional<RecoveryFile> file;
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
QString folderOfFormerUniverses();
std::optional<QString> formerPathOf(const QString& discarded);  // nothing: the file isn't one of those
