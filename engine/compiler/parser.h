#pragma once

#include <string_view>
#include <vector>

#include "compiler/arena.h"
#include "compiler/compile_context.h"
#include "compiler/compile_error_sink.h"
#include "compiler/compile_options.h"
#include "compiler/emit/access_chain.h"
#include "compiler/emit/argument_code.h"
#include "compiler/emit/assignments.h"
#include "compiler/emit/builtin_calls.h"
#include "compiler/emit/calls.h"
#include "compiler/emit/code_buffer.h"
#include "compiler/emit/copy_back.h"
#include "compiler/emit/for_loops.h"
#include "compiler/emit/frame_storage.h"
#include "compiler/emit/input_code.h"
#include "compiler/emit/jumps.h"
#include "compiler/emit/late_bound_calls.h"
#include "compiler/emit/object_code.h"
#include "compiler/emit/operand_code.h"
#include "compiler/emit/operator_code.h"
#include "compiler/emit/print_code.h"
#include "compiler/emit/record_io_code.h"
#include "compiler/emit/reference_arguments.h"
#include "compiler/emit/text_assignments.h"
#include "compiler/emit/variable_code.h"
#include "compiler/grammar/table_parser.h"
#include "compiler/module/image_entries.h"
#include "compiler/module/module_builder.h"
#include "compiler/names/declarations.h"
#include "compiler/names/dialog_definitions.h"
#include "compiler/names/name_resolver.h"
#include "compiler/names/overloads.h"
#include "compiler/names/procedures.h"
#include "compiler/names/record_types.h"
#include "compiler/rules/statement_state.h"
#include "compiler/source/metacommands.h"
#include "compiler/source/reserved_words.h"
#include "compiler/source/scanner.h"
#include "compiler/source/source_reader.h"
#include "compiler/syntax_errors.h"
#include "core/instance/instance.h"

class HostClass;

// What a compile asks or tells its host.
struct CompileCallbacks {
    HostCallback<ORX_COMPILE_CALLBACK, ORX_COMPILE_CALLBACK_EX> error;
    HostCallback<ORX_UNKNOWNFUNCTION_CALLBACK, ORX_UNKNOWNFUNCTION_CALLBACK_EX> unknownFunction;
    HostCallback<ORX_PRECOMPILE_CALLBACK, ORX_PRECOMPILE_CALLBACK_EX> beforeCompile;
};

// The compiler of one module, which owns its parts. All of them work while the source is read, in one pass
// without a syntax tree: source/ reads and cuts it, grammar/ parses, rules/ has what each rule does, names/
// finds and declares, emit/ writes p-code and module/ the module file.
class Parser : public TableParser {
public:
    explicit Parser(orxInstance& owner);
    ~Parser() override;

    orxInstance& instance;
    Arena arena;
    CompileCallbacks callbacks;
    CompileOptions options;
    CompileErrorSink errors;
    SyntaxErrors syntax;
    CompileContext context;

    SourceReader source;
    Metacommands metacommands;
    ReservedWords words;
    Scanner scanner;

    ModuleBuilder module;
    ImageEntries image;
    Declarations declarations;
    RecordTypes recordTypes;
    Procedures procedures;
    DialogDefinitions dialogs;
    NameResolver names;
    Overloads overloads;

    CodeBuffer code;
    FrameStorage storage;
    OperandCode operands;
    VariableCode variables;
    OperatorCode operators;
    ObjectCode objects;
    AccessChains access;
    ArgumentCode arguments;
    ReferenceArguments references;
    CopyBackCode copyBack;
    CallCode calls;
    BuiltinCalls builtins;
    LateBoundCalls lateBound;
    Assignments assignments;
    TextAssignments texts;
    PrintCodeWriter print;
    InputCode input;
    RecordIoCode recordIo;
    Jumps jumps;
    ForLoops loops;

    StatementState state;              // what the rules of one construct keep for each other
    HostClass* moduleClass = nullptr;  // of a class module
    bool isRealCompile = false;        // false while record types of the host are read

    // For the action of a rule that refuses its statement: what stands behind it is no mistake of its own.
    void StartRecovery() {
        syntax.NoteUnexpectedToken();
        TableParser::StartRecovery();
    }

    uint32_t SourceLine() const;               // the current one; an include counts as its metacommand
    bool IsEnabled(uint16_t keywordId) const;  // the host has not switched it off
    void CheckEnabled(uint16_t keywordId);     // reports IllegalStatement once a statement
    void RefuseDollar(const Operand& keyword, const char* written);  // of a word that is no function here

    bool HasCaseSensitiveNames() const;
    bool SameName(std::string_view first, std::string_view second) const;

    // True: the name stands for MAIN in the module of that name.
    bool AskAboutUnknownFunction(const char* name);
    // Lets the host look at a call, and change how its arguments are passed.
    void AskAboutCall(std::vector<ORX_VARIANT*>& entries);

protected:
    int NextToken() override;
    void ParserError(const char* text) override;
    void RunAction(int rule) override;
    bool Mend() override;
    bool EndsWithLine(const OpenToken& construct) override;
};
