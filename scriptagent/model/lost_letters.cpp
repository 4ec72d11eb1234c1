#include "scriptagent/model/lost_letters.h"

#include <set>

#include "platform/text.h"

using reporting::ResultColumn;

namespace {

bool hasLostLetters(std::string_view value) {
    return !platform::fitsEngine(value);
}

// Adds the values that scripts read as the text. False: the text itself is a value.
bool collect(const ResultColumn& column, const std::string& text, std::set<std::string>& meant) {
    if (column.Type() != reporting::ValueType::text) return true;
    for (std::size_t row = 0; row < column.Count(); ++row) {
        if (column.IsMissing(row)) continue;
        std::string_view value = column.TextAt(row);
        if (value == text) return false;
        if (hasLostLetters(value) && platform::toUtf8(platform::fromUtf8(value)) == text)
            meant.emplace(value);
    }
    return true;
}

}  // namespace

std::string valueMeant(const reporting::Application& application, const std::string& text) {
    if (text.find('?') == text.npos) return text;
    std::set<std::string> meant;
    for (const auto& document : application.documents.All()) {
        for (const auto& provider : document->DataProviders()) {
            for (const ResultColumn& column : provider->Rows().columns) {
                if (!collect(column, text, meant)) return text;
            }
        }
    }
    if (meant.size() > 1)
        throw AmbiguousValue("Scripts can't tell " + *meant.begin() + " from " + *meant.rbegin() +
                             ": both are \"" + text + "\" to them.");
    return meant.empty() ? text : *meant.begin();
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
