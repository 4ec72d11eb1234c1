// Scripts may use objects in any order, whatever has become of what they stand for.

#include <map>
#include <random>

#include "sales_test.h"
#include "scriptagent/model/script_types.h"

namespace {

// How a script gets an object of each type, in an order in which each works.
constexpr struct {
    // The source may use variables of rows above it, named "a" and the type: aZuReports(1) works
    // only after aZuReports has been set. A new row belongs below those it needs.
    const char *type, *source;
} objects[] = {
    {"ZuApplication", "Application"},
    {"ZuDocuments", "Documents"},
    {"ZuDocument", "Documents(1)"},
    {"ZuReports", "aZuDocument.Reports"},
    {"ZuReport", "aZuReports(1)"},
    {"ZuDataProviders", "aZuDocument.DataProviders"},
    {"ZuDataProvider", "aZuDataProviders(1)"},
    {"ZuWindows", "aZuDocument.Windows"},
    {"ZuWindow", "aZuWindows(1)"},
    {"ZuVariables", "Variables"},
    {"ZuVariable", "Variables(\"x\")"},
    {"ZuCommands", "Commands"},
    {"ZuCommand", "Commands(DATAREFRESH)"},
    {"ZuToolbars", "Toolbars"},
    {"ZuToolbar", "Toolbars(1)"},
    {"ZuScripts", "Scripts"},
    {"ZuScript", "Scripts.Open(\"x\")"},
    {"ZuQueries", "aZuDataProvider.Queries"},
    {"ZuQuery", "aZuQueries(1)"},
    {"ZuSorts", "aZuQueries.Sorts"},
    {"ZuSort", "aZuSorts(1)"},
    {"ZuResults", "aZuQuery.Results"},
    {"ZuResult", "aZuResults(1)"},
    {"ZuConditions", "aZuQuery.Conditions"},
    {"ZuCondition", "aZuConditions(1)"},
    {"ZuColumns", "aZuDataProvider.Columns"},
    {"ZuColumn", "aZuColumns(1)"},
    {"ZuVennickOption", "aZuDocument.VennickOption"},
    {"ZuDaily", "aZuVennickOption.Daily"},
    {"ZuEvery", "aZuVennickOption.Every"},
    {"ZuHourly", "aZuVennickOption.Hourly"},
    {"ZuMonthly", "aZuVennickOption.Monthly"},
    {"ZuWeekly", "aZuVennickOption.Weekly"},
    {"ZuUserDefined", "aZuVennickOption.UserDefined"},
};

// Gives one line for each row, such as "Set aZuReport = aZuReports(1)", in the order of the table.
std::string taken() {
    std::string statements;
    for (auto [type, source] : objects) statements += std::string("Set a") + type + " = " + source + "\n";
    return statements;
}

// Builds scripts out of the type tables themselves, so a member added there is tried without a
// change here. The constructor gathers the declarations and members, Use turns a member into a
// statement, and Expect runs the result.
class AnyOrder : public SalesTest {
protected:
    AnyOrder() {
        // Scripts.Open("x") in the table above needs this file.
        folder.Write("x.spt", "Sub Main\nEnd Sub\n");
        for (auto [type, source] : objects)
            declarations += std::string("Dim a") + type + " As " + type + "\n";
        for (const ScriptType& type : scriptTypes()) {
            for (const OrxRow& row : type.members()) {
                std::string name = row.method.name;
                // Left out because Expect wants each script to reach its last Print.
                bool endsAll = name == "Quit" || name == "Exit";
                if (!endsAll) members.push_back({type.name, row});
            }
        }
    }

    // A row doesn't tell its type, which Use needs for the name of the variable.
    struct Member {
        std::string type;
        OrxRow row;
    };

    // Picks among ordinary values and ones that are likely to be refused, such as index 0, -1 or
    // 99999. The flags for passing are masked out first, so that a string passed by value still
    // gets a text. Whatever isn't a string gets a number, variants included.
    std::string Argument(ORX_DATATYPE type) {
        constexpr const char* numbers[] = {"0", "1", "2", "-1", "99999"};
        constexpr const char* texts[] = {"\"\"",         "\"x\"",     "\"Customers\"", "\"#1 OR #2\"",
                                         "\"Products\"", "\"Shop\"",  "\"Category\"",  "\"a;b\"",
                                         "\"/no/x\"",    "\"Sales\"", "\"Quantity\""};
        bool isText = (type & ~(ORX_DATATYPE_BYVAL | ORX_DATATYPE_RHS)) == ORX_DATATYPE_STRING;
        return isText ? texts[random() % std::size(texts)] : numbers[random() % std::size(numbers)];
    }

    // A statement that uses the member.
    std::string Use(const Member& member) {
        std::string arguments, value;
        for (const ORX_PARAM& parameter : member.row.parameters) {
            // A script doesn't write this parameter, so it gets no argument.
            if (parameter.type == (ORX_DATATYPE_CONTEXT | ORX_DATATYPE_BYVAL)) continue;
            // The right-hand side of an assignment is a parameter too, but it goes behind the
            // equals sign, as in aZuVariable.Value = "x".
            if (parameter.type & ORX_DATATYPE_RHS)
                value = Argument(parameter.type);
            else
                arguments += (arguments.empty() ? "" : ", ") + Argument(parameter.type);
        }
        std::string name = 'a' + member.type + '.' + member.row.method.name;
        std::string inParentheses = arguments.empty() ? "" : '(' + arguments + ')';
        // Being empty means that there was no right-hand side: even an empty text arrives here as
        // two quotation marks.
        if (!value.empty()) return name + inParentheses + " = " + value + '\n';
        ORX_DATATYPE result = member.row.method.result;
        // These results are assigned to v, with parentheses around the arguments. Other members
        // are called as statements, without parentheses.
        bool isValue =
            result == ORX_DATATYPE_LONG || result == ORX_DATATYPE_STRING || result == ORX_DATATYPE_VARIANT;
        return isValue ? "v = " + name + inParentheses + '\n' : name + ' ' + arguments + '\n';
    }

    // Errors are allowed, since the script resumes after them. What counts is that it gets to its
    // end and prints nothing else. The whole script is shown when it doesn't, so that it can be
    // run again.
    void Expect(const std::string& statements) {
        std::string text = "On Error Resume Next\n" + declarations + statements + "Print \"end\"";
        EXPECT_EQ(Run(text), "end\r\n") << text;
    }

    std::string declarations = "Dim v\n";
    std::vector<Member> members;
    // The fixed seed makes each test build the same statements every time. Adding a member or a
    // value changes what is drawn.
    std::mt19937 random{1};
};

}  // namespace

TEST_F(AnyOrder, NothingIsTouchedThatIsGone) {
    // The variables are set first and the document closed afterwards, so they still refer to
    // objects that are gone when each member is used once.
    std::string statements = taken() + "aZuDocument.Close\nVariables(\"x\").Delete\n";
    for (const Member& member : members) statements += Use(member);
    Expect(statements);
}

TEST_F(AnyOrder, NoMemberHarmsTheNext) {
    for (int round = 0; round < 20; round++) {
        // Rounds share one application, and an earlier one may have closed the document. Hence
        // each opens it and takes its objects anew before its 200 random uses.
        std::string statements = "Documents.Open \"sales\"\n" + taken();
        for (int i = 0; i < 200; i++) statements += Use(members[random() % members.size()]);
        Expect(statements);
    }
}
