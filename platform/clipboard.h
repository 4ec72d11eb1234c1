#pragma once

#include <optional>
#include <string>

namespace platform {

// The desktop's clipboard, in UTF-8. Without windows there is none: this one takes and gives nothing.
class Clipboard {
public:
    enum Format { text = 1, oemText = 7 };  // others, such as 2 for a picture, can only be asked about

    virtual ~Clipboard() = default;
    virtual bool clear() { return false; }
    virtual bool has(int /*format*/) { return false; }
    virtual std::optional<std::string> getText() { return std::nullopt; }
    virtual void setText(const std::string& /*text*/) {}
};

Clipboard& clipboard();
void replaceClipboard(Clipboard* replacement);  // by that of a window system; null: none again

}  // namespace platform
