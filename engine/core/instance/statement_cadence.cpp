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
    countdown = count == 0 ? never : count < 0 ? -count - 1 : 0;
}

bool StatementCadence::IsDue() {
    StartCountdown();
    if (IsTimed()) countdown = statementsBetweenLooks;
    return CountsStatements() || (IsTimed() && now() >= deadline);
}

void StatementCadence::Asked() {
    if (IsTimed()) deadline = now() + count;
}
