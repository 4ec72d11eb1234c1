#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The message that sends a dialog with its settings to the dialog editor.
struct DialogContents {
    int32_t fontSize = 0;
    std::string fontName = {};
    std::string dialogName = {};
    uint32_t wordUnits = 0;  // ORX_INSTANCE_WORD_UNITS or 0
    std::string text = {};

    std::string Encode() const;
    static std::optional<DialogContents> Decode(std::string_view block);  // nothing: another format
};

// The text alone, as the dialog editor sends it back.
std::string encodeDialogText(std::string_view text);
std::optional<std::string> decodeDialogText(std::string_view block);
