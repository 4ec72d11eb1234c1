/*
 * Feeds one small faulty macro after another to the interpreter and compares the text that a host
 * gets for the untrapped error with the expected one. Each case becomes the body of a Sub Main
 * that follows two helper procedures. It is compiled and run, its error is read through
 * OrxGetErrorInfo, and the thread is halted before the next case. A last macro traps its error and
 * prints Error$, which yields the short text.
 */
#include "macros.h"

// Hosts are told more of an error than its number's text. Macros that trap it get that text alone.
TEST_F(Macros, SayWhatFailedWhenNothingTrapsIt) {
    // The statements are pasted between Sub Main and End Sub, so several of them need a line break
    // or a colon between them. The text is the whole message, not a part of it.
    struct Case {
        const char* statements;
        const char* text;
    };
    // Some cases differ only in a type, which changes the number's text: 3E9 Mod 7 is an overflow
    // for a Double and a type mismatch for a Variant. The one with "Error 5" first traps a failing
    // Chr$, then raises the same number itself, so the details of the trapped error must not turn
    // up there. In "hours * 3600" the product 86400 would fit the Long that receives it, but both
    // factors are Integers.
    const Case cases[] = {
        {"Print Chr$(-5)", "Illegal function call: Chr; characters have the numbers 0 to 255"},
        {"Dim s As String\nMid$(s, 0) = s", "Illegal function call: Mid; positions count from 1"},
        {"Dim s As String\ns = \"abc\"\nMid(s, 4, 1) = \"d\"",
         "Illegal function call: Mid; the text ends before position 4, and keeps its length"},
        {"On Error Resume Next\nPrint Chr$(-5)\nOn Error GoTo 0\nError 5", "Illegal function call"},
        {"Open \"\" For Input As #1", "Bad file name or number: Open; the name is empty"},
        {"Print #3, 1", "Bad file name or number: no file is open under that number"},
        {"Dim a(3) As Integer, i As Integer\ni = 4\na(i) = 1",
         "Subscript out of range: there is no a(4), as it goes from 0 to 3"},
        {"Dim a(3, 1 To 2, 3) As Integer, i As Integer\ni = 3\na(0, i, 1) = 1",
         "Subscript out of range: there is no a(0, 3, 1), as it goes from 0, 1, 0 to 3, 2, 3"},
        {"Dim list() As Integer\nlist(1) = 1", "Subscript out of range: list has no elements before ReDim"},
        {"Dim list() As Integer, fixed(3) As Integer\nResize list\nResize fixed",
         "Duplicate definition: ReDim is for arrays that were declared without a size"},
        {"Dim v\nv = \"abc\"\nPrint CInt(v)", "Type mismatch: v is \"abc\", which is no number"},
        {"Dim price, sold\nprice = \"12 EUR\": sold = 3\nIf price * 2 > 100 And sold > 0 Then Print 1",
         "Type mismatch: price is \"12 EUR\", which is no number; Val gives the one at its beginning"},
        {"Dim age\nage = Null\nIf Not (age = 30) Then Print 1",
         "Type mismatch: the value is Null; IsNull finds such values"},
        {"Twice \"abc\"", "Type mismatch: value is \"abc\", which is no number"},
        {"Dim v\nOpen \"/dev/null\" For Binary As #1\nPut #1, , v",
         "Internal error: the Variant has no value that Put can write"},
        {"Dim a(3) As Integer\nPrint LBound(a, 3)",
         "Subscript out of range: LBound; the array's number of dimensions is 1"},
        {"Dim a(3, 3) As Integer, n As Long\nn = 50000\na(n, 1) = 1",
         "Overflow: indices end at 32767, and this one is 50000"},
        {"Dim a(3) As Integer, n As Long\nn = 50000\na(3) = n",
         "Overflow: n is 50000, and an Integer ends at 32767; Long takes larger numbers"},
        {"Dim n As Long\nn = 50000\nPrint Left(\"a\", n)",
         "Overflow: Left takes whole numbers up to 32767, and n is 50000"},
        {"Dim a, b\na = 0\nb = 0\nPrint a / b", "Overflow: 0 is divided by 0"},
        {"Dim d As Double\nd = 3E9\nPrint d Mod 7",
         "Overflow: Mod takes whole numbers up to 2147483647, and d is 3000000000"},
        {"Dim d\nd = 3E9\nPrint d Mod 7",
         "Type mismatch: Mod takes whole numbers up to 2147483647, and d is 3000000000"},
        {"Dim i As Integer\nFor i = 32767 To 32767\nNext",
         "Overflow: the loop counts beyond its last value: declare its variable As Long or As Double"},
        {"Dim hours As Integer, seconds As Long\nhours = 24\nseconds = hours * 3600",
         "Overflow: Integers give an Integer, up to 32767: declare one As Long"},
        {"Dim a, b\na = 5\nb = 0\nPrint a / b", "Division by zero: b is 0"},
        {"Error 9", "Subscript out of range"},
    };
    for (const Case& each : cases) {
        // Resize gets its array as a parameter, so whether ReDim may work depends on the caller's
        // declaration: it does for list() and fails for fixed(3). Twice shows that a message names
        // the parameter, value, when the caller passed a literal.
        Compile("main", std::string("Sub Resize(list() As Integer)\nReDim list(9)\nEnd Sub\n"
                                    "Sub Twice(value)\nPrint value * 2\nEnd Sub\nSub Main\n") +
                            each.statements + "\nEnd Sub\n");
        EXPECT_NE(OrxRun(thread, "main", ""), 0);
        ORX_ERROR_INFO error{};
        OrxGetErrorInfo(thread, &error, sizeof error);
        EXPECT_STREQ(error.text, each.text) << each.statements;
        EXPECT_EQ(OrxThreadHalt(thread), 0);
    }
    // The same failing call as in the first case, but trapped: the part after the semicolon and
    // the name Chr must be gone.
    EXPECT_EQ(RunMain("On Error Resume Next\nPrint Chr$(-5)\nPrint Error$"), "Illegal function call");
}
