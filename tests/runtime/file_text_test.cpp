/*
 * Checks the text that Print # and Write # put into a file and the values that Input #, Line Input
 * # and Input read back. Output goes through a statement opened by OutputInit and ended by
 * OutputTerm, with one call for each item between them. Input begins with FileInputInit, after
 * which each call takes the next field and stores it in a variable. The file keeps its position
 * and column between statements, so the order of the calls in a test matters.
 */
#include <functional>

#include "core/values/serial_date.h"
#include "file_caller.h"

using enum BuiltinId;

// Print #, Write #, Input # and Line Input #.
class FileText : public FileCaller {
protected:
    static constexpr int16_t none = 0, comma = 1, endOfLine = 3;

    // What a Print # or Write # with these items adds to a new file.
    std::string Written(const std::function<void()>& items, int width = 0) {
        Open("out", forOutput);
        Call<void>(Width, int16_t(width), int16_t{1});
        Add(items);
        Close();
        return ContentOf("out");
    }
    // The items must be called between these two routines. OutputTerm also ends the line of a
    // Write #.
    void Add(const std::function<void()>& items) {
        Call<void>(OutputInit, int16_t{1});
        items();
        Call<void>(OutputTerm);
    }
    void Print(const char* text, int16_t separator) { Call<void>(PrintString, text, separator); }
    void WriteValue(const ORX_VARIANT& value) { Call<void>(WriteVariant, value); }

    void Begin(std::string_view content) {
        // Number 1 may not be open yet, which Close accepts without an error.
        Close();
        Make("in", content);
        Open("in", forInput);
        Call<void>(FileInputInit, int16_t{1});
    }
    std::string ReadVariant() {
        return describe(Stored<ORX_VARIANT>(InputVariantValue), ValueTextRules::Of(*instance));
    }
};

TEST_F(FileText, PrintedLinesEndWhereTheStatementSays) {
    // A statement that prints only an empty text still ends the line, while "abc" without a
    // separator does not.
    EXPECT_EQ(Written([&] { Print("", none); }), "\r\n");
    EXPECT_EQ(Written([&] { Print("abc", none); }), "abc");
    EXPECT_EQ(Written([&] {
                  // A comma at the start of a line moves nothing. The one behind "x" fills up to
                  // the next zone of 14 columns, which takes 13 blanks.
                  Call<void>(PrintDelimiter, comma);
                  Print("x", comma);
                  Print("y", endOfLine);
              }),
              "x             y\r\n");
}

TEST_F(FileText, LinesBreakAtTheWidth) {
    // "abcdefgh" leaves 2 of 10 columns, too few for "xyz", so the line breaks before it and the
    // text is not split.
    EXPECT_EQ(Written(
                  [&] {
                      Print("abcdefgh", none);
                      Print("xyz", endOfLine);
                  },
                  10),
              "abcdefgh\r\nxyz\r\n");
    // Column 5 is already passed after 8 letters, so Tab goes to column 5 of a new line. From
    // there 5 + 7 = 12 is beyond the width, and Spc leaves 12 - 10 = 2 blanks on the next line.
    EXPECT_EQ(Written(
                  [&] {
                      Print("abcdefgh", none);
                      Call<void>(Tab, int16_t{5});
                      Print("x", none);
                      Call<void>(Spc, int16_t{7});
                      Print("y", none);
                  },
                  10),
              "abcdefgh\r\n    x\r\n  y");
    EXPECT_EQ(ErrorOf([&] { Written([] {}, 257); }), 5);
}

TEST_F(FileText, TheColumnOutlivesAStatement) {
    Open("out", forOutput);
    Add([&] { Print("abc", none); });
    // The comma fills 11 blanks because the 3 columns of "abc" are remembered from the statement
    // before.
    Add([&] { Call<void>(PrintDelimiter, comma); });
    Add([&] { Print("d", none); });
    Close();
    EXPECT_EQ(ContentOf("out"), "abc           d");
}

