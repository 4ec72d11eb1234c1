#include "platform/vector_registers.h"

#ifdef __x86_64__
#include <immintrin.h>

__attribute__((target("avx"))) static void clearUpperHalves() {
    _mm256_zeroupper();
}

void platform::releaseVectorRegisters() {
    static const bool hasUpperHalves = __builtin_cpu_supports("avx");
    if (hasUpperHalves) clearUpperHalves();
}
#else
void platform::releaseVectorRegisters() {}
#endif
