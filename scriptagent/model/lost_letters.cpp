/*
 * Works out which text a script means when question marks have taken the place of its letters.
 * noteRead records what scripts read under the form that they see, so it has to run before such a
 * text comes back. valueMeant asks this record first and then the open documents, and quotedMeant
 * and sqlMeant apply it to the values between quotes. textMeant and fileNameMeant instead replace
 * known parts within a longer text. Texts without a question mark are returned unchanged.
 */
#include "scriptagent/model/lost_letters.h"

#include <algorithm>
#include <functional>
#include <map>

#include "platform/character_kinds.h"
#include "platform/text.h"
#include "reporting/universe/sql_text.h"
#include "scriptagent/values/script_values.h"

using reporting::ResultColumn;

namespace {

using Texts = std::set<std::string, std::less<>>;

// After a script has read "Łódź", meanings has the key "?ód?" with "Łódź" in its set. A second
// text that looks the same joins that set and makes the key ambiguous.
struct ReadTexts {
    std::map<std::string, Texts, std::less<>> meanings;  // by what scripts have instead
    bool haveLostLetters = false;
};

ReadTexts& readTexts() {
    static ReadTexts texts;
    return texts;
}

// The way to the engine's characters and back puts "?" for each one that is lacking, and that is
// the form to compare with.
std::string asScriptsRead(std::string_view text) {
    return platform::toUtf8(platform::fromUtf8(text));
}

// No meaning leaves the text as it is, one replaces it, and several throw, since a guess could
// select the wrong data.
std::string onlyOne(const std::string& text, const Texts& meanings) {
    if (meanings.size() > 1)
        throw UnclearValue("\"" + reporting::shownValue(text) + "\" stands for " +
                           std::to_string(meanings.size()) +
                           " different texts, since scripts lack some of their letters. Ask for them by " +
                           "something else, such as a number.");
    return meanings.empty() ? text : *meanings.begin();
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
    // Stops at the first wanted text. A callback that also collects, as in valueMeant, has
    // therefore seen all texts only if the result is false.
    for (const auto& document : application.documents.All())
        for (const auto& provider : document->DataProviders())
            if (std::ranges::any_of(provider->Rows().columns, hasText)) return true;
    return false;
}

struct RestoredText {
    std::string text;
    bool isClear = true;  // each question mark is known to be one
};

// Looks for the longest parts, of whole words, that have been read.
RestoredText restored(const std::string& text) {
    const auto& meanings = readTexts().meanings;
    auto isInWord = [](char c) {
        // A question mark may stand for a letter, and bytes from 0x80 on belong to longer UTF-8
        // characters. Both count as parts of words, so no part begins or ends inside a character.
        return c == '?' || static_cast<unsigned char>(c) >= 0x80 || platform::isLetterOrDigit(c);
    };
    auto isEdge = [&](std::size_t place) {
        return place == 0 || place == text.size() || !isInWord(text[place - 1]) || !isInWord(text[place]);
    };
    RestoredText result;
    for (std::size_t place = 0; place < text.size();) {
        // Within a word, end equals place, so the search is skipped and the character is copied.
        // At an edge the longest part is tried first: in "Sales ?ód? total" the search at the
        // first "?" shrinks to "?ód?" and puts in "Łódź".
        std::size_t end = isEdge(place) ? text.size() : place;
        auto found = meanings.end();
        for (; end > place; --end) {
            if (!isEdge(end)) continue;
            std::string_view part = std::string_view(text).substr(place, end - place);
            if (part == "?" && part.size() < text.size()) continue;  // it may well be one
            found = meanings.find(part);
            // A part with several meanings is passed over, and shorter ones are tried.
            if (found != meanings.end() && found->second.size() == 1) break;
        }
        if (end > place) {
            result.text += *found->second.begin();
            place = end;
        } else {
            // Only a question mark that no known part covers makes the result unclear.
            if (text[place] == '?') result.isClear = false;
            result.text += text[place++];
        }
    }
    return result;
}

}  // namespace

