/*
 * Asks the compiler for its included statements by number, from 0 until it returns an error, and
 * keeps their places by procedure and offset; PlaceOf finds exact matches only.
 */
#include "runner/included_lines.h"

IncludedLines::IncludedLines(orxInstance* compiler) {
    ORX_INCLUDED_STATEMENT statement;
    for (std::uint32_t number = 0; OrxGetIncludedStatement(compiler, number, &statement) == 0; number++)
        places[{statement.procedure, statement.offset}] = {statement.file, static_cast<int>(statement.line)};
}

const SourcePlace* IncludedLines::PlaceOf(std::uint16_t procedure, std::uint16_t offset) const {
    auto place = places.find({procedure, offset});
    return place == places.end() ? nullptr : &place->second;
}
