#include "platform/pdf/pdf_file.h"

#include <cairo/cairo-pdf.h>
#include <pango/pangocairo.h>

#include <map>
#include <optional>
#include <stdexcept>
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

// The first character of a text in UTF-8.
struct Character {
    explicit Character(std::string_view text) : bytes(text.substr(0, 1)) {
        const auto first = static_cast<unsigned char>(text.front());
        number = first < 0x80 ? first : first < 0xe0 ? first & 0x1f : first < 0xf0 ? first & 0xf : first & 7;
        for (std::size_t i = 1; i < text.size() && (text[i] & 0xc0) == 0x80; i++) {
            number = number << 6 | (text[i] & 0x3f);
            bytes = text.substr(0, i + 1);
        }
    }

    // Cairo draws nothing more behind such a number.
    bool IsReserved() const { return (number & 0xfffe) == 0xfffe || (number >= 0xfdd0 && number <= 0xfdef); }

    std::string_view bytes;
    char32_t number;
};

std::string withoutReserved(std::string_view text) {
    std::string shown;
    while (!text.empty()) {
        const Character next(text);
        shown += next.IsReserved() ? "\ufffd" : next.bytes;
        text.remove_prefix(next.bytes.size());
    }
    return shown;
}

// Shows letters of the same font and colour at once, since Cairo needs long for each text.
class Glyphs {
public:
    Glyphs(const Pango& functions, cairo_t* shownOn) : pango(functions), page(shownOn) {}

    void Begin(PangoFont* nextFont, PdfColour nextColour) {
        if (nextFont != font || nextColour != colour) Flush();
        font = nextFont;
        colour = nextColour;
    }
    void Add(std::string_view letter, const cairo_glyph_t& glyph) {
        letters += letter;
        glyphs.push_back(glyph);
        clusters.push_back({.num_bytes = int(letter.size()), .num_glyphs = 1});
    }
    void Flush() {
        if (glyphs.empty()) return;
        takeColour(pango, page, colour);
        pango.cairo_set_scaled_font(
            page, pango.pango_cairo_font_get_scaled_font(reinterpret_cast<PangoCairoFont*>(font)));
        pango.cairo_show_text_glyphs(page, letters.data(), int(letters.size()), glyphs.data(),
                                     int(glyphs.size()), clusters.data(), int(clusters.size()),
                                     cairo_text_cluster_flags_t{});
        letters.clear();
        glyphs.clear();
        clusters.clear();
    }

private:
    const Pango& pango;
    cairo_t* page;
    PangoFont* font = nullptr;
    PdfColour colour;
    std::string letters;
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;
};

class PangoText : public PdfText {
public:
    PangoText(const Pango& functions, cairo_t* shownOn, Glyphs& shownGlyphs, const PdfTextStyle& textStyle)
        : pango(functions),
          page(shownOn),
          glyphs(shownGlyphs),
          style(textStyle),
          layout(functions.pango_cairo_create_layout(shownOn)) {
        // Else letters stand unevenly, and readers find blanks within words.
        pango.pango_context_set_round_glyph_positions(pango.pango_layout_get_context(layout), false);
        TakeFont();
        TakeLines();
        constexpr PangoAlignment alignments[] = {PANGO_ALIGN_LEFT, PANGO_ALIGN_CENTER, PANGO_ALIGN_RIGHT,
                                                 PANGO_ALIGN_LEFT};
        pango.pango_layout_set_alignment(layout, alignments[int(style.alignment)]);
        pango.pango_layout_set_justify(layout, style.alignment == PdfAlignment::justified);
        pango.pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
        Find(Character("0"));  // which has the usual font
    }
    ~PangoText() override {
        glyphs.Flush();  // while their font is there
        if (font) pango.g_object_unref(font);
        pango.g_object_unref(layout);
    }
    PangoText(const PangoText&) = delete;
    PangoText& operator=(const PangoText&) = delete;

    double WidthOf(std::string_view text) override;
    std::size_t Set(std::string_view text, double width) override;
    double LineHeight() const override { return lineHeight * style.size; }
    void ShowLine(std::size_t line, double left, double top) override;
    bool HasUnknownLetters() const override {
        return !isPlain && pango.pango_layout_get_unknown_glyphs_count(layout) > 0;
    }

private:
    static constexpr double lineHeight = 1.15, baseline = 0.92;  // in letters' heights

