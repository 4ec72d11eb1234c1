#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "windows/recovery_files.h"

// A copy of a universe with the changes that aren't saved or applied yet. It stands in the user's data folder
// until the universe is saved or closed, however the program ends.
class RecoveryCopy {
public:
    RecoveryCopy(UniverseDocument& copiedDocument, const std::function<void()>& onChange);

    void Update();  // does nothing while nothing has changed; throws a FileError
    void Remove();

private:
    UniverseDocument& document;
    std::optional<RecoveryFile> file;
    std::optional<reporting::UniverseSnapshot> copied;  // nothing: there is no copy
    Subscription subscription;
};

// A universe as it was opened. Undo can bring back no more once its windows are closed, so what was saved in
// its place leaves it for some days in the folder of discarded ones.
class FormerUniverse {
public:
    explicit FormerUniverse(const UniverseDocument& opened);

    void KeepIfReplaced(const UniverseDocument& document) const;  // throws a FileError

private:
    std::string path, version;  // of its file
    reporting::UniverseSnapshot contents;
};

// What programs that ended by force have left behind.
struct LostChanges {
    RecoveryFile copy;
    QString name;
    QString state;                               // for the question whether to recover them
    std::unique_ptr<UniverseDocument> document;  // as it was saved, with the changes as one command
};
std::vector<LostChanges> findLostChanges();
// What the user discards stays for some days, in a universe that can be opened. Gives its folder; throws a
// FileError.
QString keepDiscarded(UniverseDocument& document);
