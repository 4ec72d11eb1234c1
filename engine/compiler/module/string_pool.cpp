#include "compiler/module/string_pool.h"

#include <algorithm>

#include "platform/letter_case.h"

std::string orxStringPool::Key(std::string_view name) const {
    std::string key(name);
    if (!exact) std::transform(key.begin(), key.end(), key.begin(), platform::toLower);
    return key;
}

int16_t orxStringPool::Find(std::string_view name, uint16_t& index) const {
    if (name.empty()) return orxPoolEmptyName;
    auto found = indexes.find(Key(name));
    if (found == indexes.end()) return orxPoolNoName;
    index = found->second;
    return 0;
}

int16_t orxStringPool::Add(std::string_view name, uint16_t& index) {
    int16_t result = Find(name, index);
    if (result == orxPoolEmptyName) return result;
    bool isPresent = result == 0;
    if (isPresent && mode == orxPoolDuplicates::Reuse) return 0;
    if (isPresent && mode == orxPoolDuplicates::Refuse) return orxPoolNamePresent;
    if (packed.size() + name.size() + 1 > limit) return orxPoolFull;
    packed.insert(packed.size() - 1, name).push_back('\0');
    index = count++;
    indexes.try_emplace(Key(name), index);
    return isPresent && mode == orxPoolDuplicates::AppendReport ? int16_t{orxPoolNamePresent} : int16_t{0};
}
