#pragma once

#include <cstddef>
#include <string>

#include "designeragent/check/integrity_check.h"

// What all checks of an integrity check share.
struct CheckRun {
    const reporting::Universe& universe;
    reporting::Connection& connection;
    bool isThorough;
    const CheckProgress& progress;
    const IntegrityReport& report;  // so far

    struct Stopped {};
    void Begin(const std::string& task) const {
        if (progress && !progress(task, report)) throw Stopped();
    }
};

// Each adds its findings to the group, and returns their number.
std::size_t checkStructure(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkObjects(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkJoins(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkConditions(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkCardinalities(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkLoops(const CheckRun& run, IntegrityResultItem& group);
std::size_t checkContexts(const CheckRun& run, IntegrityResultItem& group);
