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

// The open universes, with recovery copies of their unsaved changes.
class OpenUniverses : public QObject {
    Q_OBJECT

public:
    OpenUniverses(DesignerFrame& programFrame, DesignerApplication& program);
    ~OpenUniverses() override;

    const std::vector<UniverseWindows*>& All() const { return universes; }
    UniverseWindows& Show(std::unique_ptr<UniverseDocument> document);
    UniverseWindows* Open(const QString& path);  // or shows it if it is open; null: it can't be opened
    UniverseWindows* FindOpen(const QString& path) const;  // null: the file isn't open

    void ReloadChangedFiles();      // reloads files that other programs have changed
    void RecoverUniverses();        // unsaved changes of a program that was killed
    void KeepRecoveryCopies();      // of all unsaved changes
    void KeepRecoveryCopiesSoon();  // if the settings say so

Q_SIGNALS:
    void closed();  // a universe

private:
    UniverseWindows* Read(const QString& path);
    bool MayOpen(UniverseDocument& document);  // asks for its passwords
    void UpdateTitles();

    DesignerFrame& frame;
    DesignerApplication& application;
    std::vector<UniverseWindows*> universes;
    std::map<UniverseWindows*, UniverseRecovery> recoveries;
    std::map<UniverseWindows*, Subscription> subscriptions;
    QTimer recoveryTimer;  // runs from a change until it is in a copy
};
