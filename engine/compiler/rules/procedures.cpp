#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"

// Sub and Function definitions.

void ProcedureScope(orxParser& parser, uint16_t attributes) {
    parser.state.procedureAttributes = attributes;
    parser.declarations.localStorage =
        attributes & orxStaticProcedure ? orxLocalStorage::StaticProcedure : orxLocalStorage::Automatic;
}

static bool InClassModule(const orxParser& parser) {
    return parser.moduleClass && (parser.moduleClass->classFlags & orxClassNewTakesArguments);
}

static bool IsConstructor(const orxProcedureSymbol* procedure) {
    return procedure && orxTypeCodeOf(procedure->declaredType) == orxTypeCode::Handle;
}

void ConstructorName(orxParser& parser) {
    if (!InClassModule(parser)) return parser.StartRecovery();
    parser.result.name = parser.procedures.NewProcedureName();
    parser.result.type = ORX_DATATYPE(orxTypeCode::Handle);
}

void ProcedureHead(orxParser& parser, const orxOperand& kind, const orxOperand& name) {
    parser.CheckEnabled(kind.keywordId);
    parser.state.procedureKind = kind.number;
    parser.state.currentProcedure =
        parser.procedures.ProcedureSymbol(name.name, kind.number == T_FUNCTION, name.type, false);
    parser.result.item = parser.state.currentProcedure;
}

void BeginProcedureCode(orxParser& parser) {
    parser.procedures.BeginProcedureCode();
    parser.result.number = parser.code.Emit(orxOpcode::ENTER) + 2;  // the frame's sizes follow at the end
    for (int word = 0; word < 4; word++) parser.code.EmitWord(0);
}

static uint16_t DeclareParameters(orxParser& parser, const orxOperand& parameters, const orxOperand& result,
                                  ORX_DATATYPE returnType) {
    orxProcedureSymbol* procedure = parser.state.currentProcedure;
    uint16_t count = parser.procedures.ProcedureHeader(procedure, {}, parameters.Item<orxParameterList>(),
                                                       false, returnType);
    parser.procedures.PlaceReturnVariable(procedure, result.Item<orxVariableSymbol>());
    return count;
}

// A constructor's parameters exist before its As clause is read: arguments for the base class may use them.
void ConstructorParameters(orxParser& parser, const orxOperand& parameters, const orxOperand& result) {
    orxProcedureSymbol* procedure = parser.state.currentProcedure;
    if (!IsConstructor(procedure)) return;
    ORX_DATATYPE type = std::exchange(procedure->declaredType, ORX_DATATYPE_VOID);
    parser.result.number = DeclareParameters(parser, parameters, result, 0);
    procedure->declaredType = type;
}

// Its number is that of the parameters.
void BeginProcedureBody(orxParser& parser, const orxOperand& parameters, const orxOperand& result,
                        const orxOperand& constructorParameters, const orxOperand& asClause) {
    orxProcedureSymbol* procedure = parser.state.currentProcedure;
    ORX_DATATYPE type = asClause.type;
    orxArgumentList* baseArguments = asClause.Arguments();
    bool isConstructor = IsConstructor(procedure);
    if (baseArguments && !(isConstructor && InClassModule(parser))) parser.StartRecovery();
    if (!isConstructor) {
        parser.result.number = DeclareParameters(parser, parameters, result, type);
        return;
    }
    procedure->declaredType = ORX_DATATYPE_VOID;
    parser.result.number = constructorParameters.number;
    if (!type) return;
    parser.state.procedureAttributes |= orxDerivedConstructor;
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

void EndProcedure(orxParser& parser, const orxOperand& head, const orxOperand& frame,
                  const orxOperand& resultVariable, const orxOperand& parameters, const orxOperand& kind) {
    parser.jumps.DefineLabel("_exit", parser.code.EmitStatement(parser.LineOffset()));
    const auto* result = resultVariable.Item<orxVariableSymbol>();
    parser.code.Emit(orxOpcode::LEAVE, result && result->type == ORX_DATATYPE_VARIANT);
    parser.storage.EndStatementCount();
    WriteFrameSizes(parser, uint16_t(frame.number), uint16_t(parameters.number));
    parser.procedures.EndProcedure(head.Item<orxProcedureSymbol>());
    ProcedureScope(parser, 0);
    bool isOfOther = parser.advice.IsReported({parser.state.procedureKind, parser.state.firstLine});
    if (kind.number != parser.state.procedureKind && !isOfOther)
        parser.errors.RaiseError(Message::ProcedureKindMismatch, "END");
    // A token that was read already has its name there.
    if (parser.lookahead == orxTableParser::noToken) parser.arena.Reset();
}

void AbandonProcedure(orxParser& parser) {
    parser.errors.RaiseError(Message::InvalidProcedureDefinition);
    parser.procedures.AbandonHeader(std::exchange(parser.state.currentProcedure, nullptr));
}
