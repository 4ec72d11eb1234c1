/*
 * Checks on x86-64 that releaseVectorRegisters clears the upper halves of the AVX registers, by
 * filling ymm15 before the call and reading it afterwards.
 */
#include "platform/vector_registers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#ifdef __x86_64__

namespace {

using Register = std::array<unsigned char, 32>;

void fillRegister() {
    // This comparison is true for whatever the register holds, so it sets all 256 bits.
    asm volatile("vcmptrueps %%ymm15, %%ymm15, %%ymm15" ::: "xmm15");
}

Register registerContent() {
    Register content;
    asm volatile("vmovups %%ymm15, %0" : "=m"(content));
    return content;
}

// Without this, macros calculate much slower once a window was drawn.
TEST(VectorRegisters, AreFreeAfterTheirRelease) {
    if (!__builtin_cpu_supports("avx")) GTEST_SKIP();
    fillRegister();
    platform::releaseVectorRegisters();
    // Read right after the release, since other code may use ymm15 too. Bytes 16 to 31 are the
    // upper half; the lower one may keep its content.
    const Register content = registerContent();
    EXPECT_EQ(std::count(content.begin() + 16, content.end(), 0), 16);
}

}  // namespace

#endif
