#pragma once

namespace platform {

// Sounds the bell of the terminal that the program writes its errors to, if it has one.
void soundBell();

}  // namespace platform
