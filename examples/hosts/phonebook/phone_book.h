#pragma once

#include <map>
#include <string>

#include "platform/letter_case.h"
#include "platform/text.h"

// Names and their telephone numbers, in UTF-8. Letter case doesn't matter in names.
class PhoneBook {
public:
    const std::string* Find(const std::string& name) const {  // null: the book lacks the name
        auto entry = numbers.find(name);
        return entry == numbers.end() ? nullptr : &entry->second;
    }
    void Set(const std::string& name, const std::string& number) { numbers[name] = number; }
    bool Remove(const std::string& name) { return numbers.erase(name) > 0; }  // false: the book lacks it

    void Clear() { numbers.clear(); }

    std::size_t Count() const { return numbers.size(); }
    auto begin() const { return numbers.begin(); }
    auto end() const { return numbers.end(); }

private:
    struct IgnoringCase {
        bool operator()(const std::string& left, const std::string& right) const {
            return platform::compareNoCase(platform::fromUtf8(left), platform::fromUtf8(right)) < 0;
        }
    };

    std::map<std::string, std::string, IgnoringCase> numbers = {
        {"Ann", "555-0142"}, {"Björn", "555-0187"}, {"Carla", "555-0119"}};
};
