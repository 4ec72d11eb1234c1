#include "interp/calls/late_access.h"

#include <utility>
#include <vector>

#include "core/symbols/host_class.h"
#include "core/threads/thread.h"
#include "core/values/object_reference.h"

static constexpr int mostDefaultSteps = 10;

LateAccess::Outcome LateAccess::Run(const ORX_VARIANT& object, ORX_VARIANT& gottenOrAssigned) {
    value = &gottenOrAssigned;
    switch (Walk(object, 0)) {
        case Answer::Done: return Outcome::Done;
        case Answer::Borrowed: return Outcome::Borrowed;
        case Answer::Ended: return Outcome::Ended;
        default: thread.SetError(Message::NoSuchMember); return Outcome::Failed;
    }
}

void LateAccess::WriteBack(const ORX_VARIANT& object, size_t position, ORX_VARIANT& assigned) {
    value = &assigned;
    Answer answer = Put(object, position);
    if (answer != Answer::Done && !(thread.suspendState & orxThread::Suspended)) thread.ClearError();
}

// Follows the chain from an object, or else from its default member.
LateAccess::Answer LateAccess::Walk(ORX_VARIANT object, size_t position) {
    ScopedVariant reached(thread);
    for (;;) {
        if (position == chain.Size()) {
            if (mode == AccessMode::Call) return Answer::Done;
            if (IsWanted(object)) {
                *value = object;
                bool isOwned = std::exchange(reached.variant, {}).type != ORX_VT_EMPTY;
                return isOwned ? Answer::Done : Answer::Borrowed;
            }
        }
        if (object.type != ORX_VT_OBJECT) return Answer::Failed;
        if (!object.asObject) {
            thread.SetError(Message::ObjectIsNothing);
            return Answer::Ended;
        }
        Answer answer = TryReadings(object, position);
        if (answer == Answer::Stopped) return Answer::Failed;
        if (answer != Answer::Failed && answer != Answer::Unknown) return answer;

        if (defaultSteps++ == mostDefaultSteps) return Answer::Failed;
        ScopedVariant next(thread);
        answer = Invoke(object, nullptr, nullptr, {}, ORXINVOKE_FUNC | ORXINVOKE_PROPERTYGET, &next.variant);
        if (answer != Answer::Done) return answer == Answer::Ended ? answer : Answer::Failed;
        std::swap(reached.variant, next.variant);
        object = reached.variant;
    }
}

// Tries the longest part of the chain first.
LateAccess::Answer LateAccess::TryReadings(const ORX_VARIANT& object, size_t position) {
    auto goesOn = [](Answer answer) { return answer == Answer::Failed || answer == Answer::Stopped; };
    bool assigns = mode == AccessMode::Let || mode == AccessMode::Set;
    bool isMember = position < chain.Size() && chain[position].member;

    Answer answer = assigns && IsLast(position) ? Put(object, position) : Answer::Failed;
    bool isStopped = answer == Answer::Stopped;
    for (bool withArguments : {true, false}) {
        bool applies = withArguments ? chain.ArgumentsAt(position + isMember) != nullptr : isMember;
        if (!applies || !goesOn(answer)) continue;
        answer = Read(object, position, withArguments);
        isStopped |= answer == Answer::Stopped;
    }
    return isStopped && (goesOn(answer) || answer == Answer::Unknown) ? Answer::Stopped : answer;
}

// Gets a member's value, and follows the chain from that.
LateAccess::Answer LateAccess::Read(const ORX_VARIANT& object, size_t position, bool withArguments) {
    size_t next = position;
    const Entry* member = chain[next].member ? &chain[next++] : nullptr;
    const Entry* list = withArguments ? &chain[next++] : nullptr;
    bool isLast = next == chain.Size();
    bool isStatement = mode == AccessMode::Call && isLast && member;

    ScopedVariant result(thread);
    int kinds = isStatement ? ORXINVOKE_FUNC : ORXINVOKE_FUNC | ORXINVOKE_PROPERTYGET;
    Answer answer =
        Invoke(object, member, list, ArgumentsOf(list), kinds, isStatement ? nullptr : &result.variant);
    if (answer != Answer::Done) return answer;
    if (isLast && mode == AccessMode::GetMember) {
        copyVariant(thread, owner.variant, object);
        ownersPosition = position;
        if (HasEnded()) return Answer::Ended;
    }
    answer = Walk(result.variant, next);
    if (answer != Answer::Borrowed) return answer;
    result.variant = {};  // its reference is the value's now
    return Answer::Done;
}

LateAccess::Answer LateAccess::Put(const ORX_VARIANT& object, size_t position) {
    const Entry* member = position < chain.Size() && chain[position].member ? &chain[position++] : nullptr;
    const Entry* list = chain.ArgumentsAt(position);
    std::vector<ORX_VARIANT> given{*value};
    for (const ORX_VARIANT& argument : ArgumentsOf(list)) given.push_back(argument);
    int kind = mode == AccessMode::Set ? ORXINVOKE_PROPERTYPUTREF : ORXINVOKE_PROPERTYSET;
    return Invoke(object, member, list, given, kind, nullptr);
}

LateAccess::Answer LateAccess::Invoke(const ORX_VARIANT& object, const Entry* member, const Entry* list,
                                      std::span<ORX_VARIANT> given, int kinds, ORX_VARIANT* result) {
    auto invoke =
        findMethod<ORX_DYNAMICINVOKE_METHOD>(thread, object.classHandle, SpecialMember::DynamicInvoke);
    if (!invoke) return Answer::Failed;
    uint16_t outerClass = std::exchange(thread.classOfMe, object.classHandle);
    int32_t answer = invoke(
        object.asObject, object.classHandle, member ? member->member : nullptr, int16_t(given.size()),
        given.data(), list ? int16_t(list->names.size()) : int16_t{0}, list ? list->names.data() : nullptr,
        uint16_t(kinds), result, member ? member->callFlag : int16_t{0}, &thread);
    thread.classOfMe = outerClass;
    if (HasEnded()) return Answer::Ended;
    if (answer == ORX_INVOKE_DONE) return Answer::Done;
    if (answer & ORX_INVOKE_STOP) return Answer::Stopped;
    return answer & ORX_INVOKE_UNKNOWN ? Answer::Unknown : Answer::Failed;
}

bool LateAccess::IsLast(size_t position) const {
    if (position < chain.Size() && chain[position].member) position++;
    if (chain.ArgumentsAt(position)) position++;
    return position == chain.Size();
}

bool LateAccess::IsWanted(const ORX_VARIANT& found) const {
    switch (mode) {
        case AccessMode::Get: return found.type != ORX_VT_OBJECT;
        case AccessMode::GetObject: return found.type == ORX_VT_OBJECT;
        default: return mode == AccessMode::GetMember;
    }
}

std::span<ORX_VARIANT> LateAccess::ArgumentsOf(const Entry* list) const {
    return list ? arguments.subspan(list->firstArgument, list->argumentCount) : std::span<ORX_VARIANT>();
}

bool LateAccess::HasEnded() const {
    return thread.HasError() || thread.suspendState & orxThread::Suspended;
}
