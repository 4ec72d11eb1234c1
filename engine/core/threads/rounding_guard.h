#pragma once

#include <cfenv>

// The engine computes with rounding to the nearest value. The host's own direction comes back at the end, and
// with ForHost in between, while the host is called.
class orxRoundingGuard {
public:
    orxRoundingGuard() : hostDirection(std::fegetround()) { ForEngine(); }
    ~orxRoundingGuard() { ForHost(); }
    orxRoundingGuard(const orxRoundingGuard&) = delete;
    orxRoundingGuard& operator=(const orxRoundingGuard&) = delete;

    void ForEngine() {
        if (hostDirection != FE_TONEAREST) std::fesetround(FE_TONEAREST);
    }
    void ForHost() {
        if (hostDirection != FE_TONEAREST) std::fesetround(hostDirection);
    }

private:
    int hostDirection;
};
