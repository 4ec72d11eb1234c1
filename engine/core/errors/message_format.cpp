#include "core/errors/message_format.h"

#include <algorithm>
#include <charconv>

#include "platform/character_kinds.h"
#include "platform/spelled_names.h"

namespace {

struct Specification {
    bool left = false;
    bool zeros = false;
    std::size_t width = 0;
    std::size_t precision = std::string_view::npos;
    char kind = 0;
    std::size_t length = 0;  // in the message, with the "%"
};

constexpr std::size_t longestField = 1023;

std::size_t readNumber(std::string_view message, std::size_t& at) {
    std::size_t number = 0;
    for (; at < message.size() && platform::isDigit(message[at]); at++) {
        number = std::min<std::size_t>(number * 10 + (message[at] - '0'), longestField);
    }
    return number;
}

Specification readSpecification(std::string_view message, int nameLength) {
    Specification found;
    std::size_t at = 1;
    for (; at < message.size() && (message[at] == '-' || message[at] == '0'); at++) {
        (message[at] == '-' ? found.left : found.zeros) = true;
    }
    found.width = readNumber(message, at);
    if (message.substr(at, 4) == ".???") {
        found.precision = nameLength;
        at += 4;
    } else if (at < message.size() && message[at] == '.') {
        found.precision = readNumber(message, ++at);
    }
    if (at < message.size() && message[at] == 'l') at++;
    if (at < message.size()) found.kind = message[at];
    found.length = at + 1;
    return found;
}

std::string textOfNumber(long long number, char kind) {
    char digits[24];
    auto end = kind == 'x'   ? std::to_chars(digits, std::end(digits), static_cast<std::uint32_t>(number), 16)
               : kind == 'u' ? std::to_chars(digits, std::end(digits), static_cast<std::uint32_t>(number))
                             : std::to_chars(digits, std::end(digits), number);
    return {digits, end.ptr};
}

std::string fill(const Specification& form, std::string field) {
    if (field.size() >= form.width) return field;
    std::size_t missing = form.width - field.size();
    if (form.left) return field.append(missing, ' ');
    bool zeros = form.zeros && form.kind != 's';
    return field.insert(zeros && field.starts_with('-') ? 1 : 0, missing, zeros ? '0' : ' ');
}

}  // namespace

std::string formatMessage(std::string_view message, MessageInserts inserts, int nameLength) {
    std::string result;
    auto insert = inserts.begin();
    while (!message.empty()) {
        std::size_t plain = std::min(message.find('%'), message.size());
        result += message.substr(0, plain);
        message.remove_prefix(plain);
        if (message.empty()) break;

        Specification form = readSpecification(message, nameLength);
        bool wantsText = form.kind == 's';
        if (wantsText || (form.kind && std::string_view("dux").find(form.kind) != std::string_view::npos)) {
            if (insert != inserts.end() && insert->isText == wantsText) {
                result += fill(form, wantsText ? platform::beginningOfName(insert->text, form.precision)
                                               : textOfNumber(insert->number, form.kind));
                insert++;
            }
            message.remove_prefix(form.length);
        } else {
            result += '%';
            message.remove_prefix(message.starts_with("%%") ? 2 : 1);
        }
    }
    return result;
}
