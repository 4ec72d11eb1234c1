#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "reporting/universe/element_id.h"

namespace reporting {

// A snapshot of all elements of one kind, in order. It consists of blocks, and snapshots share equal blocks:
// a thousand snapshots of 20,000 elements take little more memory than one. Where a block ends depends on the
// ids alone, so that an insertion changes no other block.
template <class Values>
class ElementState {
public:
    using Entry = std::pair<ElementId, std::shared_ptr<const Values>>;

    ElementState() = default;
    // Shares equal blocks with a former state.
    template <class Elements>
    ElementState(const Elements& elements, const ElementState& former) {
        std::unordered_map<ElementId, BlockPointer> formerBlocks;
        for (const BlockPointer& block : former.blocks) formerBlocks.emplace(block->front().first, block);
        Block entries;
        for (const auto* element : elements) {
            entries.emplace_back(element->id, element->values);
            if (EndsBlock(entries)) AddBlock(entries, formerBlocks);
        }
        if (!entries.empty()) AddBlock(entries, formerBlocks);
    }

    template <class Visit>
    void ForEach(Visit visit) const {
        for (const BlockPointer& block : blocks) {
            for (const Entry& entry : *block) visit(entry);
        }
    }

    // Visits the blocks that the other state doesn't share: all entries that differ, and some equal ones.
    template <class Visit>
    void ForEachApartFrom(const ElementState& other, Visit visit) const {
        std::unordered_set<BlockPointer> shared(other.blocks.begin(), other.blocks.end());
        for (const BlockPointer& block : blocks) {
            if (shared.contains(block)) continue;
            for (const Entry& entry : *block) visit(entry);
        }
    }

    // Same elements with the same values in the same order.
    bool operator==(const ElementState& other) const {
        if (blocks.size() != other.blocks.size()) return false;
        for (std::size_t i = 0; i < blocks.size(); i++) {
            if (blocks[i] != other.blocks[i] && !AreEqual(*blocks[i], *other.blocks[i])) return false;
        }
        return true;
    }

private:
    using Block = std::vector<Entry>;
    using BlockPointer = std::shared_ptr<const Block>;

    static bool EndsBlock(const Block& entries) {
        constexpr std::size_t longest = 256;
        return (entries.back().first * 0x9e3779b1u) >> 26 == 0 || entries.size() == longest;
    }

    static bool AreEqual(const Block& one, const Block& other) {
        if (one.size() != other.size()) return false;
        for (std::size_t i = 0; i < one.size(); i++) {
            if (one[i].first != other[i].first) return false;
            if (one[i].second != other[i].second && *one[i].second != *other[i].second) return false;
        }
        return true;
    }

    void AddBlock(Block& entries, const std::unordered_map<ElementId, BlockPointer>& formerBlocks) {
        auto former = formerBlocks.find(entries.front().first);
        if (former != formerBlocks.end() && *former->second == entries) {
            blocks.push_back(former->second);
        } else {
            blocks.push_back(std::make_shared<const Block>(entries));
        }
        entries.clear();
    }

    std::vector<BlockPointer> blocks;
};

}  // namespace reporting
