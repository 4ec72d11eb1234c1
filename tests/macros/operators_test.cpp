/*
 * Generates Basic sources from tables of types, operators and places, runs them and compares what
 * they print. One test sets variants against typed operands, one follows a value through many
 * kinds of variables, and one passes arguments whose type may differ from the parameter's. The
 * module "main" is compiled anew for each combination, and a failed comparison of its output names
 * the types.
 */
#include "macros.h"

// Operators and assignments with variables of every type, wherever they lie.

TEST_F(Macros, ComputeVariantsLikeTypedNumbers) {
    constexpr const char* types[] = {"Integer", "Long", "Single", "Double", "Currency"};
    constexpr const char* operators[] = {"+",   "-",   "*",   "/", "\\", "Mod", "^",  "And", "Or",
                                         "Xor", "Eqv", "Imp", "<", "<=", ">",   ">=", "=",   "<>"};
    // Built once for all pairs of types, since a, b, va and vb get their types and values in
    // Compute.
    std::string statements;
    for (std::string operation : operators) {
        // Prefixing v turns an operand into its variant, also for the constant v3. The If lines
        // use the operator as a condition too: n and m become 2 only where it holds.
        auto check = [&](const std::string& left, const std::string& right) {
            std::string typed = left + " " + operation + " " + right,
                        variants = "v" + left + " " + operation + " v" + right;
            statements += "Check \"" + typed + "\", " + typed + ", " + variants + "\n";
            statements += "n = 1: If " + typed + " Then n = 2\nm = 1: If " + variants + " Then m = 2\n";
            statements += "Check \"If " + typed + "\", n, m\n";
        };
        check("a", "b");
        check("a", "3");
        check("3", "b");
    }
    for (std::string left : types) {
        for (std::string right : types) {
            Compile("main", R"(
                Const v3 = 3
                Sub Check(what As String, one, other)
                    If one = other And VarType(one) = VarType(other) Then Exit Sub
                    Print what; " is"; one; "and"; other
                End Sub
                Sub Compute(a As )" +
                                left + ", b As " + right + R"()
                    Dim va, vb, n As Integer, m As Integer
                    va = a: vb = b
                    )" + statements +
                                R"(
                    Check "-a", -a, -va
                    Check "Not a", Not a, Not va
                End Sub
                Sub Main
                    Compute 7, 2: Compute -7, 2: Compute 2.5, -1.25: Compute 3, 3
                    Print "end"
                End Sub)");
            EXPECT_EQ(Run("main"), "end") << left << " and " << right;
        }
    }
}

TEST_F(Macros, KeepValuesOfEveryTypeInEveryPlace) {
    // shown is the value as stored, then added to itself, then doubled again by Twice: 12.5
    // becomes 12 in an Integer, then 24 and 48. A String * 5 cuts each result back to "ab" and
    // three spaces.
    struct {
        const char *type, *value, *shown;
    } cases[] = {
        {"Integer", "12.5", " 12  24  48 "},     {"Long", "70000", " 70000  140000  280000 "},
        {"Single", "1.25", " 1.25  2.5  5 "},    {"Double", "1e100", " 1E+100  2E+100  4E+100 "},
        {"Currency", "1.25@", " 1.25  2.5  5 "}, {"String", "\"ab\"", "ababababababab"},
        {"Variant", "\"ab\"", "ababababababab"}, {"String * 5", "\"ab\"", "ab   ab   ab   "},
    };
    for (auto [type, value, shown] : cases) {
        std::string source = "Type Pack\n first As Integer\n part As " + std::string(type) + "\nEnd Type\n";
        // A text of fixed length goes to a parameter of type String.
        std::string parameterType = std::string(type).starts_with("String") ? "String" : type;
        auto declare = [&, type = type](const std::string& keyword, const std::string& name) {
            source += keyword + " " + name + " As " + type + ", " + name + "List(1 To 3) As " + type + ", " +
                      name + "Grid(1, 1) As " + type + ", " + name + "Pack As Pack, " + name +
                      "Packs() As Pack\n";
        };
        declare("Dim", "module");
        declare("Global", "common");
        source +=
            "Sub Twice(n As " + parameterType + ")\n n = n + n\nEnd Sub\nSub Main\nDim i As Integer\ni = 2\n";
        declare("Dim", "own");
        std::string expected;
        for (std::string name : {"module", "common", "own"}) {
            // Packs has no elements before this ReDim. With i = 2, the indexes in List(i), Grid(1,
            // i - 1) and Packs(i) stay within their bounds.
            source += "ReDim " + name + "Packs(2) As Pack\n";
            for (std::string place : {name, name + "List(i)", name + "Grid(1, i - 1)", name + "Pack.part",
                                      name + "Packs(i).part"}) {
                source += place + " = " + value + "\nPrint " + place + ";\n" + place + " = " + place + " + " +
                          place + "\nPrint " + place + ";\nTwice " + place + "\nPrint " + place + "\n";
                expected += shown;
            }
        }
        Compile("main", source + "End Sub\n");
        EXPECT_EQ(Run("main"), expected) << type;
        // Globals outlive the run, and the next round declares common with another type.
        // ShareGlobals shows the error 904 that an old global of a different type causes.
        EXPECT_EQ(OrxFreeAllGlobals(instance), 0);
    }
}

