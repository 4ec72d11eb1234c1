#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "windows/recovery_copy.h"

// Keeps a copy of a universe while it has changes that aren't saved.
class UniverseRecovery {
public:
    UniverseRecovery(UniverseDocument& copiedDocument, const std::function<void()>& onChange);

    std::string Update();                   // does nothing while nothing has changed; tells why it can't
    void GoOnWith(RecoveryCopy recovered);  // which has the universe as it is
    void Discard() { copy.Remove(); }       // else it stays, as after a fault

private:
    UniverseDocument& document;
    RecoveryCopy copy;
    bool isOld = false;  // the copy
    Subscription subscription;
};

struct LostUniverse {
    RecoveryCopy copy;
    std::unique_ptr<UniverseDocument> document;  // as it was saved, with the changes as one command
};
std::vector<LostUniverse> findLostUniverses();
