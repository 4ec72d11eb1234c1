/*
 * Collects a Declare statement over several rules in parser.state, which holds the procedure and
 * its source. beginDeclare clears both, the head and the clauses fill them, and endDeclare or
 * abandonDeclare takes the procedure out again.
 */
#include <cstdlib>
#include <cstring>
#include <utility>

#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"
#include "platform/character_kinds.h"

// Declare Sub|Function ... [Lib|BasicLib ... [Alias ...]]. A clause's number says where the procedure is:
// see LibraryCode.

void beginDeclare(Parser& parser, const Operand& keyword) {
    parser.CheckEnabled(keyword.keywordId);
    parser.state.declaredProcedure = nullptr;
    parser.state.declaredSource = {};
}

void declareHead(Parser& parser, const Operand& kind, const Operand& name) {
    parser.state.declaredProcedure =
        parser.procedures.FindOrDeclare(name.name, kind.number == T_FUNCTION, name.type, true);
}

// Calls of the procedure go on being compiled, so that it gets a name all the same.
void refuseLibrary(Parser& parser) {
    parser.errors.RaiseError(Message::InvalidLibraryName);
    parser.state.declaredSource.library = "unknown";
}

void libraryName(Parser& parser, const Operand& library) {
    constexpr size_t longestLibrary = 255;
    const char* name = library.name;
    parser.state.declaredSource.library = name;
    // The alias clause is read after the library, so clearing it here can't lose one.
    parser.state.declaredSource.alias = "";
    if (!*name || std::strlen(name) > longestLibrary) refuseLibrary(parser);
}

void aliasText(Parser& parser, const Operand& alias) {
    const char* text = alias.name;
    if (std::strlen(text) > ReservedWords::longestName) parser.errors.RaiseError(Message::InvalidAlias);
    // The first character decides: "12" gives ordinal 12 and leaves the alias empty, while "Foo"
    // is kept as the alias and gives libraryByName, -1.
    bool isOrdinal = platform::isDigit(text[0]);
    if (!isOrdinal) parser.state.declaredSource.alias = text;
    parser.result.number = isOrdinal ? std::atoi(text) : libraryByName;
}

void moduleAlias(Parser& parser, const Operand& alias) {
    // An ordinal has a meaning only in a library, so a module's procedure has to be named by text.
    if (alias.number == libraryByName) return;
    parser.errors.RaiseError(Message::BadDeclare);
    parser.StartRecovery();
}

void endDeclare(Parser& parser, const Operand& library, const Operand& parameters, const Operand& type) {
    ProcedureSource& source = parser.state.declaredSource;
    source.code = library.number;
    // The state is emptied before the header is compiled, so that abandonDeclare can't give up a
    // procedure that is already dealt with.
    ProcedureSymbol* procedure = std::exchange(parser.state.declaredProcedure, nullptr);
    parser.procedures.ProcedureHeader(procedure, source, parameters.Item<ParameterList>(), true, type.type);
}

void abandonDeclare(Parser& parser) {
    parser.errors.RaiseError(Message::BadDeclare);
    // There is no procedure yet if the statement failed before its head was read.
    if (parser.state.declaredProcedure)
        parser.procedures.AbandonHeader(std::exchange(parser.state.declaredProcedure, nullptr));
}