// A variable of another type is converted for the call, and gets the value back.
TEST_F(Macros, ChangeArgumentsOfOtherTypes) {
    // The words in capitals are placeholders that test fills in. Change takes 1 to 2 and then to
    // 4, and "x" to "xx" and "xxxx"; a String * 4 ends as "xx" and two spaces, because its padding
    // is joined in and the result cut. Shrink removes packs(3) while that element is its argument,
    // so the value has no place to return to, and UBound must still be 1.
    constexpr std::string_view source = R"(
        Type Pack
            first As Integer
            part As ARGUMENT
        End Type
        Dim common As ARGUMENT, packs() As Pack
        Sub Change(n As PARAMETER)
            n = ONE + n
            n = n + n
        End Sub
        Sub Shrink(n As PARAMETER)
            ReDim packs(1)
            n = ONE
        End Sub
        Sub Main
            Dim i As Integer, own As ARGUMENT, list(2, 2) As ARGUMENT, pack As Pack
            i = 2
            ReDim packs(1 To 3)
            own = ONE: common = ONE: list(1, i) = ONE: pack.part = ONE: packs(i).part = ONE
            Change own: Change common: Change list(1, i): Change pack.part: Change packs(i).part
            Print own; common; list(1, i); pack.part; packs(i).part
            Shrink packs(3).part
            Print UBound(packs)
        End Sub)";
    constexpr const char* numbers[] = {"Integer", "Long", "Single", "Double", "Currency", "Variant"};
    auto test = [&](const std::string& parameter, const std::string& argument, const char* one,
                    const char* shown) {
        std::string text(source);
        // Replaces a word until none is left, so a replacement must never contain the word it
        // stands for, or the loop would not end.
        for (auto [word, replacement] :
             {std::pair<std::string_view, std::string_view>("PARAMETER", parameter),
              {"ARGUMENT", argument},
              {"ONE", one}})
            for (size_t at; (at = text.find(word)) != text.npos;) text.replace(at, word.size(), replacement);
        Compile("main", text);
        EXPECT_EQ(Run("main"), shown) << argument << " for " << parameter;
    };
    for (const char* parameter : numbers)
        for (const char* argument : numbers) test(parameter, argument, "1", " 4  4  4  4  4  1 ");
    for (const char* parameter : {"String", "Variant"}) {
        test(parameter, "String", "\"x\"", "xxxxxxxxxxxxxxxxxxxx 1 ");
        test(parameter, "Variant", "\"x\"", "xxxxxxxxxxxxxxxxxxxx 1 ");
        test(parameter, "String * 4", "\"x\"", "xx  xx  xx  xx  xx   1 ");
    }
}
