#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// The members of a late-bound access such as `sheet.cells(1, 2).text`: their names and argument lists, in the
// order of the source.
class MemberChain {
public:
    struct Entry {
        const char* member =
            nullptr;                 // null: an argument list, for the member before it or the object itself
        int16_t callFlag = 0;        // the object's class gets it with the member
        uint16_t firstArgument = 0;  // of the whole chain's
        uint16_t argumentCount = 0;
        std::vector<const char*> names;  // of the list's first arguments
    };

    // Throws BadModuleFormat for a damaged module. The names point into the text.
    MemberChain(std::string_view text, size_t argumentCount);

    size_t Size() const { return entries.size(); }
    const Entry& operator[](size_t position) const { return entries[position]; }
    // The argument list at a position, or null.
    const Entry* ArgumentsAt(size_t position) const {
        return position < entries.size() && !entries[position].member ? &entries[position] : nullptr;
    }

private:
    std::vector<Entry> entries;
};
