#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

enum class orxPoolDuplicates {
    Append,        // every name gets a place of its own
    Reuse,         // an equal name gives its index
    AppendReport,  // appended, and reported as already present
    Refuse,        // reported with its index, not appended
};

enum orxPoolResult : int16_t {
    orxPoolFull = -106,
    orxPoolNamePresent = -120,
    orxPoolNoName = -130,
    orxPoolEmptyName = -131,
};

// Names one behind the other, each with its NUL and one NUL at the end, as modules store them.
class orxStringPool {
public:
    static constexpr size_t limit = 65512;

    explicit orxStringPool(orxPoolDuplicates duplicates, bool caseSensitive = false)
        : mode(duplicates), exact(caseSensitive) {}

    // An empty name would end the list, so it is refused.
    int16_t Add(std::string_view name, uint16_t& index);
    int16_t Find(std::string_view name, uint16_t& index) const;
    uint16_t Count() const { return count; }
    std::string_view Packed() const { return packed; }  // with the last NUL

private:
    std::string Key(std::string_view name) const;

    orxPoolDuplicates mode;
    bool exact;
    uint16_t count = 0;
    std::string packed = std::string(1, '\0');
    std::unordered_map<std::string, uint16_t> indexes;  // of the first name that equals
};