    // A letter that looks the same beside any other, as in Latin, Greek and Cyrillic. Pango finds each of
    // them once, and not a million texts.
    struct Letter {
        enum { unknown, plain, other } kind = unknown;
        unsigned long glyph = 0;
        double width = 0;
    };
    struct Line {
        PangoLayoutLine* content;
        double left;
    };

    void TakeFont();
    void TakeLines();
    const Letter& Find(const Character& character);
    Letter LookUp(const Character& character);
    std::optional<double> PlainWidth(std::string_view text);
    void LayOut(std::string_view text, int width);

    const Pango& pango;
    cairo_t* page;
    Glyphs& glyphs;
    const PdfTextStyle style;
    PangoLayout* layout;
    PangoFont* font = nullptr;  // of plain letters
    std::vector<Letter> letters;

    bool isPlain = false;
    std::string plainText;
    double plainLeft = 0;
    std::vector<Line> lines;  // of any other text
};

void PangoText::TakeFont() {
    PangoFontDescription* description = pango.pango_font_description_new();
    pango.pango_font_description_set_family(description, style.font.c_str());
    pango.pango_font_description_set_absolute_size(description, unitsOf(style.size));
    if (style.isBold) pango.pango_font_description_set_weight(description, PANGO_WEIGHT_BOLD);
    if (style.isItalic) pango.pango_font_description_set_style(description, PANGO_STYLE_ITALIC);
    pango.pango_layout_set_font_description(layout, description);
    pango.pango_font_description_free(description);
}

