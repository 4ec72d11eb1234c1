/*
 * Joins the parts of the compiler and supplies what the table parser asks for: tokens from the
 * scanner, the action of a rule, and ways to go on after a syntax error. It also answers common
 * questions of the parts, such as whether a keyword is enabled or two names are the same, and
 * passes questions on to the host's callbacks.
 */
#include "compiler/parser.h"

#include <algorithm>

#include "compiler/grammar/statement_tables.h"
#include "compiler/grammar/tokens.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/names_pause.h"
#include "platform/letter_case.h"
#include "platform/macro_names.h"
#include "platform/text_parts.h"

// The parts receive a Parser that is still being built. They are constructed in the order the
// header declares them, whatever the order here, so a part's constructor may keep the reference
// but must not use a part declared after it.
Parser::Parser(orxInstance& owner)
    : instance(owner),
      errors(*this),
      syntax(*this),
      context(*this),
      source(*this),
      metacommands(*this),
      words(*this),
      scanner(*this),
      module(owner, errors),
      image(*this),
      declarations(*this),
      recordTypes(*this),
      procedures(*this),
      dialogs(*this),
      names(*this),
      overloads(*this),
      code(*this),
      storage(*this),
      operands(*this),
      variables(*this),
      operators(*this),
      objects(*this),
      access(*this),
      arguments(*this),
      references(*this),
      copyBack(*this),
      calls(*this),
      builtins(*this),
      lateBound(*this),
      assignments(*this),
      texts(*this),
      print(*this),
      input(*this),
      recordIo(*this),
      jumps(*this),
      loops(*this) {}

Parser::~Parser() = default;

int Parser::NextToken() {
    int token = scanner.NextToken(lookaheadValue);
    lookaheadLine = scanner.LinesRead();
    return token;
}

static bool beginsWithProcedureWord(std::string_view text) {
    const std::string_view word = platform::macroNameAtStartOf(platform::trimmed(text));
    return platform::equalNoCase(word, "sub") || platform::equalNoCase(word, "function");
}

// A procedure that ends within a block ends there, so that the next one isn't read as part of it.
bool Parser::Mend() {
    syntax.NoteUnexpectedToken();
    // The error can come at two points: End is already taken and Sub or Function is the lookahead,
    // or End is itself the lookahead and the word behind it has to be read from the text.
    const bool isBehindEnd = OpenAt(0).token == T_END;
    const bool endsProcedure = isBehindEnd
                                   ? lookahead == T_SUB || lookahead == T_FUNCTION
                                   : lookahead == T_END && beginsWithProcedureWord(scanner.TextAfterToken());
    if (!endsProcedure) return false;
    // Asked before the inner constructs are left, because the message needs the block that was
    // still open.
    const SyntaxErrors::Block block = syntax.OpenBlock();
    if (!(isBehindEnd ? LeaveInnerConstructs() : LeaveInnerConstructsBefore(T_SUB))) return false;
    if (block.token != T_FOR)  // which is reported at the end of the procedure
        errors.With(block.token ? syntax.TextOf(block) : "")
            .RaiseError(block.token == T_SELECT ? Message::MissingEndSelect : Message::IllegalStatement);
    return true;
}

// An If with a statement behind its Then has no End If.
bool Parser::EndsWithLine(const OpenToken& construct) {
    if (construct.token != T_IF) return false;
    std::string line(platform::trimmed(codeOf(scanner.LineText())));
    std::ranges::transform(line, line.begin(), platform::toLower);
    // The line is trimmed, so a blank behind Then means that more follows: "If a Then b = 1"
    // matches, "If a Then" doesn't.
    if (line.find("then ") == line.npos) return false;
    errors.RaiseError(Message::IfSyntaxError);
    return true;
}

// The grammar's error rules report syntax errors, each in its own words.
void Parser::ParserError(const char* text) {
    // The general text is passed over because those rules have reported already; any other text
    // from the table parser is raised here.
    if (std::string_view(text) != "Syntax error") errors.RaiseError(Message::ParsingError, "Syntax Error");
}

void Parser::RunAction(int rule) {
    // The rule number is the index, without a range check, so the table needs an entry for every
    // rule, in the grammar's numbering.
    statementTables::ruleActions[rule](*this);
}

uint32_t Parser::SourceLine() const {
    return source.IsInInclude() ? source.IncludeLine() : scanner.Line();
}

bool Parser::IsEnabled(uint16_t keywordId) const {
    // Only the value 1 counts as enabled, and an id beyond the table counts as switched off.
    return keywordId < orxInstance::keywordCount && instance.keywordEnabled[keywordId] == 1;
}

void Parser::CheckEnabled(uint16_t keywordId) {
    if (!IsEnabled(keywordId))
        errors.With("this program doesn't let macros use it").RaiseErrorOnce(Message::IllegalStatement);
}

void Parser::RefuseDollar(const Operand& keyword, const char* written) {
    if (keyword.dollarSuffix) errors.RaiseError(Message::ImproperReservedWord, written);
}

bool Parser::HasCaseSensitiveNames() const {
    return instance.names->IsCaseSensitive();
}

bool Parser::SameName(std::string_view first, std::string_view second) const {
    return HasCaseSensitiveNames() ? first == second : platform::equalNoCase(first, second);
}

bool Parser::AskAboutUnknownFunction(const char* name) {
    constexpr int16_t isModule = 10, isPerhapsModule = 20;
    const auto& callback = callbacks.unknownFunction;
    if (!callback) return false;
    // An answer other than 10 or 20 means no, as does this 0 if the host leaves it. 20 also means
    // yes, but reports that MAIN was assumed.
    int16_t answer = 0;
    {
        // The pause lasts just for the host's call; the inner block ends it before a stored error
        // is raised.
        NamesPause pause(instance);
        answer = callback.TakesContext() ? callback.WithContext()(&context, name) : callback.Plain()(name);
    }
    context.RaiseStoredError();
    if (answer == isPerhapsModule) errors.RaiseError(Message::AssumesModuleMain, name);
    return answer == isModule || answer == isPerhapsModule;
}

void Parser::AskAboutCall(std::vector<ORX_VARIANT*>& entries) {
    constexpr uint32_t call[2] = {0, 15};
    // The callbacks get the same array one after the other, so a later one sees what an earlier
    // one changed. An error the host stored is raised before the next is asked.
    for (ORX_ENTRY callback : instance.callbacks.byKind[ORX_CALLBACK_ARGUMENTS]) {
        auto ask = reinterpret_cast<ORX_ARGUMENTS_CALLBACK>(callback);
        NamesPause pause(instance);
        ask(call, uint16_t(entries.size()), entries.data(), &context);
        context.RaiseStoredError();
    }
}
