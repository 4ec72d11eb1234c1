#include "platform/sqlite/exact_totals.h"

#include <sqlite3.h>

#include <charconv>
#include <cmath>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>

#include "platform/lost_characters.h"

namespace platform {

namespace {

// The state of an aggregate function, which SQLite allocates filled with zeros.
struct Total {
    double sum, lost;  // what rounding took from the sum, as Neumaier's algorithm keeps it
    sqlite3_int64 whole;
    sqlite3_int64 count, fractional;
    bool isWholeTooLarge;

    void Add(double value) {
        const double next = sum + value;
        lost += std::abs(sum) >= std::abs(value) ? (sum - next) + value : (value - next) + sum;
        sum = next;
    }
    // To 15 digits, which all decimal fractions survive: 0.1 + 0.2 equals 0.3.
    double Rounded() const {
        if (!std::isfinite(lost)) return sum;
        char digits[32];
        const char* end =
            std::to_chars(digits, std::end(digits), sum + lost, std::chars_format::general, 15).ptr;
        double rounded = sum;
        std::from_chars(digits, end, rounded);
        return rounded;
    }
};

Total& totalOf(sqlite3_context* context) {
    auto* total = static_cast<Total*>(sqlite3_aggregate_context(context, sizeof(Total)));
    if (total) return *total;
    static thread_local Total none;  // there is no memory, which SQLite reports itself
    none = {};
    return none;
}

// Empty texts stand for missing numbers in imported tables. SQLite's own totals take other texts for 0, or
// for the number that they begin with.
void refuseText(sqlite3_context* context, sqlite3_value* value) {
    const auto* characters = reinterpret_cast<const char*>(sqlite3_value_text(value));
    const std::string_view text = characters ? characters : "";
    if (text.find_first_not_of(' ') == text.npos) return;
    constexpr std::size_t mostShown = 100;
    const std::string message = '"' + std::string(beginningOf(text, mostShown)) +
                                "\" is no number, so the database can't add it up. Correct it there, or "
                                "leave its row out by a condition.";
    sqlite3_result_error(context, message.c_str(), -1);
}

// Adds a row to the total, or with the sign -1 takes out one that a window function has passed.
template <int sign>
void change(sqlite3_context* context, int, sqlite3_value** values) {
    const int type = sqlite3_value_numeric_type(values[0]);
    if (type == SQLITE_NULL) return;
    if (type == SQLITE_TEXT || type == SQLITE_BLOB) return refuseText(context, values[0]);
    Total& total = totalOf(context);
    total.count += sign;
    total.Add(sign * sqlite3_value_double(values[0]));
    if (type != SQLITE_INTEGER) {
        total.fractional += sign;
    } else if (sign > 0 ? __builtin_add_overflow(total.whole, sqlite3_value_int64(values[0]), &total.whole)
                        : __builtin_sub_overflow(total.whole, sqlite3_value_int64(values[0]), &total.whole)) {
        total.isWholeTooLarge = true;
    }
}

void giveSum(sqlite3_context* context) {
    const Total& total = totalOf(context);
    if (total.count == 0) return;
    if (total.fractional > 0) {
        sqlite3_result_double(context, total.Rounded());
    } else if (total.isWholeTooLarge) {
        sqlite3_result_error(context, "integer overflow", -1);
    } else {
        sqlite3_result_int64(context, total.whole);
    }
}

void giveTotal(sqlite3_context* context) {
    sqlite3_result_double(context, totalOf(context).Rounded());
}

void giveAverage(sqlite3_context* context) {
    const Total& total = totalOf(context);
    if (total.count > 0) sqlite3_result_double(context, total.Rounded() / static_cast<double>(total.count));
}

}  // namespace

void useExactTotals(sqlite3* database) {
    for (auto [name, give] : {std::pair{"sum", &giveSum}, {"total", &giveTotal}, {"avg", &giveAverage}})
        sqlite3_create_window_function(database, name, 1,
                                       SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr,
                                       change<1>, give, give, change<-1>, nullptr);
}

}  // namespace platform
