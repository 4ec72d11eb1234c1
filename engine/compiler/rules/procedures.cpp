#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"

// Sub and Function definitions.

void procedureScope(Parser& parser, uint16_t attributes) {
    parser.state.procedureAttributes = attributes;
    parser.declarations.localStorage =
        attributes & staticProcedure ? LocalStorage::StaticProcedure : LocalStorage::Automatic;
}

static bool inClassModule(const Parser& parser) {
    return parser.moduleClass && (parser.moduleClass->classFlags & classNewTakesArguments);
}

static bool isClassConstructor(const ProcedureSymbol* procedure) {
    return procedure && typeCodeOf(procedure->declaredType) == TypeCode::Handle;
}

void constructorName(Parser& parser) {
    if (!inClassModule(parser)) return parser.StartRecovery();
    parser.result.name = parser.procedures.NewProcedureName();
    parser.result.type = ORX_DATATYPE(TypeCode::Handle);
}

void procedureHead(Parser& parser, const Operand& kind, const Operand& name) {
    parser.CheckEnabled(kind.keywordId);
    parser.state.isOutsideReported = false;
    parser.state.procedureKind = kind.number;
    parser.state.currentProcedure =
        parser.procedures.FindOrDeclare(name.name, kind.number == T_FUNCTION, name.type, false);
    parser.result.item = parser.state.currentProcedure;
}

void beginProcedureCode(Parser& parser) {
    parser.procedures.BeginProcedureCode();
    parser.result.number = parser.code.Emit(Opcode::ENTER) + 2;  // the frame's sizes follow at the end
    for (int word = 0; word < 4; word++) parser.code.EmitWord(0);
}

static uint16_t declareParameters(Parser& parser, const Operand& parameters, const Operand& result,
                                  ORX_DATATYPE returnType) {
    ProcedureSymbol* procedure = parser.state.currentProcedure;
    uint16_t count =
        parser.procedures.ProcedureHeader(procedure, {}, parameters.Item<ParameterList>(), false, returnType);
    parser.procedures.PlaceReturnVariable(procedure, result.Item<VariableSymbol>());
    return count;
}

// A constructor's parameters exist before its As clause is read: arguments for the base class may use them.
void constructorParameters(Parser& parser, const Operand& parameters, const Operand& result) {
    ProcedureSymbol* procedure = parser.state.currentProcedure;
    if (!isClassConstructor(procedure)) return;
    ORX_DATATYPE type = std::exchange(procedure->declaredType, ORX_DATATYPE_VOID);
    parser.result.number = declareParameters(parser, parameters, result, 0);
    procedure->declaredType = type;
}

// Its number is that of the parameters.
void beginProcedureBody(Parser& parser, const Operand& parameters, const Operand& result,
                        const Operand& constructorParameters, const Operand& asClause) {
    ProcedureSymbol* procedure = parser.state.currentProcedure;
    ORX_DATATYPE type = asClause.type;
    ArgumentList* baseArguments = asClause.Arguments();
    bool isConstructor = isClassConstructor(procedure);
    if (baseArguments && !(isConstructor && inClassModule(parser))) parser.StartRecovery();
    if (!isConstructor) {
        parser.result.number = declareParameters(parser, parameters, result, type);
        return;
    }
    procedure->declaredType = ORX_DATATYPE_VOID;
    parser.result.number = constructorParameters.number;
    if (!type) return;
    parser.state.procedureAttributes |= derivedConstructor;
    parser.code.EmitStatement();
    parser.procedures.NewPrologue(baseArguments, type);
}

// The operands of ENTER.
static void writeFrameSizes(Parser& parser, uint16_t enter, uint16_t parameters) {
    const FrameStorage::Area& area = parser.storage.Current();
    int temporaries = roundToCells(parser.storage.TakeMaximumCount());
    int size = roundToCells(area.values) + roundToCells(area.descriptors) + temporaries;
    const int words[] = {area.descriptors / descriptorSize, size, parameters * cellSize, temporaries};
    for (int word : words) {
        parser.code.PutWord(enter, uint16_t(word));
        enter += 2;
    }
}

void endProcedure(Parser& parser, const Operand& head, const Operand& frame, const Operand& resultVariable,
                  const Operand& parameters, const Operand& kind) {
    parser.jumps.DefineLabel("_exit", parser.code.EmitStatement());
    const auto* result = resultVariable.Item<VariableSymbol>();
    parser.code.Emit(Opcode::LEAVE, result && result->type == ORX_DATATYPE_VARIANT);
    parser.storage.EndStatementCount();
    writeFrameSizes(parser, uint16_t(frame.number), uint16_t(parameters.number));
    parser.procedures.EndProcedure(head.Item<ProcedureSymbol>());
    procedureScope(parser, 0);
    if (kind.number != parser.state.procedureKind)
        parser.errors.RaiseError(Message::ProcedureKindMismatch, "END");
    // A token that was read already has its name there.
    if (parser.lookahead == TableParser::noToken) parser.arena.Reset();
}

void abandonProcedure(Parser& parser) {
    bool isKnown = !std::exchange(parser.state.procedureKind, 0);  // the End of each block leads here again
    if (isKnown) return;
    parser.errors.RaiseError(Message::InvalidProcedureDefinition);
    parser.procedures.AbandonHeader(std::exchange(parser.state.currentProcedure, nullptr));
}
