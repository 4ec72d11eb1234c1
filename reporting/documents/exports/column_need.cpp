/*
 * Estimates how much width a column needs, depending on what may be broken. The cell texts are cut
 * into lines, words, parts of double names and pieces of addresses, and for each sort a small set
 * of the widest is kept. Callers with a real font can measure these sets themselves; estimatedNeed
 * measures them with textWidth and adds the sizes of a sample of rows. ColumnNeed then derives
 * further figures, for which AddMargins must have run if cells have margins.
 */
#include "reporting/documents/exports/column_need.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string_view>
#include <utility>

#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/word_breaks.h"

namespace reporting {

namespace {

// Which of them is the widest depends on the font a little.
class Widest {
public:
    // Keeps up to 20 different texts in a heap with the narrowest in front. Once it is full, a
    // text must be wider than that one to get in, and takes its place. The cheap comparison comes
    // first, so most of the work of searching for duplicates is spared in long tables.
    void Add(std::string_view text) {
        constexpr std::size_t most = 20;
        double width = textWidth(text);
        if (kept.size() == most && width <= kept.front().first) return;
        if (std::ranges::find(kept, text, [](const auto& one) -> std::string_view { return one.second; }) !=
            kept.end())
            return;  // often repeated, it would leave no room for others
        if (kept.size() == most) Remove();
        kept.emplace_back(width, text);
        std::ranges::push_heap(kept, std::greater());
    }

    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (const auto& [width, text] : kept) texts.push_back(text);
        return texts;
    }

private:
    void Remove() {
        // pop_heap moves the narrowest to the end, where it can be removed.
        std::ranges::pop_heap(kept, std::greater());
        kept.pop_back();
    }

    std::vector<std::pair<double, std::string>> kept;  // the narrowest first
};

// Telephone numbers, accounts, dates and marks such as "F. 26, no. 2", which are hard to read in two lines.
bool isMostlyDigits(std::string_view line) {
    constexpr std::size_t longest = 42;
    // A letter beyond ASCII counts once, by its first byte. "F. 26, no. 2" has three digits and
    // three letters, which is just enough.
    const auto digits = std::ranges::count_if(line, [](char c) { return c >= '0' && c <= '9'; }),
               letters = std::ranges::count_if(line, [](char c) {
                   return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c & 0xc0) == 0xc0;
               });
    return line.size() <= longest && digits > 0 && digits >= letters;
}

class WidestPieces {
public:
    // A line that may not wrap counts whole as a word and as a part, so that the narrower widths
    // leave room for it too.
    void Add(std::string_view text, bool mayWrap) {
        while (!text.empty()) {
            const std::string_view line = takePiece(text, "\n");
            lines.Add(line);
            if (mayWrap && !isMostlyDigits(line))
                AddWords(line);
            else
                AddWhole(line);
        }
    }

    // Names are split at blanks even if they are mostly digits. A no-break space isn't among the
    // blanks, so what nameInLines has joined stays one word.
    void AddName(std::string_view name) {
        lines.Add(name);
        while (!name.empty()) words.Add(takePiece(name, blanks));
    }

    WidestTexts Texts() const {
        return {lines.Texts(), words.Texts(), parts.Texts(), addresses.Texts(), piecesOfAddresses.Texts()};
    }

private:
    static constexpr std::string_view blanks = " \t\n";

    static std::string_view takePiece(std::string_view& text, std::string_view separators) {
        const std::string_view piece = text.substr(0, text.find_first_of(separators));
        // The separator goes too, unless the text ends without one. Each call thus shortens a text
        // that isn't empty, and the loops of the callers come to an end.
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
        return piece;
    }

    void AddWhole(std::string_view line) {
        words.Add(line);
        parts.Add(line);
    }

    void AddWords(std::string_view line) {
        while (!line.empty()) {
            const std::string_view word = takePiece(line, blanks);
            // Long addresses are kept apart from the words, so that a caller can choose between
            // leaving them whole and breaking them.
            if (isLongAddress(word)) {
                AddAddress(word);
                continue;
            }
            words.Add(word);
            AddParts(word);
        }
    }

    void AddAddress(std::string_view word) {
        addresses.Add(word);
        while (!word.empty()) piecesOfAddresses.Add(takePieceOfAddress(word));
    }

    void AddParts(std::string_view word) {
        // "Smith-Miller" gives "Smith-" and "Miller", while "e-mail" stays whole because a small
        // letter follows. After a cut the search starts again in the rest.
        for (std::size_t hyphen = word.find('-'); hyphen != word.npos; hyphen = word.find('-', hyphen + 1)) {
            if (!isBetweenNames(word, hyphen)) continue;
            parts.Add(word.substr(0, hyphen + 1));
            word.remove_prefix(hyphen + 1);
            hyphen = 0;
        }
        parts.Add(word);
    }

    static bool isBetweenNames(std::string_view word, std::size_t hyphen) {
        // Without a character on both sides, the accesses below would leave the word.
        if (hyphen == 0 || hyphen + 1 == word.size()) return false;
        const char before = word[hyphen - 1], after = word[hyphen + 1];
        return ((before >= 'a' && before <= 'z') || (before & 0x80)) &&
               ((after >= 'A' && after <= 'Z') || (after & 0x80));
    }

    Widest lines, words, parts, addresses, piecesOfAddresses;
};

}  // namespace