void noteRead(std::string_view text) {
    constexpr std::size_t longestValue = 1000;
    bool isWhole = platform::fitsEngine(text);
    // Texts that scripts get unchanged needn't be kept. One with a real question mark is kept,
    // though, because it competes with others that look the same.
    if (text.size() > longestValue || (isWhole && text.find('?') == text.npos)) return;
    readTexts().meanings[asScriptsRead(text)].emplace(text);
    if (!isWhole) readTexts().haveLostLetters = true;
}

std::string valueMeant(const reporting::Application& application, const std::string& text) {
    if (text.find('?') == text.npos) return text;
    auto read = readTexts().meanings.find(text);
    // What was read decides alone: if it is ambiguous, this throws without a look at the open
    // documents.
    if (read != readTexts().meanings.end()) return onlyOne(text, read->second);
    Texts meanings;
    // A value that is written exactly so wins over those that merely look so to a script. The
    // search ends there, and what was collected until then is dropped.
    bool isValue = findText(application, [&](std::string_view value) {
        if (!platform::fitsEngine(value) && asScriptsRead(value) == text) meanings.emplace(value);
        return value == text;
    });
    return isValue ? text : onlyOne(text, meanings);
}

std::set<std::string, std::less<>> valuesReadAs(const std::string& text, const ResultColumn& column) {
    // Not checked against the column, unlike a text with question marks, for which the set is
    // empty if nothing fits.
    if (text.find('?') == text.npos) return {text};
    Texts meanings;
    for (std::size_t row = 0; row < column.Count(); ++row)
        if (!column.IsMissing(row) && asScriptsRead(column.TextAt(row)) == text)
            meanings.emplace(column.TextAt(row));
    return meanings;
}

std::string quotedMeant(const reporting::Application& application, const std::string& text, char quote) {
    if (text.find('?') == text.npos) return text;
    std::string result;
    std::size_t place = 0;
    for (std::size_t start; (start = text.find(quote, place)) != text.npos;) {
        result += text.substr(place, start + 1 - place);
        std::string value;
        for (place = start + 1; place < text.size(); ++place) {  // two quotes are one in the value
            // A quote ends the value unless another follows. So 'O''Neil' is looked up as O'Neil,
            // and the loop below doubles the quote again.
            if (text[place] == quote && text.substr(place + 1, 1) != std::string(1, quote)) break;
            if (text[place] == quote) ++place;
            value += text[place];
        }
        for (char c : valueMeant(application, value)) result.append(c == quote ? 2 : 1, c);
        if (place >= text.size()) return result;  // without its last quote
        result += text[place++];
    }
    return result + text.substr(place);
}

std::string sqlMeant(const reporting::Application& application, const std::string& sql) {
    std::string result;
    std::size_t copied = 0;
    for (const reporting::SqlPiece& piece : reporting::cutSql(sql)) {
        // Only pieces that begin with a single quote are looked up. All else, and the value '?'
        // itself, is copied unchanged with the next stretch.
        if (sql[piece.start] != '\'' || piece.In(sql) == "'?'") continue;
        result += sql.substr(copied, piece.start - copied);
        result += quotedMeant(application, std::string(piece.In(sql)), '\'');
        copied = piece.start + piece.length;
    }
    return result + sql.substr(copied);
}

std::string nameMeant(const std::string& written, const std::vector<std::string>& existing) {
    if (std::ranges::find(existing, written) != existing.end()) return written;
    // A set, so that elements with the same name count as one and don't make it ambiguous.
    Texts fitting;
    for (const std::string& name : existing)
        if (asScriptsRead(name) == written) fitting.insert(name);
    return fitting.size() == 1 ? *fitting.begin() : written;
}

std::string textMeant(const std::string& text) {
    return text.find('?') == text.npos ? text : restored(text).text;
}

std::string fileNameMeant(const std::string& text) {
    if (text.find('?') == text.npos) return text;
    RestoredText name = restored(text);
    // As long as no text with lost letters has been recorded, a question mark is taken for a real
    // one and the name is accepted.
    if (!name.isClear && readTexts().haveLostLetters)
        throw UnclearValue("A file can't be named \"" + text +
                           "\": its question marks may stand for different letters that scripts lack. "
                           "Leave them out.");
    return name.text;
}
