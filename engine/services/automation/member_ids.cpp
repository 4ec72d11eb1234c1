#include "services/automation/member_ids.h"

#include <algorithm>
#include <mutex>

#include "core/memory/heap.h"
#include "core/threads/short_lock.h"
#include "platform/letter_case.h"
#include "services/automation/object_calls.h"

// Several instances may use one object at a time.
static constinit ShortLock idsLock;

const int32_t* orxMemberIds::Lookup(const OrxAutomationObject& object, std::string_view member) {
    for (const auto* known = object.knownIds; known; known = known->next)
        if (platform::equalNoCase(known->name, member)) return &known->id;
    return nullptr;
}

static orxHeap* heapOfIds() {
    static orxHeap* const heap = orxHeap::Create(0, "member ids");
    return heap;
}

// Without memory the object is asked again.
void orxMemberIds::Keep(OrxAutomationObject& object, std::string_view member, int32_t id) {
    orxHeap* const heap = heapOfIds();
    using Known = OrxAutomationObject::KnownId;
    auto* known = heap ? static_cast<Known*>(heap->Alloc(sizeof(Known) + member.size())) : nullptr;
    if (!known) return;
    known->id = id;
    member.copy(known->name, member.size());
    known->next = std::exchange(object.knownIds, known);
}

std::vector<int32_t> orxMemberIds::Find(orxContext& context, OrxAutomationObject& object, const char* member,
                                        std::span<const char* const> argumentNames) {
    constexpr std::size_t longestName = 98;
    if (argumentNames.empty()) {
        if (!member) return {ORX_ID_DEFAULT};
        std::lock_guard guard(idsLock);
        if (const int32_t* id = Lookup(object, member)) return {*id};
    }
    std::vector<const char*> names(argumentNames.begin(), argumentNames.end());
    names.insert(names.begin(), member ? member : "");
    if (std::ranges::any_of(names, [](std::string_view name) { return name.size() > longestName; }))
        return {};

    std::vector<int32_t> ids(names.size());
    ORX_MEMBER_RESULT answer;
    do answer = object.FindIds(names, ids.data());
    while (answer == ORX_MEMBER_BUSY && oleRetryRejected(context));
    if (answer != ORX_MEMBER_DONE) return {};
    if (!member) ids[0] = ORX_ID_DEFAULT;
    if (argumentNames.empty()) {
        std::lock_guard guard(idsLock);
        if (!Lookup(object, member)) Keep(object, member, ids[0]);
    }
    return ids;
}
