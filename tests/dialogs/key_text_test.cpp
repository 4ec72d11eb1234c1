/*
 * Checks how the text of SendKeys becomes key codes, which characters those keys type, and what
 * reaches the windows. The first two tests call the parser directly, and the last one runs macros.
 */
#include "services/keys/key_text.h"

#include "dialogs/dialog_macros.h"

// The text of SendKeys.

static std::string codesOf(const std::string& text) {
    // Gives the codes with spaces between them, or "error" and the number of the error.
    std::vector<QueuedKey> queue;
    KeyTextError error = preprocessKeys(text, queue);
    if (error != KeyTextError::None) return "error " + std::to_string(int(error));
    std::string codes;
    for (const QueuedKey& key : queue) codes += (codes.empty() ? "" : " ") + std::to_string(key.code);
    return codes;
}

TEST(KeyText, NamesKeys) {
    // A modifier is listed when it goes down and again when it goes up, so "+abc" gives 16 65 16
    // and then 66 67 without it. Capitals and signs such as "!" bring their own 16, but not behind
    // another modifier, as "%N" shows. A character without a key has code 0.
    for (auto [text, codes] : std::initializer_list<std::pair<const char*, const char*>>{
             {"abc", "65 66 67"},
             {"^%{DEL}", "17 18 46 18 17"},
             {"a+", "65 16 16"},
             {"{F5 2}~", "116 116 13"},
             {"+abc", "16 65 16 66 67"},
             {"+(ab)c", "16 65 66 16 67"},
             {"^(a+(b))", "17 65 16 66 16 17"},
             {"A!", "16 65 16 16 49 16"},
             {"%N^(A{B})N", "18 78 18 17 65 66 17 16 78 16"},
             {"%+N", "18 16 78 16 18"},
             {"{enter}{}}{+}{ 3}{  3}", "13 16 221 16 16 187 16 32 32 32 32"},
             {"{BREAK}\xe9)", "3 0 16 48 16"},
             {"", ""},
             {"{ENTER", "error 1"},
             {"{}", "error 1"},
             {"{nokey}", "error 2"},
             {"(ab", "error 3"},
             {"{TAB -1}", "error 4"},
             {"{x 0}", "error 4"},
         })
        EXPECT_EQ(codesOf(text), codes) << text;
}

TEST(KeyText, TellsWhatEachKeyTypes) {
    std::vector<QueuedKey> queue;
    // Shift is held for the whole group, so "1" types "!". The last character has no key code, yet
    // still types itself.
    preprocessKeys("+(a1)\xe9", queue);
    std::string typed;
    for (const ORX_KEY& key : keyEvents(queue))
        typed += (key.down ? "+" : "-") + (key.character ? std::string(1, char(key.character)) : "shift");
    EXPECT_EQ(typed, "+shift+A-A+!-!-shift+\xe9-\xe9");
}

using SentKeys = DialogMacros;

TEST_F(SentKeys, ReachTheWindows) {
    EXPECT_EQ(RunMain("SendKeys \"ab\"\nSendKeys \"c\", 1"), "");
    // Three letters, each going down and up, make six events.
    EXPECT_EQ(FalseWindows::keys.size(), 6u);
    EXPECT_EQ(FalseWindows::stops, 0);
    EXPECT_EQ(RunMain("SendKeys \"x{\""), "E5");
    // The "x" before the mistake is not sent either.
    EXPECT_EQ(FalseWindows::keys.size(), 6u);
    EXPECT_EQ(FalseWindows::stops, 1) << "a mistake ends what still plays";
}
