#pragma once

#include <QLockFile>
#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "designeragent/document/universe_document.h"

// A copy of a universe with the changes that aren't saved yet. It stands in the user's data folder until the
// universe is saved or closed, however the program ends. A lock beside it tells that its program still runs.
class RecoveryCopy {
public:
    // onFirstChange: there is something to copy now, after there was nothing.
    RecoveryCopy(UniverseDocument& copiedDocument, std::function<void()> onFirstChange);

    void Update();  // does nothing while nothing has changed; throws a FileError
    void Remove();

private:
    UniverseDocument& document;
    QString path;
    std::unique_ptr<QLockFile> lock;
    std::optional<reporting::UniverseSnapshot> copied;  // nothing: there is no copy
    Subscription subscription;
};

// What programs that ended by force have left behind.
struct LostChanges {
    std::unique_ptr<QLockFile> lock;  // no other program offers them meanwhile
    QString copy;
    QString name;
    QString state;                               // for the question whether to recover them
    std::unique_ptr<UniverseDocument> document;  // as it was saved, with the changes as one command
};
std::vector<LostChanges> findLostChanges();
void forgetLostChanges(const QString& copy);
