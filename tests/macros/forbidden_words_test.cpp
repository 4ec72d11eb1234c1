/*
 * Bans words one after another on a single instance. For each it checks a module compiled before
 * the ban, which must fail when it is run, and the same source compiled after it. The bans add up,
 * so a macro can't use a word that an earlier case has banned. Separate parts deal with an object,
 * the include directive, words that are both statement and function, and functions that the host
 * registers.
 */
#include "macros.h"

// Neither the compiler nor a module that was compiled elsewhere lets a macro use a word that the host has
// forbidden.
TEST_F(Macros, DoNotUseForbiddenWords) {
    struct Case {
        const char* word;
        const char* macro;
    };
    // The order matters: Put, Get and Lock come after Open is banned, so their macros use #1
    // without opening it. Case doesn't matter: "kill" bans Kill.
    const Case cases[] = {
        {"Shell", "Sub Main\nDim x\nx = Shell(\"true\")\nEnd Sub\n"},
        {"kill", "Sub Main\nKill \"nosuch\"\nEnd Sub\n"},
        {"Name", "Sub Main\nName \"nosuch\" As \"other\"\nEnd Sub\n"},
        {"FileCopy", "Sub Main\nFileCopy \"nosuch\", \"other\"\nEnd Sub\n"},
        {"MkDir", "Sub Main\nMkDir \"/nosuch/other\"\nEnd Sub\n"},
        {"RmDir", "Sub Main\nRmDir \"/nosuch/other\"\nEnd Sub\n"},
        {"ChDir", "Sub Main\nChDir \"/nosuch/other\"\nEnd Sub\n"},
        {"SetAttr", "Sub Main\nSetAttr \"nosuch\", 0\nEnd Sub\n"},
        {"Dir", "Sub Main\nPrint Dir(\"nosuch\")\nEnd Sub\n"},
        {"Environ", "Sub Main\nPrint Environ(\"HOME\")\nEnd Sub\n"},
        {"CreateObject", "Sub Main\nDim o As Object\nSet o = CreateObject(\"No.Such\")\nEnd Sub\n"},
        {"SendKeys", "Sub Main\nSendKeys \"a\"\nEnd Sub\n"},
        {"SQLOpen", "Sub Main\nPrint SQLOpen(\"DSN=nosuch\")\nEnd Sub\n"},
        {"DDEInitiate", "Sub Main\nPrint DDEInitiate(\"nosuch\", \"system\")\nEnd Sub\n"},
        {"Open", "Sub Main\nOpen \"/nosuch/file\" For Input As #1\nEnd Sub\n"},
        {"Put", "Sub Main\nPut #1, , 5\nEnd Sub\n"},
        {"Get", "Sub Main\nDim n As Integer\nGet #1, , n\nEnd Sub\n"},
        {"Lock", "Sub Main\nLock #1\nEnd Sub\n"},
        {"Declare",
         "Declare Function getpid Lib \"libc.so.6\" () As Long\nSub Main\nPrint getpid() > 0\nEnd Sub\n"},
    };
    for (const Case& each : cases) {
        // Compiled before the ban, as the compiler would refuse it afterwards.
        Compile("earlier", each.macro);
        EXPECT_EQ(OrxForbid(instance, each.word), 0) << each.word;
        EXPECT_EQ(Run("earlier"), "E-2551") << each.word;
        std::string source = each.macro;
        MemoryFiles::files["source"] = source;
        EXPECT_GT(OrxCompile(instance, "source", "module", nullptr, nullptr, nullptr, nullptr), 0)
            << each.word;
    }
    EXPECT_EQ(OrxForbid(instance, "NoSuchWord"), -2002);

    Compile("earlier", "Sub Main\nPrint Clipboard.GetText()\nEnd Sub\n");
    EXPECT_EQ(OrxForbid(instance, "Clipboard"), 0);
    // The object is missed when the macro uses it, so this is error 91 and not -2551.
    EXPECT_EQ(Run("earlier"), "E91");

    // What another file holds, which may be no macro, would be this one's to print.
    MemoryFiles::files["settings.txt"] = "password = \"secret\"\n";
    const std::string including = "Sub Main\n'$Include: \"settings.txt\"\nPrint password\nEnd Sub\n";
    // Compiled while including is still allowed, to show that the file's text does become part of
    // the macro.
    Compile("including", including);
    EXPECT_EQ(Run("including"), "secret");
    EXPECT_EQ(OrxForbid(instance, "$Include"), 0);
    MemoryFiles::files["source"] = including;
    EXPECT_GT(OrxCompile(instance, "source", "module", nullptr, nullptr, nullptr, nullptr), 0);

    // The statements would set the clock, if there were a time in the texts.
    for (const std::string word : {"Date", "Time"}) {
        Compile("earlier", "Sub Main\n" + word + " = \"\"\nEnd Sub\n");
        // With the suffix, the ban is on the statement alone: a macro that reads the value still
        // runs below, until the plain word is banned too.
        EXPECT_EQ(OrxForbid(instance, (word + "_St").c_str()), 0);
        EXPECT_EQ(Run("earlier"), "E-2551");
        Compile("earlier", "Sub Main\nDim now_\nnow_ = " + word + "\nEnd Sub\n");
        EXPECT_EQ(Run("earlier"), "");
        EXPECT_EQ(OrxForbid(instance, word.c_str()), 0);
        EXPECT_EQ(Run("earlier"), "E-2551");
    }
    EXPECT_EQ(RunMain("Print Left(\"allowed\", 5)"), "allow");

    // What the host registers of a library stays.
    const ORX_DATATYPE result = ORX_DATATYPE_LONG;
    // This works although Declare is banned by now, as that ban binds macros and not the host.
    ASSERT_EQ(OrxRegisterDLLProcEx2(instance, 1, "ProcessId", 0, &result, "libc.so.6", -1, "getpid"), 0);
    EXPECT_EQ(RunMain("Print ProcessId() > 0"), "-1 ");
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "Left"), -1045) << "it belongs to the language";
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "ProcessId"), 0);
}
