/*
 * Turns the host's count into a countdown of statements; IsDue restarts it and, for a timed count,
 * compares the clock with the deadline that Asked has set.
 */
#include "core/instance/statement_cadence.h"

#include <chrono>

static int64_t now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void StatementCadence::Set(int16_t newCount) {
    count = newCount;
    StartCountdown();
    Asked();
}

void StatementCadence::StartCountdown() {
    const int each = count;
    int32_t statements = 0;
    if (each == 0) statements = never;
    // For -5 this starts at 4, which falls below 0 at the fifth statement.
    if (each < 0) statements = -each - 1;
    countdown = statements;
}

bool StatementCadence::IsDue() {
    StartCountdown();
    if (IsTimed()) countdown = statementsBetweenLooks;
    return CountsStatements() || (IsTimed() && now() >= deadline);
}

void StatementCadence::Asked() {
    if (IsTimed()) deadline = now() + count;
}
