/*
 * Decides whether a word of the source is reserved or an identifier, and fills the operand for it.
 * ScanWord takes off a suffix, searches the sorted table and asks IsReserved whether the word
 * counts at the moment. If not, ScanIdentifier takes the type from the suffix, checks the
 * characters and the length and stores the name. The answer depends on the enabled keyword groups
 * and on the single word mode, so that the same word can give different tokens at different times.
 */
#include "compiler/source/reserved_words.h"

#include <algorithm>
#include <array>
#include <utility>

#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "core/codes/keyword_ids.h"
#include "platform/letter_case.h"
#include "platform/macro_names.h"

namespace {

// Not the same as 0 in the table. A word with 0 is reserved whatever groups are enabled, while
// this bit is tested like the others and is merely on from the start. It also allows a "$", as in
// mid$.
constexpr uint8_t always = keywordsAlways;
constexpr uint8_t dialog = keywordsDialog;
constexpr uint8_t option = keywordsOption;
constexpr uint8_t emit = keywordsEmit;
constexpr uint8_t none = keywordId::AlwaysOn;

// The rows must stay sorted without regard to case, since the lookup is a binary search. Names can
// share a token, as button and pushbutton do. Groups can be joined: "text" is reserved while
// either the dialog words or the option words are enabled.
constexpr auto reservedWords = std::to_array<ReservedWord>({
    {"abs", T_ABS, 0, 99},
    {"access", T_ACCESS, 0, none},
    {"alias", T_ALIAS, 0, none},
    {"and", T_AND, 0, none},
    {"any", T_ANY, 0, none},
    {"append", T_APPEND, 0, none},
    {"as", T_AS, 0, none},
    {"assert", T_ASSERT, 0, 196},
    {"base", T_BASE, option, 14},
    {"basiclib", T_BASICLIB, 0, none},
    {"begin", T_BEGIN, 0, 33},
    {"binary", T_BINARY, 0, none},
    {"button", T_BUTTON, dialog, 34},
    {"buttongroup", T_BUTTONGROUP, dialog, 35},
    {"byref", T_BYREF, 0, none},
    {"byval", T_BYVAL, 0, none},
    {"call", T_CALL, 0, 19},
    {"cancelbutton", T_CANCELBUTTON, dialog, 36},
    {"caption", T_CAPTION, dialog, 37},
    {"case", T_CASE, 0, none},
    {"ccur", T_CCUR, 0, 68},
    {"cdbl", T_CDBL, 0, 69},
    {"checkbox", T_CHECKBOX, dialog, 38},
    {"cint", T_CINT, 0, 71},
    {"clng", T_CLNG, 0, 72},
    {"close", T_CLOSE, 0, 165},
    {"combobox", T_COMBOBOX, dialog, 39},
    {"compare", T_COMPARE, option, 15},
    {"const", T_CONST, 0, 1},
    {"crtemit", T_CRTEMIT, emit, none},
    {"csng", T_CSNG, 0, 73},
    {"cstr", T_CSTR, 0, 74},
    {"currency", T_CURRENCY, 0, none},
    {"cvar", T_CVAR, 0, 75},
    {"cvdate", T_CVDATE, 0, 76},
    {"date", T_DATE, always, 121},
    {"declare", T_DECLARE, 0, keywordId::Declare},
    {"defcur", T_DEFCUR, 0, 3},
    {"defdbl", T_DEFDBL, 0, 7},
    {"defint", T_DEFINT, 0, 4},
    {"deflng", T_DEFLNG, 0, 5},
    {"defsng", T_DEFSNG, 0, 6},
    {"defstr", T_DEFSTR, 0, 8},
    {"defvar", T_DEFVAR, 0, 9},
    {"dialog", T_DIALOG, 0, 51},
    {"dim", T_DIM, 0, 10},
    {"do", T_DO, 0, 20},
    {"double", T_DOUBLE, 0, none},
    {"dropcombobox", T_DROPCOMBOBOX, dialog, 40},
    {"droplistbox", T_DROPLISTBOX, dialog, 41},
    {"else", T_ELSE, 0, none},
    {"elseif", T_ELSEIF, 0, none},
    {"emit", T_EMIT, emit, none},
    {"end", T_END, 0, none},
    {"eqv", T_EQV, 0, none},
    {"erase", T_ERASE, 0, 144},
    {"err", T_ERR, 0, 199},
    {"error", T_ERROR, always, 200},
    {"exit", T_EXIT, 0, 21},
    {"explicit", T_EXPLICIT, option, 16},
    {"for", T_FOR, 0, 22},
    {"function", T_FUNCTION, 0, 12},
    {"get", T_GET, 0, 168},
    {"getcurvalues", T_GETCURVALUES, 0, none},
    {"global", T_GLOBAL, 0, 13},
    {"gosub", T_GOSUB, 0, none},
    {"goto", T_GOTO, 0, 23},
    {"groupbox", T_GROUPBOX, dialog, 42},
    {"if", T_IF, 0, 24},
    {"imp", T_IMP, 0, none},
    {"input", T_INPUT, always, 170},
    {"inputb", T_INPUTB, always, none},
    {"instr", T_INSTR, always, 81},
    {"instrb", T_INSTRB, always, none},
    {"integer", T_INTEGER, 0, none},
    {"is", T_IS, 0, none},
    {"lbound", T_LBOUND, 0, 145},
    {"len", T_LEN, 0, 84},
    {"lenb", T_LENB, 0, 84},
    {"let", T_LET, 0, none},
    {"lib", T_LIB, 0, none},
    {"like", T_LIKE, 0, none},
    {"line", T_LINE, 0, 170},
    {"listbox", T_LISTBOX, dialog, none},
    {"local", T_LOCAL, 0, none},
    {"lock", T_LOCK, 0, 172},
    {"long", T_LONG, 0, none},
    {"loop", T_LOOP, 0, none},
    {"lset", T_LSET, 0, 25},
    {"mid", T_MID, always, 87},
    {"midb", T_MIDB, always, 0},
    {"mod", T_MOD, 0, none},
    {"name", T_NAME, 0, 163},
    {"new", T_NEW, 0, none},
    {"next", T_NEXT, 0, none},
    {"noecho", T_NOECHO, 0, none},
    {"not", T_NOT, 0, none},
    {"nothing", T_NOTHING, 0, 140},
    {"null", T_NULL, 0, none},
    {"okbutton", T_OKBUTTON, dialog, 44},
    {"on", T_ON, 0, 26},
    {"open", T_OPEN, 0, 174},
    {"option", T_OPTION, 0, none},
    {"optional", T_OPTIONAL, 0, none},
    {"optionbutton", T_OPTIONBUTTON, dialog, 45},
    {"optiongroup", T_OPTIONGROUP, dialog, 46},
    {"or", T_OR, 0, none},
    {"output", T_OUTPUT, 0, none},
    {"paramarray", T_PARAMARRAY, 0, none},
    {"picture", T_PICTURE, dialog, 47},
    {"preserve", T_PRESERVE, 0, none},
    {"print", T_PRINT, 0, 175},
    {"private", T_PRIVATE, 0, none},
    {"pushbutton", T_BUTTON, dialog, 34},
    {"put", T_PUT, 0, 176},
    {"random", T_RANDOM, 0, 193},
    {"read", T_READ, 0, none},
    {"redim", T_REDIM, 0, 17},
    {"resume", T_RESUME, 0, 202},
    {"return", T_GOSUB, 0, none},
    {"rset", T_RSET, 0, 27},
    {"seek", T_SEEK, 0, 179},
    {"select", T_SELECT, 0, 28},
    {"set", T_SET, 0, 29},
    {"shared", T_SHARED, 0, none},
    {"single", T_SINGLE, 0, none},
    {"spc", T_SPC, 0, 180},
    {"static", T_STATIC, 0, 11},
    {"staticcombobox", T_STATICCOMBOBOX, dialog, 48},
    {"step", T_STEP, 0, none},
    {"stop", T_STOP, 0, 30},
    {"strcomp", T_STRCOMP, always, 95},
    {"string", T_STRING, always, none},
    {"sub", T_SUB, 0, none},
    {"tab", T_TAB, 0, 181},
    {"text", T_TEXT, dialog | option, 49},
    {"textbox", T_TEXTBOX, dialog, 50},
    {"then", T_THEN, 0, none},
    {"time", T_TIME, always, 132},
    {"to", T_TO, 0, none},
    {"type", T_TYPE, 0, 18},
    {"typeof", T_TYPEOF, 0, 142},
    {"ubound", T_UBOUND, 0, 146},
    {"unlock", T_UNLOCK, 0, 172},
    {"until", T_UNTIL, 0, none},
    {"using", T_USING, 0, none},
    {"variant", T_VARIANT, 0, none},
    {"wend", T_WEND, 0, none},
    {"while", T_WHILE, 0, 32},
    {"width", T_WIDTH, 0, 182},
    {"with", T_WITH, 0, 31},
    {"write", T_WRITE, 0, 183},
    {"xor", T_XOR, 0, none},
});

// The check of the table and the lookup both use this order. If they differed, the search could
// miss words that are there.
constexpr bool precedes(std::string_view left, std::string_view right) {
    return platform::compareNoCase(left, right) < 0;
}

static_assert(std::ranges::is_sorted(reservedWords, precedes, &ReservedWord::name));

// 0 for a character that is no suffix.
constexpr ORX_DATATYPE suffixType(char character) {
    switch (character) {
        case '!': return ORX_DATATYPE_SINGLE;
        case '#': return ORX_DATATYPE_DOUBLE;
        case '$': return ORX_DATATYPE_STRING;
        case '%': return ORX_DATATYPE_INTEGER;
        case '&': return ORX_DATATYPE_LONG;
        case '@': return ORX_DATATYPE_CURRENCY;
        default: return ORX_DATATYPE_NONE;
    }
}

// What the scanner takes into a word may be a sign above 127, and what stands in brackets any.
constexpr bool isWordCharacter(char character) {
    // Plain ASCII passes untested, because the scanner has already cut the word, and a name in
    // brackets may hold blanks and signs.
    return uint8_t(character) < 128 || platform::belongsToMacroName(character);
}

}  // namespace

