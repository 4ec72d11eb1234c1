/*
 * Reads or replaces one field of a text whose fields are divided by separator characters. Both
 * functions let findField check the arguments and find the field's bounds, then build a new string
 * from them. Short texts are scanned from the start at each call; from 256 characters on, the
 * places of the separators are kept per thread for the next call.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"

// GetField and SetField. Each character of the separators ends a field; fields count from 1.

namespace {

struct Field {
    // The end is the place after the field's last character, so an empty field has equal bounds.
    size_t start = 0, end = 0;
    size_t missing = 0;  // separators that would have to be added to reach it
};

// The text's size when there is none.
size_t findSeparator(std::string_view text, std::string_view separators, size_t start) {
    size_t found =
        separators.size() == 1 ? text.find(separators[0], start) : text.find_first_of(separators, start);
    // A failed search gives npos, the largest size_t, which min turns into the text's size.
    return std::min(found, text.size());
}

// Caches the separators of the last long text, as macros get one field after the other. Comparing the texts
// is much faster than finding the separators again.
class KnownSeparators {
public:
    const std::vector<size_t>& Of(std::string_view wantedText, std::string_view wantedSeparators) {
        if (text == wantedText && separators == wantedSeparators) return places;
        // Keeps copies, as the caller's views may be gone by the next call.
        text = wantedText;
        separators = wantedSeparators;
        places.clear();
        for (size_t place = 0; (place = findSeparator(text, separators, place)) < text.size(); place++)
            places.push_back(place);
        return places;
    }

private:
    std::string text, separators;
    std::vector<size_t> places;
};

Field findInLongText(std::string_view text, size_t number, std::string_view separators) {
    // Each thread has its own cache, so no lock is needed. The reference below holds until the
    // next call of Of on this thread.
    thread_local KnownSeparators known;
    const std::vector<size_t>& places = known.Of(text, separators);
    // Two separators make three fields. In a text with one separator, field 4 lacks 4 - 1 - 1 = 2
    // separators.
    if (number - 1 > places.size()) return {text.size(), text.size(), number - 1 - places.size()};
    // With separators at 3 and 7, field 2 starts at 4 and ends at 7. The first field has no
    // separator before it, and the last one ends with the text.
    return {number == 1 ? 0 : places[number - 2] + 1,
            number - 1 == places.size() ? text.size() : places[number - 1]};
}

Field findField(std::string_view text, int16_t number, std::string_view separators) {
    constexpr size_t longText = 256;
    if (separators.empty()) throw illegalCall("the separator is empty");
    if (number < 1) throw illegalCall("fields count from 1");
    if (text.size() >= longText) return findInLongText(text, size_t(number), separators);
    Field field;
    for (int passed = 1; passed < number; passed++) {
        size_t separator = findSeparator(text, separators, field.start);
        // Gives the same count as the search in long texts: in a,b the search for field 4 stops at
        // passed = 2, so 2 separators are missing.
        if (separator == text.size()) return {text.size(), text.size(), size_t(number - passed)};
        field.start = separator + 1;
    }
    field.end = findSeparator(text, separators, field.start);
    return field;
}

ORX_DESCR getField(orxContext& context, const ORX_DESCR& text, int16_t number, const ORX_DESCR& separators) {
    Field field = findField(textOf(text), number, textOf(separators));
    // A missing field has both bounds at the text's end and so gives an empty text.
    return newStringDescr(context, textOf(text).substr(field.start, field.end - field.start));
}

ORX_DESCR setField(orxContext& context, const ORX_DESCR& text, int16_t number, const ORX_DESCR& value,
                   const ORX_DESCR& separators) {
    Field field = findField(textOf(text), number, textOf(separators));
    std::string result(textOf(text).substr(0, field.start));
    // Only the first separator is used to fill up: setting field 4 of a,b to x gives a,b,,x.
    // findField has already refused empty separators, so there is a first one.
    result.append(field.missing, separators.data[0]);
    result.append(textOf(value)).append(textOf(text).substr(field.end));
    return newStringDescr(context, result);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::GetField, getField>,
    builtinHandler<BuiltinId::SetField, setField>,
};

}  // namespace
