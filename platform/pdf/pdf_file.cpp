/*
 * Writes PDF pages with Cairo, with two ways to show text: plain characters come from a table of
 * measured glyphs, and everything else is laid out by Pango. The texts of a file share its page
 * and one glyph buffer, which gathers glyphs until the font or colour changes. Fills are painted
 * at once, while ruled lines are kept until EndPage, which flushes the glyphs, strokes the lines
 * over them and emits the page. A page takes BeginPage, its drawing and EndPage, and Finish
 * completes the file after the last one.
 */
#include "platform/pdf/pdf_file.h"

#include <cairo/cairo-pdf.h>
#include <pango/pangocairo.h>

#include <map>
#include <optional>
#include <stdexcept>
#include <vector>

#include "platform/utf8.h"

namespace platform {

namespace {

constexpr double pointsOf(int pangoUnits) {
    return double(pangoUnits) / PANGO_SCALE;
}

// Cuts off fractions of a unit: with 1024 units to a point, 10.1 points are 10342.4 and become
// 10342.
constexpr int unitsOf(double points) {
    return int(points * PANGO_SCALE);
}

void setColour(cairo_t* page, PdfColour colour) {
    constexpr double full = 255;
    cairo_set_source_rgb(page, colour.red / full, colour.green / full, colour.blue / full);
}

// The first character of a text in UTF-8.
struct Character {
    // takeCharacter shortens `text` to what follows the character, and cutting that many bytes off
    // the full view leaves the character alone. For "éa", 1 of 3 bytes remains, so `bytes` keeps
    // 2.
    explicit Character(std::string_view text) : bytes(text), number(takeCharacter(text)) {
        bytes.remove_suffix(text.size());
    }

    // Cairo 1.16 stops drawing at these characters.
    bool IsNoncharacter() const {
        // The mask ignores the plane and the lowest bit, so it finds the last two numbers of a
        // plane, such as U+FFFE and U+1FFFF.
        return (number & 0xfffe) == 0xfffe || (number >= 0xfdd0 && number <= 0xfdef);
    }

    // Has to stay declared before `number`: members are initialised in this order, and `bytes`
    // needs the text before takeCharacter shortens it.
    std::string_view bytes;
    char32_t number;
};

std::string withoutNoncharacters(std::string_view text) {
    std::string shown;
    while (!text.empty()) {
        const Character next(text);
        shown += next.IsNoncharacter() ? "\ufffd" : next.bytes;
        text.remove_prefix(next.bytes.size());
    }
    return shown;
}

// Collects glyphs of the same font and colour, as each call of Cairo takes long.
class GlyphBuffer {
public:
    explicit GlyphBuffer(cairo_t* shownOn) : page(shownOn) {}

    void Begin(PangoFont* nextFont, PdfColour nextColour) {
        // The waiting glyphs belong to the old font and colour, so they are drawn before these are
        // replaced.
        if (nextFont != font || nextColour != colour) Flush();
        font = nextFont;
        colour = nextColour;
    }
    void Add(std::string_view character, const cairo_glyph_t& glyph) {
        text += character;
        glyphs.push_back(glyph);
        // Ties the bytes of one character to its glyph, so that a reader of the PDF can search and
        // copy the text. The clusters together have to cover exactly the text and the glyphs.
        clusters.push_back({.num_bytes = int(character.size()), .num_glyphs = 1});
    }
    void Flush() {
        // Also covers the time before the first Begin, when there is no font yet.
        if (glyphs.empty()) return;
        setColour(page, colour);
        cairo_set_scaled_font(page,
                              pango_cairo_font_get_scaled_font(reinterpret_cast<PangoCairoFont*>(font)));
        cairo_show_text_glyphs(page, text.data(), int(text.size()), glyphs.data(), int(glyphs.size()),
                               clusters.data(), int(clusters.size()), cairo_text_cluster_flags_t{});
        text.clear();
        glyphs.clear();
        clusters.clear();
    }

private:
    cairo_t* page;
    // Borrowed: the PangoText that passed it holds the reference, and flushes before giving it up.
    PangoFont* font = nullptr;
    PdfColour colour;
    std::string text;
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;
};

// Set chooses between the two ways of drawing and ShowLine follows that choice. WidthOf may
// replace the layout and its lines, so it mustn't come between Set and the ShowLine calls for a
// text that isn't plain.
class PangoText : public PdfText {
public:
    PangoText(cairo_t* shownOn, GlyphBuffer& shownGlyphs, const PdfTextStyle& textStyle)
        : page(shownOn), glyphs(shownGlyphs), style(textStyle), layout(pango_cairo_create_layout(shownOn)) {
        // Glyphs at whole pixels are spaced unevenly, and text search finds spaces within words.
        pango_context_set_round_glyph_positions(pango_layout_get_context(layout), false);
        SetFont();
        SetAttributes();
        // Indexed by PdfAlignment, so the order has to match that enum. Justified text is aligned
        // left, which shows in lines that aren't stretched.
        constexpr PangoAlignment alignments[] = {PANGO_ALIGN_LEFT, PANGO_ALIGN_CENTER, PANGO_ALIGN_RIGHT,
                                                 PANGO_ALIGN_LEFT};
        pango_layout_set_alignment(layout, alignments[int(style.alignment)]);
        pango_layout_set_justify(layout, style.alignment == PdfAlignment::justified);
        pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
        // LookUp keeps the font of the first character that it finds in a single run, and
        // characters that need another font don't count as plain.
        Find(Character("0"));  // sets the font of plain characters
    }
    ~PangoText() override {
        glyphs.Flush();  // they refer to the font
        if (font) g_object_unref(font);
        g_object_unref(layout);
    }
    PangoText(const PangoText&) = delete;
    PangoText& operator=(const PangoText&) = delete;

