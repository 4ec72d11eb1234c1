/*
 * Shares an object with macros whose members are not registered one by one, and checks which calls
 * reach it and what they give. SetUp registers Sheet as late bound with a single reserved method,
 * invoke, and shares one Sheet as Page. A use of a member arrives in invoke, which notes the name
 * and the arguments in journal before it answers, so a test can compare the calls as well as the
 * output.
 */
#include <cstring>

#include "core/orx_class.h"
#include "macros.h"

// Macros that use members which only the object itself knows.

namespace {

std::string journal;

class Sheet : public OrxObject {
public:
    static constexpr const char* className = "Sheet";
    int32_t size = 20;
};

std::string describe(const ORX_VARIANT& value) {
    // A variant with the BYREF bit holds the address of its value; any other holds the value
    // itself, read from where asLong lies.
    const void* at = value.type & ORX_VT_BYREF ? value.asReference.Get() : &value.asLong;
    std::string mark = value.type & ORX_VT_BYREF ? "&" : "";
    switch (value.type & ~ORX_VT_BYREF) {
        case ORX_VT_INTEGER: return mark + std::to_string(*static_cast<const int16_t*>(at));
        case ORX_VT_LONG: return mark + std::to_string(*static_cast<const int32_t*>(at));
        case ORX_VT_STRING: return mark + static_cast<const orxRef<char>*>(at)->Get();
        case ORX_VT_ERROR: return mark + "none";
        default: return mark + "?";
    }
}

// `size` is a property, and what the object itself stands for; every other member is a method that gives its
// name.
int32_t invoke(void* object, uint16_t, const char* member, int16_t count, ORX_VARIANT* arguments,
               int16_t namedCount, const char* const* names, uint16_t kinds, ORX_VARIANT* result, int16_t,
               orxContext*) {
    auto* sheet = static_cast<Sheet*>(static_cast<OrxObject*>(object));
    if (!member) {
        result->type = ORX_VT_LONG;
        result->asLong = sheet->size;
        return ORX_INVOKE_DONE;
    }
    journal += member;
    // Arguments come last first, with the named ones at the lowest indexes. Counting down restores
    // the order of the source: Title(s, s & "b", last:=i) is noted as "title &a ab last=&3".
    for (int i = count - 1; i >= 0; i--)
        journal += (i < namedCount ? " " + std::string(names[i]) + "=" : " ") + describe(arguments[i]);
    journal += "; ";
    bool isSize = !std::strcmp(member, "size");
    // The new value is argument 0. The comma expression answers 1 once size is stored, and another
    // member answers 0.
    if (kinds & ORXINVOKE_PROPERTYSET) return isSize ? sheet->size = std::stoi(describe(arguments[0])), 1 : 0;
    if (!result) return ORX_INVOKE_DONE;
    result->type = isSize ? ORX_VT_LONG : ORX_VT_STRING;
    if (isSize)
        result->asLong = sheet->size;
    else
        result->asString = OrxAllocString(member);
    return ORX_INVOKE_DONE;
}

class LateBinding : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        ORX_DATATYPE type = OrxRegisterObjects<Sheet>(instance, ORX_CLASS_LATE_BOUND);
        const ORX_METHOD row = OrxReservedMethod("_dynamicInvoke", invoke);
        int16_t failingRow = 0;
        ASSERT_EQ(OrxRegisterMethod(instance, type, 1, &row, &failingRow), 0);
        ASSERT_EQ(OrxShareObject(instance, "Page", new Sheet), 0);
        journal.clear();
    }
};

}  // namespace

TEST_F(LateBinding, ReachesMembersThatOnlyTheObjectKnows) {
    Compile("main", R"(
        Sub Bump(n As Long)
            n = n + 1
        End Sub
        Sub Main
            Dim s As String, i As Integer
            s = "a": i = 3
            Print Page.Title(s, s & "b", last:=i)
            Page.Draw 1, , 3
            Bump Page.Size
            Print Page.Size; s
        End Sub)");
    EXPECT_EQ(Run("main"), "title 21 a");
    // Variables arrive by reference, marked &, and expressions by value. Bump Page.Size reads size
    // and then writes 21 back, hence "size; size 21;" before the read for Print.
    EXPECT_EQ(journal, "title &a ab last=&3; draw 1 none 3; size; size 21; size; ");
}

TEST_F(LateBinding, GivesRoutinesTheValueOfAnObject) {
    // Page stands for its size, 20, so Hex gives 14, Len gives 2, Year gives 1900 and the
    // comparison with String(2, v) gives -1.
    EXPECT_EQ(RunMain(R"(
        Dim v As Variant
        Set v = Page
        Print v; Str(v); Format(v, "0.0"); Hex(v); Len(v); Left(v, 1); Trim(v); String(2, v) = Chr(20) & Chr(20)
        Print Int(v); Abs(v); Sgn(v); Year(v); InStr(v, "0"); IsNumeric(v); v + 1; v & "x"; CDbl(v))"),
              " 20  2020.014 2 220-1 "
              " 20  20  1  1900  2  0  21 20x 20 ");
}
