/*
 * Remembers the exact text of values that scripts read, and finds it again when a script hands
 * such a value back. Reading a cell can leave a mark in the Variant itself and a note under the
 * column and the script's text. Conditions look for the mark first, then for a note, and otherwise
 * convert what the value says. Formulas are mere text, so they depend on notes: they are cut into
 * parts, and their numbers and dates are looked up under the nearest column. The store is shared
 * by the whole process.
 */
#include "scriptagent/model/read_values.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <map>
#include <optional>
#include <unordered_map>

#include "platform/character_kinds.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "reporting/databases/written_value.h"
#include "reporting/documents/formula.h"
#include "reporting/documents/report_table.h"
#include "scriptagent/model/lost_letters.h"
#include "scriptagent/values/script_values.h"

using reporting::Value;
using reporting::ValueType;

namespace {

constexpr std::size_t digitsOfScripts = 15;  // in texts
constexpr std::size_t longestKept = 1000;    // characters
constexpr std::size_t mostKept = 1'000'000;  // values; what is read later means what it says

struct ReadValue {
    std::string column;  // empty: any
    ValueType type;
    std::string exact;  // as the database wrote it

    // Compares column, type and text, which makes the value a key of the map: reading the same one
    // twice leads to one entry.
    auto operator<=>(const ReadValue&) const = default;
    // An empty name on either side fits, as for moments whose column was cleared or a comparison
    // without a known object.
    bool IsOf(const std::string& object) const {
        return column.empty() || object.empty() || column == object;
    }
};

// That of a day on which there are other moments too.
bool isMidnight(const ReadValue& value) {
    // The sample date supplies just the length 10, so the time must follow the date directly, as
    // in "2024-03-01 00:00:00".
    return value.type == ValueType::date && value.exact.find(" 00:00:00") == std::strlen("2024-04-01");
}

// As CStr writes it.
std::string scriptTextOf(const ORX_VARIANT& value) {
    ORX_VARIANT converted = emptyVariant();
    std::string text;
    ORX_ERROR error = OrxVariantChangeType(&converted, &value, 0, ORX_VT_STRING);
    if (error == 0) text = textIn(converted);
    // Comes before the throw below, so that the converted Variant is released in that case too.
    // Other failed conversions give an empty text.
    OrxVariantClear(&converted);
    if (error && value.type == ORX_VT_OBJECT)
        throw UnclearValue(
            "An object stands here in place of a value. A column has its values behind it in "
            "parentheses: Columns(\"City\")(1).");
    return text;
}

// What a macro has written.
std::string givenText(const ORX_VARIANT& value) {
    return std::string(platform::withoutFilling(scriptTextOf(value)));
}

// The engine copies a Variant with its reserved words, and keeps them where a macro changes it in its place.
class ReadValues {
public:
    // Numbers the values from 1 in the order of their first reading and writes the number into the
    // reserved words. 0 is left for Variants without a mark. A value that is too long, or comes
    // when the store is full, leaves the Variant unmarked.
    void Mark(ORX_VARIANT& variant, const ReadValue& value) {
        if (value.exact.size() > longestKept || marked.size() == mostKept) return;
        auto [place, isNew] = places.try_emplace(value, std::uint32_t(marked.size() + 1));
        if (isNew) marked.push_back({&place->first, scriptTextOf(variant)});
        std::memcpy(variant.reserved, &place->second, sizeof variant.reserved);
    }
    const ReadValue* FindMarked(const ORX_VARIANT& variant) const {
        std::uint32_t place;
        std::memcpy(&place, variant.reserved, sizeof place);
        // The reserved words may hold anything, so the number is checked before it is used as an
        // index.
        bool isMarked = place > 0 && place <= marked.size();
        // A macro may have put another value into the same Variant while the mark stayed. The mark
        // counts only as long as the text is still the one kept with it.
        return isMarked && marked[place - 1].text == scriptTextOf(variant) ? marked[place - 1].value
                                                                           : nullptr;
    }

