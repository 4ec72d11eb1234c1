/*
 * Checks what a macro gets from host functions: texts returned in four forms, the texts of
 * exceptions, and texts cut to fit small buffers. The four returning functions read one shared
 * string, so a test sets its length once and then calls them by name. RunMain wraps the statements
 * in a Sub Main, and the tests compare what that printed.
 */
#include <stdexcept>

#include "core/orx_class.h"
#include "macros.h"

namespace {

std::string longText;

OrxText All() {
    return OrxText(longText.c_str());
}
OrxText Counted() {
    return OrxText(longText.data(), longText.size());
}
ORX_DESCR Described(orxContext* context) {
    orxThread* thread = nullptr;
    OrxContext(context, ORX_CONTEXT_THREAD, &thread);
    return OrxCreateStringDescr(thread, longText.data(), uint32_t(longText.size()));
}
ORX_VARIANT InVariant() {
    ORX_VARIANT variant{};
    variant.type = ORX_VT_STRING;
    variant.asString = OrxAllocString(longText.c_str());
    return variant;
}
int32_t Fails() {
    throw std::runtime_error("gr\u00f6\u00dfer als 5");
}
// Throws bytes that are not valid UTF-8, which the macro must still read as they are. The literal
// is split because a hex escape takes in all hex digits that follow, here the e.
int32_t FailsInOldPage() {
    throw std::runtime_error(
        "gr\xf6\xdf"
        "er");
}

}  // namespace

// The macro gets the whole text of its host or an error, and never a part.
TEST_F(Macros, LoseNoTextOfTheirHost) {
    ASSERT_EQ(OrxRegisterFunctions(instance,
                                   {OrxMethod<&All>("All"), OrxMethod<&Counted>("Counted"),
                                    OrxMethod<&Described>("Described"), OrxMethod<&InVariant>("InVariant")}),
              0);
    for (std::string function : {"All", "Counted", "Described", "InVariant"}) {
        for (std::size_t length : {32767, 32768, 65000, 65001, 65535, 65536, 70000, 200000}) {
            longText.assign(length, 'x');
            // Beyond 32767 characters the assignment fails with error 14 and s keeps "before", so
            // Len gives 6.
            bool fits = length <= 32767;
            EXPECT_EQ(RunMain("Dim s As String\ns = \"before\"\nOn Error Resume Next\ns = " + function +
                              "()\nPrint Err; Len(s)"),
                      fits ? " 0  32767 " : " 14  6 ")
                << function << " " << length;
        }
    }
    // longText still has the 200000 characters of the last round.
    EXPECT_THROW(All(), std::exception) << "outside of macros too";
}

TEST_F(Macros, ReadWhatTheirHostThrows) {
    ASSERT_EQ(OrxRegisterFunctions(instance, {OrxMethod<&Fails>("Fails"), OrxMethod<&FailsInOldPage>("Old")}),
              0);
    EXPECT_EQ(RunMain("On Error Resume Next\nDim n As Long\nn = Fails()\nPrint Error$"),
              "gr\xf6\xdf"
              "er als 5");
    EXPECT_EQ(RunMain("On Error Resume Next\nDim n As Long\nn = Old()\nPrint Error$"),
              "gr\xf6\xdf"
              "er");
}

TEST(HostTexts, HaveWholeLettersInSmallBuffers) {
    // Indexed by the buffer size. The byte 80 becomes a euro sign of three bytes, so size 4 still
    // gives "a": 1 + 3 bytes and the terminator need 5. The return value counts the whole text, 5
    // bytes, whatever the size.
    const std::string results[] = {"", "", "a", "a", "a", "a\u20ac", "a\u20acz"};
    for (uint32_t size = 1; size < std::size(results); size++) {
        char buffer[8] = "before";
        EXPECT_EQ(OrxTextToUtf8("a\x80z", buffer, size), 5u);
        EXPECT_EQ(buffer, results[size]) << size;
    }
    EXPECT_EQ(OrxTextToUtf8("a\x80", nullptr, 0), 4u);
}
