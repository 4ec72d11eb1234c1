#include <cstdlib>
#include <cstring>
#include <utility>

#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Declare Sub|Function ... [Lib|BasicLib ... [Alias ...]]. A clause's number says where the procedure is:
// see orxLibraryCode.

static void Begin(orxParser& parser) {
    parser.CheckEnabled(parser.Value(0).keywordId);
    parser.state.declaredProcedure = nullptr;
    parser.state.declaredSource = {};
}

static void Head(orxParser& parser) {
    const orxOperand& name = parser.Value(2);
    parser.state.declaredProcedure =
        parser.procedures.ProcedureSymbol(name.name, parser.Value(1).number == T_FUNCTION, name.type, true);
}

// Calls of the procedure go on being compiled, so that it gets a name all the same.
static void RefuseLibrary(orxParser& parser) {
    parser.errors.RaiseError(-2283);
    parser.state.declaredSource.library = "unknown";
}

static void LibraryName(orxParser& parser) {
    constexpr size_t longestLibrary = 255;
    const char* name = parser.Value(1).name;
    parser.state.declaredSource.library = name;
    parser.state.declaredSource.alias = "";
    if (!*name || std::strlen(name) > longestLibrary) RefuseLibrary(parser);
}

static void AliasText(orxParser& parser) {
    const char* text = parser.Value(2).name;
    if (std::strlen(text) > orxReservedWords::longestName) parser.errors.RaiseError(-2282);
    bool isOrdinal = text[0] >= '0' && text[0] <= '9';
    if (!isOrdinal) parser.state.declaredSource.alias = text;
    parser.result.number = isOrdinal ? std::atoi(text) : orxLibraryByName;
}

static void AliasOrdinal(orxParser& parser) {
    parser.result.number = parser.Value(3).number;
}

static void ModuleClause(orxParser& parser) {
    if (parser.Value(3).number == orxLibraryByName) return;
    parser.errors.RaiseError(-2105);
    parser.StartRecovery();
}

static void End(orxParser& parser) {
    orxProcedureSource& source = parser.state.declaredSource;
    source.code = parser.Value(4).number;
    orxProcedureSymbol* procedure = std::exchange(parser.state.declaredProcedure, nullptr);
    parser.procedures.ProcedureHeader(procedure, source, parser.Value(5).Item<orxParameterList>(), true,
                                      parser.Value(6).type);
}

static void Abandon(orxParser& parser) {
    parser.errors.RaiseError(-2105);
    if (parser.state.declaredProcedure)
        parser.procedures.AbandonHeader(std::exchange(parser.state.declaredProcedure, nullptr));
}

template <int32_t code>
static void Library(orxParser& parser) {
    parser.result.number = code;
}

static const orxRuleActions actions{
    {5, Begin},
    {6, Library<orxOwnModule>},
    {7, Library<orxLibraryByName>},
    {8, [](orxParser& parser) { parser.state.constantError = -2282; }},
    {580, ModuleClause},
    {581, LibraryName},
    {582, AliasText},
    {583, AliasOrdinal},
    {584, RefuseLibrary},
    {585, [](orxParser& parser) { parser.result = parser.Value(2); }},
    {586, Head},
    {589, Library<orxOtherModule>},
    {591, Abandon},
    {592, End},
};
