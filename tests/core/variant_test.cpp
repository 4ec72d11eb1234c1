/*
 * Checks the conversion and arithmetic of variants against tables whose operands and results are
 * short texts: a letter for the type, then the value. Make turns such a text into a variant and
 * Describe turns a variant back, while Convert and Compute run one case between them. A failure
 * comes back as its bare error number, so one table column can hold both results and errors. The
 * last test calls the C interface directly, and ends and replaces the fixture's instance on the
 * way.
 */
#include "core/values/variant.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <string>

#include "core/instance/instance.h"
#include "core/values/string.h"

namespace {

constexpr int typeCount = 9;
// A letter's position is the type number, in both directions: Make searches for the letter,
// Describe indexes by the type. D is 5 and S is 8, so the order must stay that of the type
// numbers.
constexpr char letters[] = "ENILFDCTS";  // Empty to String, by VarType

class Variants : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { OrxTerminate(instance); }

    // "E", "N", "I5", "L70000", "F1.5", "D2.5", "C1.25", "T2", "Stext"
    static ORX_VARIANT Make(const char* description) {
        const char* value = description + 1;
        // Without a number atof gives 0, which suits "E" and "N". It also reads "inf" and "nan",
        // which is how "Dinf" and "Fnan" get their values.
        double number = std::atof(value);
        ORX_VARIANT variant{};
        // The first character must be one of the letters, since a failed search would give a null
        // pointer to subtract from.
        variant.type = uint16_t(std::strchr(letters, description[0]) - letters);
        switch (variant.type) {
            case ORX_VT_INTEGER: variant.asInteger = int16_t(number); break;
            case ORX_VT_LONG: variant.asLong = int32_t(number); break;
            case ORX_VT_SINGLE: variant.asSingle = float(number); break;
            case ORX_VT_DOUBLE:
            case ORX_VT_DATE: variant.asDouble = number; break;
            // Currency is a whole number of ten-thousandths: 1.25 is stored as 12500. Rounding
            // keeps a product that falls just below a whole number from losing a unit.
            case ORX_VT_CURRENCY: variant.asCurrency = std::llrint(number * 10000); break;
            // A bare "S" becomes a null string, so the tables test that form of the empty text
            // too.
            case ORX_VT_STRING: variant.asString = *value ? OrxAllocString(value) : nullptr; break;
        }
        return variant;
    }

    // The same form, or the number of an error.
    static std::string Describe(const ORX_VARIANT& variant) {
        // The type must be a plain one from 0 to 8; with the by-reference flag set it would index
        // far past the letters.
        std::string letter(1, letters[variant.type]);
        // Stays empty for Empty and Null, which are described by their letter alone.
        char number[40] = "";
        switch (variant.type) {
            case ORX_VT_INTEGER: return letter + std::to_string(variant.asInteger);
            case ORX_VT_LONG: return letter + std::to_string(variant.asLong);
            // Seven digits for Single and fifteen for Double hide the binary remainder, so that
            // 0.1 reads "0.1" in both.
            case ORX_VT_SINGLE: std::snprintf(number, sizeof number, "%.7g", variant.asSingle); break;
            case ORX_VT_DOUBLE:
            case ORX_VT_DATE: std::snprintf(number, sizeof number, "%.15g", variant.asDouble); break;
            case ORX_VT_CURRENCY:
                std::snprintf(number, sizeof number, "%.15g", double(variant.asCurrency) / 10000);
                break;
            case ORX_VT_STRING: return letter + std::string(textOf(variant.asString));
        }
        return letter + number;
    }

    std::string Convert(const char* from, ORX_VARTYPE type) {
        ScopedVariant source(*instance), result(*instance);
        source.variant = Make(from);
        ORX_ERROR error = changeVariantType(*instance, result.variant, source.variant, type);
        // An error has no letter in front, so "13" can't be mistaken for a value such as "I13".
        return error ? std::to_string(error) : Describe(result.variant);
    }

