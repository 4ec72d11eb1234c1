/*
 * Checks how a host lists and describes the record types of a loaded module. The fixture compiles
 * and loads one module for each test. Types walks an enumerator over the scopes it is given, while
 * the second test goes from a name to an index and from there to the members. A Global of type Box
 * brings Box and the Size inside it into the scope of the Globals as well.
 */
#include "macros.h"

// What a host finds out about the record types of a module and of the Globals.

class RecordTypes : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        Compile("main", R"(
            Type Size
                width As Integer
                height As Double
            End Type
            Dim sizes(1 To 3) As Size
            Type Box
                name As String * 7
                size As Size
                owner As String
            End Type
            Global common As Box
            Dim box As Box
            Sub Main
                sizes(1).width = 2: box.name = "box": common.owner = "nobody"
            End Sub)");
        ASSERT_EQ(OrxLoad(instance, "main", &module), 0);
    }

    std::string Types(uint16_t scope) {
        orxTypeEnumerator* enumerator = nullptr;
        EXPECT_EQ(OrxBeginEnumType(instance, module, scope, &enumerator), 0);
        std::string list;
        ORX_TYPE_INFO type;
        // A size other than that of the structure is refused without using up an entry: the loop
        // below still begins with Size.
        EXPECT_EQ(OrxGetNextType(enumerator, &type, 152), -1074);
        while (OrxGetNextType(enumerator, &type, sizeof type) == 0)
            list +=
                std::to_string(type.scope) + ":" + type.name + "/" + std::to_string(type.memberCount) + " ";
        EXPECT_EQ(OrxGetNextType(enumerator, &type, sizeof type), ORX_ENUM_END);
        EXPECT_EQ(OrxEndEnumType(enumerator), 0);
        return list;
    }

    ORX_MODULE module = 0;
};

TEST_F(RecordTypes, AreListed) {
    EXPECT_EQ(Types(4), "4:Size/2 4:Box/3 ");
    EXPECT_EQ(Types(8), "8:Size/2 8:Box/3 ");
    // Scopes combine as bits, 4 | 8 = 12, and the module's types come before those of the Globals.
    EXPECT_EQ(Types(12), "4:Size/2 4:Box/3 8:Size/2 8:Box/3 ");
}

TEST_F(RecordTypes, AreDescribedWithTheirMembers) {
    int16_t box = -1, missing = -1;
    // Names are found whatever their case. The index is needed by the calls below, so a failure
    // ends the test here.
    ASSERT_EQ(OrxFindType(instance, module, 4, "BOX", &box), 0);
    EXPECT_EQ(OrxFindType(instance, module, 4, "Sphere", &missing), -1075);
    EXPECT_EQ(OrxFindType(instance, module, 1, "Box", &missing), -1055);
    EXPECT_EQ(OrxFindType(instance, 9 << 16, 4, "Box", &missing), -1053);
    ORX_TYPE_INFO type{};
    EXPECT_EQ(OrxGetTypeInfo(instance, module, 4, box, &type, sizeof type), 0);
    EXPECT_STREQ(type.name, "Box");
    EXPECT_EQ(+type.memberCount, 3);
    EXPECT_EQ(OrxGetTypeInfo(instance, module, 4, 99, &type, sizeof type), -1075);

    ORX_TYPE_MEMBER members[3];
    // One byte less than three members need is already too little.
    EXPECT_EQ(OrxGetTypeMembers(instance, module, 4, box, members, sizeof members - 1), -1073);
    ASSERT_EQ(OrxGetTypeMembers(instance, module, 4, box, members, sizeof members), 0);
    std::string list;
    // The mask keeps the low 16 bits, as a fixed string has its length above them.
    for (const ORX_TYPE_MEMBER& member : members)
        list += std::string(member.name) + ":" + std::to_string(member.type & 0xffff) + "@" +
                std::to_string(member.offset) + " ";
    // Members follow each other without padding: 7 characters put size at 7, and its 2 + 8 bytes
    // put owner at 17.
    EXPECT_EQ(list, "name:6@0 size:8192@7 owner:4@17 ");
    EXPECT_EQ(OrxGetTypeMembers(instance, module, 8, 0, members, sizeof members), 0);
    EXPECT_STREQ(members[1].name, "height");
}
