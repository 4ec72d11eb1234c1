#include "macros.h"

// Hosts are told more of an error than its number's text. Macros that trap it get that text alone.
TEST_F(Macros, SayWhatFailedWhenNothingTrapsIt) {
    struct Case {
        const char* statements;
        const char* text;
    };
    const Case cases[] = {
        {"Print Chr$(-5)", "Illegal function call: Chr; characters have the numbers 0 to 255"},
        {"Dim s As String\nMid$(s, 0) = s",
         "Illegal function call: Mid; positions count from 1, and a length is 0 or more"},
        {"On Error Resume Next\nPrint Chr$(-5)\nOn Error GoTo 0\nError 5", "Illegal function call"},
        {"Open \"\" For Input As #1",
         "Bad file name or number: Open; it needs a name, and a number from 1 to 255"},
        {"Print #3, 1", "Bad file name or number: no file is open under that number"},
        {"Dim a(3) As Integer, i As Integer\ni = 4\na(i) = 1",
         "Subscript out of range: an index or bound doesn't fit the array"},
        {"Dim list() As Integer, fixed(3) As Integer\nResize list\nResize fixed",
         "Duplicate definition: ReDim is for arrays that were declared without a size"},
        {"Dim v\nv = \"abc\"\nPrint CInt(v)",
         "Type mismatch: the value can't be converted; Val gives the number of a text"},
        {"Dim v\nOpen \"/dev/null\" For Binary As #1\nPut #1, , v",
         "Internal error: the Variant has no value that Put can write"},
        {"Dim a(3) As Integer\nPrint LBound(a, 3)",
         "Subscript out of range: LBound; an index or bound doesn't fit the array"},
        {"Dim a(3, 3) As Integer, n As Long\nn = 50000\na(n, 1) = 1", "Overflow: indices end at 32767"},
        {"Dim n As Long\nn = 50000\nPrint Left(\"a\", n)",
         "Overflow: whole numbers for functions end at 32767"},
        {"Dim a, b\na = 0\nb = 0\nPrint a / b", "Overflow: 0 is divided by 0, or the result is too large"},
        {"Dim d As Double\nd = 3E9\nPrint d Mod 7",
         "Overflow: Mod, \\ and logical operators take whole numbers up to 2147483647"},
        {"Dim i As Integer\nFor i = 32767 To 32767\nNext",
         "Overflow: the loop counts beyond its last value: declare its variable As Long or As Double"},
        {"Dim hours As Integer, seconds As Long\nhours = 24\nseconds = hours * 3600",
         "Overflow: Integers give an Integer, up to 32767: declare one As Long"},
        {"Dim n As Long, i As Integer\nn = 50000\ni = n",
         "Overflow: the value is too large for its type; Long and Double take larger ones"},
    };
    for (const Case& each : cases) {
        Compile("main", std::string("Sub Resize(list() As Integer)\nReDim list(9)\nEnd Sub\nSub Main\n") +
                            each.statements + "\nEnd Sub\n");
        EXPECT_NE(OrxRun(thread, "main", ""), 0);
        ORX_ERROR_INFO error{};
        OrxGetErrorInfo(thread, &error, sizeof error);
        EXPECT_STREQ(error.text, each.text) << each.statements;
        EXPECT_EQ(OrxThreadHalt(thread), 0);
    }
    EXPECT_EQ(RunMain("On Error Resume Next\nPrint Chr$(-5)\nPrint Error$"), "Illegal function call");
}