    std::string Compute(const char* left, const Operator& operation, const char* right) {
        ScopedVariant l(*instance), r(*instance), result(*instance);
        l.variant = Make(left);
        // Without a right operand r stays unused and the operator is applied as a unary one.
        if (right) r.variant = Make(right);
        ORX_ERROR error =
            right ? applyBinaryOperator(*instance, operation, result.variant, l.variant, r.variant)
                  : applyUnaryOperator(*instance, operation, result.variant, l.variant);
        return error ? std::to_string(error) : Describe(result.variant);
    }

    orxInstance* instance = nullptr;
};

}  // namespace

TEST_F(Variants, ConvertBetweenAllTypes) {
    // Each row holds one source and its result for each target type. Halves round to the even
    // number: F2.5 gives I2, D3.5 gives I4. L40000 exceeds an Integer and gives error 6. The text
    // 12.5 is read as the time 12:05 when a date is wanted: 725 of 1440 minutes, or 0.503472.
    struct {
        const char* from;
        const char* to[typeCount];  // by VarType
    } cases[] = {
        {"E", {"13", "N", "I0", "L0", "F0", "D0", "C0", "T0", "S"}},
        {"N", {"13", "N", "94", "94", "94", "94", "94", "94", "94"}},
        {"I-7", {"13", "N", "I-7", "L-7", "F-7", "D-7", "C-7", "T-7", "S-7"}},
        {"L40000", {"13", "N", "6", "L40000", "F40000", "D40000", "C40000", "T40000", "S40000"}},
        {"F2.5", {"13", "N", "I2", "L2", "F2.5", "D2.5", "C2.5", "T2.5", "S2.5"}},
        {"D3.5", {"13", "N", "I4", "L4", "F3.5", "D3.5", "C3.5", "T3.5", "S3.5"}},
        {"C0.1", {"13", "N", "I0", "L0", "F0.1", "D0.1", "C0.1", "T0.1", "S.1"}},
        {"T36526.25",
         {"13", "N", "6", "L36526", "F36526.25", "D36526.25", "C36526.25", "T36526.25",
          "S1/1/2000 6:00:00 AM"}},
        {"S 12.5 ", {"13", "N", "I12", "L12", "F12.5", "D12.5", "C12.5", "T0.503472222222222", "S 12.5 "}},
    };
    for (const auto& c : cases) {
        for (int type = 0; type < typeCount; ++type) {
            EXPECT_EQ(Convert(c.from, ORX_VARTYPE(type)), c.to[type]) << c.from << " to " << letters[type];
        }
        // Type numbers past String are refused as targets, and a Null source is reported as such
        // before the target matters. The error also keeps Describe from looking up a letter that
        // doesn't exist.
        const char* refused = c.from[0] == 'N' ? "94" : "13";
        for (int type : {9, 10, 11, 12, 13, 14})
            EXPECT_EQ(Convert(c.from, ORX_VARTYPE(type)), refused) << c.from;
    }
}

// Rounding comes before the range check: 32767.5 becomes 32768 and fails, while -32768.5 becomes
// -32768 and fits. As Currency, 1e15 would need 1e19 ten-thousandths, more than 64 bits hold, and
// 1e-5 is a tenth of a unit and becomes 0. Thousands separators are taken for Currency but not for
// Integer, and an empty text is a number but no date.
TEST_F(Variants, ConvertAtTheLimits) {
    struct {
        const char* from;
        ORX_VARTYPE type;
        const char* to;
    } cases[] = {
        {"D32767.5", ORX_VT_INTEGER, "6"},
        {"D-32768.5", ORX_VT_INTEGER, "I-32768"},
        {"Dinf", ORX_VT_INTEGER, "-2496"},
        {"Fnan", ORX_VT_CURRENCY, "-2496"},
        {"Dinf", ORX_VT_SINGLE, "6"},
        {"D1e39", ORX_VT_SINGLE, "6"},
        {"D1e15", ORX_VT_CURRENCY, "6"},
        {"D1e-5", ORX_VT_CURRENCY, "C0"},
        {"S", ORX_VT_LONG, "L0"},
        {"S", ORX_VT_DATE, "13"},
        {"Sabc", ORX_VT_INTEGER, "13"},
        {"S1,000", ORX_VT_INTEGER, "13"},
        {"S1.5D3", ORX_VT_INTEGER, "I1500"},
        {"S0x10", ORX_VT_DOUBLE, "13"},
        {"Sinf", ORX_VT_DOUBLE, "13"},
        {"S40000", ORX_VT_INTEGER, "6"},
        {"S-1,234.5", ORX_VT_CURRENCY, "C-1234.5"},
        {"S12/31/1999", ORX_VT_DATE, "T36525"},
        {"L-2147483648", ORX_VT_STRING, "S-2147483648"},
    };
    for (const auto& c : cases) EXPECT_EQ(Convert(c.from, c.type), c.to) << c.from;
}