const ReservedWord* lookupReservedWord(std::string_view word) {
    // For an unknown word this gives a neighbour or the end, so that equality still has to be
    // tested. Groups play no part: "button" is found outside a dialog too, which keeps the scanner
    // from taking it as a label.
    auto found = std::ranges::lower_bound(reservedWords, word, precedes, &ReservedWord::name);
    return found != reservedWords.end() && platform::equalNoCase(found->name, word) ? &*found : nullptr;
}

ReservedWords::ReservedWords(Parser& owner) : CompilerPart(owner) {
    // Without the callback the group starts switched off, and "emit" and "crtemit" are plain
    // names.
    if (owner.instance.callbacks.emit) enabledGroups |= keywordsEmit;
}

bool ReservedWords::SetSingleWordMode(bool on) {
    // The caller puts the old mode back afterwards, as ScanMember does. Setting false instead
    // would end a mode that was on before.
    return std::exchange(singleWordMode, on);
}

bool ReservedWords::IsReserved(const ReservedWord& word) const {
    // End gets past this line, and as its groups are 0, the next one always lets it through.
    if (singleWordMode && word.token != T_END) return false;
    return !word.groups || word.groups & enabledGroups;
}

int ReservedWords::ScanWord(std::string_view word, Operand& value) {
    char last = word.back();
    // The "@" stays on the word, so that date@ isn't found in the table and becomes a Currency
    // identifier, while date% is found as "date" and raises an error below.
    char suffix = last != '@' && suffixType(last) ? last : '\0';
    const ReservedWord* reserved = lookupReservedWord(word.substr(0, word.size() - (suffix ? 1 : 0)));
    if (!reserved || !IsReserved(*reserved)) return ScanIdentifier(word, value);

    value.dollarSuffix = suffix == '$';
    value.keywordId = reserved->keywordId;
    // mid$ is allowed, abs$ and mid% are not. The words with T_GOSUB, gosub and return, are
    // refused even without a suffix.
    bool suffixAllowed = !suffix || (suffix == '$' && reserved->groups & keywordsAlways);
    if (reserved->token == T_GOSUB || !suffixAllowed)
        compiler.errors.RaiseError(Message::ImproperReservedWord, reserved->name);
    return reserved->token;
}

int ReservedWords::ScanIdentifier(std::string_view word, Operand& value) {
    // A lone character is kept as the name, or [$] would end up empty. The type has to be 0 on
    // entry, as NextToken leaves it, because the next line cuts a character whenever it is set.
    if (word.size() > 1) value.type = suffixType(word.back());
    if (value.type) word.remove_suffix(1);
    auto unknown = std::ranges::find_if_not(word, isWordCharacter);
    if (unknown != word.end())
        compiler.errors.With("its code is " + std::to_string(uint8_t(*unknown)))
            .RaiseError(Message::UnknownCharacter, std::string(1, *unknown));
    // Names that agree in their first 140 characters become the same name here.
    if (word.size() > longestName) {
        word = word.substr(0, longestName);
        compiler.errors.RaiseError(Message::NameTruncated, word);
    }
    // The word points into the scanner's line, whose text is cleared before the next is read, so
    // the name has to live in the arena.
    value.name = currentName = compiler.arena.CopyText(word);
    return T_IDENT;
}
