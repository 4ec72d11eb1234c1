/*
 * Passes an object's indexed property to a procedure that changes it, and checks that the new
 * value is stored under the index it was read with.
 */
#include <map>
#include <string>

#include "core/orx_class.h"
#include "macros.h"

namespace indexed {

class Shelf : public OrxObject {
public:
    static constexpr const char* className = "Shelf";
    // Reading an unknown title adds it with 0, and the map keeps its own copy of the title.
    int32_t Count(const char* title) { return counts[title]; }
    void SetCount(const char* title, int32_t count) { counts[title] = count; }

    std::map<std::string, int32_t> counts;
};

}  // namespace indexed

// Raise changes the variable that named the property, and takes the memory of its old text.
TEST_F(Macros, WritePropertiesBackUnderTheIndexTheyWereReadWith) {
    using indexed::Shelf;
    OrxRegisterObjects<Shelf>(instance, ORX_CLASS_CREATABLE);
    EXPECT_EQ(OrxRegisterMembers<Shelf>(instance, {OrxPropertyGet<&Shelf::Count>("Count", {"title"}),
                                                   OrxPropertySet<&Shelf::SetCount>("Count", {"title"})}),
              0);
    // The first Raise reads 0 under the a's and turns text into x's, yet the 1 must go to the a's.
    // The same holds for title and the b's, so the last Print finds 0 under the x's.
    Compile("main", R"(
        Dim title
        Dim text As String
        Sub Raise(count As Long)
            Dim other As String
            title = String(100, "x")
            text = title
            other = String(100, "y")
            count = count + 1
        End Sub
        Sub Main
            Dim s As New Shelf
            text = String(100, "a")
            Raise s.Count(text)
            title = String(100, "b")
            Raise s.Count(title)
            Print s.Count(String(100, "a")); s.Count(String(100, "b")); s.Count(text)
        End Sub)");
    EXPECT_EQ(Run("main"), " 1  1  0 ");
}