// Every operator with an operand of every type on either side. The rows go by the left operand and name the
// type of the result for each right one; a dot leaves a case to the test of Null operands.
TEST_F(Variants, ComputeWithAllTypes) {
    // The three arrays run in parallel by type, so a changed operand needs the same change in its
    // value and its text.
    constexpr const char* operands[typeCount] = {"E", "N", "I6", "L3", "F1.5", "D2.5", "C4", "T2", "S5"};
    constexpr double values[typeCount] = {0, 0, 6, 3, 1.5, 2.5, 4, 2, 5};
    constexpr const char* texts[typeCount] = {"", "", "6", "3", "1.5", "2.5", "4", "1/1/00", "5"};

    using Matrix = const char* [typeCount];
    // Row I, column L reads L: an Integer plus a Long is a Long. A String is joined with a String
    // or Empty, so S5 plus S5 is S55, but it is added as a number to the numeric types.
    static constexpr Matrix sum = {"INILFDCTS", "NNNNNNNNN", "INILFDCTD", "LNLLDDCTD", "FNFDFDCTD",
                                   "DNDDDDCTD", "CNCCCCCTD", "TNTTTTTTD", "SNDDDDDDS"};
    // No S occurs here, as subtraction turns texts into numbers. C with S gives C, where the sum
    // gives D.
    static constexpr Matrix difference = {"INILFDCTD", "NNNNNNNNN", "INILFDCTD", "LNLLDDCTD", "FNFDFDCTD",
                                          "DNDDDDCTD", "CNCCCCCTC", "TNTTTTTTT", "DNDDDDCTD"};
    // A date remains a date only beside Empty, a String or another date; with a number it becomes
    // a Double.
    static constexpr Matrix product = {"INILFDCTD", "NNNNNNNNN", "INILFDCDD", "LNLLDDCDD", "FNFDFDDDD",
                                       "DNDDDDDDD", "CNCCDDCDC", "TNDDDDDTT", "DNDDDDCTD"};
    // Single where both operands are Empty, Integer or Single, otherwise Double.
    static constexpr Matrix quotient = {"FNFDFDDDD", "NNNNNNNNN", "FNFDFDDDD", "DNDDDDDDD", "FNFDFDDDD",
                                        "DNDDDDDDD", "DNDDDDDDD", "DNDDDDDDD", "DNDDDDDDD"};
    static constexpr Matrix whole = {"INILLLLLL", "NNNNNNNNN", "INILLLLLL", "LNLLLLLLL", "LNLLLLLLL",
                                     "LNLLLLLLL", "LNLLLLLLL", "LNLLLLLLL", "LNLLLLLLL"};
    // The dots matter because the result with Null depends on the other operand's value and not
    // just on its type.
    static constexpr Matrix logical = {"I.ILLLLLL", ".N.......", "I.ILLLLLL", "L.LLLLLLL", "L.LLLLLLL",
                                       "L.LLLLLLL", "L.LLLLLLL", "L.LLLLLLL", "L.LLLLLLL"};
    static constexpr Matrix power = {"DNDDDDDDD", "NNNNNNNNN", "DNDDDDDDD", "DNDDDDDDD", "DNDDDDDDD",
                                     "DNDDDDDDD", "DNDDDDDDD", "DNDDDDDDD", "DNDDDDDDD"};
    static constexpr Matrix text = {"SSSSSSSSS", "SNSSSSSSS", "SSSSSSSSS", "SSSSSSSSS", "SSSSSSSSS",
                                    "SSSSSSSSS", "SSSSSSSSS", "SSSSSSSSS", "SSSSSSSSS"};
    static constexpr Matrix truth = {"INIIIIIII", "NNNNNNNNN", "INIIIIIII", "INIIIIIII", "INIIIIIII",
                                     "INIIIIIII", "INIIIIIII", "INIIIIIII", "INIIIIIII"};

    static constexpr auto rounded = [](double value) { return int(std::nearbyint(value)); };
    static constexpr double infinity = std::numeric_limits<double>::infinity();
    using namespace operators;
    struct {
        const Operator& operation;
        const Matrix& types;
        // Concatenation has none: its matrix holds only S and N, and those results are built
        // without it.
        double (*compute)(double l, double r);  // infinite: error 11, no number: 6
    } cases[] = {
        {plus, sum, [](double l, double r) { return l + r; }},
        {subtraction, difference, [](double l, double r) { return l - r; }},
        {multiplication, product, [](double l, double r) { return l * r; }},
        {division, quotient, [](double l, double r) { return l / r; }},
        {exponentiation, power, [](double l, double r) { return std::pow(l, r); }},
        {integerDivision, whole,
         [](double l, double r) { return rounded(r) ? double(rounded(l) / rounded(r)) : infinity; }},
        {modulo, whole,
         [](double l, double r) { return rounded(r) ? double(rounded(l) % rounded(r)) : infinity; }},
        {logicalXor, whole, [](double l, double r) { return double(rounded(l) ^ rounded(r)); }},
        {equivalence, whole, [](double l, double r) { return double(~(rounded(l) ^ rounded(r))); }},
        {logicalAnd, logical, [](double l, double r) { return double(rounded(l) & rounded(r)); }},
        {logicalOr, logical, [](double l, double r) { return double(rounded(l) | rounded(r)); }},
        {implication, logical, [](double l, double r) { return double(~rounded(l) | rounded(r)); }},
        {concatenation, text, nullptr},
        {equal, truth, [](double l, double r) { return l == r ? -1.0 : 0; }},
        {notEqual, truth, [](double l, double r) { return l != r ? -1.0 : 0; }},
        {less, truth, [](double l, double r) { return l < r ? -1.0 : 0; }},
        {lessOrEqual, truth, [](double l, double r) { return l <= r ? -1.0 : 0; }},
        {greater, truth, [](double l, double r) { return l > r ? -1.0 : 0; }},
        {greaterOrEqual, truth, [](double l, double r) { return l >= r ? -1.0 : 0; }},
    };
    for (const auto& c : cases) {
        for (int i = 0; i < typeCount * typeCount; ++i) {
            // Counts through all pairs: 23 is row 2, column 5, which is I6 with D2.5.
            int left = i / typeCount, right = i % typeCount;
            char type = c.types[left][right];
            if (type == '.') continue;
            std::string result = Compute(operands[left], c.operation, operands[right]);
            std::string expected(1, type);
            if (type == 'S') {
                expected = expected + texts[left] + texts[right];
            } else if (type != 'N') {
                double value = c.compute(values[left], values[right]);
                bool isError = !std::isfinite(value);
                expected = isError ? std::isnan(value) ? "6" : "11"
                                   : Describe(Make((type + std::to_string(value)).c_str()));
                // to_string keeps six decimals, so T2 / I6 is expected as D0.333333 but comes as
                // D0.333333333333333, and the relative tolerance accepts it. The type must match
                // first. For 0 the tolerance is 0, so such results go on to the exact comparison
                // of the texts.
                if (!isError && result[0] == type &&
                    std::abs(std::stod(result.substr(1)) - value) < 1e-5 * std::abs(value))
                    continue;
            }
            EXPECT_EQ(result, expected)
                << operands[left] << " " << c.operation.name << " " << operands[right];
        }
    }
}