    // By what scripts write for a value of a column that means more than its text, the last one that was
    // read.
    struct Noted {
        std::string exact, shown;  // shown: with what its type keeps of it
        // All that its text lacks is the midnight. So it means the whole day, unless a formula asks for equal
        // ones.
        bool lacksMidnight = false;
    };
    void Note(const std::string& column, const ORX_VARIANT& variant, const Noted& noted) {
        if (byText.size() < mostKept) byText[PlaceOf(column, scriptTextOf(variant))] = noted;
    }
    // Removes an older note when the text now means just what it says. If 10:15:00.5 was read and
    // then a plain 10:15:00 from the same column, the text "10:15:00" must no longer lead to the
    // half second. The test for an empty store saves converting the Variant to text.
    void NoteNothing(const std::string& column, const ORX_VARIANT& variant) {
        if (!byText.empty()) byText.erase(PlaceOf(column, scriptTextOf(variant)));
    }
    const Noted* FindNoted(const std::string& column, const std::string& text) const {
        auto noted = byText.find(PlaceOf(column, text));
        return noted == byText.end() ? nullptr : &noted->second;
    }

private:
    static std::string PlaceOf(const std::string& column, const std::string& text) {
        // The line break keeps column "A" with text "BC" apart from column "AB" with text "C".
        return column + '\n' + text;
    }