TEST_F(FileText, AppendedLinesStandBehindThoseOfOtherPrograms) {
    Make("log", "old\r\n");
    Open("log", forAppend);
    for (const char* line : {"mine", "mine again"}) {
        Add([&] { Print(line, endOfLine); });
        // The file grows behind the macro's back, so each append has to look for the current end
        // and not use a remembered position.
        std::ofstream("log", std::ios::app) << "theirs\r\n";
    }
    // After an explicit seek the text goes to that place: "new" overwrites the three letters of
    // "old".
    Call<void>(SetSeek, int16_t{1}, int32_t{1});
    Add([&] { Print("new", none); });
    Close();
    EXPECT_EQ(ContentOf("log"), "new\r\nmine\r\ntheirs\r\nmine again\r\ntheirs\r\n");

    const char* unappendable = "/proc/self/coredump_filter";  // as files of some systems are
    Open(unappendable, forAppend);
    Add([&] { Print("0x31", none); });
    Close();
    // The kernel reads the text as a hexadecimal mask and gives it back as eight digits, so this
    // shows that the write arrived.
    EXPECT_EQ(ContentOf(unappendable), "00000031\n");
}

TEST_F(FileText, WrittenValuesDoNotDependOnTheSettings) {
    instance->international->decimalSeparator = ',';
    instance->international->timeSeparator = '.';
    EXPECT_EQ(Written([&] {
                  Call<void>(WriteString, "a");
                  Call<void>(WriteInteger, int16_t{1});
                  Call<void>(WriteDouble, 1.5);
                  // Currency is scaled by 10000, so -25000 is -2.5. The Empty value further on
                  // writes nothing between its commas.
                  Call<void>(WriteCurrency, ORX_CURRENCY{-25000});
                  WriteValue(Value());
                  WriteValue(Value::Null());
              }),
              "\"a\",1,1.5,-2.5,,#NULL#\r\n");
    auto dateAt = [](int hour) {
        ORX_DATE date = 0;
        buildSerialDate({.year = 2001, .month = 2, .day = 3, .hour = hour}, date);
        return Value::Date(date);
    };
    // A date at midnight is written without its time, and a serial below one day without its date.
    EXPECT_EQ(Written([&] {
                  WriteValue(dateAt(0));
                  WriteValue(dateAt(10));
                  WriteValue(Value::Date(0.5));
              }),
              "#2001-02-03#,#2001-02-03 10:00:00#,#12:00:00#\r\n");
}

TEST_F(FileText, NumberFieldsEndAtBlanksAndCommas) {
    Begin("12,34\r\n 1e3x,5 -3.9\t70000\r\n\r\n12.5\r\n-1.25");
    EXPECT_EQ(Stored<int16_t>(InputInteger), 12);
    // Reading 12 also takes the comma, so the next byte is the fourth.
    EXPECT_EQ(Call<int32_t>(Seek, int16_t{1}), 4);
    EXPECT_EQ(Stored<int32_t>(InputLong), 34);
    // The blank before 1e3 is skipped, and the x behind it is dropped with the rest of the field.
    EXPECT_EQ(Stored<double>(InputDouble), 1000);
    EXPECT_EQ(Stored<float>(InputSingle), 5);
    // The fraction is cut off, not rounded: -3.9 gives -3.
    EXPECT_EQ(Stored<int16_t>(InputInteger), -3);
    EXPECT_EQ(ErrorOf([&] { Stored<int16_t>(InputInteger); }), 6);
    Call<void>(FileInputInit, int16_t{1});
    // The field 70000 was consumed although it raised an error, so this reads the empty line,
    // which counts as 0.
    EXPECT_EQ(Stored<int32_t>(InputLong), 0) << "what is too large is behind";
    EXPECT_EQ(Stored<ORX_CURRENCY>(InputCurrency), 125000);
    EXPECT_EQ(Stored<ORX_CURRENCY>(InputCurrency), -12500);
    EXPECT_EQ(ErrorOf([&] { Stored<int16_t>(InputInteger); }), 62);
    Begin("32767.5");
    // The range is checked before the fraction is cut off, or 32767 would come out.
    EXPECT_EQ(ErrorOf([&] { Stored<int16_t>(InputInteger); }), 6);
}

