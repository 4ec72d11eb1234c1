/*
 * Converts structures to JSON and back, driven by the list of fields in fieldsOf. ValuesWriter and
 * ValuesReader choose by type among overloads and call themselves for nested values. The writer
 * leaves out fields that equal their defaults, and readFields begins with a default structure, so
 * that absent fields get the same values again. Names that fieldsOf doesn't have are skipped,
 * while malformed text or a number out of range throws UniverseError. The reader goes through the
 * text once, with `at` as its only position.
 */
#pragma once

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/text.h"
#include "reporting/universe/universe_error.h"

// Structures as JSON. Each structure declares its fields; an enumeration needs a function `largest`, and
// `smallest` if its first value isn't 0:
//
//     template <>
//     inline constexpr auto fieldsOf<GridPoint> =
//         std::tuple(Field{"x", &GridPoint::x}, Field{"y", &GridPoint::y});
namespace reporting {

template <class Values, class Member>
struct Field {
    const char* name;
    Member Values::*member;
    // Checked on reading only, after the number has been parsed.
    unsigned most = ~0u;  // the largest valid value of an unsigned number
};
// The optional limit doesn't take part in the type: Field{"x", &GridPoint::x, 9} has the same type
// as without the 9.
template <class Values, class Member, class... Most>
Field(const char*, Member Values::*, Most...) -> Field<Values, Member>;

// A structure without its own specialisation fails to compile when it is written or read, since
// null is no tuple.
template <class Values>
inline constexpr auto fieldsOf = nullptr;

// The argument only selects the overload. A function for one enumeration is preferred to this
// template.
template <class Enumeration>
constexpr Enumeration smallest(Enumeration) {
    return {};
}

// Stands for a value of whatever type a member has. The conversion has no body, as it is used only
// in expressions that aren't evaluated.
struct AnyValue {
    template <class Value>
    operator Value() const;
};

// How many members a structure has: as many as it can be initialised with.
template <class Values, class... Members>
consteval std::size_t countMembers() {
    // Tries one more initialiser until the structure doesn't accept it. With two members, one and
    // two are accepted and three are not, so the result is 2.
    if constexpr (requires { Values{Members()..., AnyValue()}; }) {
        return countMembers<Values, Members..., AnyValue>();
    } else {
        return sizeof...(Members);
    }
}

class ValuesWriter {
public:
    template <class Values>
    void Write(const Values& values) {
        // The test for bool must come before the one for integers, as bool is an integral type too
        // and would be written as a number.
        if constexpr (std::is_same_v<Values, bool>) {
            text += values ? "true" : "false";
        } else if constexpr (std::is_enum_v<Values>) {
            // Enumerations are saved by their numbers, so renumbering the values changes the
            // meaning of texts that are already saved.
            text += std::to_string(static_cast<int>(values));
        } else if constexpr (std::is_integral_v<Values>) {
            text += std::to_string(values);
        } else {
            WriteFields(values);
        }
    }

    void Write(const std::string& value) {
        constexpr char digits[] = "0123456789abcdef";
        text += '"';
        for (char c : value) {
            if (c == '"' || c == '\\') {
                (text += '\\') += c;
            } else if (static_cast<unsigned char>(c) < ' ') {
                ((text += "\\u00") += digits[c >> 4]) += digits[c & 15];
            } else {
                text += c;
            }
        }
        text += '"';
    }

    template <class Item>
    void Write(const std::optional<Item>& value) {
        if (value)
            Write(*value);
        else
            text += "null";
    }
    template <class Item>
    void Write(const std::vector<Item>& items) {
        WriteList(items);
    }
    template <class Item, std::size_t count>
    void Write(const std::array<Item, count>& items) {
        WriteList(items);
    }

    void Write(const std::map<std::string, std::string>& values) {
        text += '{';
        for (const auto& [name, value] : values) {
            Separate('{');
            Write(name);
            text += ':';
            Write(value);
        }
        text += '}';
    }

    std::string text;

private:
    void Separate(char start) {
        // No written value ends with an opening bracket, since even a string ends with its
        // quotation mark. So the last character tells whether this is the first item.
        if (text.back() != start) text += ',';
    }

