#include "services/automation/dynamic_invoke.h"

#include <algorithm>
#include <mutex>
#include <span>
#include <string_view>
#include <vector>

#include "core/errors/error.h"
#include "core/memory/heap.h"
#include "core/threads/short_lock.h"
#include "platform/letter_case.h"
#include "services/automation/object_calls.h"
#include "services/automation/object_values.h"

// The ids of an automation object's members (as GetIDsOfNames returns them), which are cached in the object.
class orxMemberIds {
public:
    // The ids of the member and of its named arguments. A null name is the default member. Empty: the object
    // doesn't know one of the names.
    static std::vector<int32_t> Find(orxContext& context, OrxAutomationObject& object, const char* member,
                                     std::span<const char* const> argumentNames);

private:
    static const int32_t* Lookup(const OrxAutomationObject& object, std::string_view member);
    static void Keep(OrxAutomationObject& object, std::string_view member, int32_t id);
};

// Guards the ids in all objects, which several instances may share.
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

// Without memory, nothing is cached.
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

// Whether a String follows 29 others that are passed by value.
static bool hasTooManyTexts(std::span<const ORX_VARIANT> arguments) {
    constexpr int mostTexts = 29;
    int texts = 0;
    for (const ORX_VARIANT& argument : arguments) {
        bool isText = (argument.type & ~ORX_VT_BYREF) == ORX_VT_STRING;
        if (isText && texts == mostTexts) return true;
        if (argument.type == ORX_VT_STRING) texts++;
    }
    return false;
}

int32_t oleDynamicInvoke(void* address, uint16_t, const char* member, int16_t argumentCount,
                         ORX_VARIANT* arguments, int16_t namedCount, const char* const* names,
                         uint16_t invokeKinds, ORX_VARIANT* result, int16_t, orxContext* context) {
    OrxAutomationObject* object = automationObjectAt(address);
    if (!object) {
        oleReportFailure(
            *context, Message::ObjectError,
            {"", "Its members are known where the variable is declared As the object's own class"}, "");
        return ORX_INVOKE_FAILED;
    }
    orxSignature::Kept kept(object);
    std::vector<int32_t> ids = orxMemberIds::Find(*context, *object, member, {names, size_t(namedCount)});
    if (ids.empty()) return ORX_INVOKE_UNKNOWN;

    ORX_MEMBER_CALL call{ids[0], invokeKinds, {arguments, size_t(argumentCount)}, ids, result};
    if (invokeKinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF))
        ids[0] = ORX_ID_ASSIGNED;
    else
        call.named = call.named.subspan(1);
    if (hasTooManyTexts(call.arguments)) return ORX_INVOKE_FAILED;
    LentVariants variants(*context);
    for (ORX_VARIANT& argument : call.arguments)
        if (!variants.Add(argument)) return ORX_INVOKE_FAILED;
    if (!oleInvoke(*context, *object, call, ": ")) return ORX_INVOKE_FAILED;
    if (result) oleVariantToEngine(*context, *result);
    return ORX_INVOKE_DONE;
}
