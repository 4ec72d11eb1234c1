#include "reporting/documents/exports/workbook_format.h"

#include <algorithm>
#include <vector>

#include "platform/letter_case.h"

namespace reporting {

namespace {

struct NamedFormat {
    std::string_view name, code;  // without a code, only the settings of a user have it
};
constexpr NamedFormat namedFormats[] = {
    {"General Number", ""},
    {"Currency", "#,##0.00"},
    {"Fixed", "0.00"},
    {"Standard", "#,##0.00"},
    {"Percent", "0.00%"},
    {"Scientific", "0.00E+00"},
    {"Yes/No", R"("Yes";"Yes";"No")"},
    {"True/False", R"("True";"True";"False")"},
    {"On/Off", R"("On";"On";"Off")"},
    {"General Date", ""},
    {"Long Date", R"(dddd, mmmm dd, yyyy)"},
    {"Medium Date", R"(dd\-mmm\-yy)"},
    {"Short Date", ""},
    {"Long Time", "hh:mm:ss"},
    {"Medium Time", "hh:mm AM/PM"},
    {"Short Time", "hh:mm"},
};

// Reads a format from left to right. What stands for itself there is quoted here.
class Translation {
public:
    explicit Translation(std::string_view format) : rest(format) {}

    std::optional<std::string> Result();

private:
    void AddLiteral(std::string_view text);
    bool TakeLiteral();
    bool TakeNumberPart();
    void AddPlace(char place);
    void AddComma();
    bool TakeDatePart();
    bool TakeLetters(char letter, std::size_t longest, char written);

