#pragma once

#include <cstdint>
#include <string_view>

#include "core/orx.h"
#include "core/values/number_text.h"

struct International;

// No leading blank, no zero before the decimal character unless the amount is 0.
NumberText currencyToText(ORX_CURRENCY value, char decimalCharacter);

// Reads an amount with the sign and the currency symbol where the settings have them. The decimal character
// is always the point; a fifth decimal rounds. The amount ends at a comma or a NUL. Gives 0, Overflow for an
// amount out of range, or IllegalNumber for any other text.
std::int16_t parseCurrency(std::string_view text, const International& settings, ORX_CURRENCY& value);

// The same, but a sign in front is always understood: what fields of a file hold.
std::int16_t parseCurrencyField(std::string_view text, const International& settings, ORX_CURRENCY& value);

// What the conversions of a String to Currency read: as a field, with thousands separators between the digits
// before the point, and nothing behind the amount.
std::int16_t textToCurrency(std::string_view text, const International& settings, ORX_CURRENCY& value);
// Likewise, of a text that may have the decimal separator of the settings in place of the point.
std::int16_t shownTextToCurrency(std::string_view text, const International& settings, ORX_CURRENCY& value);
