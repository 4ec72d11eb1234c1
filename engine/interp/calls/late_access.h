#pragma once

#include <span>
#include <utility>

#include "core/threads/thread.h"
#include "core/values/variant.h"
#include "interp/calls/member_chain.h"

enum class AccessMode : uint8_t {
    Get,        // a value
    GetObject,  // for Set
    GetMember,  // a copy of the last member's value, which may be written back later
    Let,        // assigns a value
    Set,        // assigns an object
    Call,       // a statement, which wants no value
};

// An access by late binding, where members are found by name through _dynamicInvoke. `a.b(1)` can be the
// member b with an argument, or an element of its value, and a member that an object lacks is looked for in
// its default member. After a suspension of the thread, the access begins again with the first member.
class LateAccess {
public:
    enum class Outcome {
        Done,
        Borrowed,  // the value is the object itself, without a reference of its own
        Failed,    // nothing has these members
        Ended,     // an error was stored, or the thread suspended
    };

    LateAccess(orxThread& runningThread, const MemberChain& members, std::span<ORX_VARIANT> allArguments,
               AccessMode accessMode)
        : thread(runningThread),
          chain(members),
          arguments(allArguments),
          mode(accessMode),
          owner(runningThread) {}

    // Gets or assigns the value. Stores NoSuchMember when it fails.
    Outcome Run(const ORX_VARIANT& object, ORX_VARIANT& gottenOrAssigned);

    // Assigns to the last member of an object, and ignores errors.
    void WriteBack(const ORX_VARIANT& object, size_t position, ORX_VARIANT& assigned);

    // The object with the last member, with a reference for the caller, or Empty. `ownersPosition` is the
    // member's place in the chain.
    ORX_VARIANT TakeOwner() { return std::exchange(owner.variant, {}); }
    size_t ownersPosition = 0;

private:
    using Entry = MemberChain::Entry;

    enum class Answer {  // of an object's class, or of what follows from its value
        Done,
        Borrowed,
        Failed,
        Ended,
        Unknown,  // the object has no such member: only its default member may
        Stopped,  // failed, and the default member must not be tried
    };

    Answer Walk(ORX_VARIANT object, size_t position);
    Answer TryReadings(const ORX_VARIANT& object, size_t position);
    Answer Read(const ORX_VARIANT& object, size_t position, bool withArguments);
    Answer Put(const ORX_VARIANT& object, size_t position);
    Answer Invoke(const ORX_VARIANT& object, const Entry* member, const Entry* list,
                  std::span<ORX_VARIANT> given, int kinds, ORX_VARIANT* result);

    bool IsLast(size_t position) const;
    bool IsWanted(const ORX_VARIANT& found) const;
    std::span<ORX_VARIANT> ArgumentsOf(const Entry* list) const;
    bool HasEnded() const;

    orxThread& thread;
    const MemberChain& chain;
    std::span<ORX_VARIANT> arguments;
    const AccessMode mode;
    ORX_VARIANT* value = nullptr;
    ScopedVariant owner;
    int defaultSteps = 0;
};
