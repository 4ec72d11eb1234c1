/*
 * Keeps a short list of texts as numbered settings, the latest first. The object holds only the
 * keys and the limit, and each call reads the texts anew. Changes edit them as a vector within
 * changeSettings, starting from the values it hands over.
 */
#include "platform/recent_texts.h"

namespace platform {

void putFirst(std::vector<std::string>& texts, const std::string& text, std::size_t count) {
    // A text that is entered again moves up: a, b, c with c becomes c, a, b.
    std::erase(texts, text);
    texts.insert(texts.begin(), text);
    if (texts.size() > count) texts.resize(count);
}

std::string RecentTexts::KeyOf(std::size_t place) const {
    return keyName + std::to_string(firstKeyNumber + int(place));
}

std::vector<std::string> RecentTexts::In(const SettingValues& settings) const {
    std::vector<std::string> texts;
    for (std::size_t place = 0; place < count; place++) {
        auto found = settings.find(KeyOf(place));
        // Change leaves empty values at places no longer used.
        if (found != settings.end() && !found->second.empty()) texts.push_back(found->second);
    }
    return texts;
}

std::vector<std::string> RecentTexts::All() const {
    return In(readSettings(section));
}

void RecentTexts::Add(const std::string& text) {
    Change([&](std::vector<std::string>& texts) { putFirst(texts, text, count); });
}

void RecentTexts::Remove(const std::string& text) {
    Change([&](std::vector<std::string>& texts) { std::erase(texts, text); });
}

void RecentTexts::Change(const std::function<void(std::vector<std::string>&)>& change) {
    // An error is ignored: the list isn't worth a message.
    (void)changeSettings(section, [&](const SettingValues& present) {
        std::vector<std::string> texts = In(present);
        change(texts);
        SettingValues changed;
        // Goes on past the texts while old keys follow, and empties them. With two texts and three
        // keys, the third becomes "", or a removed text would come back.
        for (std::size_t place = 0; place < texts.size() || present.contains(KeyOf(place)); place++)
            changed[KeyOf(place)] = place < texts.size() ? texts[place] : "";
        return changed;
    });
}

}  // namespace platform
