#include "core/instance/statement_cadence.h"

#include <chrono>

static int64_t now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void orxStatementCadence::Set(int16_t newCount) {
    count = newCount;
    countdown = count == 0 ? never : count < 0 ? -count : 1;
    Asked();
}

bool orxStatementCadence::IsDue() {
    countdown = count == 0 ? never : count < 0 ? -count : 1;
    return CountsStatements() || (IsTimed() && now() >= deadline);
}

void orxStatementCadence::Asked() {
    if (IsTimed()) deadline = now() + count;
}
