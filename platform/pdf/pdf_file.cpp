#include "platform/pdf/pdf_file.h"

#include <cairo/cairo-pdf.h>
#include <pango/pangocairo.h>

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <numbers>
#include <optional>
#include <stdexcept>
#include <tuple>
#include <vector>

#include "platform/libraries.h"

namespace platform {

namespace {

struct Pango {
#define PANGO_FUNCTION(name) decltype(&::name) name = nullptr;
#include "platform/pdf/pango_functions.inc"
#undef PANGO_FUNCTION
};

// One library brings the others.
const Pango* loadPango() {
    static const std::optional<Pango> functions = []() -> std::optional<Pango> {
        void* library = openLibrary("libpangocairo-1.0.so.0");  // never closed, as it keeps what fonts hold
        if (!library) return std::nullopt;
        Pango found;
        bool isComplete = true;
#define PANGO_FUNCTION(name)                                                           \
    found.name = reinterpret_cast<decltype(found.name)>(findFunction(library, #name)); \
    isComplete = isComplete && found.name;
#include "platform/pdf/pango_functions.inc"
#undef PANGO_FUNCTION
        return isComplete ? std::optional(found) : std::nullopt;
    }();
    return functions ? &*functions : nullptr;
}

constexpr double pointsOf(int pangoUnits) {
    return double(pangoUnits) / PANGO_SCALE;
}

constexpr int unitsOf(double points) {
    return int(points * PANGO_SCALE);
}

void takeColour(const Pango& pango, cairo_t* page, PdfColour colour) {
    constexpr double full = 255;
    pango.cairo_set_source_rgb(page, colour.red / full, colour.green / full, colour.blue / full);
}

// Cairo draws nothing more behind one of the numbers that never stand for a character: U+FDD0 to U+FDEF, and
// the last two of each plane.
std::string withoutNoncharacters(std::string_view text) {
    std::string shown(text);
    for (std::size_t place = 0; place + 2 < shown.size(); ++place) {
        constexpr unsigned char firstOfThree = 0xef;
        const auto first = static_cast<unsigned char>(shown[place]);
        if (first < firstOfThree) continue;
        const std::size_t length = first == firstOfThree ? 3 : 4;
        const std::string bytes = shown.substr(place, length);
        const bool endsPlane = (bytes.ends_with("\xbf\xbe") || bytes.ends_with("\xbf\xbf")) &&
                               (length == 3 || (bytes[1] & 0xf) == 0xf);
        const bool isReserved = bytes >= "\xef\xb7\x90" && bytes <= "\xef\xb7\xaf";
        if (endsPlane || isReserved) shown.replace(place, length, "\xef\xbf\xbd");
    }
    return shown;
}

// Pango lays out the rest of a paragraph anew for each of its lines, which takes minutes where it is long.
std::string inShortParagraphs(std::string text) {
    constexpr std::size_t longest = 10000;
    for (std::size_t start = 0; text.size() - start > longest;) {
        auto lastOf = [&](char c) {
            const std::size_t place = text.rfind(c, start + longest);
            return place == text.npos || place < start ? text.npos : place;
        };
        std::size_t end = lastOf('\n');
        if (end == text.npos) end = lastOf(' ');
        if (end == text.npos) {
            end = start + longest;
            while ((text[end] & 0xc0) == 0x80 && end > start + 1) --end;
            text.insert(end, 1, '\n');
        }
        text[end] = '\n';
        start = end + 1;
    }
    return text;
}

// Goes through the lines of a text.
class Lines {
public:
    Lines(const Pango& functions, PangoLayout* layout)
        : pango(functions), line(functions.pango_layout_get_iter(layout)) {}
    ~Lines() { pango.pango_layout_iter_free(line); }
    Lines(const Lines&) = delete;
    Lines& operator=(const Lines&) = delete;

    PangoRectangle Place() const {
        PangoRectangle place;
        pango.pango_layout_iter_get_line_extents(line, nullptr, &place);
        return place;
    }
    int Baseline() const { return pango.pango_layout_iter_get_baseline(line); }
    PangoLayoutLine* Line() const { return pango.pango_layout_iter_get_line_readonly(line); }
    bool Next() { return pango.pango_layout_iter_next_line(line); }

private:
    const Pango& pango;
    PangoLayoutIter* line;
};

// Shows numbers that follow each other at once, since Cairo needs long for each text.
class NumberGlyphs {
public:
    NumberGlyphs(const Pango& functions, cairo_t* shownOn) : pango(functions), page(shownOn) {}

    void Begin(PangoFont* numberFont, PdfColour numberColour) {
        if (numberFont != font || numberColour != colour) Flush();
        font = numberFont;
        colour = numberColour;
    }
    void Add(char letter, const cairo_glyph_t& glyph) {
        letters += letter;
        glyphs.push_back(glyph);
    }
    void Flush() {
        if (glyphs.empty()) return;
        takeColour(pango, page, colour);
        pango.cairo_set_scaled_font(
            page, pango.pango_cairo_font_get_scaled_font(reinterpret_cast<PangoCairoFont*>(font)));
        clusters.resize(std::max(clusters.size(), glyphs.size()), {.num_bytes = 1, .num_glyphs = 1});
        const int count = int(glyphs.size());
        pango.cairo_show_text_glyphs(page, letters.data(), count, glyphs.data(), count, clusters.data(),
                                     count, cairo_text_cluster_flags_t{});
        letters.clear();
        glyphs.clear();
    }

private:
    const Pango& pango;
    cairo_t* page;
    PangoFont* font = nullptr;
    PdfColour colour;
    std::string letters;
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;  // one letter is one glyph
};

// The letters of numbers and dates in a font. They stand beside each other without regard to their
// neighbours, so Pango lays out each of them once, and not a million numbers.
class NumberFont {
public:
    NumberFont(const Pango& functions, PangoLayout* layout) : pango(functions) {
        for (char letter : std::string_view("0123456789.,-+:/%")) {
            pango.pango_layout_set_text(layout, &letter, 1);
            const Lines lines(pango, layout);
            const GSList* runs = lines.Line()->runs;
            if (!runs || runs->next) continue;
            const auto* run = static_cast<const PangoLayoutRun*>(runs->data);
            if (!font) {
                font = run->item->analysis.font;
                (pango.g_object_ref)(font);  // in brackets, as it is a macro too
                height = pointsOf(lines.Place().height);
                baseline = pointsOf(lines.Baseline());
            }
            const PangoGlyphInfo& glyph = run->glyphs->glyphs[0];
            const bool isUsual = run->glyphs->num_glyphs == 1 && run->item->analysis.font == font &&
                                 !(glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG);
            if (isUsual) letters[std::size_t(letter)] = {glyph.glyph, pointsOf(glyph.geometry.width)};
        }
    }

    ~NumberFont() {
        if (font) pango.g_object_unref(font);
    }
    NumberFont(const NumberFont&) = delete;
    NumberFont& operator=(const NumberFont&) = delete;

    // Nothing: other letters are in it.
    std::optional<double> WidthOf(std::string_view text) const {
        double width = 0;
        for (char c : text) {
            if ((c & 0x80) || letters[std::size_t(c)].width == 0) return std::nullopt;
            width += letters[std::size_t(c)].width;
        }
        return text.empty() ? std::nullopt : std::optional(width);
    }

    void Show(std::string_view text, double left, double top, PdfColour colour, NumberGlyphs& shown) const {
        shown.Begin(font, colour);
        for (char c : text) {
            shown.Add(c, {letters[std::size_t(c)].glyph, left, top + baseline});
            left += letters[std::size_t(c)].width;
        }
    }

    double Height() const { return height; }

private:
    struct Letter {
        unsigned long glyph = 0;
        double width = 0;
    };
    const Pango& pango;
    std::array<Letter, 128> letters{};
    PangoFont* font = nullptr;
    double height = 0, baseline = 0;
};

class PangoText : public PdfText {
public:
    PangoText(const Pango& functions, cairo_t* measuredOn, cairo_t* shownOn, NumberGlyphs& shownNumbers,
              const PdfTextStyle& style)
        : pango(functions),
          page(shownOn),
          layout(functions.pango_cairo_create_layout(measuredOn)),
          colour(style.colour),
          alignment(style.alignment),
          numbers(shownNumbers) {
        // Else letters stand unevenly, and readers find blanks within words.
        pango.pango_context_set_round_glyph_positions(pango.pango_layout_get_context(layout), false);
        TakeFont(style);
        TakeLines(style);
        KeepLinesApart(style.size);
        constexpr PangoAlignment alignments[] = {PANGO_ALIGN_LEFT, PANGO_ALIGN_CENTER, PANGO_ALIGN_RIGHT,
                                                 PANGO_ALIGN_LEFT};
        pango.pango_layout_set_alignment(layout, alignments[int(style.alignment)]);
        pango.pango_layout_set_justify(layout, style.alignment == PdfAlignment::justified);
        pango.pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
        if (!style.isUnderlined && !style.isStruckOut) numberFont.emplace(pango, layout);
    }
    ~PangoText() override {
        numbers.Flush();  // while their font is there
        pango.g_object_unref(layout);
    }
    PangoText(const PangoText&) = delete;
    PangoText& operator=(const PangoText&) = delete;

    void Wrap(double width) override {
        room = width;
        pango.pango_layout_set_width(layout, unitsOf(width));
    }
    void Set(std::string_view text) override {
        numberWidth = numberFont ? numberFont->WidthOf(text) : std::nullopt;
        if (numberWidth > room) numberWidth.reset();
        if (numberWidth) {
            number = text;
            return;
        }
        const std::string shown = inShortParagraphs(withoutNoncharacters(text));
        if (shown == pango.pango_layout_get_text(layout)) return;  // it would be laid out anew
        pango.pango_layout_set_text(layout, shown.data(), int(shown.size()));
    }
    double Width() const override { return numberWidth ? *numberWidth : pointsOf(Size().width); }
    double Height(int firstLine) const override {
        if (numberWidth) return numberFont->Height();
        return pointsOf(Size().height - (firstLine > 0 ? TopOf(firstLine) : 0));
    }
    bool HasUnknownLetters() const override {
        return !numberWidth && pango.pango_layout_get_unknown_glyphs_count(layout) > 0;
    }
    int Show(double left, double top, double height, int firstLine) override;
    void ShowUpright(double left, double bottom) override;

private:
    void TakeFont(const PdfTextStyle& style) {
        PangoFontDescription* font = pango.pango_font_description_new();
        pango.pango_font_description_set_family(font, style.font.c_str());
        pango.pango_font_description_set_absolute_size(font, unitsOf(style.size));
        if (style.isBold) pango.pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
        if (style.isItalic) pango.pango_font_description_set_style(font, PANGO_STYLE_ITALIC);
        pango.pango_layout_set_font_description(layout, font);
        pango.pango_font_description_free(font);
    }

    void TakeLines(const PdfTextStyle& style) {
        PangoAttrList* lines = pango.pango_attr_list_new();
        // A hyphen in a broken word would look like one of the value.
        pango.pango_attr_list_insert(lines, pango.pango_attr_insert_hyphens_new(false));
        if (style.isUnderlined)
            pango.pango_attr_list_insert(lines, pango.pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
        if (style.isStruckOut) pango.pango_attr_list_insert(lines, pango.pango_attr_strikethrough_new(true));
        pango.pango_layout_set_attributes(layout, lines);
        pango.pango_attr_list_unref(lines);
    }

    // In some fonts, the letters of one line nearly touch those of the next.
    void KeepLinesApart(double letterSize) {
        constexpr double lineHeight = 1.15;
        pango.pango_layout_set_text(layout, "0", 1);
        pango.pango_layout_set_spacing(layout, std::max(unitsOf(lineHeight * letterSize) - Size().height, 0));
    }

    int TopOf(int number) const;
    PangoRectangle Size() const {
        PangoRectangle size{};
        pango.pango_layout_get_size(layout, &size.width, &size.height);
        return size;
    }

    const Pango& pango;
    cairo_t* page;
    PangoLayout* layout;
    PdfColour colour;
    PdfAlignment alignment;
    double room = std::numeric_limits<double>::infinity();

    NumberGlyphs& numbers;
    std::optional<NumberFont> numberFont;
    std::string number;
    std::optional<double> numberWidth;  // nothing: the layout has the text
};

int PangoText::TopOf(int number) const {
    Lines lines(pango, layout);
    while (number-- > 0) lines.Next();
    return lines.Place().y;
}

int PangoText::Show(double left, double top, double height, int firstLine) {
    constexpr double rounding = 0.01;
    if (numberWidth) {
        const double rest = room - *numberWidth, shift = alignment == PdfAlignment::right    ? rest
                                                         : alignment == PdfAlignment::centre ? rest / 2
                                                                                             : 0;
        numberFont->Show(number, left + shift, top, colour, numbers);
        return 0;
    }
    numbers.Flush();
    takeColour(pango, page, colour);
    Lines lines(pango, layout);
    for (int skipped = 0; skipped < firstLine; ++skipped) lines.Next();
    int start = lines.Place().y, number = firstLine;
    do {
        PangoRectangle place = lines.Place();
        if (number > firstLine && pointsOf(place.y + place.height - start) > height + rounding) return number;
        pango.cairo_move_to(page, left + pointsOf(place.x), top + pointsOf(lines.Baseline() - start));
        pango.pango_cairo_show_layout_line(page, lines.Line());
        ++number;
    } while (lines.Next());
    return 0;
}

void PangoText::ShowUpright(double left, double bottom) {
    numbers.Flush();
    pango.cairo_save(page);
    pango.cairo_translate(page, left, bottom);
    pango.cairo_rotate(page, -std::numbers::pi / 2);
    Show(0, 0, Height(0), 0);
    numbers.Flush();
    pango.cairo_restore(page);
}

struct StraightLine {
    bool isUpright;
    double place, start, end;  // the place is what all its points have in common

    auto operator<=>(const StraightLine&) const = default;
};

// Borders of cells go on in those of their neighbours, or are the same.
void joinLines(std::vector<StraightLine>& lines) {
    std::ranges::sort(lines);
    std::size_t count = 0;
    for (const StraightLine& line : lines) {
        StraightLine* last = count > 0 ? &lines[count - 1] : nullptr;
        if (last && last->isUpright == line.isUpright && last->place == line.place && line.start <= last->end)
            last->end = std::max(last->end, line.end);
        else
            lines[count++] = line;
    }
    lines.resize(count);
}

class CairoPdfFile : public PdfFile {
public:
    CairoPdfFile(const Pango& functions, std::ostream& file, const std::string& title)
        : pango(functions), output(file) {
        constexpr double anySize = 1;  // each page has its own
        surface = pango.cairo_pdf_surface_create_for_stream(Write, this, anySize, anySize);
        pango.cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, title.c_str());
        page = pango.cairo_create(surface);
        unscaled = pango.cairo_create(surface);
        numbers.emplace(pango, page);
    }
    ~CairoPdfFile() override {
        pango.cairo_destroy(unscaled);
        pango.cairo_destroy(page);
        pango.cairo_surface_destroy(surface);
    }
    CairoPdfFile(const CairoPdfFile&) = delete;
    CairoPdfFile& operator=(const CairoPdfFile&) = delete;

    void BeginPage(double width, double height, double zoom) override {
        pango.cairo_pdf_surface_set_size(surface, width, height);
        pango.cairo_save(page);  // without fonts, which Cairo would show with the zoom of the page before
        pango.cairo_scale(page, zoom, zoom);
    }
    void EndPage() override {
        numbers->Flush();
        ShowLines();
        pango.cairo_show_page(page);
        pango.cairo_restore(page);
        CheckStatus();
    }
    void Finish() override {
        pango.cairo_surface_finish(surface);
        CheckStatus();
    }

    std::unique_ptr<PdfText> MakeText(const PdfTextStyle& style) override {
        return std::make_unique<PangoText>(pango, unscaled, page, *numbers, style);
    }
    void Fill(const PdfBox& box, PdfColour colour) override {
        takeColour(pango, page, colour);
        pango.cairo_rectangle(page, box.left, box.top, box.width, box.height);
        pango.cairo_fill(page);
    }
    void DrawLine(double fromX, double fromY, double toX, double toY, double width, PdfColour colour,
                  double dash) override {
        bool isUpright = fromX == toX;
        linesByPen[{width, dash, colour.red, colour.green, colour.blue}].push_back(
            isUpright ? StraightLine{true, fromX, fromY, toY} : StraightLine{false, fromY, fromX, toX});
    }

private:
    using Pen = std::tuple<double, double, std::uint8_t, std::uint8_t, std::uint8_t>;

    // All lines of a page are shown at its end, since Cairo needs long for each stroke: thick ones on top.
    void ShowLines() {
        for (auto& [pen, lines] : linesByPen) {
            const auto& [width, dash, red, green, blue] = pen;
            takeColour(pango, page, {red, green, blue});
            pango.cairo_set_line_width(page, width);
            pango.cairo_set_dash(page, &dash, dash > 0 ? 1 : 0, 0);
            joinLines(lines);
            for (const auto& [isUpright, place, start, end] : lines) {
                pango.cairo_move_to(page, isUpright ? place : start, isUpright ? start : place);
                pango.cairo_line_to(page, isUpright ? place : end, isUpright ? end : place);
            }
            pango.cairo_stroke(page);
        }
        linesByPen.clear();
    }

    // Called through C, which no exception may cross: the stream throws later.
    static cairo_status_t Write(void* file, const unsigned char* bytes, unsigned int count) {
        std::streambuf* buffer = static_cast<CairoPdfFile*>(file)->output.rdbuf();
        bool isWritten = buffer->sputn(reinterpret_cast<const char*>(bytes), count) == count;
        return isWritten ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
    }

    void CheckStatus() {
        cairo_status_t status = pango.cairo_surface_status(surface);
        if (status == CAIRO_STATUS_SUCCESS) status = pango.cairo_status(page);  // it draws nothing more
        if (status == CAIRO_STATUS_WRITE_ERROR) output.setstate(std::ios::badbit);
        if (status != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error(
                "The PDF file can't be written: " + std::string(pango.cairo_status_to_string(status)) + ".");
    }

    const Pango& pango;
    std::ostream& output;
    cairo_surface_t* surface = nullptr;
    cairo_t* page = nullptr;
    cairo_t* unscaled = nullptr;  // measures texts, which otherwise keep the zoom of the page before
    std::optional<NumberGlyphs> numbers;
    std::map<Pen, std::vector<StraightLine>> linesByPen;
};

}  // namespace

std::unique_ptr<PdfFile> PdfFile::Create(std::ostream& output, const std::string& title) {
    const Pango* pango = loadPango();
    return pango ? std::make_unique<CairoPdfFile>(*pango, output, title) : nullptr;
}

}  // namespace platform