    double WidthOf(std::string_view text) override;
    std::size_t Set(std::string_view text, double width) override;
    double LineHeight() const override { return lineHeight * style.size; }
    void ShowLine(std::size_t line, double left, double top) override;
    // Plain text can't lack glyphs, since LookUp rejects unknown ones. Otherwise this asks about
    // the current layout, so it belongs after Set.
    bool HasMissingGlyphs() const override {
        return !isPlain && pango_layout_get_unknown_glyphs_count(layout) > 0;
    }

private:
    // At size 10, lines are 11.5 points apart and the baseline lies 9.2 below the top.
    static constexpr double lineHeight = 1.15, baseline = 0.92;  // for a font size of 1

    // Texts on one line that consist of plain characters alone are drawn from a table of glyphs, without
    // Pango's layout: in Latin, Greek and Cyrillic, a glyph doesn't depend on its neighbours.
    struct CharacterGlyph {
        // `unknown` has to be the default, as Find recognises the new entries of a grown table by
        // it.
        enum { unknown, plain, other } kind = unknown;
        unsigned long glyph = 0;
        double width = 0;
    };
    struct Line {
        // Borrowed from the layout, and of no use once the layout gets another text.
        PangoLayoutLine* content;
        double left;
    };

    void SetFont();
    void SetAttributes();
    const CharacterGlyph& Find(const Character& character);
    CharacterGlyph LookUp(const Character& character);
    std::optional<double> PlainWidth(std::string_view text);
    void LayOut(std::string_view text, int width);

    cairo_t* page;
    GlyphBuffer& glyphs;
    const PdfTextStyle style;
    PangoLayout* layout;
    PangoFont* font = nullptr;          // of plain characters
    std::vector<CharacterGlyph> known;  // by the numbers of the characters