    template <class Items>
    void WriteList(const Items& items) {
        text += '[';
        for (const auto& item : items) {
            Separate('[');
            Write(item);
        }
        text += ']';
    }

    template <class Values>
    void WriteFields(const Values& values) {
        // Only an aggregate can have its members counted by initialisation. For another class
        // nothing reports a member that fieldsOf lacks.
        if constexpr (std::is_aggregate_v<Values>) {
            static_assert(std::tuple_size_v<decltype(fieldsOf<Values>)> == countMembers<Values>(),
                          "A member without a name in fieldsOf would not be saved.");
        }
        // A field equal to its default isn't written. If a default changes in the structure, texts
        // saved before will therefore read back with the new one. Members need a comparison with
        // ==.
        static const Values defaults;
        text += '{';
        auto write = [&](const auto& field) {
            if (values.*field.member == defaults.*field.member) return;
            Separate('{');
            ((text += '"') += field.name) += "\":";
            Write(values.*field.member);
        };
        std::apply([&](const auto&... fields) { (write(fields), ...); }, fieldsOf<Values>);
        text += '}';
    }
};

// Reads from a view, so the text must outlive the reader. After an exception the target may be
// partly filled.
class ValuesReader {
public:
    explicit ValuesReader(std::string_view read) : text(read) { SkipBlanks(); }

    template <class Values>
    void Read(Values& values) {
        if constexpr (std::is_same_v<Values, bool>) {
            values = ReadWord() == "true";
        } else if constexpr (std::is_enum_v<Values>) {
            std::underlying_type_t<Values> number{};
            Read(number);
            // Only the ends of the range are checked; a gap between the enumeration's values
            // wouldn't be noticed.
            if (number < static_cast<int>(smallest(Values())) || number > static_cast<int>(largest(Values())))
                Fail();
            values = static_cast<Values>(number);
        } else if constexpr (std::is_integral_v<Values>) {
            // A number too large for its type is an error here, such as 300 for 8 bits. Of 1.5
            // only the 1 is taken, and the rest fails at the next expected sign.
            auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), values);
            if (error != std::errc()) Fail();
            at = static_cast<std::size_t>(end - text.data());
            SkipBlanks();
        } else {
            ReadFields(values);
        }
    }

    void Read(std::string& value) {
        value.clear();
        if (Peek() != '"') Fail();
        at++;
        for (;;) {
            // Copies whole stretches up to the next quotation mark or backslash. A text that ends
            // before the closing mark is damaged.
            std::size_t end = text.find_first_of("\"\\", at);
            if (end == text.npos) Fail();
            value += text.substr(at, end - at);
            at = end + 1;
            if (text[end] == '"') return SkipBlanks();
            ReadEscape(value);
        }
    }

    template <class Item>
    void Read(std::optional<Item>& value) {
        value.reset();
        // One letter is enough, as no other JSON value begins with n.
        if (Peek() == 'n')
            ReadWord();
        else
            Read(value.emplace());
    }

    template <class Item>
    void Read(std::vector<Item>& items) {
        items.clear();
        ReadList([&] { Read(items.emplace_back()); });
    }
    template <class Item, std::size_t count>
    void Read(std::array<Item, count>& items) {
        std::size_t next = 0;
        ReadList([&] {
            // Surplus items are skipped so that the reader stays in step. If the text has fewer,
            // the remaining items keep the values they had.
            if (next < count)
                Read(items[next++]);
            else
                SkipValue();
        });
    }
    void Read(std::map<std::string, std::string>& values) {
        values.clear();
        // If a name is repeated, the last value wins, since reading a string clears it first.
        ReadNamed([&](const std::string& name) { Read(values[name]); });
    }

    void ExpectEnd() const {
        if (at != text.size()) Fail();
    }

