#pragma once

#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>

// What a message inserts: a text or a whole number.
class MessageInsert {
public:
    MessageInsert(const char* insertedText) : text(insertedText ? insertedText : ""), isText(true) {}
    MessageInsert(std::string_view insertedText) : text(insertedText), isText(true) {}
    MessageInsert(const std::string& insertedText) : text(insertedText), isText(true) {}
    MessageInsert(std::integral auto insertedNumber) : number(insertedNumber) {}

    std::string_view text;
    long long number = 0;
    bool isText = false;
};

using MessageInserts = std::initializer_list<MessageInsert>;

// Fills the placeholders of a message in their order. The text may come from a host, so a placeholder
// that is unknown or finds no insert of its kind gives nothing. "%.???s" cuts a name to `nameLength`
// characters.
std::string formatMessage(std::string_view message, MessageInserts inserts, int nameLength = 40);
