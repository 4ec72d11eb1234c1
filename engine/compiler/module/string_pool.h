#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

enum class PoolDuplicates {
    Append,  // every name gets a place of its own
    Reuse,   // an equal name gives its index
    Refuse,  // reported with its index, not appended
};

enum PoolResult : int16_t {
    poolFull = -106,
    poolNamePresent = -120,
    poolNoName = -130,
    poolEmptyName = -131,
};

// Names one behind the other, each with its NUL and one NUL at the end, as modules store them.
class StringPool {
public:
    static constexpr size_t limit = 65512;

    explicit StringPool(PoolDuplicates duplicates, bool caseSensitive = false)
        : mode(duplicates), exact(caseSensitive) {}

    // Refuses an empty name, as that ends the list.
    int16_t Add(std::string_view name, uint16_t& index);
    int16_t Find(std::string_view name, uint16_t& index) const;
    uint16_t Count() const { return count; }
    std::string_view Packed() const { return packed; }  // with the last NUL

private:
    std::string Key(std::string_view name) const;

    PoolDuplicates mode;
    bool exact;
    uint16_t count = 0;
    std::string packed = std::string(1, '\0');
    std::unordered_map<std::string, uint16_t> indexes;  // of the first name that equals
};