private:
    [[noreturn]] static void Fail() { throw UniverseError("The description of an element is damaged."); }

    // Parts may have blanks between them. `at` is always the beginning of a part.
    void SkipBlanks() { at = std::min(text.find_first_not_of(" \t\r\n", at), text.size()); }
    // The end of the text looks like a null character, so callers can compare without checking the
    // bounds.
    char Peek() const { return at < text.size() ? text[at] : '\0'; }
    void Expect(char c) {
        if (Peek() != c) Fail();
        at++;
        SkipBlanks();
    }

    // A damaged file must not exhaust the stack.
    void Enter() {
        // Counts the brackets that are open at the same time, as both callers lower the depth
        // again before the closing one. A long list of short lists stays far below the limit.
        constexpr int deepest = 1000;
        if (++depth > deepest) Fail();
    }

    std::string_view ReadWord() {
        std::size_t start = at;
        while (Peek() >= 'a' && Peek() <= 'z') at++;
        std::string_view word = text.substr(start, at - start);
        if (word.empty()) Fail();
        SkipBlanks();
        return word;
    }

    // Reads an escape sequence behind its backslash.
    void ReadEscape(std::string& value) {
        // Both texts are matched by position: the n is at 5 in the first, the line feed at 5 in
        // the second.
        constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
        if (std::size_t known = letters.find(Peek()); known != letters.npos) {
            at++;
            value += meanings[known];
            return;
        }
        std::string units("\xfe\xff");  // of UTF-16; a character may take two
        for (at--; text.substr(at, 2) == "\\u"; at += 6) (units += ByteAt(at + 2)) += ByteAt(at + 4);
        if (units.size() == 2) Fail();
        value += platform::utf8FileOf(units).substr(platform::utf8Mark.size());
    }

    char ByteAt(std::size_t place) const {
        std::uint8_t byte = 0;
        if (place + 2 > text.size()) Fail();
        const char* digits = text.data() + place;
        // Both digits must be used up: 4g stops after the 4 and fails.
        if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) Fail();
        return static_cast<char>(byte);
    }

    template <class ReadItem>
    void ReadList(ReadItem readItem) {
        Expect('[');
        Enter();
        if (Peek() != ']') readItem();
        while (Peek() == ',') {
            Expect(',');
            readItem();
        }
        depth--;
        Expect(']');
    }

    template <class ReadValue>
    void ReadNamed(ReadValue readValue) {
        Expect('{');
        Enter();
        std::string name;
        // A comma before the closing brace is accepted, because the loop then finds no further
        // name.
        while (Peek() == '"') {
            Read(name);
            Expect(':');
            readValue(name);
            if (Peek() != ',') break;
            Expect(',');
        }
        depth--;
        Expect('}');
    }

    template <class Values>
    void ReadFields(Values& values) {
        ReadNamed([&](const std::string& name) {
            bool isKnown = false;
            auto read = [&](const auto& field) {
                // Once a field has taken the value, the position is behind it, so no further field
                // may try to read.
                if (isKnown || name != field.name) return;
                isKnown = true;
                auto& value = values.*field.member;
                Read(value);
                if constexpr (std::is_unsigned_v<std::remove_reference_t<decltype(value)>>)
                    if (value > field.most) Fail();
            };
            std::apply([&](const auto&... fields) { (read(fields), ...); }, fieldsOf<Values>);
            if (!isKnown) SkipValue();
        });
    }

    // For fields that only later versions know.
    void SkipValue() {
        std::string ignored;
        if (Peek() == '"') {
            Read(ignored);
        } else if (Peek() == '[') {
            ReadList([&] { SkipValue(); });
        } else if (Peek() == '{') {
            ReadNamed([&](const std::string&) { SkipValue(); });
        } else {
            // Numbers and words end at the next comma or closing bracket. Skipped values always
            // stand inside brackets, so a missing end means damage.
            std::size_t end = text.find_first_of(",]}", at);
            if (end == text.npos || end == at) Fail();
            at = end;
        }
    }

    std::string_view text;
    std::size_t at = 0;
    int depth = 0;
};

template <class Values>
std::string writeFields(const Values& values) {
    ValuesWriter writer;
    writer.Write(values);
    // A member of a local variable isn't moved by itself on return, so the move avoids a copy.
    return std::move(writer.text);
}

template <class Values>
Values readFields(std::string_view text) {
    ValuesReader reader(text);
    Values values;
    reader.Read(values);
    reader.ExpectEnd();
    return values;
}

}  // namespace reporting