void PangoText::TakeLines() {
    PangoAttrList* attributes = pango.pango_attr_list_new();
    // A hyphen in a broken word would look like one of the value.
    pango.pango_attr_list_insert(attributes, pango.pango_attr_insert_hyphens_new(false));
    if (style.isUnderlined)
        pango.pango_attr_list_insert(attributes, pango.pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
    if (style.isStruckOut) pango.pango_attr_list_insert(attributes, pango.pango_attr_strikethrough_new(true));
    pango.pango_layout_set_attributes(layout, attributes);
    pango.pango_attr_list_unref(attributes);
}

PangoText::Letter PangoText::LookUp(const Character& character) {
    LayOut(character.bytes, -1);
    const GSList* runs = lines.front().content->runs;
    if (!runs || runs->next) return {Letter::other};
    const auto* run = static_cast<const PangoLayoutRun*>(runs->data);
    const PangoAnalysis& analysis = run->item->analysis;
    const PangoGlyphInfo& glyph = run->glyphs->glyphs[0];
    if (!font) font = static_cast<PangoFont*>((pango.g_object_ref)(analysis.font));  // it is a macro too
    const bool hasPlainScript =
        analysis.script == G_UNICODE_SCRIPT_COMMON || analysis.script == G_UNICODE_SCRIPT_LATIN ||
        analysis.script == G_UNICODE_SCRIPT_GREEK || analysis.script == G_UNICODE_SCRIPT_CYRILLIC;
    const bool isPlainLetter = hasPlainScript && analysis.font == font && run->glyphs->num_glyphs == 1 &&
                               glyph.glyph != PANGO_GLYPH_EMPTY && !(glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG);
    if (!isPlainLetter) return {Letter::other};
    return {Letter::plain, glyph.glyph, pointsOf(glyph.geometry.width)};
}

const PangoText::Letter& PangoText::Find(const Character& character) {
    if (character.number >= letters.size()) letters.resize(character.number + 1);
    Letter& letter = letters[character.number];
    if (letter.kind == Letter::unknown) letter = LookUp(character);
    return letter;
}

// Nothing: Pango has to lay it out.
std::optional<double> PangoText::PlainWidth(std::string_view text) {
    constexpr char32_t mostKept = 0x2100;  // signs such as "€" are the last before it
    if (style.isUnderlined || style.isStruckOut) return std::nullopt;
    double width = 0;
    while (!text.empty()) {
        const Character next(text);
        if (next.number >= mostKept) return std::nullopt;
        const Letter& letter = Find(next);
        if (letter.kind != Letter::plain) return std::nullopt;
        width += letter.width;
        text.remove_prefix(next.bytes.size());
    }
    return width;
}

void PangoText::LayOut(std::string_view text, int width) {
    const std::string shown = withoutReserved(text);
    pango.pango_layout_set_width(layout, width);
    pango.pango_layout_set_text(layout, shown.data(), int(shown.size()));
    lines.clear();
    PangoLayoutIter* line = pango.pango_layout_get_iter(layout);
    do {
        PangoRectangle place;
        pango.pango_layout_iter_get_line_extents(line, nullptr, &place);
        lines.push_back({pango.pango_layout_iter_get_line_readonly(line), pointsOf(place.x)});
    } while (pango.pango_layout_iter_next_line(line));
    pango.pango_layout_iter_free(line);
}

double PangoText::WidthOf(std::string_view text) {
    if (const std::optional<double> width = PlainWidth(text)) return *width;
    LayOut(text, -1);
    int width = 0;
    pango.pango_layout_get_size(layout, &width, nullptr);
    return pointsOf(width);
}

std::size_t PangoText::Set(std::string_view text, double width) {
    constexpr double rounding = 0.1;  // so that what fits exactly doesn't wrap
    const std::optional<double> plainWidth = PlainWidth(text);
    isPlain = plainWidth && *plainWidth <= width + rounding;
    if (!isPlain) {
        LayOut(text, unitsOf(width + rounding));
        return lines.size();
    }
    plainText = text;
    plainLeft = style.alignment == PdfAlignment::right    ? width - *plainWidth
                : style.alignment == PdfAlignment::centre ? (width - *plainWidth) / 2
                                                          : 0;
    return 1;
}

void PangoText::ShowLine(std::size_t line, double left, double top) {
    const double bottom = top + baseline * style.size;
    if (!isPlain) {
        glyphs.Flush();
        takeColour(pango, page, style.colour);
        pango.cairo_move_to(page, left + lines[line].left, bottom);
        return pango.pango_cairo_show_layout_line(page, lines[line].content);
    }
    glyphs.Begin(font, style.colour);
    left += plainLeft;
    for (std::string_view rest = plainText; !rest.empty();) {
        const Character next(rest);
        const Letter& letter = letters[next.number];
        glyphs.Add(next.bytes, {letter.glyph, left, bottom});
        left += letter.width;
        rest.remove_prefix(next.bytes.size());
    }
}

class CairoPdfFile : public PdfFile {
public:
    CairoPdfFile(const Pango& functions, std::ostream& file, const std::string& title)
        : pango(functions), output(file) {
        constexpr double anySize = 1;  // each page has its own
        surface = pango.cairo_pdf_surface_create_for_stream(Write, this, anySize, anySize);
        pango.cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, title.c_str());
        page = pango.cairo_create(surface);
        glyphs.emplace(pango, page);
    }
    ~CairoPdfFile() override {
        pango.cairo_destroy(page);
        pango.cairo_surface_destroy(surface);
    }
    CairoPdfFile(const CairoPdfFile&) = delete;
    CairoPdfFile& operator=(const CairoPdfFile&) = delete;

    void BeginPage(double width, double height) override {
        pango.cairo_pdf_surface_set_size(surface, width, height);
    }
    void EndPage() override {
        glyphs->Flush();
        ShowLines();
        pango.cairo_show_page(page);
        CheckStatus();
    }
    void Finish() override {
        pango.cairo_surface_finish(surface);
        CheckStatus();
    }

    std::unique_ptr<PdfText> MakeText(const PdfTextStyle& style) override {
        return std::make_unique<PangoText>(pango, page, *glyphs, style);
    }
    void Fill(double left, double top, double width, double height, PdfColour colour) override {
        takeColour(pango, page, colour);
        pango.cairo_rectangle(page, left, top, width, height);
        pango.cairo_fill(page);
    }
    void DrawLine(double fromX, double fromY, double toX, double toY, const PdfPen& pen) override {
        lines[pen].push_back({fromX, fromY, toX, toY});
    }

private:
    struct Line {
        double fromX, fromY, toX, toY;
    };

    // Cairo needs long for each stroke. Thick ones lie on top.
    void ShowLines() {
        for (const auto& [pen, ofPen] : lines) {
            takeColour(pango, page, pen.colour);
            pango.cairo_set_line_width(page, pen.width);
            pango.cairo_set_dash(page, &pen.dash, pen.dash > 0 ? 1 : 0, 0);
            for (const Line& line : ofPen) {
                pango.cairo_move_to(page, line.fromX, line.fromY);
                pango.cairo_line_to(page, line.toX, line.toY);
            }
            pango.cairo_stroke(page);
        }
        lines.clear();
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
    std::optional<Glyphs> glyphs;
    std::map<PdfPen, std::vector<Line>> lines;
};

}  // namespace

std::unique_ptr<PdfFile> PdfFile::Create(std::ostream& output, const std::string& title) {
    const Pango* pango = loadPango();
    return pango ? std::make_unique<CairoPdfFile>(*pango, output, title) : nullptr;
}

}  // namespace platform
