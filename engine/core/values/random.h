#pragma once

#include <cstdint>

// The random numbers of one script thread: multiplier 16807 modulo 2^31 - 1, computed in 32 bits, so that a
// seed gives the same numbers on every machine. They must stay what they are: macros repeat a draw by its
// seed, and were tested with what they got.
class Random {
public:
    // The next number, at least 0 and below 1.
    float Next();

    // What Rnd gives for its argument: below 0 starts again from that seed, 0 repeats the last number (unless
    // it is the first argument of all), above 0 is the next number.
    float NextFor(std::int32_t argument);

    void Seed(std::int32_t newSeed);

private:
    float Advance();

    std::int32_t seed = 0;
    float last = 0;
    bool hadArgument = false;
};
