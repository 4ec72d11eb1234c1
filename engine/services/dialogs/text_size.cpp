#include "services/dialogs/text_size.h"

#include <algorithm>
#include <string>

#include "core/host/windows.h"
#include "core/instance/instance.h"
#include "platform/lost_characters.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "services/dialogs/dialog_font.h"

namespace {

constexpr int tabWidth = 10;

// Breaks a text into lines and measures the widest one.
class Lines {
public:
    explicit Lines(orxInstance& instance)
        : font(instance),
          windows(windowsOf(instance)),
          longest(3500 / std::max(instance.dialogFontSize, 1)) {}

    void Add(std::string_view text) {
        for (std::size_t i = 0; i < text.size(); i++) {
            char character = text[i];
            if (character == '\r' || character == '\n') {
                Widen(WidthOf(text.substr(start, i - start)));
                char other = character == '\r' ? '\n' : '\r';
                if (i + 1 < text.size() && text[i + 1] == other) i++;
                count++;
                Begin(i + 1);
            } else if (character == ' ' || character == '\t') {
                tabs += character == '\t';
                EndWord(text, i);
            }
        }
        EndLast(WidthOf(text.substr(start)));
    }

    int WidthOf(std::string_view text) const {
        int32_t width = 0, height = 0;
        windows.measureText(font.Name(), font.Points(), std::string(text).c_str(), &width, &height);
        return width + tabWidth * tabs;
    }

    // In UTF-8, as the engine's text may have escaped characters, which must not be cut.
    std::string_view FittingPartOf(std::string_view word) const {
        std::size_t fits = 1, tooLong = word.size() + 1;
        while (fits + 1 < tooLong) {
            std::size_t tried = (fits + tooLong) / 2;
            const std::string part = platform::nameFromUtf8(platform::beginningOf(word, tried));
            (WidthOf(part) > longest ? tooLong : fits) = tried;
        }
        return platform::beginningOf(word, fits);
    }

    int widest = 0;
    int count = 1;

private:
    void Begin(std::size_t at) {
        start = at;
        tabs = 0;
        widthSoFar = 0;
    }
    void Widen(int width) { widest = std::max(widest, width); }

    void EndWord(std::string_view text, std::size_t end) {
        int width = WidthOf(text.substr(start, end - start));
        int word = width - widthSoFar;
        if (word > longest) {
            Widen(widthSoFar);
            Widen(word);
            count += 2;
            Begin(end + 1);
        } else if (width > longest) {
            Widen(widthSoFar);
            count++;
            Begin(lastBreak + 1);
            widthSoFar = word;
        } else {
            widthSoFar = width;
        }
        lastBreak = end;
    }

    void EndLast(int width) {
        if (width <= longest) return Widen(width);
        count++;
        Widen(widthSoFar);
        Widen(width - widthSoFar);
    }

    DialogFont font;
    const ORX_WINDOWS& windows;
    int longest;  // pixels
    std::size_t start = 0, lastBreak = 0;
    int tabs = 0;
    int widthSoFar = 0;  // up to the last break
};

}  // namespace

TextSize measureText(orxInstance& instance, std::string_view text) {
    // The average width of these characters defines the horizontal dialog unit.
    static constexpr std::string_view sample =
        ".....abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890"
        "!@#$%^&*()~`-_=+[]{}\\|;:'\"<>,./?";
    Lines lines(instance);
    int hundred = std::max(lines.WidthOf(sample), 1);
    lines.Add(text);
    return {400 * lines.widest / hundred, instance.dialogFontSize * lines.count};
}

std::string withWordsBroken(orxInstance& instance, std::string_view text) {
    const Lines lines(instance);
    const std::string readable = platform::toUtf8(text);
    std::string broken;
    for (std::string_view rest = readable; !rest.empty();) {
        std::string_view word = rest.substr(0, rest.find_first_of(" \t\r\n"));
        rest.remove_prefix(word.size());
        for (std::string_view part; !word.empty(); word.remove_prefix(part.size())) {
            part = lines.FittingPartOf(word);
            broken.append(part).append(part.size() < word.size() ? "\r\n" : "");
        }
        if (rest.empty()) break;
        broken += rest[0];
        rest.remove_prefix(1);
    }
    return platform::nameFromUtf8(broken);
}
