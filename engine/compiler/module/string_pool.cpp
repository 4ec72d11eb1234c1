#include "compiler/module/string_pool.h"

#include <algorithm>

#include "platform/letter_case.h"

std::string StringPool::Key(std::string_view name) const {
    std::string key(name);
    if (!exact) std::transform(key.begin(), key.end(), key.begin(), platform::toLower);
    return key;
}

int16_t StringPool::Find(std::string_view name, uint16_t& index) const {
    if (name.empty()) return poolEmptyName;
    auto found = indexes.find(Key(name));
    if (found == indexes.end()) return poolNoName;
    index = found->second;
    return 0;
}

int16_t StringPool::Add(std::string_view name, uint16_t& index) {
    int16_t result = Find(name, index);
    if (result == poolEmptyName) return result;
    bool isPresent = result == 0;
    if (isPresent && mode == PoolDuplicates::Reuse) return 0;
    if (isPresent && mode == PoolDuplicates::Refuse) return poolNamePresent;
    if (packed.size() + name.size() + 1 > limit) return poolFull;
    packed.insert(packed.size() - 1, name).push_back('\0');
    index = count++;
    indexes.try_emplace(Key(name), index);
    return 0;
}
