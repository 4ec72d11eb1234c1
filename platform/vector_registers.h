#pragma once

namespace platform {

// Clears the upper halves of the AVX registers. The toolkit (Qt 6.4) leaves them in use when a window opens,
// and older processors then run SSE code, such as the interpreter's, at half speed.
void releaseVectorRegisters();

}  // namespace platform
