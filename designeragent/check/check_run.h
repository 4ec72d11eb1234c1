#pragma once

#include <cstddef>
#include <string>

#include "designeragent/check/integrity_check.h"

// What the single checks share while they run.
struct CheckRun {
    const reporting::Universe& universe;
    reporting::Connection& connection;
    bool isThorough;
    const CheckProgress& progress;
    const IntegrityReport& report;  // as far as it has come

    struct Stopped {};
    void Begin(const std::string& task) const {
        if (progress && !progress(task, report)) throw Stopped();
    }
};

// Each adds what it finds below its group and returns how much that is.
std::size_t checkStructure(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkObjects(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkJoins(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkConditions(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkCardinalities(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkLoops(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkContexts(const CheckRun& run, IntegrityResultItem& group);