WidestTexts widestTextsOf(const ExportTable& table, std::size_t column) {
    WidestPieces widest;
    const bool mayWrap = table.columns[column]->Type() == ValueType::text;
    for (std::size_t row : table.rows) widest.Add(table.ShownText(column, row), mayWrap);
    return widest.Texts();
}

static bool isShort(std::string_view part) {
    // Counts characters, not bytes: the following bytes of a UTF-8 character are skipped.
    constexpr std::ptrdiff_t longest = 2;
    return std::ranges::count_if(part, [](char c) { return (c & 0xc0) != 0x80; }) <= longest;
}

std::string nameInLines(std::string name) {
    const std::string_view text = name;
    const std::size_t blank = text.rfind(' ');
    // "Amount 2" is joined by a no-break space, but "No 2" stays as it is, since the word before
    // is short itself. The view isn't used after the replacement, which may move the text.
    if (blank != text.npos && isShort(text.substr(blank + 1)) && !isShort(text.substr(0, blank)))
        name.replace(blank, 1, "\u00a0");
    return name;
}

WidestTexts widestTextsIn(const std::string& name) {
    WidestPieces whole, parts;
    whole.AddName(nameInLines(name));
    // The breaks are put in as blanks, at which AddName then splits. The whole line is measured
    // without them.
    parts.AddName(nameWithBreaks(nameInLines(name), " "));
    return {whole.Texts().lines, parts.Texts().words, parts.Texts().words};
}

// The name, the widest text and the sampled texts stay without margins.
void ColumnNeed::AddMargins(double ofCell) {
    whole += ofCell;
    least += ofCell;
    ofParts += ofCell;
    withBrokenAddresses += ofCell;
    narrowest += ofCell;
    margins += ofCell;
}

double ColumnNeed::LostInLine() const {
    constexpr double ofLongestWord = 0.6;
    // If everything fits on one line at the least width, nothing wraps and nothing is lost.
    // Otherwise a whole of 50, a least of 12 and margins of 2 give 0.6 * 10 = 6.
    return whole > least ? ofLongestWord * (least - margins) : 0;
}

double ColumnNeed::UsualText() const {
    constexpr double ofLongest = 0.05;
    double squares = 0;
    for (const TextSize& text : texts) squares += text.Width() * text.Width();
    // The root of the mean square lets long texts weigh more than an average would. For 99 texts
    // of width 1 and one of 100, with a whole of 100, this is about 10 + 5 = 15. Without texts,
    // only the share of the whole remains.
    return ofLongest * whole + std::sqrt(squares / double(std::max<std::size_t>(texts.size(), 1)));
}

static TextSize sizeOf(std::string_view text, bool isBold, double letterSize) {
    // Starts without the default line. The loop adds at least one, even for an empty text, as
    // Width needs an element.
    TextSize size{{}};
    for (std::size_t end = 0; end != text.npos; text.remove_prefix(end == text.npos ? 0 : end + 1)) {
        end = text.find('\n');
        size.lines.push_back(textWidth(text.substr(0, end), isBold) * letterSize);
    }
    return size;
}

std::vector<TextSize> sizesOfSomeTexts(const ExportTable& table, std::size_t column, double letterSize,
                                       bool areBold) {
    constexpr std::size_t most = 300;
    const std::size_t count = std::min(table.rows.size(), most);
    std::vector<TextSize> sizes;
    for (std::size_t i = 0; i < count; i++) {
        // Spreads the sample evenly: of 900 rows it takes 0, 3, 6 and so on. Up to 300 rows are
        // all taken. The choice depends on the rows alone, so the sizes of different columns match
        // row by row.
        const std::size_t row = table.rows[i * table.rows.size() / count];
        sizes.push_back(sizeOf(table.ShownText(column, row), areBold, letterSize));
    }
    return sizes;
}

static double widestOf(const std::vector<std::string>& texts, bool areBold) {
    double widest = 0;
    for (const std::string& text : texts) widest = std::max(widest, textWidth(text, areBold));
    return widest;
}

ColumnNeed estimatedNeed(const ExportTable& table, std::size_t column, double letterSize,
                         const ObjectFormat& format) {
    // The name keeps the general letter size and is measured in bold; the format affects the
    // values only.
    const double size = format.fontSize && *format.fontSize > 0 ? double(*format.fontSize) : letterSize;
    const bool isBold = format.isBold == true;
    const WidestTexts texts = widestTextsOf(table, column),
                      name = widestTextsIn(table.columns[column]->Name());
    const double nameWidth = widestOf(name.lines, true) * letterSize;
    const double widestText = widestOf(texts.lines, isBold) * size;
    const double wordOfName = widestOf(name.words, true) * letterSize;
    const double word = std::max(wordOfName, widestOf(texts.words, isBold) * size),
                 address = widestOf(texts.addresses, isBold) * size;
    // Long addresses count whole in least and ofParts, and in pieces in withBrokenAddresses. The
    // narrowest width and the margins stay 0 here.
    return {.whole = std::max(nameWidth, widestText),
            .least = std::max(word, address),
            .texts = sizesOfSomeTexts(table, column, size, isBold),
            .name = nameWidth,
            .widestText = widestText,
            .ofParts = std::max({wordOfName, widestOf(texts.parts, isBold) * size, address}),
            .withBrokenAddresses = std::max(word, widestOf(texts.piecesOfAddresses, isBold) * size)};
}

}  // namespace reporting
