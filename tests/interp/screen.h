/*
 * Turns short instruction listings into Subs whose values can be compared as text. Add expands the
 * show lines before it hands the code to Machine, the callback set by the constructor collects
 * what is printed, and Show runs the Sub and returns that text. All screens share the text, so it
 * serves one run at a time.
 */
#pragma once

#include "interp/machine.h"

// A machine whose macros show their values: a line "show Integer PUSH_LOC2 0" prints what the instructions
// behind the type push. '|' separates them. Variants are shown by their address.
class Screen : public Machine {
public:
    Screen() {
        text.clear();
        OrxSetUserIOCallBackEx(
            instance,
            [](const ORX_DESCR* shown, ORX_DESCR*, orxContext*) {
                text.append(shown->data, shown->length);
                return ORX_ERROR{0};
            },
            1);
    }

    uint16_t Add(std::string_view source, std::initializer_list<ORX_DATATYPE> parameters = {}) {
        std::istringstream lines{std::string(source)};
        std::string code, line;
        while (std::getline(lines, line)) {
            std::istringstream words(line);
            std::string word, type;
            if (words >> word >> type && word == "show") {
                std::getline(words, line);
                // "show Integer PUSH_LOC2 0" becomes PUSH_CONTEXT, BUILTIN 179, PUSHI_0, PUSH_LOC2
                // 0, PUSH_CONTEXT, BUILTIN 161, PUSH_CONTEXT and BUILTIN 151, each on its own
                // line.
                line = "PUSH_CONTEXT|BUILTIN 179|PUSHI_0|" + line + "|PUSH_CONTEXT|BUILTIN " + PrintOf(type) +
                       "|PUSH_CONTEXT|BUILTIN 151";
            }
            code += line + "\n";
        }
        std::replace(code.begin(), code.end(), '|', '\n');
        return Machine::Add(code, parameters);
    }

    // What a Sub shows, or the error that ends it.
    std::string Show(uint16_t sub) {
        text.clear();
        ORX_ERROR outcome = Run(sub);
        if (outcome == 0) return text;
        // What was shown before the error stays in front: x and then error 6 give xE6.
        text += "E" + std::to_string(Error().error);
        EXPECT_EQ(OrxThreadHalt(thread), 0);
        return text;
    }
    std::string Show(std::string_view source) { return Show(Add(source)); }

private:
    static const char* PrintOf(const std::string& type) {
        if (type == "Integer") return "161";
        if (type == "Long") return "162";
        if (type == "Single") return "160";
        if (type == "Double") return "159";
        if (type == "Currency") return "157";
        if (type == "String") return "163";
        if (type == "Variant") return "164";
        throw std::invalid_argument("no such type: " + type);
    }

    // Static because the callback captures nothing and so can't reach a member of one screen.
    static inline std::string text;
};
