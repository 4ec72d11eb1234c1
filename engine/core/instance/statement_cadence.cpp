#include "core/instance/statement_cadence.h"

#include <chrono>

static int64_t now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void orxStatementCadence::Set(int16_t newCount) {
    count = newCount;
    StartCountdown();
    Asked();
}

void orxStatementCadence::StartCountdown() {
    countdown = count == 0 ? never : count < 0 ? -count - 1 : 0;
}

bool orxStatementCadence::IsDue() {
    StartCountdown();
    if (IsTimed()) countdown = statementsBetweenLooks;
    return CountsStatements() || (IsTimed() && now() >= deadline);
}

void orxStatementCadence::Asked() {
    if (IsTimed()) deadline = now() + count;
}
