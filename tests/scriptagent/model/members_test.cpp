// Compares what scripts can use with their help. Compiled scripts know a member by its number there, so rows
// may be added behind those of a type, but none may move.

#include <regex>

#include "../agent/agent_test.h"
#include "scriptagent/model/script_types.h"

namespace {

// A class name says more than the data type, so it goes first. The flags for passing don't change
// the type and are masked out. An unexpected type becomes "unknown", which then differs from the
// help.
const char* nameOf(ORX_DATATYPE type, const char* className) {
    if (className) return className;
    constexpr ORX_DATATYPE passing = ORX_DATATYPE_BYVAL | ORX_DATATYPE_RHS;
    switch (type & ~passing) {
        case ORX_DATATYPE_LONG: return "Long";
        case ORX_DATATYPE_STRING: return "String";
        case ORX_DATATYPE_VARIANT: return "Variant";
        case ORX_DATATYPE_VOID: return "Void";
        default: return "unknown";
    }
}

// As the help writes it, without the names of parameters.
std::string describe(const OrxRow& row, bool canBeSet) {
    bool isPut = row.method.invokeKind == ORXINVOKE_PROPERTYSET;
    std::string arguments, last;
    for (std::size_t i = 0; i < row.parameters.size(); i++) {
        if (row.parameters[i].type == (ORX_DATATYPE_CONTEXT | ORX_DATATYPE_BYVAL)) continue;
        // The value that a property is set to is its last parameter, so after the loop this holds
        // the property's type.
        last = nameOf(row.parameters[i].type, row.classNames[i]);
        arguments += (arguments.empty() ? "" : ", ") + last;
    }
    // There is one class name for each parameter and one more at the end for the result.
    std::string result = isPut ? last : nameOf(row.method.result, row.classNames.back()),
                text = row.method.name;
    // A property that is read with arguments looks like a call to scripts, so it is written with
    // parentheses, as in Item(Variant).
    bool isProperty = row.method.invokeKind != ORXINVOKE_FUNC && (isPut || arguments.empty());
    if (!isProperty) text += '(' + arguments + ')';
    // Only the closing backtick is written, because the test below cuts off the opening one.
    text += result == "Void" ? "`" : " As " + result + '`';
    if (isPut) text += ", write only";
    // A property that gives an object isn't marked as read only, though it can't be set either.
    if (isProperty && !isPut && !canBeSet && !row.classNames.back()) text += ", read only";
    return text + (row.method.flags & ORX_METHOD_DEFAULT ? ", default" : "");
}

// A member with its number. A property that can be set takes the number behind its own, too.
using Numbered = std::pair<int, std::string>;

// The row at index 0 has number 3. If Name can be read and set and Close follows, the rows are 3,
// 4 and 5, and the result has Name with 3 and Close with 5.
std::vector<Numbered> membersOf(const ScriptType& type) {
    std::vector<Numbered> members;
    const std::vector<OrxRow> rows = type.members();
    constexpr std::size_t firstNumber = 3;
    for (std::size_t i = 0; i < rows.size(); i++) {
        const std::size_t number = i + firstNumber;
        // The row that sets a property counts as its partner only directly behind the one that
        // reads it. Elsewhere it becomes a member of its own, marked as write only.
        bool canBeSet = i + 1 < rows.size() && rows[i].method.invokeKind == ORXINVOKE_PROPERTYGET &&
                        rows[i + 1].method.invokeKind == ORXINVOKE_PROPERTYSET &&
                        std::string_view(rows[i].method.name) == rows[i + 1].method.name;
        std::string member = describe(rows[i], canBeSet);
        bool isForCounters = member.starts_with("Item(Variant)");  // takes undeclared ones
        // A member that is left out still uses up its number, so those behind it keep theirs.
        if (!isForCounters) members.emplace_back(int(number), member);
        if (canBeSet) i++;
    }
    return members;
}

class Members : public AgentTest {
protected:
    // What the help says under a heading.
    std::string Page(const std::string& keyword) const {
        std::smatch found;
        // The comma or colon ends the keyword. Without it, the page of ZuReport could be that of
        // ZuReports.
        std::regex heading("\n## " + keyword + "[,:]");
        if (!std::regex_search(help, found, heading)) return "";
        std::size_t start = std::size_t(found.position()) + 1;
        // The page ends before the next heading. On the last page find gives npos, and substr then
        // stops at the end of the text.
        return help.substr(start, help.find("\n## ", start) - start);
    }

    const std::string help = folder.Read((sources / "scriptagent/help/members.md").native());
};

}  // namespace

// A row "| `Name(parameter As Type) As Type`, `another` | sentence | 12" has the number of its first member,
// which readers don't see.
TEST_F(Members, AreExplainedInTheirPlaces) {
    // Each match starts with a line break, so the one at the end of a row is only looked at. If it
    // were consumed, every second row would be skipped. The other pattern turns "(name As String)"
    // into "(String)" and leaves the type of the result alone, as no comma or parenthesis follows
    // it directly.
    const std::regex row(R"(\n\| (`.*) \| (.+) \| (\d+)(?=\n|$))"), parameter(R"((\w+) As (\w+)(?=[,)]))");
    EXPECT_EQ(scriptTypes().size(), 34U);
    for (const ScriptType& type : scriptTypes()) {
        const std::string page = Page(type.name);
        std::vector<Numbered> expected = membersOf(type), explained;
        for (std::sregex_iterator found(page.begin(), page.end(), row), end; found != end; ++found) {
            std::string members = std::regex_replace((*found)[1].str(), parameter, "$2");
            int number = std::stoi((*found)[3]);
            // Cuts the members of a row apart at each ", `". Position 1 lies behind the first
            // backtick, and 0 ends the loop. Additions such as ", read only" stay with their
            // member, since no backtick follows their comma.
            for (std::size_t start = 1, next; start != 0; start = next) {
                next = members.find(", `", start);
                next = next == members.npos ? 0 : next + 3;
                std::string member = members.substr(start, next ? next - 3 - start : members.npos);
                bool isFirst = start == 1;
                std::size_t place = explained.size();
                // Only the first member of a row has its number in the help. The others take the
                // one expected at their place, so a wrong order still shows by their names.
                if (!isFirst && place < expected.size()) number = expected[place].first;
                explained.emplace_back(number, member);
            }
        }
        EXPECT_EQ(explained, expected) << type.name << ": see scriptagent/help/members.md";
    }
}

TEST_F(Members, HaveTheirConstants) {
    const std::string page = Page("script constants");
    const std::regex constant(R"(`(\w+) = (\d+)`)");
    std::string statements, expected;
    int count = 0;
    for (std::sregex_iterator found(page.begin(), page.end(), constant), end; found != end; ++found) {
        const std::string name = (*found)[1], value = (*found)[2];
        // Prints the name as text and then its value. Numbers are printed with a blank on both
        // sides, so a constant X of 5 gives "X 5 ".
        statements += "Print \"" + name + "\"; " + name + "\n";
        expected += name + ' ' + value + " \r\n";
        count++;
    }
    // Without this count, a page that isn't found would pass, with nothing to compare. Change it
    // along with the constants in the help.
    EXPECT_EQ(count, 137);
    EXPECT_EQ(Run(statements), expected);
    EXPECT_NE(Run("Visible = 0").find("-2411"), std::string::npos);
}
