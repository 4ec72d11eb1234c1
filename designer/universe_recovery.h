#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "windows/recovery_copy.h"

// Keeps a copy of a universe with unsaved changes.
class UniverseRecovery {
public:
    UniverseRecovery(UniverseDocument& copiedDocument, const std::function<void()>& onChange);

    std::string Update();                   // if the universe has changed; returns an error, or nothing
    void GoOnWith(RecoveryCopy recovered);  // continues a copy that has the universe as it is
    void Discard() { copy.Remove(); }       // otherwise the copy stays, as after a crash

private:
    UniverseDocument& document;
    RecoveryCopy copy;
    bool isOutdated = false;  // the copy
    Subscription subscription;
};

struct LostUniverse {
    RecoveryCopy copy;
    std::unique_ptr<UniverseDocument> document;  // its recovered changes are one command
};
std::vector<LostUniverse> findLostUniverses();
