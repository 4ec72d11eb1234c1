#pragma once

#include <span>
#include <utility>

#include "core/threads/thread.h"
#include "core/values/variant.h"
#include "interp/calls/member_chain.h"

enum class AccessMode : uint8_t {
    Get,        // a value
    GetObject,  // for Set
    GetMember,  // whatever the last member holds; a copy of it may be written back later
    Let,        // assigns a value
    Set,        // assigns an object
    Call,       // a statement, which wants no value
};

// One access by late binding: the classes of the objects find their members by name, through _dynamicInvoke.
// It may have to try several readings: `a.b(1)` is the member b with an argument or an element of what b
// holds, and an object that lacks a member may have a default one that leads to it. When a routine suspends
// the thread, resuming it goes through the members from the first one again.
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

    // Assigns to the member of an object that stands at the end of the chain. Nobody hears of a failure.
    void WriteBack(const ORX_VARIANT& object, size_t position, ORX_VARIANT& assigned);

    // The object that had the last member, with a reference that goes over to the caller; Empty when the
    // value is no member's. The member stands at `ownersPosition` in the chain.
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
