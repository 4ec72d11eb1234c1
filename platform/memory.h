#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// Address space and pages. Sizes and addresses are multiples of memoryPageSize.
namespace platform {

inline constexpr std::size_t memoryPageSize = 4096;

enum class Reservation {
    granted,
    occupied,  // something else lies there
    refused    // the system gives no more addresses
};

// Takes exactly these addresses, all or none, without memory behind them.
Reservation reserveAddresses(std::uintptr_t start, std::size_t bytes);
void releaseAddresses(std::uintptr_t start, std::size_t bytes);

// Gives reserved pages memory, filled with zeros. False when the system has none left.
bool commitPages(void* start, std::size_t bytes);

// Takes the memory away and keeps the addresses.
void decommitPages(void* start, std::size_t bytes);

// The name of the first mapping in these addresses, for a message. Empty: there is none.
std::string occupantOf(std::uintptr_t start, std::size_t bytes);

// Whether the resident memory of this process is over a quarter of the machine's.
bool hasTakenQuarterOfMemory();

}  // namespace platform
