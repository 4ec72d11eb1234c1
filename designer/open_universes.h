#pragma once

#include <QObject>
#include <QTimer>
#include <map>
#include <memory>
#include <vector>

#include "designer/universe_recovery.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/universe_windows.h"

class DesignerApplication;

// The universes that are open, and the copies from which a killed program gets its changes back.
class OpenUniverses : public QObject {
    Q_OBJECT

public:
    OpenUniverses(DesignerFrame& programFrame, DesignerApplication& program);
    ~OpenUniverses() override;

    const std::vector<UniverseWindows*>& All() const { return universes; }
    UniverseWindows& Show(std::unique_ptr<UniverseDocument> document);
    UniverseWindows* Open(const QString& path);  // shows one that is open already; null: it can't be opened
    UniverseWindows* FindOpen(const QString& path) const;  // null: the file isn't open

    void FollowFiles();             // which other programs may have changed
    void RecoverUniverses();        // that were changed when a program ended by force
    void KeepRecoveryCopies();      // of all that isn't saved
    void KeepRecoveryCopiesSoon();  // if the settings say so

Q_SIGNALS:
    void closed();  // one of them

private:
    UniverseWindows* Read(const QString& path);
    bool MayOpen(UniverseDocument& document);  // asks for its passwords
    void TellNamesakesApart();

    DesignerFrame& frame;
    DesignerApplication& application;
    std::vector<UniverseWindows*> universes;
    std::map<UniverseWindows*, UniverseRecovery> recoveries;
    std::map<UniverseWindows*, Subscription> subscriptions;
    QTimer recoveryTimer;  // runs from a change to the copies that have it
};
