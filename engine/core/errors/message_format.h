#pragma once

#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>

// What a message inserts: a text or a whole number.
class orxInsert {
public:
    orxInsert(const char* insertedText) : text(insertedText ? insertedText : ""), isText(true) {}
    orxInsert(std::string_view insertedText) : text(insertedText), isText(true) {}
    orxInsert(const std::string& insertedText) : text(insertedText), isText(true) {}
    orxInsert(std::integral auto insertedNumber) : number(insertedNumber) {}

    std::string_view text;
    long long number = 0;
    bool isText = false;
};

using orxInserts = std::initializer_list<orxInsert>;

// Fills the placeholders of a message in their order. The text may come from a host, so a placeholder
// that is unknown or finds no insert of its kind gives nothing. "%.???s" cuts a name to `nameLength`
// characters.
std::string orxFormatMessage(std::string_view message, orxInserts inserts, int nameLength = 40);
