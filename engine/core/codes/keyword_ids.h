#pragma once

#include <cstdint>

// A host switches statements and functions off by keyword ids (OrxCommandSet). Those of reserved words stand
// in compiler/source/reserved_words.cpp, those of built-in routines in builtin_rows.inc. What does the same
// work shares one.
namespace keywordId {
inline constexpr uint16_t AlwaysOn = 211;  // nothing switches it off; it also ends a host's list of ids
inline constexpr uint16_t Declare = 2;
inline constexpr uint16_t Get = 168, Put = 176;  // these are instructions, not routines
inline constexpr uint16_t Include = 212;         // an instruction to the compiler
}  // namespace keywordId
