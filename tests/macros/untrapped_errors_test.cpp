#include "macros.h"

// Hosts are told more of an error than its number's text. Macros that trap it get that text alone.
TEST_F(Macros, SayWhatFailedWhenNothingTrapsIt) {
    struct Case {
        const char* statements;
        const char* text;
    };
    const Case cases[] = {
        {"Print Chr$(-5)", "Illegal function call: Chr"},
        {"On Error Resume Next\nPrint Chr$(-5)\nOn Error GoTo 0\nError 5", "Illegal function call"},
        {"Open \"\" For Input As #1", "Bad file name or number: Open"},
        {"Print #3, 1", "Bad file name or number: no file is open under that number"},
        {"Dim a(3) As Integer, i As Integer\ni = 4\na(i) = 1",
         "Subscript out of range: an index or bound doesn't fit the array"},
        {"Dim a(3) As Integer\nPrint LBound(a, 3)", "Subscript out of range: LBound"},
    };
    for (const Case& each : cases) {
        Compile("main", std::string("Sub Main\n") + each.statements + "\nEnd Sub\n");
        EXPECT_NE(OrxRun(thread, "main", ""), 0);
        ORX_ERROR_INFO error{};
        OrxGetErrorInfo(thread, &error, sizeof error);
        EXPECT_STREQ(error.text, each.text) << each.statements;
        EXPECT_EQ(OrxThreadHalt(thread), 0);
    }
    EXPECT_EQ(RunMain("On Error Resume Next\nPrint Chr$(-5)\nPrint Error$"), "Illegal function call");
}
