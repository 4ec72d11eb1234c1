#pragma once

#include <QPointer>

#include "designeragent/check/integrity_check.h"

class IntegrityReportDialog;
class UniverseWindows;

// The integrity check of a universe: its options, and its report, of which there is at most one.
class IntegrityWindows {
public:
    explicit IntegrityWindows(UniverseWindows& ofUniverse);
    ~IntegrityWindows();
    IntegrityWindows(const IntegrityWindows&) = delete;
    IntegrityWindows& operator=(const IntegrityWindows&) = delete;

    // Stored in the universe.
    CheckOptions Options() const;
    void SetOptions(const CheckOptions& options);

    // Shows the report of a new run. `asksDatabaseForAll` adds the checks that compare with the database,
    // whatever the options say.
    void Check(bool asksDatabaseForAll);
    IntegrityReportDialog* Report() const;  // null: it isn't open

private:
    UniverseWindows& universe;
    QPointer<IntegrityReportDialog> report;
};
