/*
 * Sends values through the runtime's put and get functions for file number 1 and checks the bytes
 * in the file, the values read back and the error numbers. The fixture wraps those calls: fields
 * are put or got one after another, and EndPut or EndGet then closes the record. GoTo moves the
 * position, which counts records from 1 in a random file and bytes from 1 in a binary one.
 */
#include "runtime/files/record_io.h"

#include "core/values/descriptor.h"
#include "file_caller.h"

class RecordIo : public FileCaller {
protected:
    template <typename T>
    void Put(T value) {
        putBytes(*thread, sizeof value, &value, 1);
    }
    template <typename T>
    T Get() {
        T value{};
        getBytes(*thread, sizeof value, &value, 1);
        return value;
    }
    void PutText(const char* text) {
        ORX_DESCR string = newStringDescr(*thread, text);
        putString(*thread, 0, string, 1);
        OrxFreeDescr(&string);
    }
    // The length of `before` matters in a binary file, where the read takes as many bytes as the
    // string already has.
    std::string GetText(const char* before) {
        ORX_DESCR string = newStringDescr(*thread, before);
        getString(*thread, 0, string, 1);
        std::string text(textOf(string));
        OrxFreeDescr(&string);
        return text;
    }
    void EndPut() { putTerm(*thread, 1); }
    void EndGet() { getTerm(*thread, 1); }
    void GoTo(int32_t position) { Call<void>(BuiltinId::SetSeek, int16_t{1}, position); }
};

TEST_F(RecordIo, RandomFilesHoldWholeRecords) {
    Open("a", forRandom, 1, 10);
    // Four bytes of number, two of text length and four of text fill the 10 bytes of a record
    // exactly.
    Put(int32_t{0x04030201});
    PutText("abcd");
    EndPut();
    Put(int16_t{5});
    EndPut();
    // The rest of a record keeps what the one before it held.
    std::string first("\1\2\3\4\4\0abcd", 10), second("\5\0\3\4\4\0abcd", 10);
    EXPECT_EQ(ContentOf("a"), first + second);

    Put(int64_t{1});
    // Eight of the 10 bytes are taken, so four more do not fit. The unfinished record does not
    // reach the file, which stays at two records.
    EXPECT_EQ(ErrorOf([&] { Put(int32_t{1}); }), 59);
    EXPECT_EQ(ContentOf("a").size(), 20);

    GoTo(1);
    EXPECT_EQ(Get<int32_t>(), 0x04030201);
    // A random file stores the length with the text, so the longer string from before has no
    // influence.
    EXPECT_EQ(GetText("longer than before"), "abcd");
    EndGet();
    EXPECT_EQ(Get<int16_t>(), 5);
    EndGet();
    EXPECT_EQ(Get<int64_t>(), 0);  // behind the last record
}

TEST_F(RecordIo, BinaryFilesHoldTheValuesAlone) {
    Open("a", forBinary);
    Put(int16_t{5});
    PutText("abc");
    EndPut();
    EXPECT_EQ(ContentOf("a"), std::string("\5\0abc", 5));
    GoTo(1);
    EXPECT_EQ(Get<int16_t>(), 5);
    EXPECT_EQ(GetText(""), "");
    EXPECT_EQ(GetText("12"), "ab");
    // One byte is left for a string of two, and the missing one becomes zero.
    EXPECT_EQ(GetText("12"), std::string("c\0", 2));
}

TEST_F(RecordIo, VariantsKeepTheirType) {
    Open("a", forBinary);
    for (const ORX_VARIANT& value : {Value(5), Value(1.5), Value("abc")}) putVariant(*thread, value, 1);
    // The type comes first, 2 for an Integer, then the value, both with the low byte first.
    EXPECT_EQ(ContentOf("a").substr(0, 4), std::string("\2\0\5\0", 4));
    std::string before = ContentOf("a");
    EXPECT_EQ(ErrorOf([&] { putVariant(*thread, Value(), 1); }), 51);
    EXPECT_EQ(ContentOf("a"), before);

    GoTo(1);
    ORX_VARIANT variant{};
    for (const char* value : {"Integer 5", "Double 1.5", "String abc"}) {
        getVariant(*thread, variant, 1);
        EXPECT_EQ(describe(variant, ValueTextRules::Of(*instance)), value);
        // describe has freed the text, so the pointer to it must be gone before the next read.
        variant = {};
    }
    Make("b", "\x08\0\xff\xff");
    Close();
    Open("b", forBinary);
    Make("b", std::string("\x08\0\xff\xff", 4));
    // Type 8 is a string, and the length behind it is 0xFFFF, far more than the file holds.
    EXPECT_EQ(ErrorOf([&] { getVariant(*thread, variant, 1); }), 14);
}

TEST_F(RecordIo, NeedsAFileThatIsOpenForIt) {
    constexpr int onlyWrite = 0x20, onlyRead = 0x10;
    // No file has number 1 yet, which is a different error from a file open in the wrong mode.
    EXPECT_EQ(ErrorOf([&] { Get<int16_t>(); }), 52);
    Open("a", forBinary | onlyWrite);
    EXPECT_EQ(ErrorOf([&] { Get<int16_t>(); }), 54);
    Close();
    Open("a", forBinary | onlyRead);
    EXPECT_EQ(ErrorOf([&] { Put(int16_t{1}); }), 54);
    Close();
    Open("a", forInput);
    EXPECT_EQ(ErrorOf([&] { Get<int16_t>(); }), 54);
}
