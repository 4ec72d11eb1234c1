#pragma once

#include <cstdint>

// A host switches statements and functions off by keyword ids (OrxCommandSet). reserved_words.cpp has the ids
// of reserved words, builtin_rows.inc the ids of routines. Words that do the same work share one.
namespace keywordId {
inline constexpr uint16_t AlwaysOn = 211;  // nothing switches it off; it also ends a host's list of ids
inline constexpr uint16_t Declare = 2;
inline constexpr uint16_t Get = 168, Put = 176;  // these are instructions, not routines
inline constexpr uint16_t Include = 212;         // an instruction to the compiler
}  // namespace keywordId
