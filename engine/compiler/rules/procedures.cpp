#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"
#include "core/memory/layout.h"
#include "core/symbols/class.h"

// Sub and Function definitions.

enum ProcedureAttribute : uint16_t { isPrivate = 1, isStatic = 2, hasBaseClass = 4 };

template <uint16_t attributes>
static void Scope(orxParser& parser) {
    parser.state.procedureAttributes = attributes;
    parser.declarations.localStorage =
        attributes & isStatic ? orxLocalStorage::StaticProcedure : orxLocalStorage::Automatic;
}

template <uint16_t attributes, int staticAt>
static void StaticScope(orxParser& parser) {
    parser.CheckEnabled(parser.Value(staticAt).keywordId);
    Scope<attributes>(parser);
}

static bool InClassModule(const orxParser& parser) {
    return parser.moduleClass && (parser.moduleClass->classFlags & orxClassNewTakesArguments);
}

static bool IsConstructor(const orxProcedureSymbol* procedure) {
    return procedure && orxTypeCodeOf(procedure->declaredType) == orxTypeCode::Handle;
}

static void ConstructorName(orxParser& parser) {
    if (!InClassModule(parser)) return parser.StartRecovery();
    parser.result.name = parser.procedures.NewProcedureName();
    parser.result.type = ORX_DATATYPE(orxTypeCode::Handle);
}

static void Head(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.state.procedureKind = parser.Value(1).number;
    parser.state.currentProcedure = parser.procedures.ProcedureSymbol(
        parser.Value(2).name, parser.state.procedureKind == T_FUNCTION, parser.Value(2).type, false);
    parser.result.item = parser.state.currentProcedure;
}

static void BeginCode(orxParser& parser) {
    parser.procedures.BeginProcedureCode();
    parser.result.number = parser.code.Emit(orxOpcode::ENTER) + 2;  // the frame's sizes follow at the end
    for (int word = 0; word < 4; word++) parser.code.EmitWord(0);
}

static void DeclareResult(orxParser& parser) {
    parser.result.item = parser.procedures.ReturnVariable(parser.state.currentProcedure);
}

static uint16_t DeclareParameters(orxParser& parser, int parametersAt, int resultAt,
                                  ORX_DATATYPE returnType) {
    orxProcedureSymbol* procedure = parser.state.currentProcedure;
    uint16_t count = parser.procedures.ProcedureHeader(
        procedure, {}, parser.Value(parametersAt).Item<orxParameterList>(), false, returnType);
    parser.procedures.PlaceReturnVariable(procedure, parser.Value(resultAt).Item<orxVariableSymbol>());
    return count;
}

// A constructor's parameters exist before its As clause is read: arguments for the base class may use them.
static void ConstructorHeader(orxParser& parser) {
    orxProcedureSymbol* procedure = parser.state.currentProcedure;
    if (!IsConstructor(procedure)) return;
    ORX_DATATYPE type = std::exchange(procedure->declaredType, ORX_DATATYPE_VOID);
    parser.result.number = DeclareParameters(parser, 0, -1, 0);
    procedure->declaredType = type;
}

static void FunctionType(orxParser& parser) {
    parser.result.item = parser.Value(2).item;
}

static void BeginBody(orxParser& parser) {
    orxProcedureSymbol* procedure = parser.state.currentProcedure;
    ORX_DATATYPE type = parser.Value(0).type;
    auto* baseArguments = parser.Value(0).Item<orxArgumentList>();
    bool isConstructor = IsConstructor(procedure);
    if (baseArguments && !(isConstructor && InClassModule(parser))) parser.StartRecovery();
    if (!isConstructor) {
        parser.result.number = DeclareParameters(parser, -2, -3, type);
        return;
    }
    procedure->declaredType = ORX_DATATYPE_VOID;
    parser.result.number = parser.Value(-1).number;
    if (!type) return;
    parser.state.procedureAttributes |= hasBaseClass;
    parser.code.EmitStatement(parser.LineOffset());
    parser.procedures.NewPrologue(baseArguments, type);
}

// The operands of ENTER.
static void WriteFrameSizes(orxParser& parser, uint16_t enter, uint16_t parameters) {
    const orxFrameStorage::Area& area = parser.storage.Current();
    int temporaries = orxRoundToCells(parser.storage.TakeMaximumCount());
    int size = orxRoundToCells(area.values) + orxRoundToCells(area.descriptors) + temporaries;
    const int words[] = {area.descriptors / orxDescriptorSize, size, parameters * orxCellSize, temporaries};
    for (int word : words) {
        parser.code.PutWord(enter, uint16_t(word));
        enter += 2;
    }
}

static void End(orxParser& parser) {
    parser.jumps.DefineLabel("_exit", parser.code.EmitStatement(parser.LineOffset()));
    const auto* result = parser.Value(4).Item<orxVariableSymbol>();
    parser.code.Emit(orxOpcode::LEAVE, result && result->type == ORX_DATATYPE_VARIANT);
    parser.storage.EndStatementCount();
    WriteFrameSizes(parser, uint16_t(parser.Value(3).number), uint16_t(parser.Value(8).number));
    parser.procedures.EndProcedure(parser.Value(2).Item<orxProcedureSymbol>());
    Scope<0>(parser);
    if (parser.Value(12).number != parser.state.procedureKind) parser.errors.RaiseError(-2346, "END");
    // A token that was read already has its name there.
    if (parser.lookahead == orxTableParser::noToken) parser.arena.Reset();
}

static void Abandon(orxParser& parser) {
    parser.errors.RaiseError(-2390);
    parser.procedures.AbandonHeader(std::exchange(parser.state.currentProcedure, nullptr));
}

template <int token>
static void Kind(orxParser& parser) {
    parser.result.number = token;
}

static const orxRuleActions actions{
    {71, BeginCode},
    {72, [](orxParser&) {}},
    {73, StaticScope<isStatic, 1>},
    {74, Scope<isPrivate>},
    {75, Scope<0>},
    {295, StaticScope<isPrivate | isStatic, 2>},
    {296, StaticScope<isPrivate | isStatic, 1>},
    {297, ConstructorName},
    {299, Head},
    {300, FunctionType},
    {301, End},
    {302, BeginBody},
    {303, ConstructorHeader},
    {304, DeclareResult},
    {305, Abandon},
    {336, Kind<T_FUNCTION>},
    {337, Kind<T_SUB>},
    {587, Kind<T_SUB>},
    {588, Kind<T_FUNCTION>},
};
