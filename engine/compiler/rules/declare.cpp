#include <cstdlib>
#include <cstring>
#include <utility>

#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"

// Declare Sub|Function ... [Lib|BasicLib ... [Alias ...]]. A clause's number says where the procedure is:
// see orxLibraryCode.

void BeginDeclare(orxParser& parser, const orxOperand& keyword) {
    parser.CheckEnabled(keyword.keywordId);
    parser.state.declaredProcedure = nullptr;
    parser.state.declaredSource = {};
}

void DeclareHead(orxParser& parser, const orxOperand& kind, const orxOperand& name) {
    parser.state.declaredProcedure =
        parser.procedures.ProcedureSymbol(name.name, kind.number == T_FUNCTION, name.type, true);
}

// Calls of the procedure go on being compiled, so that it gets a name all the same.
void RefuseLibrary(orxParser& parser) {
    parser.errors.RaiseError(Message::InvalidLibraryName);
    parser.state.declaredSource.library = "unknown";
}

void LibraryName(orxParser& parser, const orxOperand& library) {
    constexpr size_t longestLibrary = 255;
    const char* name = library.name;
    parser.state.declaredSource.library = name;
    parser.state.declaredSource.alias = "";
    if (!*name || std::strlen(name) > longestLibrary) RefuseLibrary(parser);
}

void AliasText(orxParser& parser, const orxOperand& alias) {
    const char* text = alias.name;
    if (std::strlen(text) > orxReservedWords::longestName) parser.errors.RaiseError(Message::InvalidAlias);
    bool isOrdinal = text[0] >= '0' && text[0] <= '9';
    if (!isOrdinal) parser.state.declaredSource.alias = text;
    parser.result.number = isOrdinal ? std::atoi(text) : orxLibraryByName;
}

void ModuleAlias(orxParser& parser, const orxOperand& alias) {
    if (alias.number == orxLibraryByName) return;
    parser.errors.RaiseError(Message::BadDeclare);
    parser.StartRecovery();
}

void EndDeclare(orxParser& parser, const orxOperand& library, const orxOperand& parameters,
                const orxOperand& type) {
    orxProcedureSource& source = parser.state.declaredSource;
    source.code = library.number;
    orxProcedureSymbol* procedure = std::exchange(parser.state.declaredProcedure, nullptr);
    parser.procedures.ProcedureHeader(procedure, source, parameters.Item<orxParameterList>(), true,
                                      type.type);
}

void AbandonDeclare(orxParser& parser) {
    parser.errors.RaiseError(Message::BadDeclare);
    if (parser.state.declaredProcedure)
        parser.procedures.AbandonHeader(std::exchange(parser.state.declaredProcedure, nullptr));
}
