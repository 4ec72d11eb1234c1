/*
 * Runs small scripts that fill in the schedule options of a fresh document and compares the
 * requests that sending them leaves behind. RunWithOptions puts the declaration of o before the
 * statements of a test, and Send writes the next numbered text file. Request and Has read these
 * files, so a test has to know how many requests were sent before. The numbers begin at 1 in each
 * test.
 */
#include "scriptagent/agent/agent_test.h"

class Schedules : public AgentTest {
protected:
    // The document must exist before a script can ask for ActiveDocument, and job.spt is the file
    // that CustomScript = "job" finds.
    Schedules() {
        application.documents.Create();
        folder.Write("job.spt", "Sub Main\r\nEnd Sub\r\n");
    }

    // With an object o for the options of the document.
    std::string RunWithOptions(const std::string& statements) {
        return Run("Dim o As ZuVennickOption\nSet o = ActiveDocument.VennickOption\n" + statements);
    }
    std::string Request(int number) {
        return folder.Read("requests/schedule " + std::to_string(number) + ".txt");
    }
    // Line breaks around both texts make this a comparison of whole lines: "Day: 5" isn't found in
    // "Day: 55", and the first line can be found too.
    bool Has(int request, const char* line) {
        return ('\n' + Request(request)).find('\n' + std::string(line) + '\n') != std::string::npos;
    }
};

TEST_F(Schedules, SayHowAJobIsRun) {
    EXPECT_EQ(RunWithOptions("o.CustomScript = \"job\"\no.Title = \"Month\"\no.Users(2) = \"ben\"\n"
                             "o.StartDate = \"3/1/2024 14:30:05\"\no.EndDate = \"no date\"\n"
                             "o.ContinueOnInvalidUser = 7\nPrint o.Send; o.EndDate; o.Users(1); o.Users(2)"),
              " 0 ben\r\n");
    // The 7 for ContinueOnInvalidUser arrives as 1, the empty first user leaves ";ben", and both
    // characters of a line end in the script become blanks.
    EXPECT_EQ(
        Request(1),
        "Document: Document1\nPriority: 2\nOverwrite: 1\nSchedule mode: 1\nContinue on invalid user: 1\n"
        "Periodicity: \nStart time: 14:30:05\nStart date: 2024-03-01 14:30:05\nEnd date: \nServer: \n"
        "Title: Month\nUsers: ;ben\nScript: job\nScript text: Sub Main  End Sub  \n"
        "Distribution folder: \nWeek days: \nEvery: \nDay: \nFrom hour: \nTo hour: \nMonth days: \n"
        "Start day: \nUnit: \n");
}

// Modes 2 to 7 give requests 1 to 6. Numbers that are too large lose their upper bits in the
// request, though the option still prints them: 256 arrives as 0, and 65537 = 65536 + 1 as 1.
TEST_F(Schedules, RepeatJobsInSixWays) {
    EXPECT_EQ(RunWithOptions("o.CustomScript = \"job\"\n"
                             "o.Daily.Monday = 256\no.Daily.Friday = 1\no.Daily.StartTime = \"14:30\"\n"
                             "o.Hourly.FromHour = \"8:00\"\no.Weekly.StartDay = 65537\no.Monthly.Day31 = 3\n"
                             "o.Monthly.LastDayOfMonth = 1\no.Every.Day = 5\no.UserDefined.Unit = 4\n"
                             "For i% = 2 To 7\no.ScheduleMode = i%\nn& = o.Send\nNext\n"
                             "Print o.Daily.Monday; o.Daily.Friday"),
              " 256  1 \r\n");
    EXPECT_TRUE(Has(1, "From hour: 08:00:00"));
    // Mode 2 takes the minutes after the hour here, whose default is 30, and not the 14:30 of
    // Daily.
    EXPECT_TRUE(Has(1, "Start time: 30"));
    EXPECT_TRUE(Has(2, "Week days: 0 0 0 0 1 0 0"));
    EXPECT_TRUE(Has(2, "Start time: 14:30:00"));
    EXPECT_TRUE(Has(3, "Start day: 1"));
    EXPECT_TRUE(Has(4, "Month days: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 3 1"));
    EXPECT_TRUE(Has(5, "Day: 5"));
    EXPECT_TRUE(Has(6, "Unit: 4"));
}

TEST_F(Schedules, TakeHoursWithoutMinutes) {
    const std::pair<const char*, const char*> cases[] = {
        {"8", "08:00:00"},     {" 18", "18:00:00"},   {"8 AM", "08:00:00"},          {"6pm", "18:00:00"},
        {"12 am", "00:00:00"}, {"18:30", "18:30:00"}, {"8 Dec 26 9:15", "09:15:00"}, {"24", ""},
        {"13 PM", ""},
    };
    // A text of 32767 characters. Nothing is sent, so the first case below still writes request 1.
    RunWithOptions("o.Hourly.FromHour = Space(32766) & \"8\"");
    int request = 0;
    for (auto [text, hour] : cases) {
        RunWithOptions("o.CustomScript = \"job\"\no.ScheduleMode = 2\no.Hourly.FromHour = \"" +
                       std::string(text) + "\"\nn& = o.Send");
        EXPECT_TRUE(Has(++request, ("From hour: " + std::string(hour)).c_str())) << text;
    }
}

// The empty title prints nothing between 30 and -1, which is how True is printed.
TEST_F(Schedules, BeginWithTheirDefaults) {
    EXPECT_EQ(RunWithOptions("o.Priority = 9\no.Users(1) = \"x\"\no.Weekly.StartDay = 3\no.Title = \"x\"\n"
                             "o.StartDate = \"no date\"\no.ResetToDefault\n"
                             "Print o.ScheduleMode; o.Priority; o.Overwrite; o.Weekly.StartDay; "
                             "o.Hourly.MinutesAfterHour; o.Title; Year(CVDate(o.StartDate)) > 2000"),
              " 1  2  1  1  30 -1 \r\n");
}

// The third case has a wrong mode as well, but the missing script is told first. The "." shows
// where the message ends, blank included.
TEST_F(Schedules, SayWhatIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
        {"o.Users(0) = \"x\"", "Invalid index "},
        {"n$ = o.Users(1)", "Invalid index "},
        {"o.ScheduleMode = 8\nn& = o.Send", "Cannot open CustomScript file "},
        {"o.CustomScript = \"job\"\no.ScheduleMode = 8\nn& = o.Send", "ScheduleMode is not valid"},
    };
    for (auto [statements, text] : cases) {
        EXPECT_EQ(
            RunWithOptions(std::string("On Error Resume Next\n") + statements + "\nPrint Error$; \".\""),
            std::string(text) + ".\r\n");
    }
    application.modules.Add("BATCHCLIENT", {}, [](const reporting::ComponentContext&) { return false; });
    EXPECT_NE(
        RunWithOptions("o.CustomScript = \"job\"\nn& = o.Send").find("Cannot load Vennick Client Module "),
        std::string::npos);
}
