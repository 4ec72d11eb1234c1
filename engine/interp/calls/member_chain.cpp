#include "interp/calls/member_chain.h"

#include "core/errors/error.h"
#include "interp/modules/module.h"

namespace {

constexpr uint8_t argumentsMark = 0x40;
constexpr uint8_t namesMark = 0x80, countBits = 0x3f;                            // of an argument list
constexpr uint8_t callFlagMark = 0x80, longNameMark = 0x20, shortLength = 0x1f;  // of a member

class Reader {
public:
    explicit Reader(std::string_view wholeText) : text(wholeText) {}

    uint8_t Byte() { return uint8_t(Take(1)[0]); }

    const char* Name(size_t length) {
        std::string_view name = Take(length);
        Require(length > 0 && name.find('\0') == length - 1);
        return name.data();
    }

    bool IsAtEnd() const { return text.empty(); }

    static void Require(bool holds) {
        if (!holds) throw orxError(Message::BadModuleFormat);
    }

private:
    std::string_view Take(size_t length) {
        Require(length <= text.size());
        std::string_view taken = text.substr(0, length);
        text.remove_prefix(length);
        return taken;
    }

    std::string_view text;
};

}  // namespace

MemberChain::MemberChain(std::string_view text, size_t argumentCount) {
    Reader reader(text);
    size_t arguments = 0;
    while (uint8_t mark = reader.Byte()) {
        Entry& entry = entries.emplace_back();
        if (!(mark & argumentsMark)) {
            entry.callFlag = mark & callFlagMark;
            entry.member = reader.Name(mark & longNameMark ? reader.Byte() : mark & shortLength);
            continue;
        }
        entry.firstArgument = uint16_t(arguments);
        entry.argumentCount = uint16_t((mark & countBits) + 1);
        arguments += entry.argumentCount;
        size_t names = mark & namesMark ? reader.Byte() & countBits : 0;
        Reader::Require(names <= entry.argumentCount);
        for (size_t i = 0; i < names; i++) entry.names.push_back(reader.Name(reader.Byte()));
    }
    Reader::Require(reader.IsAtEnd() && arguments == argumentCount);
}
