/*
 * Judges by the spelling of column names whether they look like keys and which table they may
 * refer to. Names are compared without case and separators, and singular and plural count as the
 * same word.
 */
#include "reporting/universe/key_names.h"

#include <algorithm>
#include <array>

#include "platform/unicode_case.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

namespace {

constexpr std::array keyWords = {"id",     "key",  "code", "no", "nr", "num",
                                 "number", "uuid", "guid", "fk", "pk", "sk"};
constexpr std::array furtherWords = {"name", "type", "value", "rowid", "rowguid", "oid"};

std::string plain(std::string_view name) {
    std::string letters = platform::toLowerUnicode(name);
    std::erase_if(letters, [](char c) { return c == '_' || c == ' ' || c == '-'; });
    return letters;
}

bool isOneOf(const auto& words, std::string_view name) {
    return std::ranges::find(words, plain(name)) != words.end();
}

bool isPluralOf(const std::string& many, const std::string& one) {
    return many == one + 's' || many == one + "es" ||
           (one.ends_with('y') && many == one.substr(0, one.size() - 1) + "ies");
}

// The place must not be 0, as the character before it is read. "customerId" and "customer_id"
// begin a word at their last two letters, "paid" doesn't.
bool beginsWord(std::string_view name, std::size_t place) {
    auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
    return name[place - 1] == '_' || (isCapital(name[place]) && !isCapital(name[place - 1]));
}

bool isSameWord(const std::string& one, const std::string& other) {
    return one == other || isPluralOf(one, other) || isPluralOf(other, one);
}

}  // namespace

std::string meaningOfKey(std::string_view column) {
    // A name such as "created_by" is returned whole, since its ending is no key word to cut off.
    if (plain(column).ends_with("by") && column.size() > 2 && beginsWord(column, column.size() - 2))
        return std::string(column);
    for (std::string_view word : keyWords) {
        // At least two characters must precede the word, so something is left even after an
        // underscore is dropped: "a_id" gives "a", "_id" nothing.
        if (column.size() <= word.size() + 1) continue;
        std::size_t place = column.size() - word.size();
        if (platform::toLowerUnicode(column.substr(place)) != word || !beginsWord(column, place)) continue;
        return std::string(column.substr(0, place - (column[place - 1] == '_')));
    }
    return "";
}

bool isNameOfTable(std::string_view column, std::string_view table) {
    return isSameWord(plain(column), plain(splitTableName(std::string(table)).back()));
}

bool isNamedAfter(std::string_view column, std::string_view table) {
    const std::string meaning = meaningOfKey(column);
    // An empty meaning must be ruled out, since it would pass as the singular of a table named
    // "s".
    return !meaning.empty() && isNameOfTable(meaning, table);
}

bool isNameOfAnyKey(std::string_view column) {
    return isOneOf(keyWords, column) || isOneOf(furtherWords, column);
}

}  // namespace reporting
