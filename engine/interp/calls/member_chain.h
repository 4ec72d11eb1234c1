#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// The members behind an object that only the running macro can find, as in `sheet.cells(1, 2).text`: names
// and lists of arguments, in the order of the source.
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

    // Throws BadModuleFormat for what no compiler wrote. The names stay in the text.
    MemberChain(std::string_view text, size_t argumentCount);

    size_t Size() const { return entries.size(); }
    const Entry& operator[](size_t position) const { return entries[position]; }
    // The argument list at a position; null when something else stands there.
    const Entry* ArgumentsAt(size_t position) const {
        return position < entries.size() && !entries[position].member ? &entries[position] : nullptr;
    }

private:
    std::vector<Entry> entries;
};
