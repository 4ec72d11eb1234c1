/*
 * Converts dialogs to and from the blocks of bytes that are exchanged with the dialog editor. A
 * full message is a packed header followed by the text, the answer only the four bytes of Format
 * and the text. Both decoders check the size before they copy, refuse formats other than plain
 * text and end the text at its first zero.
 */
#include "editor/documents/dialog_contents.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr uint16_t receiverFrees = 0x2000;
constexpr uint16_t plainText = 1;
constexpr std::size_t nameSize = 100;

#pragma pack(push, 1)
struct Format {
    uint16_t flags = receiverFrees;
    uint16_t format = plainText;
};
struct Header {
    Format format;
    int32_t fontSize = 0;
    char fontName[nameSize] = "";
    char dialogName[nameSize] = "";
    uint32_t wordUnits = 0;
};
#pragma pack(pop)
// 4 + 4 + 100 + 100 + 4 bytes, which holds only without padding.
static_assert(sizeof(Header) == 212);

// Six bytes more than the header. They stay zero behind the text and so terminate it.
constexpr std::size_t blockSizeWithoutText = 218;

void putName(const std::string& name, char (&place)[nameSize]) {
    // Cuts a name after 99 characters. copy writes no zero, so the place must be zeroed already.
    name.copy(place, nameSize - 1);
}
std::string nameIn(const char (&place)[nameSize]) {
    // A name without a zero ends with the array.
    return {place, std::find(place, place + nameSize, '\0')};
}
std::string textFrom(std::string_view block, std::size_t start) {
    // substr would throw if the start were behind the end. Without a zero, the length is larger
    // than the rest and substr cuts it.
    start = std::min(start, block.size());
    return std::string(block.substr(start, block.find('\0', start) - start));
}

}  // namespace

std::string DialogContents::Encode() const {
    Header header;
    header.fontSize = fontSize;
    putName(fontName, header.fontName);
    putName(dialogName, header.dialogName);
    header.wordUnits = wordUnits;
    std::string block(blockSizeWithoutText + text.size(), '\0');
    std::memcpy(block.data(), &header, sizeof header);
    text.copy(block.data() + sizeof header, text.size());
    return block;
}

std::optional<DialogContents> DialogContents::Decode(std::string_view block) {
    Header header;
    if (block.size() < sizeof header) return {};
    std::memcpy(&header, block.data(), sizeof header);
    if (header.format.format != plainText) return {};
    const std::string text = textFrom(block, sizeof header);
    return DialogContents{header.fontSize, nameIn(header.fontName), nameIn(header.dialogName),
                          header.wordUnits, text};
}

std::string encodeDialogText(std::string_view text) {
    Format format;
    std::string block(sizeof format, '\0');
    std::memcpy(block.data(), &format, sizeof format);
    return block.append(text) + '\0';
}

std::optional<std::string> decodeDialogText(std::string_view block) {
    Format format;
    if (block.size() < sizeof format) return {};
    std::memcpy(&format, block.data(), sizeof format);
    return format.format == plainText ? std::optional(textFrom(block, sizeof format)) : std::nullopt;
}