TEST_F(Variants, ComputeAtTheLimits) {
    using namespace operators;
    // Null acts as an unknown value: And with 0 is 0 whatever the other side is, and 0 Imp Null is
    // -1 for the same reason. Where the unknown bits could matter, the result is mostly Null, yet
    // Null Or 5 gives 5.
    struct {
        const char* left;
        const Operator& operation;
        const char* right;  // null: the operator has one operand
        // Written as Describe gives it, or as an error number. Not refuses a String that negation
        // would convert, and integer division gives -2430 for an operand beyond Long.
        const char* result;
    } cases[] = {
        // An overflow goes on in the next wider type.
        {"I32767", plus, "I1", "L32768"},
        {"L2147483647", plus, "L1", "D2147483648"},
        {"D1e308", multiplication, "D10", "6"},
        {"F3e38", multiplication, "F10", "D3.00000000549776e+39"},
        {"L65536", multiplication, "L-32768", "D-2147483648"},
        {"I-32768", integerDivision, "I-1", "L32768"},
        {"L-2147483648", integerDivision, "L-1", "6"},
        {"L-2147483648", modulo, "L-1", "L0"},
        {"C922337203685477", plus, "C1000", "6"},
        {"I-32768", negation, nullptr, "L32768"},

        {"E", logicalAnd, "N", "L0"},
        {"N", logicalAnd, "I5", "N"},
        {"N", logicalOr, "E", "N"},
        {"I5", logicalOr, "N", "L5"},
        {"N", implication, "E", "N"},
        {"N", implication, "I5", "L5"},
        {"I-1", implication, "N", "N"},
        {"E", implication, "N", "L-1"},

        {"E", negation, nullptr, "I0"},
        {"N", negation, nullptr, "N"},
        {"S2.5", negation, nullptr, "D-2.5"},
        {"T2", negation, nullptr, "T-2"},
        {"E", logicalNot, nullptr, "I-1"},
        {"D2.5", logicalNot, nullptr, "L-3"},
        {"N", logicalNot, nullptr, "-2430"},
        {"S5", logicalNot, nullptr, "-2430"},

        {"Sabc", plus, "I3", "-2430"},
        {"D3000000000", integerDivision, "I2", "-2430"},
        {"I-8", exponentiation, "D.5", "5"},
        {"E", exponentiation, "E", "D1"},
        {"Dinf", less, "I1", "6"},
        {"I5", toString, nullptr, "S5"},
        {"I5", toVariant, nullptr, "I5"},
        {"L70000", toInteger, nullptr, "6"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Compute(c.left, c.operation, c.right), c.result)
            << c.left << " " << c.operation.name << " " << (c.right ? c.right : "");
    }
}

