#pragma once

namespace platform {

// Drawing windows leaves the processor's long registers in use, and it then calculates with fractions at
// little more than half its speed. Whoever lets windows draw while a macro runs ends that.
void releaseVectorRegisters();

}  // namespace platform