    struct Marked {
        // Points at a key in the map, whose entries keep their address when others are added. A
        // container that moves its entries would break this.
        const ReadValue* value;
        std::string text;  // of the Variant, as long as no macro has changed it
    };
    std::map<ReadValue, std::uint32_t> places;
    // Number n of a mark is at index n - 1. Nothing is removed, since macros may still hold
    // Variants with the earlier numbers.
    std::vector<Marked> marked;
    std::unordered_map<std::string, Noted> byText;
};

ReadValues& readValues() {
    static ReadValues values;
    return values;
}

char decimalSign() {
    ORX_VARIANT half = emptyVariant();
    half.type = ORX_VT_DOUBLE;
    half.asDouble = 0.5;
    return scriptTextOf(half).front();
}

std::string withPoint(std::string number) {
    char sign = decimalSign();
    // A number with a point already, or with several of the signs, stays as it is. With a comma as
    // the sign, "1,5" becomes "1.5", but "1,234,567" is left alone.
    if (sign != '.' && number.find('.') == number.npos && std::ranges::count(number, sign) == 1)
        std::ranges::replace(number, sign, '.');
    return number;
}

// Macros count days, and the 2024th was in 1905.
bool isYear(const std::string& text) {
    return text.size() == 4 && text.find_first_not_of("0123456789") == text.npos;
}

// Writes a macro's text as databases do. A note from the same column comes first, then the type of
// the object decides. For dates, a text that is already in the database's form or is a bare year
// stays unchanged, and so does one that can't be read as a date.
std::string textMeant(const std::string& text, const ComparedWith& object, bool canBeMidnight = false) {
    const ReadValues::Noted* noted = readValues().FindNoted(object.name, text);
    // A note that lacks just its midnight is skipped unless the caller allows it, since the text
    // otherwise means the whole day.
    if (noted && (canBeMidnight || !noted->lacksMidnight)) return noted->exact;
    if (object.type == ValueType::number) return withPoint(text);
    if (object.type != ValueType::date || reporting::parseDateTime(text)) return text;
    if (isYear(text)) return text;
    std::optional<reporting::DateTime> date = readScriptDate(text);
    // Where times have the dots of dates, 12.11.26 alone is one. Before a time it is a day.
    if (date && date->IsTimeAlone() && !object.isTimeOfDay)
        date = readScriptDate(text + " 0:00").value_or(*date);
    return date ? toText(*date) : text;
}

std::string singleMeant(const reporting::Application& application, const std::string& text,
                        const ComparedWith& object) {
    // An untyped object counts as text and would miss the notes that textMeant looks up, so they
    // are tried here. For typed objects this lookup is left out.
    const ReadValues::Noted* noted = object.isUntyped ? readValues().FindNoted(object.name, text) : nullptr;
    if (noted && !noted->lacksMidnight) return noted->exact;
    return object.type == ValueType::text ? valueMeant(application, text) : textMeant(text, object);
}

std::string numberText(const ORX_VARIANT& value) {
    char digits[64];
    switch (value.type) {
        case ORX_VT_INTEGER: return std::to_string(value.asInteger);
        case ORX_VT_LONG: return std::to_string(value.asLong);
        case ORX_VT_DOUBLE: return reporting::toText(value.asDouble);
        // Writes the fewest digits that still give the same Single: 0.1 stays "0.1", while as a
        // Double it would become 0.10000000149011612.
        case ORX_VT_SINGLE: return {digits, std::to_chars(digits, std::end(digits), value.asSingle).ptr};
        default: return withPoint(scriptTextOf(value));
    }
}

bool isNumber(const ORX_VARIANT& value) {
    // Relies on the type numbers of the numeric types lying together, from integer to currency.
    return value.type >= ORX_VT_INTEGER && value.type <= ORX_VT_CURRENCY;
}

// What a Double or Single has lost may still be known by its text.
std::string typedMeaning(const ORX_VARIANT& value, const std::string& object) {
    if (value.type == ORX_VT_DATE) return toText(scriptDate(value.asDate));
    std::string plain = numberText(value);
    const ReadValues::Noted* noted = readValues().FindNoted(object, scriptTextOf(value));
    // Two Doubles that differ in their 17th digit can have the same text in scripts. So the note
    // counts only if the full digits agree as well.
    return noted && noted->shown == plain ? noted->exact : plain;
}

// Whether the text of a value stands for another one: "7/16/25" for 1925, or 15 digits. Or for none, where
// settings write dates that they don't read.
bool hasLess(const ORX_VARIANT& variant, const Value& value, const std::string& exact) {
    const auto* date = std::get_if<reporting::DateTime>(&value);
    static const bool areDatesReadBack = [] {
        // Day and month differ and are both at most 12, so settings that swap them when reading
        // give another date and fail the test. The result is worked out once and kept.
        const reporting::DateTime sample{2020, 5, 6};
        return readScriptDate(scriptDateText(sample)) == sample;
    }();
    if (date) return date->microsecond > 0 || (date->year >= 1900 && date->year < 1930) || !areDatesReadBack;
    // Long numbers that came as text still have their digits; those in a numeric Variant lose what
    // goes beyond 15 when they become text.
    return exact.size() > digitsOfScripts && variant.type != ORX_VT_STRING;
}

bool isPartOfNumber(char c) {
    return platform::isDigit(c) || c == '.' || c == decimalSign();
}

// Texts in quotation marks, columns in brackets, numbers, and all else sign by sign.
std::vector<std::string> partsOf(const std::string& formula) {
    std::vector<std::string> parts;
    for (std::size_t place = 0, end; place < formula.size(); place = end) {
        char first = formula[place];
        end = first == '"'   ? reporting::endOfQuoted(formula, place)
              : first == '[' ? reporting::endOfColumn(formula, place)
                             : place + 1;
        if (isPartOfNumber(first)) {
            while (end < formula.size() && isPartOfNumber(formula[end])) ++end;
            // Finds an exponent by what lies between the number and the next digit. In "1.5E+10"
            // that is "E+", so the part runs on to the end of "10". In "1.5+10" it is "+", and the
            // number ends before it.
            std::size_t digits = std::min(formula.find_first_of("0123456789", end), formula.size());
            std::string exponent = formula.substr(end, digits - end);
            if (exponent == "E+" || exponent == "E-")
                end = std::min(formula.find_first_not_of("0123456789", digits), formula.size());
        }
        end = std::min(end, formula.size());
        parts.push_back(formula.substr(place, end - place));
    }
    return parts;
}

bool hasTimesOfDay(const reporting::ResultColumn& column) {
    for (std::size_t row = 0; column.Type() == ValueType::date && row < column.Count(); ++row) {
        const Value value = column.At(row);
        // The first moment that isn't missing decides for the whole column.
        if (const auto* moment = std::get_if<reporting::DateTime>(&value)) return moment->IsTimeAlone();
    }
    return false;
}

// What a text in a formula is compared with: the column before it, or else the one behind it.
std::optional<ComparedWith> columnBeside(const std::vector<std::string>& parts, std::size_t place,
                                         const reporting::FormulaColumns& columns) try {
    auto isColumn = [](const std::string& part) { return part.size() > 2 && part[0] == '['; };
    // A reverse iterator at this offset starts with the part just before the place and goes back
    // from there. For the text in [Day]="3/1/2024", which is part 2, the search begins at the "="
    // and then finds [Day].
    auto before = std::find_if(parts.rend() - std::ptrdiff_t(place), parts.rend(), isColumn);
    auto behind = std::find_if(parts.begin() + std::ptrdiff_t(place), parts.end(), isColumn);
    if (before == parts.rend() && behind == parts.end()) return std::nullopt;
    // A column before the value wins even if one behind it is nearer.
    const std::string& name = before == parts.rend() ? *behind : *before;
    auto cell = columns("", name.substr(1, name.size() - 2));
    if (!cell) return std::nullopt;
    return ComparedWith{cell->column->Name(), cell->column->Type(), hasTimesOfDay(*cell->column)};
} catch (const reporting::FormulaError&) {  // no rows have come yet
    return std::nullopt;
}

// The name of a column or data provider in brackets, and maybe in quotation marks.
std::string bracketedMeant(const reporting::Document& document, const std::string& part) {
    // The name begins after [" or after [ alone, and as many characters are cut off at the end.
    // The size is checked so that the two cuts can't overlap.
    std::size_t start = part.starts_with("[\"") ? 2 : 1;
    // Only a question mark hints at letters that were lost, so other names are kept without a
    // search.
    if (part.find('?') == part.npos || part.size() < 2 * start) return part;
    std::vector<std::string> names;
    for (const auto& provider : document.DataProviders()) {
        names.push_back(provider->Definition().name);
        for (const reporting::ResultColumn& column : provider->Rows().columns) names.push_back(column.Name());
    }
    std::string name = nameMeant(part.substr(start, part.size() - 2 * start), names);
    return part.substr(0, start) + name + part.substr(part.size() - start);
}

// "Until 3/1/2024" has all of that day, also when its midnight was read before.
bool isBehindEquality(const std::vector<std::string>& parts, std::size_t place) {
    while (place > 0 && parts[place - 1] == " ") --place;
    // Operators were cut sign by sign, so two parts are joined again. Before "3/1/2024" in [Day]
    // <= "3/1/2024" they give "<=", which is no equality; in [Day] = "3/1/2024" they give " =",
    // which is one.
    std::string sign = place > 1 ? parts[place - 2] + parts[place - 1] : "";
    return sign == "<>" || (sign.ends_with('=') && sign != "<=" && sign != ">=");
}

// Formulas compute with what the type of a column keeps.
std::string numberMeant(const std::string& text, const std::string& column) {
    // A minus sign is a part of its own and isn't in the text. So a number that was read as
    // negative is also looked up with the minus, which is then cut from the result because the
    // formula still has it.
    for (const char* sign : {"", "-"}) {
        const ReadValues::Noted* noted = readValues().FindNoted(column, sign + text);
        if (noted) return noted->shown.substr(std::strlen(sign));
    }
    return withPoint(text);
}

}  // namespace

