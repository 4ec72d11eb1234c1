/*
 * Runs macros under changed number signs, currency symbol and clock, and compares what they print.
 * The tests write the settings straight into the instance before the macro runs, and a FixedClock
 * stands in for the time of the machine. The expected texts join the output of successive Print
 * statements without line ends.
 */
#include "core/instance/instance.h"
#include "core/values/international.h"
#include "fixed_clock.h"
#include "macros.h"
#include "temporary_folder.h"

TEST_F(Macros, ShowNumbersByTheSettingsAndWriteThemForReadingBack) {
    instance->international->decimalSeparator = ',';
    instance->international->thousandsSeparator = '.';
    TemporaryFolder folder;
    // Val and Write # keep to the point whatever the settings: Val("1,5") stops at the comma and
    // gives 1, and Write # needs its commas between values. CDbl takes both signs. The picture
    // given to Format is always written with comma and point, so "#,##0.00" makes 1.234,50 of
    // 1234.5.
    EXPECT_EQ(RunMain(R"(
        Dim d As Double, c As Currency, v As Variant, t As String
        d = 1.5
        c = -2.25@
        v = 0.5
        Print d; c; Str(d); "|"; CStr(c); "|"; v & ""; "|"; Format(1234.5, "#,##0.00")
        Print Val("1,5"); Val("1.5"); CDbl("1,5"); CDbl("1.5"); CCur("-2,25"); IsNumeric("1,5"); IsNumeric("1,5,5")
        Open "numbers" For Output As #1
        Print #1, d
        Write #1, d, c, v
        Close #1
        Open "numbers" For Input As #1
        Line Input #1, t
        Print t
        Line Input #1, t
        Print t
        Close #1)"),
              " 1,5 -2,25  1,5|-2,25|,5|1.234,50"
              " 1  1,5  1,5  1,5 -2,25 -1  0 "
              " 1,5 "
              "1.5,-2.25,.5");
}

TEST_F(Macros, TellWhichSignTheDecimalsHaveByTheSettings) {
    instance->international->decimalSeparator = ',';
    instance->international->thousandsSeparator = '.';
    Compile("main", "Sub Main\nDim t As String\nt = \"1.234,5\"\nPrint CDbl(t)\nEnd Sub\n");
    EXPECT_NE(OrxRun(thread, "main", ""), 0);
    ORX_ERROR_INFO error{};
    OrxGetErrorInfo(thread, &error, sizeof error);
    // The message names the variable and its value, and explains the signs by the settings in
    // force.
    EXPECT_STREQ(error.text,
                 "Type mismatch: t is \"1.234,5\", which is no number; numbers have a comma before "
                 "their decimals, and no points between thousands");
    // The failed run leaves its error on the thread, so it is read before the halt.
    EXPECT_EQ(OrxThreadHalt(thread), 0);
}

TEST_F(Macros, TakeLettersOfTheCurrencySignAsText) {
    instance->international->currencySymbol = "CHF";
    EXPECT_EQ(RunMain("Print Format(12.5, \"Currency\"); CCur(\"CHF2.25\")"), "CHF12.50 2.25 ");
}

TEST_F(Macros, ReadAndSetTheClock) {
    FixedClock clock;
    // Timer counts seconds since midnight: 9 * 3600 + 5 * 60 + 7.25 = 32707.25. Setting the date
    // leaves the time alone and the other way round. The year "05" is taken as 1905.
    EXPECT_EQ(RunMain(R"(
        Print Date$; " "; Time$; " "; Now; " "; Date; " "; Time; Timer
        Date$ = "12-31-05"
        Print Date; " "; Year(Date)
        Date = "2/1/2020"
        Time$ = "12:30"
        Print Now
        Time = CVDate("5:06:07 PM")
        Print Now
        On Error Resume Next
        Date$ = "12.31.2005"
        Print Err
        Time = 5
        Print Err)"),
              "12-22-2026 09:05:07 12/22/2026 9:05:07 AM 12/22/2026 9:05:07 AM 32707.25 "
              "12/31/05  1905 "
              "2/1/2020 12:30:00 PM"
              "2/1/2020 5:06:07 PM"
              " 5  13 ");
    // A refusal by the system reaches the macro as error 70.
    clock.answer = platform::ClockAnswer::notPermitted;
    EXPECT_EQ(RunMain("Date$ = \"12-31-2005\""), "E70");
}
