#include "scriptagent/model/formula_text.h"

#include <algorithm>

#include "reporting/documents/formula.h"
#include "scriptagent/model/script_object.h"
#include "scriptagent/values/formatted_value.h"

std::string formulaText(const char* formula) {
    const char sign = scriptFormatter().withUserSign("0.5")[1];
    std::string text = applicationText(formula);
    for (std::size_t place = 0; place < text.size(); ++place) {
        const std::size_t end = text[place] == '"'   ? reporting::endOfQuoted(text, place)
                                : text[place] == '[' ? reporting::endOfColumn(text, place)
                                                     : place + 1;
        if (text[place] == sign) text[place] = '.';
        place = std::min(end, text.size()) - 1;
    }
    return text;
}