    std::string_view rest;
    std::vector<std::string> sections{""};
    std::size_t behindPlace =
        0;  // in the last section, the commas of its last place included; 0: it has none
    std::size_t commasBeforePoint = 0;  // which scale as those behind the last place do
    bool isFraction = false, isExponent = false;
    bool hasNumber = false, hasDate = false, isKnown = true, isTime = false;
};

void Translation::AddLiteral(std::string_view text) {
    std::string& section = sections.back();
    if (section.ends_with('"'))
        section.pop_back();
    else
        section += '"';
    section.append(text) += '"';
}

bool Translation::TakeLiteral() {
    std::size_t start = 1, length = 1, end = 1;
    if (rest[0] == '"') {
        length = std::min(rest.find('"', 1), rest.size()) - start;
        end = std::min(start + length + 1, rest.size());
    } else if (leavesBlank(rest, 0) || (rest[0] == '*' && rest.size() > 1)) {  // or fills the cell
        sections.back() += rest.substr(0, 2);
        rest.remove_prefix(2);
        return true;
    } else if (rest[0] == '\\') {
        end = std::min<std::size_t>(2, rest.size());
    } else if (rest[0] & 0x80) {
        start = 0;
        while (end < rest.size() && rest[end] & 0x80) end++;
        length = end;
    } else {
        return false;
    }
    std::string_view text = rest.substr(start, length);
    if (!text.empty() && text != "\"") AddLiteral(text);
    rest.remove_prefix(end);
    return true;
}

bool Translation::TakeNumberPart() {
    if (std::string_view("0#.,%").find(rest[0]) != rest.npos) {
        hasNumber = true;
        if (rest[0] == ',')
            AddComma();
        else
            AddPlace(rest[0]);
        rest.remove_prefix(1);
        return true;
    }
    bool startsExponent = hasNumber && rest.size() > 1 && (rest[0] == 'E' || rest[0] == 'e') &&
                          (rest[1] == '+' || rest[1] == '-');
    if (startsExponent) {
        sections.back() += std::string("E") + rest[1];
        isExponent = true;
        rest.remove_prefix(2);
    }
    return startsExponent;
}

// Spreadsheets look for commas right behind a place, and find none apart from it, as in #,##0" T€",
void Translation::AddComma() {
    if (behindPlace > 0 && !isExponent) sections.back().insert(behindPlace++, 1, ',');
}

void Translation::AddPlace(char place) {
    std::string& section = sections.back();
    bool isDigit = place == '0' || place == '#';
    // Between places behind the point, commas mean nothing.
    while (isDigit && isFraction && behindPlace > 0 && section[behindPlace - 1] == ',')
        section.erase(--behindPlace, 1);
    section += place;
    if (isDigit && isFraction && !isExponent) section.append(commasBeforePoint, ',');
    if (isDigit && !isExponent) behindPlace = section.size();
    if (place != '.' || isFraction) return;
    isFraction = true;
    while (commasBeforePoint < behindPlace && section[behindPlace - commasBeforePoint - 1] == ',')
        ++commasBeforePoint;
}

bool Translation::TakeLetters(char letter, std::size_t longest, char written) {
    std::size_t length = 0;
    while (length < rest.size() && platform::toLower(rest[length]) == letter) length++;
    if (length == 0) return false;
    isKnown = isKnown && length <= longest;
    sections.back().append(length, written);
    rest.remove_prefix(length);
    return hasDate = true;
}

// Minutes are "n" here and "m" behind hours there.
bool Translation::TakeDatePart() {
    for (std::string_view marker : {"AM/PM", "A/P"}) {
        if (!platform::equalNoCase(rest.substr(0, marker.size()), marker)) continue;
        sections.back() += marker;
        rest.remove_prefix(marker.size());
        return hasDate = true;
    }
    char letter = platform::toLower(rest[0]);
    if (letter == 'n') isKnown = isKnown && isTime;
    if (letter == 'h') isTime = true;
    if (std::string_view("cqtw").find(letter) != rest.npos) isKnown = false;
    if (letter == 'y') isKnown = isKnown && rest.size() > 1 && platform::toLower(rest[1]) == 'y';
    return TakeLetters('d', 4, 'd') || TakeLetters('m', 4, 'm') || TakeLetters('y', 4, 'y') ||
           TakeLetters('h', 2, 'h') || TakeLetters('n', 2, 'm') || TakeLetters('s', 2, 's');
}

std::optional<std::string> Translation::Result() {
    constexpr std::size_t mostSections = 3;  // the fourth is about something else in each of the programs
    while (!rest.empty() && isKnown) {
        if (TakeLiteral() || (!hasDate && TakeNumberPart()) || (!hasNumber && TakeDatePart())) continue;
        if (std::string_view("!&<>@*").find(rest[0]) != rest.npos) return std::nullopt;
        if (rest[0] == ';') {
            sections.emplace_back();
            behindPlace = 0;
            isFraction = isExponent = false;
            commasBeforePoint = 0;
        } else if (hasDate && rest[0] == ':') {
            sections.back() += ':';
        } else {
            AddLiteral(rest.substr(0, 1));
        }
        rest.remove_prefix(1);
    }
    if (!isKnown || hasNumber == hasDate) return std::nullopt;
    if (hasDate || sections.size() == 1) return sections[0];
    sections.resize(std::min(sections.size(), mostSections));
    if (sections[1].empty()) sections[1] = '-' + sections[0];  // an empty section is like the first one
    std::string code = sections[0] + ';' + sections[1];
    if (sections.size() == mostSections) code += ';' + (sections[2].empty() ? sections[0] : sections[2]);
    return code;
}

}  // namespace

bool leavesBlank(std::string_view format, std::size_t place) {
    return format[place] == '_' && place + 1 < format.size() &&
           std::string_view("()- ").find(format[place + 1]) != format.npos;
}

std::optional<std::string> workbookFormat(const std::string& format) {
    for (const NamedFormat& named : namedFormats) {
        if (!platform::equalNoCase(format, named.name)) continue;
        return named.code.empty() ? std::nullopt : std::optional(std::string(named.code));
    }
    return Translation(format).Result();
}

}  // namespace reporting
