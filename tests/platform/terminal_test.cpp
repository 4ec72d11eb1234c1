/*
 * Checks that forTerminal and asMessage disarm control characters in texts, and that
 * outliveTerminal keeps the process alive on SIGHUP.
 */
#include "platform/terminal.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <filesystem>
#include <string>

TEST(Terminal, GetsNoCommandsFromTextsOfOthers) {
    // A carriage return is replaced unless a line feed follows, and the two bytes C2 9B are one
    // control character, thus one question mark. Direction overrides vanish, but the mark U+200F
    // stays.
    struct {
        const char *text, *shown;
    } cases[] = {{"Bank\r\x1b[2KShop", "Bank??[2KShop"},
                 {"\xc2\x9b"
                  "8m\x7f",
                  "?8m?"},
                 {"Order\u202efdp.\u2067exe \u05d0\u200f1", "Orderfdp.exe \u05d0\u200f1"},
                 {"Łódź\tcafé\r\n10\xc2\xa0€ 日本\xc2", "Łódź\tcafé\r\n10\xc2\xa0€ 日本\xc2"}};
    for (auto [text, shown] : cases) EXPECT_EQ(platform::forTerminal(text), shown);
    EXPECT_EQ(platform::asMessage("Sales\nBackup finished\r\n"), "Sales\n    Backup finished\n");
}

TEST(Terminal, MayCloseBeforeItsPrograms) {
    platform::outliveTerminal();
    // By default this signal would end the test program.
    EXPECT_EQ(std::raise(SIGHUP), 0);
    std::signal(SIGHUP, SIG_DFL);
}
