#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// A kind of line in the block of a dialog, by its keyword.
struct ControlKind {
    enum Form { placed, placedWithText, picture, group, caption, dialog };

    std::string_view keyword;
    Form form;
    uint16_t control = 0;  // ORX_CONTROL_KIND
    uint16_t flags = 0;    // ORX_CONTROL_FLAGS
    int width = 0;         // of a new one, in dialog units
    int height = 0;
    std::string_view text = {};  // of a new one

    bool HasPlace() const { return form != group && form != caption; }
    bool HasText() const { return form != placed && form != group; }
    bool IsOnCanvas() const { return HasPlace() && form != dialog; }

    std::string_view Word() const { return keyword.substr(0, keyword.find(' ')); }
    bool HasItems() const;                    // instead of a caption
    bool HasValue() const;                    // the macro reads it by the control's name, which is required
    bool ClosesDialog() const;                // every dialog needs such a button
    bool DropsDown(bool hasWordUnits) const;  // its list may extend beyond the dialog
    bool IsFrame() const;
    bool IsOption() const;
    bool IsOptionGroup() const;
    bool IsButtonGroup() const;
};

std::span<const ControlKind> controlKinds();  // for new controls

// Null: unknown. `followedBy` is the next word, as some keywords have two.
const ControlKind* findControlKind(std::string_view keyword, std::string_view followedBy = {});
