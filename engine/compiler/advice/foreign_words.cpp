/*
 * Looks up words and statement beginnings of other dialects in constant tables and returns what to
 * write instead. Four tables are compared by whole name through adviceOn; the fifth, forms, by how
 * the line begins. A lookup takes the first row that fits, ignores case, and gives an empty text,
 * never null, where none does.
 */
#include "compiler/advice/foreign_words.h"

#include <algorithm>
#include <span>

#include "platform/letter_case.h"

using platform::equalNoCase;

namespace {

struct ForeignWord {
    std::string_view word;
    const char* advice;
};

// Also has words that aren't functions, such as Break, Try and EndIf. The search goes row by row
// and doesn't depend on the alphabetical order.
constexpr ForeignWord functions[] = {
    {"Array", "Dim an array and give each element its value"},
    {"Break", "Exit For or Exit Do leaves a loop"},
    {"CDate", "write CVDate"},
    {"Console", "write Print"},
    {"Continue", "GoTo a label before the end of the loop"},
    {"DateAdd", "'+' adds days to a date, and DateSerial makes one of year, month and day"},
    {"DateDiff", "CLng(last - first) gives the days between two dates"},
    {"Debug", "write Print without Debug"},
    {"Default", "write Case Else"},
    {"Echo", "write Print"},
    {"EndFunction", "write End Function, in two words"},
    {"EndIf", "write End If, in two words"},
    {"EndSelect", "write End Select, in two words"},
    {"EndSub", "write End Sub, in two words"},
    {"IIf", "write If ... Then ... Else ..."},
    {"Join", "'&' joins texts"},
    {"Length", "Len gives the length of a text, UBound the last index of an array"},
    {"Math", "write Sqr, Sin and the others without Math"},
    {"MonthName", "Format(date, \"mmmm\") gives the name of its month"},
    {"Printf", "write Print"},
    {"Repeat", "write Do"},
    {"Replace", "InStr finds a text, Left and Mid give the parts around it"},
    {"Round", "CLng rounds to a whole number, Format(value, \"0.00\") to decimals"},
    {"Sleep", "wait in a loop with DoEvents, and look at Timer"},
    {"Split", "GetField gives a part of a text"},
    {"Switch", "write Select Case"},
    {"Today", "write Date"},
    {"Try", "On Error GoTo a label handles errors"},
    {"TypeName", "VarType gives the type as a number"},
    {"Var", "write Dim"},
    {"Wait", "wait in a loop with DoEvents, and look at Timer"},
};

constexpr ForeignWord operators[] = {
    {"AndAlso", "write And"},
    {"OrElse", "write Or"},
    {"IsNot", "write Not a Is b"},
};

constexpr ForeignWord types[] = {
    {"Bool", "use Integer"},        {"Int", "use Integer"},      {"Number", "use Double"},
    {"Text", "use String"},         {"Boolean", "use Integer"},  {"Byte", "use Integer"},
    {"Date", "use Variant"},        {"Decimal", "use Currency"}, {"Float", "use Single"},
    {"Collection", "use an array"},
};

// The numbers go into the user's source, so they have to be the constants' exact values.
// vbOKCancel and vbOK are both 1 without conflict: one asks for buttons, the other is the button
// pressed. As whole names are compared, vbYes doesn't hide vbYesNo.
constexpr ForeignWord constants[] = {
    {"vbCrLf", "write Chr$(13) & Chr$(10)"},
    {"vbNewLine", "write Chr$(13) & Chr$(10)"},
    {"vbCr", "write Chr$(13)"},
    {"vbLf", "write Chr$(10)"},
    {"vbTab", "write Chr$(9)"},
    {"vbOKOnly", "write 0"},
    {"vbOKCancel", "write 1"},
    {"vbAbortRetryIgnore", "write 2"},
    {"vbYesNoCancel", "write 3"},
    {"vbYesNo", "write 4"},
    {"vbRetryCancel", "write 5"},
    {"vbCritical", "write 16"},
    {"vbQuestion", "write 32"},
    {"vbExclamation", "write 48"},
    {"vbInformation", "write 64"},
    {"vbOK", "write 1"},
    {"vbCancel", "write 2"},
    {"vbYes", "write 6"},
    {"vbNo", "write 7"},
};

// On Error and Exit also begin valid statements, so these rows suit only a line on which reading
// has stopped. The blank that ends "Elif " demands that something follows the word.
constexpr ForeignWord forms[] = {
    {"On Error", "write On Error GoTo and a label, or On Error Resume Next"},
    {"Else If", "write ElseIf, in one word"},
    {"Elif ", "write ElseIf"},
    {"Print Using", "write Print Format(value, \"0.00\")"},
    {"Until", "write Loop Until ..."},
    {"For Each", "write For i = LBound(a) To UBound(a) for an array"},
    {"Case >", "write Case Is > ..."},
    {"Case <", "write Case Is < ..."},
    {"Case =", "write Case Is = ..., or the value alone"},
    {"Exit", "Exit leaves Do, For, Sub or Function"},
};

// The advice points to string literals, so callers can keep the result without copying it.
const char* adviceOn(std::string_view name, std::span<const ForeignWord> words) {
    auto found = std::ranges::find_if(words, [&](auto& row) { return equalNoCase(row.word, name); });
    return found == words.end() ? "" : found->advice;
}

}  // namespace

const char* adviceOnForeignFunction(std::string_view name) {
    return adviceOn(name, functions);
}

const char* adviceOnForeignOperator(std::string_view name) {
    return adviceOn(name, operators);
}

const char* adviceOnForeignType(std::string_view name) {
    return adviceOn(name, types);
}

const char* adviceOnForeignConstant(std::string_view name) {
    return adviceOn(name, constants);
}

const char* adviceOnForeignStatement(std::string_view line) {
    // Cuts the line to the length of the row: "Case >= 5" becomes "Case >" and fits. A line
    // shorter than the row stays shorter and can't match.
    auto begins = [&](auto& row) { return equalNoCase(line.substr(0, row.word.size()), row.word); };
    auto found = std::ranges::find_if(forms, begins);
    return found == std::end(forms) ? "" : found->advice;
}

// vbOKOnly is 0 and adds nothing; the other four choose an icon. Constants for buttons, such as
// vbYesNo, and for answers, such as vbYes, have to stay out, since the macro's course depends on
// their values.
bool isSparedConstant(std::string_view name) {
    constexpr std::string_view spared[] = {"vbOKOnly", "vbCritical", "vbQuestion", "vbExclamation",
                                           "vbInformation"};
    return platform::isOneOfNoCase(name, spared);
}
