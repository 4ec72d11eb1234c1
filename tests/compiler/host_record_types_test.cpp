/*
 * Checks how record types registered by a host are laid out, refused and removed. The fixture
 * registers types through the public API, and the tests then look at the resulting descriptors
 * inside the instance, or at the notes given when dependent names are cleaned up. Size and flags
 * are left at 0 to get the layout of macro records, and set to impose the host's own.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "core/instance/instance.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

namespace {

class HostRecordTypes : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    ORX_DATATYPE Register(const char* name, std::vector<ORX_TYPE_MEMBER> members, uint16_t size = 0,
                          uint16_t flags = 0) {
        return OrxRegisterTypeEx(instance, name, uint16_t(members.size()), members.data(), size, flags);
    }
    static ORX_TYPE_MEMBER Member(const char* name, ORX_DATATYPE type, uint16_t offset = 0) {
        ORX_TYPE_MEMBER member{};
        // The name must fit the fixed array in ORX_TYPE_MEMBER, terminator included.
        std::strcpy(member.name, name);
        member.type = type;
        member.offset = offset;
        return member;
    }

    orxInstance* instance = nullptr;
};

}  // namespace

TEST_F(HostRecordTypes, AreLaidOutLikeThoseOfMacros) {
    ORX_TYPE_MEMBER number = Member("number", ORX_DATATYPE_INTEGER),
                    amount = Member("amount", ORX_DATATYPE_DOUBLE, 4);
    ORX_DATATYPE pair = Register("Pair", {number, amount});
    ASSERT_EQ(OrxTypeError(pair), 0);
    const TypeDescriptor* type = lookupType("PAIR", *instance);
    EXPECT_EQ(type->type, pair);
    // The first number is the packed size, 2 + 8 = 10. The second is the aligned one: amount moves
    // from 2 to 8 and ends at 16. The offset 4 given for amount has no effect here.
    EXPECT_EQ(type->size, (OffsetPair{10, 16}));
    EXPECT_EQ(static_cast<RecordMemberSymbol*>(type->members.Find("amount"))->offset, (OffsetPair{2, 8}));

    // As a structure of the host has them.
    ASSERT_EQ(OrxTypeError(Register("Packed", {number, amount, Member("inner", pair, 12)}, 24, 3)), 0);
    type = lookupType("Packed", *instance);
    EXPECT_EQ(type->size, (OffsetPair{24, 24}));
    EXPECT_EQ(static_cast<RecordMemberSymbol*>(type->members.Find("amount"))->offset, (OffsetPair{4, 4}));
}

TEST_F(HostRecordTypes, LeaveNothingBehindAfterAnError) {
    ORX_TYPE_MEMBER number = Member("number", ORX_DATATYPE_INTEGER);
    EXPECT_EQ(OrxTypeError(Register("Empty", {})), -2405);
    // Member names are compared without regard to case, so NUMBER repeats number.
    EXPECT_EQ(OrxTypeError(Register("Twice", {number, Member("NUMBER", ORX_DATATYPE_LONG)})), -2124);
    // A Long at 65534 would end at 65538, beyond 16 bits.
    EXPECT_EQ(OrxTypeError(Register("Long", {Member("far", ORX_DATATYPE_LONG, 65534)}, 0, 1)), -2417);
    for (const char* name : {"Empty", "Twice", "Long"})
        EXPECT_EQ(lookupType(name, *instance), nullptr) << name;
    // The name is free again after the failed attempt; once it has succeeded, another spelling of
    // it is refused.
    EXPECT_EQ(OrxTypeError(Register("Twice", {number})), 0);
    EXPECT_EQ(Register("TWICE", {number}), 0xF7B5000F);
}

TEST_F(HostRecordTypes, UnregisteringOneTakesTheRecordsThatHoldIt) {
    ORX_DATATYPE inner = Register("Inner", {Member("number", ORX_DATATYPE_INTEGER)});
    Register("Outer", {Member("first", inner)});
    EXPECT_EQ(OrxRegisterVar(instance, "record", inner, 1), 0);
    // Outer and the variable still refer to the removed type until the cleaning below.
    EXPECT_EQ(OrxUnregisterType(instance, "inner"), 0);
    static std::string notes;
    EXPECT_EQ(OrxUnregisterClean(instance,
                                 [](orxInstance*, int16_t isType, const char* name, const char* member) {
                                     // member is null for a variable, and building a string from
                                     // null is undefined. Types are noted with 1, variables with
                                     // 0.
                                     notes += std::to_string(isType) + name + (member ? member : "") + " ";
                                 }),
              0);
    EXPECT_EQ(notes, "1Outerfirst 0record ");
}