    bool isPlain = false;
    std::string plainText;
    double plainLeft = 0;
    std::vector<Line> lines;  // of a text that Pango has laid out
};

void PangoText::SetFont() {
    PangoFontDescription* description = pango_font_description_new();
    pango_font_description_set_family(description, style.font.c_str());
    // An absolute size isn't scaled by a resolution, so points of the style are points on the
    // page.
    pango_font_description_set_absolute_size(description, unitsOf(style.size));
    if (style.isBold) pango_font_description_set_weight(description, PANGO_WEIGHT_BOLD);
    if (style.isItalic) pango_font_description_set_style(description, PANGO_STYLE_ITALIC);
    pango_layout_set_font_description(layout, description);
    pango_font_description_free(description);
}

void PangoText::SetAttributes() {
    PangoAttrList* attributes = pango_attr_list_new();
    // A hyphen at the end of a line would look like a part of the value.
    pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(false));
    if (style.isUnderlined)
        pango_attr_list_insert(attributes, pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
    if (style.isStruckOut) pango_attr_list_insert(attributes, pango_attr_strikethrough_new(true));
    pango_layout_set_attributes(layout, attributes);
    // The layout has its own reference to the list, which in turn owns the attributes.
    pango_attr_list_unref(attributes);
}

// Lays out the character by itself and judges whether its glyph can be drawn without Pango. This
// overwrites the layout and `lines`, so Set calls LayOut only after PlainWidth is through with its
// lookups.
PangoText::CharacterGlyph PangoText::LookUp(const Character& character) {
    LayOut(character.bytes, -1);
    const GSList* runs = lines.front().content->runs;
    // A line break leaves the first line without a run, so a text that contains one goes to Pango.
    if (!runs || runs->next) return {CharacterGlyph::other};
    const auto* run = static_cast<const PangoLayoutRun*>(runs->data);
    const PangoAnalysis& analysis = run->item->analysis;
    const PangoGlyphInfo& glyph = run->glyphs->glyphs[0];
    // The layout may let go of its font with the next text, hence a reference of our own.
    if (!font) font = static_cast<PangoFont*>(g_object_ref(analysis.font));
    const bool hasPlainScript =
        analysis.script == G_UNICODE_SCRIPT_COMMON || analysis.script == G_UNICODE_SCRIPT_LATIN ||
        analysis.script == G_UNICODE_SCRIPT_GREEK || analysis.script == G_UNICODE_SCRIPT_CYRILLIC;
    // Glyph numbers mean something within one font alone, so a glyph from a substitute font can't
    // join the table. Unknown glyphs are left to Pango, which draws a box and counts them for
    // HasMissingGlyphs.
    const bool isPlainGlyph = hasPlainScript && analysis.font == font && run->glyphs->num_glyphs == 1 &&
                              glyph.glyph != PANGO_GLYPH_EMPTY && !(glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG);
    if (!isPlainGlyph) return {CharacterGlyph::other};
    return {CharacterGlyph::plain, glyph.glyph, pointsOf(glyph.geometry.width)};
}

const PangoText::CharacterGlyph& PangoText::Find(const Character& character) {
    // The table stays small, because PlainWidth turns away characters from 0x2100 on before they
    // get here: it has at most 8448 entries.
    if (character.number >= known.size()) known.resize(character.number + 1);
    // A later Find may resize the table, so callers have to be done with this reference by then.
    CharacterGlyph& found = known[character.number];
    if (found.kind == CharacterGlyph::unknown) found = LookUp(character);
    return found;
}

// Nothing: Pango has to lay out the text.
std::optional<double> PangoText::PlainWidth(std::string_view text) {
    constexpr char32_t end = 0x2100;  // behind the currency symbols
    // The table has glyphs alone; Pango draws the lines under and through the text.
    if (style.isUnderlined || style.isStruckOut) return std::nullopt;
    double width = 0;
    while (!text.empty()) {
        const Character next(text);
        if (next.number >= end) return std::nullopt;
        const CharacterGlyph& found = Find(next);
        if (found.kind != CharacterGlyph::plain) return std::nullopt;
        width += found.width;
        text.remove_prefix(next.bytes.size());
    }
    return width;
}

void PangoText::LayOut(std::string_view text, int width) {
    const std::string shown = withoutNoncharacters(text);
    // In Pango's units; -1 turns wrapping off.
    pango_layout_set_width(layout, width);
    pango_layout_set_text(layout, shown.data(), int(shown.size()));
    lines.clear();
    PangoLayoutIter* line = pango_layout_get_iter(layout);
    // Even an empty text has one line, so `lines` is never empty afterwards and LookUp can take
    // its front.
    do {
        PangoRectangle place;
        // The logical extents, not those of the ink. Their x holds the shift that the alignment
        // gives to this line.
        pango_layout_iter_get_line_extents(line, nullptr, &place);
        lines.push_back({pango_layout_iter_get_line_readonly(line), pointsOf(place.x)});
    } while (pango_layout_iter_next_line(line));
    pango_layout_iter_free(line);
}

double PangoText::WidthOf(std::string_view text) {
    if (const std::optional<double> width = PlainWidth(text)) return *width;
    LayOut(text, -1);
    int width = 0;
    // The width of the whole layout, so with line breaks in the text the widest line counts.
    pango_layout_get_size(layout, &width, nullptr);
    return pointsOf(width);
}

std::size_t PangoText::Set(std::string_view text, double width) {
    constexpr double tolerance = 0.1;  // so that a text doesn't wrap at its own width
    const std::optional<double> plainWidth = PlainWidth(text);
    // In a width of 50, a plain text of 50.05 stays on one line, while one of 50.2 goes to Pango
    // to be wrapped. An empty text is plain with a width of 0 and counts as one line.
    isPlain = plainWidth && *plainWidth <= width + tolerance;
    if (!isPlain) {
        LayOut(text, unitsOf(width + tolerance));
        return lines.size();
    }
    plainText = text;
    plainLeft = 0;
    // A text of 30 in a width of 100 begins at 70, or at 35 when centred. Within the tolerance,
    // the result may be slightly below 0.
    if (style.alignment == PdfAlignment::right) plainLeft = width - *plainWidth;
    if (style.alignment == PdfAlignment::centre) plainLeft = (width - *plainWidth) / 2;
    return 1;
}

void PangoText::ShowLine(std::size_t line, double left, double top) {
    const double bottom = top + baseline * style.size;
    if (!isPlain) {
        // Glyphs collected earlier have to be drawn before this line, and flushing sets their
        // colour on the page, so it also has to precede setColour.
        glyphs.Flush();
        setColour(page, style.colour);
        // Pango places a line by the left end of its baseline, not by its upper corner.
        cairo_move_to(page, left + lines[line].left, bottom);
        return pango_cairo_show_layout_line(page, lines[line].content);
    }
    glyphs.Begin(font, style.colour);
    left += plainLeft;
    for (std::string_view rest = plainText; !rest.empty();) {
        const Character next(rest);
        // Needs no Find, since Set has looked up every character of plainText before choosing this
        // way.
        const CharacterGlyph& found = known[next.number];
        glyphs.Add(next.bytes, {found.glyph, left, bottom});
        left += found.width;
        rest.remove_prefix(next.bytes.size());
    }
}

class CairoPdfFile : public PdfFile {
public:
    CairoPdfFile(std::ostream& file, const std::string& title) : output(file) {
        cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, title.c_str());
    }
    ~CairoPdfFile() override {
        cairo_destroy(page);
        cairo_surface_destroy(surface);
    }
    CairoPdfFile(const CairoPdfFile&) = delete;
    CairoPdfFile& operator=(const CairoPdfFile&) = delete;