ORX_VARIANT readCell(const reporting::ResultColumn& column, std::size_t row) {
    Value value = column.At(row);
    if (isLongNumber(column, row)) value = column.ExactText(row);  // so that conditions can name it
    ORX_VARIANT result = scriptValue(value);
    // A missing cell leaves neither a mark nor a note, so an empty result can't lead to a value.
    if (column.IsMissing(row)) return result;
    ReadValue read{column.Name(), column.Type(), column.ExactText(row)};
    if (column.Type() == ValueType::text) {
        noteRead(read.exact);
        // Plain text means itself and needs no mark. Text with a separator would be split into
        // several values later, and one with a question mark could be taken for a text with lost
        // letters. The length 5 is given because the list ends in a null character, which would
        // otherwise be left out.
        bool isPlain = !read.exact.empty() && platform::fitsEngine(read.exact) &&
                       read.exact.find_first_of(std::string_view(";|\t?\0", 5)) == std::string::npos;
        if (!isPlain) readValues().Mark(result, read);
        return result;
    }
    // 30 December 1899 is midnight to scripts.
    std::string shown = toText(result.type == ORX_VT_DATE ? Value(scriptDate(result.asDate)) : value);
    // Also true when the way through the script's date changed the value, as with 10:15:00.25,
    // which comes back as 10:15:00.
    bool isLess = hasLess(result, value, read.exact) || shown != toText(value);
    bool lacksMidnight = !isLess && isMidnight(read);
    if (isLess || lacksMidnight)
        readValues().Note(read.column, result, {read.exact, shown, lacksMidnight});
    else
        readValues().NoteNothing(read.column, result);
    const auto* date = std::get_if<reporting::DateTime>(&value);
    // Must come after the note, which needs the column's name, and before the mark, which then
    // fits any column.
    if (date && date->microsecond) read.column.clear();  // the same moment for each column
    // The mark is spared when the value that scripts get already reads exactly as the database
    // wrote it.
    if (read.exact != shown) readValues().Mark(result, read);
    return result;
}

ORX_VARIANT readResult(const Value& value) {
    ORX_VARIANT result = scriptValue(value);
    const auto* date = std::get_if<reporting::DateTime>(&value);
    // No column is known here, so there is a mark but no note. Results without fractions of a
    // second get neither.
    if (date && date->microsecond)
        readValues().Mark(result, {"", ValueType::date, reporting::exactText(*date)});
    return result;
}

