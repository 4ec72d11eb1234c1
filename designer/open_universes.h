#pragma once

#include <QFileSystemWatcher>
#include <QObject>
#include <QTimer>
#include <map>
#include <memory>
#include <vector>

#include "designer/recovery_copies.h"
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

    void OfferLostChanges();        // of a program that ended by force
    bool KeepRecoveryCopies();      // of all that isn't saved; false: there is no room for one
    void KeepRecoveryCopiesSoon();  // if the settings say so
    // For a universe that has no windows yet.
    void AddRecoveryCopy(UniverseDocument& document);
    void RemoveRecoveryCopy(const UniverseDocument& document);
    void KeepWhatIsDiscarded(UniverseDocument& document);  // as it is closed

Q_SIGNALS:
    void closed();                     // one of them
    void warned(const QString& text);  // of what stays so until it is mended; empty: there is nothing

private:
    UniverseWindows* Read(const QString& path);
    bool MayOpen(UniverseDocument& document);  // asks for its passwords
    QString TextOfMissingCopies() const;
    void TellWarnings();
    void TellNamesakesApart();
    void WatchLinks(const UniverseDocument& document);
    void FollowLinkedFile(const QString& path);  // which somebody has saved
    void RefreshLinks(UniverseWindows& universe);

    DesignerFrame& frame;
    DesignerApplication& application;
    std::vector<UniverseWindows*> universes;
    std::map<const UniverseDocument*, std::unique_ptr<RecoveryCopy>> recoveryCopies;
    std::map<UniverseWindows*, Subscription> subscriptions;
    QFileSystemWatcher linkedFiles;
    QTimer recoveryTimer;  // runs from a change to the copies that have it
};
