/*
 * Finds what a function of SQL gives by looking its name up in a fixed table. A row of the table
 * pairs one result with a list of names in lower case, so a lookup lowers the name, searches row
 * after row and hands back the result of the first row that has it.
 */
#include "reporting/databases/types/function_types.h"

#include <algorithm>
#include <string>

#include "platform/letter_case.h"

namespace reporting {

namespace {

struct FunctionGroup {
    FunctionType type;
    std::string_view names;  // between blanks
};

using enum FunctionResult;
using Digits = FunctionDigits;

// Each list begins and ends with a blank, and so does each line that is continued by another:
// without it two names would run together and neither would be found. Rows that leave out the
// digits have FunctionDigits::unknown. Rows that aren't fixed have no type of their own, as it
// comes from the arguments.
constexpr FunctionGroup groups[] = {
    {{fixed, ColumnType::number, Digits::none}, " count "},
    {{fixed, ColumnType::number, Digits::asArguments}, " sum total "},
    {{fixed, ColumnType::number, Digits::asQuotient}, " avg "},
    {{fixed, ColumnType::number, Digits::asTold}, " round "},
    {{fixed, ColumnType::number},
     " count_big approx_count_distinct std stdev stdevp stddev stddev_pop stddev_samp "
     "var "
     "varp variance var_pop var_samp corr covar_pop covar_samp regr_slope regr_intercept median "
     "row_number rank dense_rank ntile percent_rank cume_dist "
     "ceil ceiling floor truncate trunc sqrt cbrt power pow exp ln log log2 log10 mod div sign rand "
     "pi sin cos tan cot asin acos atan atan2 degrees radians "
     "length len char_length character_length octet_length bit_length instr locate position strpos charindex "
     "ascii unicode ord find_in_set field "
     "year quarter month week weekofyear yearweek day dayofmonth dayofweek dayofyear weekday hour minute "
     "second microsecond extract date_part datediff timestampdiff julianday unixepoch unix_timestamp to_days "
     "to_seconds time_to_sec period_diff to_number "},
    {{fixed, ColumnType::text},
     " upper lower ucase lcase initcap trim ltrim rtrim btrim lpad rpad left right substr substring "
     "substring_index replace translate reverse repeat concat concat_ws group_concat string_agg listagg "
     "split_part regexp_replace regexp_substr to_char date_format strftime monthname dayname char chr hex "
     "quote quote_literal quote_ident printf format md5 sha1 soundex space elt typeof "},
    {{fixed, ColumnType::date},
     " date datetime timestamp now curdate current_date current_timestamp sysdate localtimestamp to_date "
     "to_timestamp date_trunc date_add date_sub adddate subdate last_day str_to_date from_days from_unixtime "
     "makedate make_date make_timestamp timestampadd utc_date utc_timestamp "},
    {{fixed, ColumnType::time},
     " time curtime current_time localtime maketime make_time sec_to_time utc_time "},
    {{asFirst}, " lag lead first_value last_value nth_value any_value nullif abs "},
    {{asAll}, " min max coalesce ifnull nvl greatest least "},
    {{asAllButFirst}, " iif if "},
};

// The blanks around the word keep parts of longer names from matching: "date" is not found in "
// datediff ", but is in " date datetime ". An empty word finds nothing as long as no list has two
// blanks in a row.
bool hasWord(std::string_view words, const std::string& word) {
    return words.find(' ' + word + ' ') != words.npos;
}

}  // namespace

std::optional<FunctionType> findFunctionType(std::string_view name) {
    std::string word(name);
    std::ranges::transform(word, word.begin(), platform::toLower);
    for (const FunctionGroup& group : groups) {
        if (hasWord(group.names, word)) return group.type;
    }
    return std::nullopt;
}

}  // namespace reporting
