#include "scriptagent/model/lost_letters.h"

#include <algorithm>
#include <functional>
#include <set>

#include "platform/text.h"
#include "scriptagent/values/script_values.h"

using reporting::ResultColumn;

namespace {

bool hasLostLetters(std::string_view value) {
    return !platform::fitsEngine(value);
}

// Whether one of the texts in the open documents is wanted.
bool findText(const reporting::Application& application,
              const std::function<bool(std::string_view)>& isWanted) {
    auto hasText = [&](const ResultColumn& column) {
        if (column.Type() != reporting::ValueType::text) return false;
        for (std::size_t row = 0; row < column.Count(); ++row)
            if (!column.IsMissing(row) && isWanted(column.TextAt(row))) return true;
        return false;
    };
    for (const auto& document : application.documents.All())
        for (const auto& provider : document->DataProviders())
            if (std::ranges::any_of(provider->Rows().columns, hasText)) return true;
    return false;
}

}  // namespace

std::string valueMeant(const reporting::Application& application, const std::string& text) {
    if (text.find('?') == text.npos) return text;
    std::set<std::string> meant;  // what scripts read as the text
    bool isValue = findText(application, [&](std::string_view value) {
        if (hasLostLetters(value) && platform::toUtf8(platform::fromUtf8(value)) == text)
            meant.emplace(value);
        return value == text;
    });
    if (isValue) return text;
    if (meant.size() > 1)
        throw AmbiguousValue("Scripts can't tell " + *meant.begin() + " from " + *meant.rbegin() +
                             ": both are \"" + text + "\" to them.");
    return meant.empty() ? text : *meant.begin();
}

std::vector<std::string> valuesMeant(const reporting::Application& application, const std::string& text) {
    std::vector<std::string> values = splitValues(text);
    auto isWhole = [&](std::string_view value) {
        return platform::toUtf8(platform::fromUtf8(value)) == text;
    };
    return values.size() > 1 && findText(application, isWhole) ? std::vector{text} : values;
}

std::string formulaMeant(const reporting::Application& application, const std::string& formula) {
    std::string result;
    std::size_t place = 0;
    for (std::size_t start; (start = formula.find('"', place)) != formula.npos;) {
        std::size_t end = std::min(formula.find('"', start + 1), formula.size());
        result += formula.substr(place, start + 1 - place);
        result += valueMeant(application, formula.substr(start + 1, end - start - 1));
        if (end < formula.size()) result += '"';
        place = std::min(end + 1, formula.size());
    }
    return result + formula.substr(place);
}