TEST_F(FileText, TextFieldsKeepWhatQuotesHold) {
    // Blanks before a field are dropped, but those behind unquoted text are kept. Quotes protect
    // commas and line ends, and the byte 0x1A does not end the file.
    Begin("12, abc ,\"x,y\r\nz\" , last\x1a more");
    EXPECT_EQ(Stored<int16_t>(InputInteger), 12);
    EXPECT_EQ(StoredText(InputString), "abc ");
    EXPECT_EQ(StoredText(InputString), "x,y\r\nz");
    EXPECT_EQ(StoredText(InputString), "last\x1a more");
    EXPECT_EQ(ErrorOf([&] { StoredText(InputString); }), 62);
}

TEST_F(FileText, VariantsTakeTheTypeOfTheirField) {
    // Up to four decimals fit a Currency, so 1.5 becomes one and 1.23456 a Double. Whole numbers
    // take Integer if they fit and Long otherwise. "#abc" is no known form between number signs
    // and stays a String.
    Begin("#NULL#,#2001-02-03#,#abc,1.5,1.23456,12,70000,7%,\"9\",,x");
    for (const char* value : {"Null", "Date 2/3/2001", "String #abc", "Currency 1.5", "Double 1.23456",
                              "Integer 12", "Long 70000", "Integer 7", "String 9", "Empty", "String x"}) {
        EXPECT_EQ(ReadVariant(), value);
    }
}

TEST_F(FileText, LinesEndAtLineFeedsWithAndWithoutReturn) {
    std::string longLine(1000, 'x');
    Begin("ab\ncd\r\n\r\n" + longLine + "\r\n");
    EXPECT_EQ(StoredText(LineInput), "ab");
    EXPECT_EQ(StoredText(LineInput), "cd");
    EXPECT_EQ(StoredText(LineInput), "");
    EXPECT_EQ(StoredText(LineInput), longLine);
    EXPECT_EQ(ErrorOf([&] { StoredText(LineInput); }), 62);
    // Blocks are read ahead, and the pair may be cut anywhere.
    for (size_t length : {126, 127, 128, 255, 256}) {
        Begin(longLine.substr(0, length) + "\r\nrest");
        EXPECT_EQ(StoredText(LineInput).size(), length);
        EXPECT_EQ(StoredText(LineInput), "rest");
    }
    Begin(std::string(40000, 'x'));
    EXPECT_EQ(ErrorOf([&] { StoredText(LineInput); }), 14);
    Begin(std::string(70000, 'x'));
    EXPECT_EQ(ErrorOf([&] { StoredText(LineInput); }), 901);
}

TEST_F(FileText, InputTakesBytes) {
    auto take = [&](int count) { return TextOf(Input, int16_t(count), int16_t{1}); };
    Make("in", "ab\r\ncd");
    Open("in", forInput);
    // Input counts the return and the line feed as two ordinary bytes.
    EXPECT_EQ(take(4), "ab\r\n");
    EXPECT_EQ(take(0), "");
    EXPECT_EQ(ErrorOf([&] { take(-1); }), 5);
    EXPECT_EQ(ErrorOf([&] { take(3); }), 62);
    // The request for 3 bytes failed with only 2 left, yet it used them up.
    EXPECT_EQ(Call<int16_t>(Eof, int16_t{1}), -1);
    Open("out", forOutput, 2);
    // The wrong mode gives error 62 when reading from an output file, but 54 when printing to an
    // input file.
    EXPECT_EQ(ErrorOf([&] { Call<void>(FileInputInit, int16_t{2}); }), 62);
    EXPECT_EQ(ErrorOf([&] { Call<void>(OutputInit, int16_t{1}); }), 54);
    EXPECT_EQ(ErrorOf([&] { Call<void>(OutputInit, int16_t{3}); }), 52);
}