TEST_F(Variants, ServeHosts) {
    int32_t number = 7;
    ORX_VARIANT reference{}, text, copy;
    OrxVariantInit(&text);
    OrxVariantInit(&copy);
    int32_t* storage = static_cast<int32_t*>(OrxAllocMem(OrxGetInstanceHeap(instance), sizeof number));
    *storage = number;
    // The flag says that the variant holds the place of a Long and not its value; the conversion
    // below has to read through it to get 7.
    reference.type = ORX_VT_LONG | ORX_VT_BYREF;
    reference.asReference = storage;

    EXPECT_EQ(OrxVariantChangeType(&text, &reference, 0, ORX_VT_STRING), 0);
    EXPECT_EQ(Describe(text), "S7");
    EXPECT_EQ(OrxVariantCopyEx(instance, &copy, &text), 0);
    // A copy must have a string of its own, or clearing one variant would take the text from the
    // other.
    EXPECT_NE(copy.asString.Get(), text.asString.Get());
    // Source and target may be the same variant, so the old string has to be read before it is
    // replaced.
    EXPECT_EQ(OrxVariantChangeType(&copy, &copy, 0, ORX_VT_INTEGER), 0);
    EXPECT_EQ(Describe(copy), "I7");
    EXPECT_EQ(OrxVariantChangeType(&text, &text, 0, ORX_VT_STRING | ORX_VT_BYREF), 13);
    EXPECT_EQ(OrxVariantClear(&reference), -2335);
    EXPECT_EQ(OrxVariantClear(&text), 0);
    EXPECT_EQ(text.type, ORX_VT_EMPTY);

    ASSERT_EQ(OrxTerminate(instance), 0);
    // By now the copy is a plain Integer that owns no string, and clearing it still fails once its
    // instance is gone.
    EXPECT_EQ(OrxVariantClear(&copy), -1003);
    // TearDown terminates the instance again and needs a live one.
    ASSERT_EQ(OrxInitiate(&instance, 0), 0);
}
