/*
 * Answers the runtime's prompt from a callback and checks how the input built-ins divide the
 * reply, from the Ask that begins an input to the InputTerm that ends it.
 */
#include "builtin_caller.h"

using enum BuiltinId;

// Static because the callback is a lambda without captures and cannot reach the fixture.
static std::string prompt;
static ORX_DESCR reply;

// Input and Line Input from the host's console.
class UserInput : public BuiltinCaller {
protected:
    UserInput() {
        OrxSetUserIOCallBack(instance, [](const ORX_DESCR* text, ORX_DESCR* answer) {
            prompt = textOf(*text);
            *answer = reply;
            return ORX_ERROR{0};
        });
    }
    ~UserInput() override { OrxFreeDescr(&reply); }

    void Ask(const char* question, const char* answer) {
        // The previous reply is freed here and the last one in the destructor.
        OrxFreeDescr(&reply);
        reply = OrxCreateSzDescr(thread, answer);
        Call<void>(UserInputInit, question);
    }
};

TEST_F(UserInput, FieldsBehindTheReplyAreZeroOrEmpty) {
    Ask("Two numbers:", "5");
    EXPECT_EQ(prompt, "Two numbers:");
    EXPECT_EQ(Stored<int16_t>(InputInteger), 5);
    EXPECT_EQ(Stored<int16_t>(InputInteger), 0);
    EXPECT_EQ(StoredText(InputString), "");
    EXPECT_EQ(Stored<ORX_VARIANT>(InputVariantValue).type, ORX_VT_EMPTY);
    Call<void>(InputTerm);
    // Once the input has ended, there is no reply to read from, not even an empty field.
    EXPECT_EQ(ErrorOf([&] { Stored<int16_t>(InputInteger); }), 51);
}

TEST_F(UserInput, ALineIsTheWholeReply) {
    Ask("", "a, \"b\" ");
    // Commas, quotes and the blank at the end are kept, while an empty reply is an error.
    EXPECT_EQ(StoredText(LineInput), "a, \"b\" ");
    Ask("", "");
    EXPECT_EQ(ErrorOf([&] { StoredText(LineInput); }), 62);
}
