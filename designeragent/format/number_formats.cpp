/*
 * Offers sixteen usual number formats, followed by those kept in the user's settings under the
 * keys 1, 2, 3 and so on. Reading stops at the first key that is missing or empty, so the keys
 * have to run without a gap.
 */
#include "designeragent/format/number_formats.h"

#include <algorithm>

#include "reporting/application/settings.h"

static constexpr const char* section = "number formats";

std::vector<std::string> knownNumberFormats() {
    std::vector<std::string> formats = {"0",         "0.00",        "#,##0",      "#,##0.00",
                                        "0%",        "0.00%",       "Currency",   "Scientific",
                                        "Long Date", "d mmmm yyyy", "Short Date", "yyyy-mm-dd",
                                        "mmmm yyyy", "Short Time",  "Long Time",  "General Date"};
    reporting::Settings store(section);
    for (std::size_t number = 1;; number++) {
        std::string format = store.Text(std::to_string(number)).value_or("");
        if (format.empty()) return formats;
        formats.push_back(format);
    }
}

void rememberNumberFormat(const std::string& format) {
    std::vector<std::string> known = knownNumberFormats();
    // An empty format must not be stored, as reading would take it for the end of the list.
    if (format.empty() || std::ranges::find(known, format) != known.end()) return;
    reporting::Settings store(section);
    // With 1 and 2 taken, the new format goes to 3.
    std::size_t number = 1;
    while (!store.Text(std::to_string(number)).value_or("").empty()) number++;
    store.Set(std::to_string(number), format);
    // The objects have their format also when the list can't be kept.
    (void)store.Save();
}
