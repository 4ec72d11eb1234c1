/*
 * Runs the compiler through its C interface on sources that MemoryFiles keeps in memory. Most
 * tests hand a source to Errors, which compiles it and folds the messages that Note received and
 * the result into one string to compare. An instance lives for one test, but messages, lastText
 * and answer are static, because Note is a plain callback without a pointer to the fixture. The
 * tests go from error lines and included files through switched-off keywords and host callbacks to
 * the parsing of the option text.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "compiler/compile_options.h"
#include "core/instance/instance.h"
#include "core/values/international.h"
#include "memory_files.h"

namespace {

class Compile : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        MemoryFiles::Serve(instance);
        // The answer is static and would otherwise outlive the test that set it.
        answer = 0;
    }
    void TearDown() override {
        // Holds for each test of the fixture, so compiles that end early, by the host's answer or
        // a failed read, also have to close their files and reset the flag.
        EXPECT_EQ(MemoryFiles::openCount, 0);
        EXPECT_FALSE(instance->compiling);
        EXPECT_EQ(OrxTerminate(instance), 0);
    }

    // Each message as "file:line code", then the result.
    std::string Errors(const std::string& source, const char* options = nullptr,
                       ORX_PRECOMPILE_CALLBACK before = nullptr) {
        MemoryFiles::files["main"] = source;
        // Messages of an earlier compile in the same test would otherwise stand in front.
        messages.clear();
        int16_t result = OrxCompile(instance, "main", "module", Note, nullptr, options, before);
        // Each message ends in a blank, so one error gives "2 E-2393 = 1" and a clean compile just
        // "= 0".
        return messages + "= " + std::to_string(result);
    }

    static ORX_ERROR Note(int16_t kind, ORX_ERROR code, int32_t line, const char* file, const char* text) {
        lastText = text;
        // The name of main is left out, so a bare number is a line of main and "part:1" one of an
        // included file. Kind 20 is a warning, the rest count as errors.
        messages += (std::string(file) == "main" ? "" : std::string(file) + ":") + std::to_string(line) +
                    (kind == 20 ? " W" : " E") + std::to_string(code) + " ";
        // Anything but 0 ends the compile and becomes its result.
        return answer;
    }

    static inline std::string messages, lastText;
    static inline ORX_ERROR answer = 0;
    orxInstance* instance = nullptr;
};

std::string inSub(const std::string& statements) {
    return "Sub Main\n" + statements + "\nEnd Sub\n";
}

}  // namespace

TEST_F(Compile, TellsEveryErrorAtItsLine) {
    EXPECT_EQ(Errors(""), "= 0");
    EXPECT_EQ(Errors(inSub("Print 1")), "= 0");
    EXPECT_TRUE(MemoryFiles::files.contains("module"));
    EXPECT_EQ(Errors(inSub("x = )\ny = 1\nWend"), "-w1"), "2 E-2393 3 W-9002 4 E-2294 = 2");
    EXPECT_EQ(Errors("Sub Main\n"), "2 E-2304 = 1");
    EXPECT_EQ(Errors("Type t\na As Integer\n"), "3 E-2304 = 1");
    EXPECT_EQ(OrxCompile(instance, nullptr, nullptr, Note, nullptr, nullptr, nullptr), 64);
    // Errors that end the compile at once give their own code as the result instead of a count.
    EXPECT_EQ(OrxCompile(instance, "other", nullptr, Note, nullptr, nullptr, nullptr), 53);
    EXPECT_EQ(lastText, "File 'other' not found");
    EXPECT_EQ(OrxCompileClass(instance, "main", nullptr, Note, nullptr, nullptr, nullptr, 0x12000), -2454);
}

TEST_F(Compile, LeavesTheOldModuleAfterErrors) {
    MemoryFiles::files["module"] = "old";
    // The result goes to "module" only after success; the old content has to survive a failed
    // compile.
    EXPECT_EQ(Errors(inSub("x = )")), "2 E-2393 = 1");
    EXPECT_EQ(MemoryFiles::files["module"], "old");
    MemoryFiles::files["main"] = "";
    // Without a name for the module, even a successful compile leaves "module" alone.
    EXPECT_EQ(OrxCompile(instance, "main", nullptr, Note, nullptr, nullptr, nullptr), 0);
    EXPECT_EQ(MemoryFiles::files["module"], "old");
}

TEST_F(Compile, EndsWhenTheHostWantsIt) {
    // The part has two faulty lines. Only the first is reported, and the result is the 5 of the
    // callback, not a count of 1.
    answer = 5;
    MemoryFiles::files["part"] = "x = )\ny = )\n";
    EXPECT_EQ(Errors(inSub("'$include 'part'")), "part:1 E-2393 = 5");
    // The next compile on the same instance must work again, with nothing left of the one that was
    // broken off.
    answer = 0;
    EXPECT_EQ(Errors(inSub("x = 1")), "= 0");
}

TEST_F(Compile, EndsWhenTheSourceCannotBeRead) {
    MemoryFiles::failing = "main";
    EXPECT_EQ(Errors(inSub("x = 1")), "1 E-1012 = -1012");
}

TEST_F(Compile, ReadsIncludedFiles) {
    // The character 1a ends the file, so the parenthesis behind it is no error. The label in front
    // of it can be reached from main.
    MemoryFiles::files["part"] = "x = 1\ny = )\nlabel: z = 1\x1a )";
    EXPECT_EQ(Errors("Sub Main\n\n\n'$Include: 'part' ' why\nGoTo label\nw = )\nEnd Sub"),
              "part:2 E-2393 6 E-2393 = 2");
    MemoryFiles::files["inner"] = "x = )";
    MemoryFiles::files["outer"] = "\n'$include \"inner\"\ny = )";
    EXPECT_EQ(Errors(inSub("'$include 'outer'\nz = )")), "inner:1 E-2393 outer:3 E-2393 3 E-2393 = 3");

    EXPECT_EQ(Errors("'$include part\n"), "1 E64 = 64");
    EXPECT_EQ(Errors("\n'$include 'none'\n"), "2 E53 = 53");
    // A file that includes itself would never end; the limit of 8 levels stops it.
    MemoryFiles::files["self"] = "'$include 'self'\n";
    EXPECT_EQ(Errors("'$include 'self'"), "self:1 E-2240 = -2240");
    EXPECT_EQ(lastText, "Includes too deeply nested.  Limit is 8");
}

TEST_F(Compile, NamesTheFileOfAnOpenBlockOrADeclaration) {
    const struct {
        const char *part, *main, *errors, *text;
    } cases[] = {
        {"\n\nIf x Then", "Sub Main\n'$Include 'part'\nEnd Sub\nSub Other\nEnd Sub\n", "3 E-2107 = 1",
         "Illegal statement: 'If' of line 3 of part still waits for its 'End If'"},
        {"Next\n", "Sub Main\n\nDo\n'$Include 'part'\nLoop\nEnd Sub\n", "part:1 E-2295 = 1",
         "NEXT without FOR: 'Do' of line 3 of main still waits for its 'Loop'"},
        {"For i = 1 To 3\n", "Sub Main\n'$Include 'part'\nLoop\nNext\nEnd Sub\n", "3 E-2307 = 1",
         "LOOP without DO: 'For' of line 1 of part still waits for its 'Next'"},
        {"\n\nSub First\n", "'$Include 'part'\nEnd Sub\nSub Main\nFirst\nEnd Sub\n", "= 0", ""},
        {"\nDim total\n", "'$Include 'part'\nDim total\nSub Main\nEnd Sub\n", "2 E-2110 = 1",
         "Variable 'total' redefinition: declared in line 2 of part"},
        {"x = x + 1\n", "Sub Main\n'$Include 'part'\n'$Include 'part'\nEnd Sub\n", "= 0", ""},
    };
    for (const auto& [part, main, errors, text] : cases) {
        // A case without errors never calls Note, so the text of the case before would still be
        // there.
        lastText.clear();
        MemoryFiles::files["part"] = part;
        EXPECT_EQ(Errors(main), errors);
        EXPECT_EQ(lastText, text);
    }
}

TEST_F(Compile, SourcesCanBeInUtf16) {
    for (const bool hasHighByteFirst : {false, true}) {
        auto inUtf16 = [&](const std::string& text) {
            // The mark in front tells the order of the bytes: fe ff for the high byte first, ff fe
            // for the low one.
            std::string file(hasHighByteFirst ? "\xfe\xff" : "\xff\xfe");
            // Each character becomes two bytes: 'x' is 00 78 or 78 00. The zero is added as a
            // char, since a string literal would end at it.
            for (char c : text) (file += hasHighByteFirst ? '\0' : c) += hasHighByteFirst ? c : '\0';
            return file;
        };
        EXPECT_EQ(Errors(inUtf16(inSub("x = \"\xe9\""))), "= 0");
        // Line and code have to be the same as for the source in single bytes.
        EXPECT_EQ(Errors(inUtf16(inSub("x = )"))), Errors(inSub("x = )")));
    }
}

TEST_F(Compile, DatesGoByTheOptionMetacommand) {
    EXPECT_EQ(Errors("'$Option: dy\n"), "= 0");
    EXPECT_FALSE(instance->international->monthBeforeDay);
    EXPECT_EQ(Errors("'$option: ym\n'$option:my\n'$option: my '\n"), "2 E-2090 3 E-2090 = 2");
    EXPECT_TRUE(instance->international->yearFirst);
    // The order of dates belongs to the instance and outlasts a compile, until "restore" takes it
    // back.
    EXPECT_EQ(Errors("'$option: restore"), "= 0");
    EXPECT_FALSE(instance->international->yearFirst);
}

TEST_F(Compile, StatementsCanBeSwitchedOff) {
    // The call gets no length, so each list has to end in 211.
    constexpr int32_t print[] = {175, 211};
    EXPECT_EQ(OrxCommandValid(instance, 175), 1);
    // With 0 as the third argument nothing changes, as the next line shows; with 1 the keywords
    // are switched.
    EXPECT_EQ(OrxCommandSet(instance, 0, 0, print), 0);
    EXPECT_EQ(OrxCommandValid(instance, 175), 1);
    EXPECT_EQ(OrxCommandSet(instance, 0, 1, print), 0);
    EXPECT_EQ(OrxCommandValid(instance, 175), 0);
    EXPECT_EQ(Errors(inSub("Print \"a\", \"b\"\nx = 1")), "2 E-2107 = 1");
    EXPECT_EQ(OrxCommandSet(instance, 1, 1, print), 0);
    EXPECT_EQ(Errors(inSub("Print \"a\"")), "= 0");

    constexpr int32_t outside[] = {-1, 500, 70000, 211};
    // Numbers out of range are passed over without an error or a write outside the table.
    EXPECT_EQ(OrxCommandSet(instance, 0, 1, outside), 0);
    EXPECT_EQ(OrxCommandValid(instance, 500), 0);
    EXPECT_EQ(OrxCommandSet(nullptr, 0, 1, print), -2463);
}

// One at a time, each reported once, at its first line.
TEST_F(Compile, EveryKeywordCanBeSwitchedOff) {
    // The function Mid is 87 and the statement Mid is 88: with 88 off, "x = Mid(...)" still
    // compiles.
    struct {
        int32_t keyword;
        std::string source, errors;
    } cases[] = {
        {1, "Global Const a = 1", "1 E-2107 = 1"},
        {1, inSub("Const a = 1"), "2 E-2107 = 1"},
        {2, "Declare Sub s Lib \"l\"", "1 E-2107 = 1"},
        {11, "Private Static Sub s\nEnd Sub", "1 E-2107 = 1"},
        {12, "Function f\nEnd Function", "1 E-2107 = 1"},
        {15, "Option Compare Binary", "1 E-2107 = 1"},
        {18, "Type t\na As Integer\nEnd Type", "1 E-2107 = 1"},
        {37, inSub("Begin Dialog d 9, 9\nCaption \"a\"\nEnd Dialog"), "3 E-2107 = 1"},
        {84, inSub("x = Len(\"a\") + Len(s$)"), "2 E-2107 = 1"},
        {87, inSub("x = Mid(\"a\", 1)"), "2 E-2107 = 1"},
        {88, inSub("Mid(s$, 1) = \"a\""), "2 E-2107 = 1"},
        {88, inSub("x = Mid(\"a\", 1)"), "= 0"},
        {140, inSub("Set x = Nothing"), "2 E-2107 = 1"},
        {146, inSub("Dim a(3)\nx = UBound(a)"), "3 E-2107 = 1"},
        {180, inSub("Print Spc(3); 5"), "2 E-2107 = 1"},
        {177, inSub("Reset\nClose"), "2 E-2107 = 1"},
    };
    for (const auto& expected : cases) {
        const int32_t keywords[] = {expected.keyword, 211};
        // Shows first that the source is good, so that the error below can only come from the
        // switched-off keyword.
        EXPECT_EQ(Errors(expected.source), "= 0");
        OrxCommandSet(instance, 0, 1, keywords);
        EXPECT_EQ(Errors(expected.source), expected.errors) << expected.source;
        // Switched on again, or the next case would run with two keywords off.
        OrxCommandSet(instance, 1, 1, keywords);
    }
}

TEST_F(Compile, ParenthesesMayHoldAllArguments) {
    const std::string source = "Sub s(Optional a, Optional b)\nEnd Sub\n";
    EXPECT_EQ(Errors(source + inSub("s (1), 2\ns(1, 2)")), "5 E-2393 = 1");
    OrxSetInstanceFlags(instance, ORX_INSTANCE_PARENTHESES);
    EXPECT_EQ(Errors(source + inSub("s (1), 2\ns(1, 2)")), "4 E-2393 = 1");
    EXPECT_EQ(Errors("Function f\nf = 5\nEnd Function\n" + inSub("x = f()\nx = f")), "6 E-2113 = 1");
}

TEST_F(Compile, WhatTheHostRegistersBeforeItGoesWithIt) {
    // The callback has to be a plain function pointer, so its lambda can't capture the instance
    // and finds it in a static.
    static orxInstance* host;
    host = instance;
    auto registerConstant = [] {
        int16_t value = 5;
        OrxRegisterConst(host, "five", ORX_DATATYPE_INTEGER, 1, &value);
        OrxUnregisterClean(host, nullptr);
    };
    // -X asks for declarations, so both x and five are unknown: two messages for one line.
    EXPECT_EQ(Errors(inSub("x = five"), "-X"), "2 E-2113 2 E-2113 = 2");
    EXPECT_EQ(Errors(inSub("Dim x\nx = five"), "-X", registerConstant), "= 0");
    // The same source without the callback fails again: the constant was there for one compile
    // only.
    EXPECT_EQ(Errors(inSub("Dim x\nx = five"), "-X"), "3 E-2113 = 1");
}

TEST_F(Compile, ErrorsThatCallbacksLeaveBehindAreRaised) {
    MemoryFiles::files["main"] = "";
    messages.clear();
    auto note = [](orxContext* context, int16_t kind, ORX_ERROR code, int32_t line, const char* file,
                   const char* text) {
        orxThread* thread;
        // While a message is being delivered, the context gives out no thread and takes no new
        // error.
        EXPECT_EQ(OrxContext(context, ORX_CONTEXT_THREAD, &thread), -2451);
        EXPECT_EQ(OrxContext(context, ORX_CONTEXT_SETERROR, &code), -2540);
        return Note(kind, code, line, file, text);
    };
    auto fail = [](orxContext* context) {
        ORX_ERROR error = 35;
        OrxContext(context, ORX_CONTEXT_SETERROR, &error);
        OrxContext(context, ORX_CONTEXT_SETTEXT, const_cast<char*>("not today"));
    };
    // The source is empty, so the one error reported is the 35 that the callback left before
    // compiling.
    EXPECT_EQ(OrxCompileEx(instance, "main", nullptr, note, nullptr, nullptr, fail, 1), 1);
    EXPECT_EQ(messages + lastText, "1 E35 not today");
}

TEST(CompileOptions, AreReadFromTheirText) {
    // Letters count only behind a dash, in capitals except for w, and need no blank between
    // options: "-w7-X" sets X. Only w1 turns the warning on. Z takes the letters that follow it,
    // so "-ZRI" records two kinds and the unknown Q none.
    struct {
        const char* text;
        bool warnsOfMissingDim;
        int recorded;
        bool optimize, explicitDeclarations;
    } cases[] = {
        {"", false, 0, false, false},
        {"-w1 -O", true, 0, true, false},
        {"-w7-X", false, 0, false, true},
        {"-ZRI -O", false, recordRegistered | recordIncluded, true, false},
        {"-ZA", false, recordAll, false, false},
        {"-ZQ --X -w", false, 0, false, true},
        {"wOX -x", false, 0, false, false},
    };
    for (const auto& expected : cases) {
        CompileOptions options;
        options.Parse(expected.text);
        EXPECT_EQ(options.warnsOfMissingDim, expected.warnsOfMissingDim) << expected.text;
        EXPECT_EQ(options.recordDeclarations, expected.recorded) << expected.text;
        EXPECT_EQ(options.optimize, expected.optimize) << expected.text;
        EXPECT_EQ(options.explicitDeclarations, expected.explicitDeclarations) << expected.text;
    }
}

TEST_F(Compile, KeywordsAreReservedWordsAndBuiltInNames) {
    for (const char* word : {"Len", "PRINT", "caption", "MsgBox"})
        EXPECT_EQ(OrxIsKeyword(instance, word), 1) << word;
    // The type sign isn't part of the word: "Len" is a keyword, "Len$" is not.
    for (const char* word : {"Len$", "total", ""}) EXPECT_EQ(OrxIsKeyword(instance, word), 0) << word;
}