    void BeginPage(double width, double height) override {
        // Cairo takes a new size only before anything is drawn on the page.
        cairo_pdf_surface_set_size(surface, width, height);
    }
    void EndPage() override {
        // The order decides what covers what: glyphs first, then lines. Both have to be on the
        // page before cairo_show_page emits it.
        glyphs.Flush();
        ShowLines();
        cairo_show_page(page);
        CheckStatus();
    }
    void Finish() override {
        // Writes what Cairo still holds back, so an error in the output may appear only here.
        cairo_surface_finish(surface);
        CheckStatus();
    }

    // The text keeps the page and a reference to the buffer, and its destructor flushes, so it
    // needs this object alive.
    std::unique_ptr<PdfText> MakeText(const PdfTextStyle& style) override {
        return std::make_unique<PangoText>(page, glyphs, style);
    }
    // Painted at once, while glyphs may still wait in the buffer, so a fill can end up beneath a
    // text that was shown before it.
    void Fill(double left, double top, double width, double height, PdfColour colour) override {
        setColour(page, colour);
        cairo_rectangle(page, left, top, width, height);
        cairo_fill(page);
    }
    void DrawLine(double fromX, double fromY, double toX, double toY, const PdfPen& pen) override {
        lines[pen].push_back({fromX, fromY, toX, toY});
    }

private:
    struct Line {
        double fromX, fromY, toX, toY;
    };

    // One stroke for each pen, as each takes long. Thick lines are drawn last.
    void ShowLines() {
        // The map is sorted by pen, and a pen compares its width first, then its dash and colour.
        for (const auto& [pen, ofPen] : lines) {
            setColour(page, pen.colour);
            cairo_set_line_width(page, pen.width);
            // One length serves for dashes and gaps alike, and a count of 0 makes the line solid.
            cairo_set_dash(page, &pen.dash, pen.dash > 0 ? 1 : 0, 0);
            for (const Line& line : ofPen) {
                cairo_move_to(page, line.fromX, line.fromY);
                cairo_line_to(page, line.toX, line.toY);
            }
            cairo_stroke(page);
        }
        lines.clear();
    }

    // Called by C code, through which no exception may pass: CheckStatus reports the error.
    static cairo_status_t Write(void* file, const unsigned char* bytes, unsigned int count) {
        // Bypasses the stream, whose state therefore stays as it is until CheckStatus sets badbit.
        std::streambuf* buffer = static_cast<CairoPdfFile*>(file)->output.rdbuf();
        bool isWritten = buffer->sputn(reinterpret_cast<const char*>(bytes), count) == count;
        return isWritten ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
    }

    void CheckStatus() {
        cairo_status_t status = cairo_surface_status(surface);
        // An error of the surface takes precedence; the page is asked only when the surface has
        // none.
        if (status == CAIRO_STATUS_SUCCESS) status = cairo_status(page);
        if (status == CAIRO_STATUS_WRITE_ERROR) output.setstate(std::ios::badbit);
        if (status != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error(
                "The PDF file can't be written: " + std::string(cairo_status_to_string(status)) + ".");
    }

    // The order of these members matters: the surface writes to `output`, the page is made from
    // the surface, and the buffer from the page.
    std::ostream& output;
    cairo_surface_t* surface =
        cairo_pdf_surface_create_for_stream(Write, this, 1, 1);  // each page sets its size
    cairo_t* page = cairo_create(surface);
    GlyphBuffer glyphs{page};
    std::map<PdfPen, std::vector<Line>> lines;
};

}  // namespace

std::unique_ptr<PdfFile> PdfFile::Create(std::ostream& output, const std::string& title) {
    return std::make_unique<CairoPdfFile>(output, title);
}

}  // namespace platform
