#pragma once

#include <cfenv>

// The engine computes with rounding to the nearest value. The host's own direction comes back at the end, and
// with ForHost in between, while the host is called.
class RoundingGuard {
public:
    RoundingGuard() : hostDirection(std::fegetround()) { ForEngine(); }
    ~RoundingGuard() { ForHost(); }
    RoundingGuard(const RoundingGuard&) = delete;
    RoundingGuard& operator=(const RoundingGuard&) = delete;

    void ForEngine() {
        if (hostDirection != FE_TONEAREST) std::fesetround(FE_TONEAREST);
    }
    void ForHost() {
        if (hostDirection != FE_TONEAREST) std::fesetround(hostDirection);
    }

private:
    int hostDirection;
};
