// Compares what scripts can use with members.txt. Compiled scripts know a member by its number there, so
// lines may be added behind those of a type, but none may move.

#include <sstream>

#include "../agent/agent_test.h"
#include "scriptagent/model/script_types.h"

namespace {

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

std::string describe(const OrxRow& row) {
    std::string kind = row.method.invokeKind == ORXINVOKE_FUNC          ? "method"
                       : row.method.invokeKind == ORXINVOKE_PROPERTYGET ? "get"
                                                                        : "put";
    std::string arguments;
    for (std::size_t i = 0; i < row.parameters.size(); i++) {
        if (row.parameters[i].type == (ORX_DATATYPE_CONTEXT | ORX_DATATYPE_BYVAL)) continue;
        arguments +=
            (arguments.empty() ? "" : ", ") + std::string(nameOf(row.parameters[i].type, row.classNames[i]));
    }
    std::string result = nameOf(row.method.result, row.classNames.back());
    return kind + ' ' + row.method.name + '(' + arguments + ')' + (result == "Void" ? "" : ' ' + result) +
           (row.method.flags & ORX_METHOD_DEFAULT ? " default" : "");
}

class Members : public AgentTest {
protected:
    // The lines of members.txt from one heading to the next.
    std::string Listed(const std::string& heading) const {
        std::size_t start = list.find('\n' + heading + '\n');
        if (start == list.npos) return "missing";
        start += heading.size() + 2;
        std::size_t end = start;
        while (list[end] == ' ') end = list.find('\n', end) + 1;
        return list.substr(start, end - start);
    }

    std::string list = '\n' + folder.Read((sources / "scriptagent/members.txt").native());
};

}  // namespace

TEST_F(Members, StandInTheirPlaces) {
    constexpr int firstId = 3;
    EXPECT_EQ(scriptTypes().size(), 34U);
    for (const ScriptType& type : scriptTypes()) {
        std::string text;
        int id = firstId;
        for (const OrxRow& row : type.members()) {
            std::string line = describe(row);
            bool isForCounters = line.find("Item(Variant)") != line.npos;  // takes undeclared ones
            if (!isForCounters) text += "    " + std::to_string(id) + ' ' + line + '\n';
            id++;
        }
        EXPECT_EQ(text, Listed(type.name)) << type.name;
    }
}

TEST_F(Members, HaveTheirConstants) {
    std::istringstream lines(Listed("Constants"));
    std::string statements, expected, name, sign, value;
    int count = 0;
    while (lines >> name >> sign >> value) {
        statements += "Print \"" + name + "\"; " + name + "\n";
        expected += name + ' ' + value + " \r\n";
        count++;
    }
    EXPECT_EQ(count, 137);
    EXPECT_EQ(Run(statements), expected);
    EXPECT_NE(Run("Visible = 0").find("-2411"), std::string::npos);
}
