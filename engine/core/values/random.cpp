/*
 * Draws pseudo-random numbers by stepping one seed, which Next, NextFor and Seed all advance
 * through the same function.
 */
#include "core/values/random.h"

#include <algorithm>
#include <cmath>
#include <utility>

float Random::Next() {
    return last = Advance();
}

float Random::NextFor(std::int32_t argument) {
    bool first = !std::exchange(hadArgument, true);
    if (argument == 0 && !first) return last;
    if (argument < 0) seed = argument;
    return Next();
}

void Random::Seed(std::int32_t newSeed) {
    seed = newSeed;
    Advance();
}

float Random::Advance() {
    constexpr std::int32_t multiplier = 16807;
    constexpr std::int32_t modulus = 2147483647;
    constexpr std::int32_t quotient = modulus / multiplier;
    constexpr std::int32_t remainder = modulus % multiplier;

    // Splitting the seed keeps both products within 32 bits. Seed 127773 gives 0 - 2836, and
    // adding the modulus makes 2147480811.
    seed = multiplier * (seed % quotient) - remainder * (seed / quotient);
    if (seed == 0) seed = multiplier;
    if (seed < 0) seed += modulus;
    return std::min(static_cast<float>(seed) / 2147483648.0f, std::nextafter(1.0f, 0.0f));
}
