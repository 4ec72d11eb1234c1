/*
 * Replaces the user's decimal sign by a point throughout a formula, but skips quoted texts and
 * bracketed columns as a whole.
 */
#include "scriptagent/model/formula_text.h"

#include <algorithm>

#include "reporting/documents/formula.h"
#include "scriptagent/model/script_object.h"
#include "scriptagent/values/script_values.h"

std::string formulaText(const char* formula) {
    const char sign = decimalSign();
    std::string text = applicationText(formula);
    for (std::size_t place = 0; place < text.size(); ++place) {
        std::size_t end = place + 1;
        if (text[place] == '"') end = reporting::endOfQuoted(text, place);
        if (text[place] == '[') end = reporting::endOfColumn(text, place);
        if (text[place] == sign) text[place] = '.';
        // One less, since the loop adds it again. The limit covers an end that lies beyond the
        // text.
        place = std::min(end, text.size()) - 1;
    }
    return text;
}
