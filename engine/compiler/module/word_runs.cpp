#include "compiler/module/word_runs.h"

void WordRuns::Update(const std::vector<uint8_t>& data) {
    next.resize(data.size() / wordSize);
    for (; taken < next.size(); taken++) {
        window.Take(data.data(), taken);
        if (taken + 1 < length) continue;
        uint32_t place = (taken + 1 - length) * wordSize;
        auto [entry, isFirst] = places.try_emplace(window.Hash(), Places{place, place, 0, 0});
        entry->second.count++;
        if (isFirst) continue;
        next[entry->second.last / wordSize] = place;
        entry->second.last = place;
    }
}

WordRuns::Places WordRuns::Rarest(const uint8_t* item, uint32_t wordCount) const {
    Places rarest{};
    Window inItem(length);
    for (uint32_t word = 0; word < wordCount; word++) {
        inItem.Take(item, word);
        if (word + 1 < length) continue;
        auto found = places.find(inItem.Hash());
        if (found == places.end()) return {};
        if (rarest.count && found->second.count >= rarest.count) continue;
        rarest = found->second;
        rarest.ahead = (word + 1 - length) * wordSize;
    }
    return rarest;
}