std::string meantBy(const reporting::Application& application, const ORX_VARIANT& value,
                    const ComparedWith& object) {
    const ReadValue* read = readValues().FindMarked(value);
    // A value from another column goes by what it says and not by its mark, except for texts,
    // which mean the same anywhere.
    if (read && (read->IsOf(object.name) || read->type == ValueType::text)) return read->exact;
    // What comes after the last midnight of another column begins on the same day.
    if (read && value.type == ORX_VT_DATE && isMidnight(*read) && object.isBehind &&
        object.type == ValueType::date)
        return read->exact;
    if (value.type == ORX_VT_DATE || isNumber(value)) return typedMeaning(value, object.name);
    return singleMeant(application, givenText(value), object);
}

std::vector<std::string> listMeantBy(const reporting::Application& application, const ORX_VARIANT& values,
                                     const ComparedWith& object) {
    // A marked text was read as one value and stays one, even with a ";" in it. A text that the
    // macro wrote itself is split, and its values are then converted one by one.
    if (values.type != ORX_VT_STRING || readValues().FindMarked(values))
        return {meantBy(application, values, object)};
    std::vector<std::string> list = splitValues(givenText(values));
    for (std::string& text : list) text = singleMeant(application, text, object);
    return list;
}

void answerWith(const ORX_VARIANT& answer, const reporting::Application& application,
                reporting::Variable& variable) {
    if (answer.type == ORX_VT_NULL) {  // an empty text would find what isn't missing
        variable.whole.reset();
        variable.values.clear();
        return;
    }
    const ReadValue* read = readValues().FindMarked(answer);
    // The mark counts whatever column it came from, as there is none to compare it with.
    if (read || answer.type == ORX_VT_DATE || isNumber(answer)) {
        variable.whole = read ? read->exact : typedMeaning(answer, "");
        variable.values = {*variable.whole};
        return;
    }
    const std::string text = givenText(answer);
    std::vector<std::string> values = splitValues(text);
    for (std::string& value : values) value = valueMeant(application, value);
    // The undivided text is kept beside its parts: "A;B" gives the values A and B, but also a
    // whole with the ";" in it.
    variable.whole = valueMeant(application, text);
    variable.values = std::move(values);
}

std::string formulaMeant(const reporting::Application& application, const reporting::Document& document,
                         const reporting::DataProvider* provider, const std::string& formula) {
    const reporting::FormulaColumns columns = reporting::formulaColumns(document, provider);
    std::vector<std::string> parts = partsOf(formula);
    // Names in brackets are restored in a pass of their own, before the values. The second pass
    // finds the column for a value by these names, also by one that stands behind it.
    for (std::string& part : parts)
        if (part[0] == '[') part = bracketedMeant(document, part);
    for (std::size_t place = 0; place < parts.size(); ++place) {
        std::string& part = parts[place];
        bool isText = part[0] == '"' && part.size() > 1;
        if (!isText && !isPartOfNumber(part[0])) continue;
        std::optional<ComparedWith> column = columnBeside(parts, place, columns);
        if (isText) {
            bool isDate = column && column->type == ValueType::date;
            // Decides whether a date whose midnight was read means that moment or the whole day.
            bool canBeMidnight = isBehindEquality(parts, place);
            // The quotation marks are taken off for the lookup, because notes have the bare text,
            // and put back afterwards.
            part = isDate ? '"' + textMeant(part.substr(1, part.size() - 2), *column, canBeMidnight) + '"'
                          : quotedMeant(application, part, '"');
        } else {
            part = numberMeant(part, column ? column->name : "");
        }
    }
    std::string result;
    // The parts cover the formula without gaps, spaces included, so joining them restores all that
    // wasn't changed.
    for (const std::string& part : parts) result += part;
    return result;
}

// Makes the readers for dates, numbers and names that follow the same rules as the conversions
// above, including the notes in the case of dates.
reporting::ValueReaders scriptReaders() {
    auto number = [](std::string_view text) -> std::optional<double> {
        Value read = reporting::parseNumber(withPoint(std::string(text)));
        // Whole numbers are parsed to an integer and have to be widened; a text that gives neither
        // kind of number yields nothing.
        if (const auto* whole = std::get_if<std::int64_t>(&read)) return static_cast<double>(*whole);
        const auto* fractional = std::get_if<double>(&read);
        return fractional ? std::optional(*fractional) : std::nullopt;
    };
    auto date = [](std::string_view text, const reporting::ComparedObject& object) {
        return reporting::parseDateTime(
            textMeant(std::string(text), {object.name, ValueType::date, object.isTimeOfDay}));
    };
    auto name = [](const std::string& written, const std::vector<std::string>& existing) {
        return nameMeant(written, existing);
    };
    return {date, number, name};
}
