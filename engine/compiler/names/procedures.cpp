/*
 * Takes a procedure from its header to its finished code and keeps its symbol and prototype in
 * step. FindOrDeclare yields the symbol, ProcedureHeader checks the parameters and binds the
 * prototype, and EndProcedure hands the code to the module, while AbandonHeader closes a header
 * that came to nothing. ReturnVariable makes the result variable, but PlaceReturnVariable can give
 * it type and offset only after the prototype is bound. Procedures are entered in unitNames,
 * parameters and results in localNames. A null symbol stands for a procedure without a usable
 * header.
 */
#include "compiler/names/procedures.h"

#include <algorithm>
#include <cstdio>

#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "platform/letter_case.h"

namespace {

// Overloads::MapNamedArguments indexes its 32 slots by parameter, so this limit must not grow
// beyond mostArguments there.
constexpr size_t mostParameters = 32;

bool is(const ProcDescriptor& procedure, CallingConvention convention) {
    return procedure.convention == int32_t(convention);
}

bool isClassConstructor(ORX_DATATYPE type) {
    return typeCodeOf(type) == TypeCode::Handle;
}

// A type of 0 passes because it means that none was given; ResultType then finds one. Date is
// refused although it counts as numeric.
bool canBeResult(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    return !type || code == TypeCode::String || code == TypeCode::Void || code == TypeCode::Variant ||
           (isNumericType(code) && code != TypeCode::Date) || isObjectType(code);
}

}  // namespace

const char* Procedures::NewProcedureName() {
    char name[16];
    std::snprintf(name, sizeof name, "_new%03d", newProcedures++);
    return compiler.arena.CopyText(name);
}

ProcedureSymbol* Procedures::FindOrDeclare(const char* name, bool isFunction, ORX_DATATYPE type,
                                           bool isDeclaration) {
    if (Symbol* found = lookupSymbol(name, compiler.instance, AskHost::No)) {
        auto* procedure =
            found->kind == SymbolKind::Procedure ? static_cast<ProcedureSymbol*>(found) : nullptr;
        const ProcDescriptor* newest = procedure ? procedure->overloads.get() : nullptr;
        // A procedure found outside unitNames is not registered in this unit, so it does not stand
        // in the way of the new symbol made below.
        bool isRegistered = procedure && compiler.instance.names->unitNames.Find(name) != found;
        if (!isRegistered) {
            // Just one case passes: a definition whose newest prototype is only announced. A
            // symbol without a prototype counts as redefined, so AbandonHeader must remove one
            // whose header failed.
            int16_t error = 0;
            if (!procedure)
                error = Message::IllegalRedefinition;
            else if (newest && type && !isDeclaration && newest->resultType != type)
                error = Message::FunctionTypeConflict;
            else if (isDeclaration || !newest || !is(*newest, CallingConvention::AnnouncedProcedure))
                error = Message::ProcedureRedefinition;
            if (!error) return procedure;
            compiler.errors.With(compiler.declarations.PlaceOf(*found)).RaiseErrorOnce(error, name);
            return nullptr;
        }
    }
    auto symbol = std::make_unique<ProcedureSymbol>(&compiler.instance, name);
    symbol->line = compiler.scanner.LinesRead();
    symbol->isFunction = isFunction;
    // A function without a type keeps 0, which lets ResultType fall back on the default type of
    // its name; an ordinary subroutine gets void whatever was written.
    if (isClassConstructor(type)) {
        if (isFunction) compiler.errors.RaiseError(Message::NewMustBeSubroutine);
    } else if (!isFunction) {
        if (type) compiler.errors.RaiseError(Message::SubroutineWithType);
        type = ORX_DATATYPE_VOID;
    }
    symbol->declaredType = type;
    symbol->storage = StorageKind::Module;
    return compiler.instance.names->unitNames.Insert(std::move(symbol));
}

Parameter* Procedures::MakeParameter(const char* name, ORX_DATATYPE type, ORX_DATATYPE flags) {
    if (typeCodeOf(type) == TypeCode::None) type |= compiler.declarations.DefaultType(name);
    bool isArray = type & ORX_DATATYPE_ARRAY;
    if ((flags & ORX_DATATYPE_OPTIONAL) && (typeCodeOf(type) != TypeCode::Variant || isArray))
        compiler.errors.RaiseError(Message::OptionalMustBeVariant);
    // An array by value gets none of the flags, Optional included, while after the error above
    // they are still set.
    if (isArray && (flags & ORX_DATATYPE_BYVAL))
        compiler.errors.RaiseError(Message::ArrayPassedByValue, name);
    else
        type |= flags;
    return compiler.arena.New<Parameter>(name, type);
}

// Settles two sources: the type the symbol was declared with and the one passed with the header.
// For a function the second wins when both exist, even after a conflict was reported; with
// neither, the name decides.
ORX_DATATYPE Procedures::ResultType(const ProcedureSymbol& procedure, ORX_DATATYPE returnType) {
    ORX_DATATYPE declared = procedure.declaredType;
    if (declared == ORX_DATATYPE_VOID) {
        if (returnType) compiler.errors.RaiseError(Message::SubroutineWithType);
        return ORX_DATATYPE_VOID;
    }
    if (!canBeResult(returnType)) {
        compiler.errors.RaiseError(Message::InvalidFunctionType);
        returnType = 0;
    }
    if (declared && returnType && declared != returnType)
        compiler.errors.RaiseError(Message::FunctionTypeConflict, procedure.name);
    if (!declared && !returnType) return compiler.declarations.DefaultType(procedure.name.c_str());
    return returnType ? returnType : declared;
}

ORX_DATATYPE Procedures::CheckParameterType(const Parameter& parameter, const ProcedureSource& source,
                                            bool isDeclaration) {
    ORX_DATATYPE type = parameter.type;
    // ByVal and Any are allowed only in declarations of library procedures. Elsewhere the type is
    // repaired after the error, so later steps meet neither: ByVal is dropped and Any becomes a
    // plain Double, even if it was an array.
    bool isLibrary = isDeclaration && source.code >= libraryByName;
    if ((type & ORX_DATATYPE_BYVAL) && !isLibrary) {
        compiler.errors.RaiseError(Message::ByValueInMacroProcedure, parameter.name);
        type &= ~ORX_DATATYPE_BYVAL;
    }
    if (typeCodeOf(type) == TypeCode::Any && (!isLibrary || (type & ORX_DATATYPE_ARRAY))) {
        compiler.errors.RaiseError(Message::AnyNotAllowed, parameter.name);
        type = ORX_DATATYPE_DOUBLE;
    }
    return type;
}

// A name used twice gets no second symbol, but ProcedureHeader still counts the parameter, so the
// positions and offsets of the later ones stay right.
void Procedures::DeclareParameter(const Parameter& parameter, uint16_t position) {
    SymbolTable& locals = compiler.instance.names->localNames;
    if (const Symbol* found = locals.Find(parameter.name)) {
        compiler.errors.With(compiler.declarations.PlaceOf(*found))
            .RaiseError(Message::VariableRedefinition, parameter.name);
        return;
    }
    auto symbol = std::make_unique<VariableSymbol>(&compiler.instance, parameter.name, SymbolKind::Parameter);
    // Optional concerns the callers: it stays in the prototype, where Overloads reads it, and is
    // dropped from the local symbol.
    symbol->type = parameter.type & ~ORX_DATATYPE_OPTIONAL;
    symbol->storage = StorageKind::Local;
    symbol->line = compiler.scanner.LinesRead();
    symbol->offset = uint16_t(argumentOffset(position));
    symbol->position = position;
    if (symbol->type & ORX_DATATYPE_ARRAY) symbol->arrayBounds = std::make_unique<ArrayBounds>();
    TypeCode code = typeCodeOf(symbol->type);
    if (code == TypeCode::Record || isObjectType(code)) compiler.image.ModuleType(symbol->type);
    locals.Insert(std::move(symbol));
}

void Procedures::BindPrototype(ProcedureSymbol& procedure, const ProcedureSource& source, bool isDeclaration,
                               std::vector<ORX_DATATYPE> types, std::vector<std::string> names,
                               ORX_DATATYPE returnType) {
    ProcDescriptor* newest = procedure.overloads.get();
    // A definition fills the announced descriptor in place, so pointers to it stay valid and see
    // the final types. Otherwise a new descriptor joins the overloads.
    bool completes = !isDeclaration && newest && is(*newest, CallingConvention::AnnouncedProcedure);
    if (!completes) {
        auto prototype = std::make_unique<ProcDescriptor>();
        newest = prototype.get();
        procedure.AddOverload(std::move(prototype));
    }
    newest->resultType = returnType;
    newest->parameters = std::move(types);
    newest->parameterNames = std::move(names);
    newest->bindingKind = uint16_t(BindingKind::Procedure);
    auto convention = isDeclaration ? CallingConvention::AnnouncedProcedure : CallingConvention::Procedure;
    // A later test overrides the convention set by an earlier one, so the order counts. Neither
    // ExternalProcedure nor CalleeCleans is AnnouncedProcedure, so FindOrDeclare refuses a later
    // definition and EndModule does not ask for one.
    if (source.code != ownModule) {
        newest->library = source.library;
        newest->entryName = source.alias[0] ? source.alias : procedure.name.c_str();
        convention = CallingConvention::ExternalProcedure;
    }
    if (source.code >= libraryByName) {
        newest->bindingKind = uint16_t(BindingKind::Library);
        newest->ordinal = source.code;
        convention = CallingConvention::CalleeCleans;
    }
    newest->convention = int32_t(convention);
    if (!isDeclaration) compiler.calls.ProcedureIndex(*newest, procedure);
}

uint16_t Procedures::ProcedureHeader(ProcedureSymbol* procedure, const ProcedureSource& source,
                                     ParameterList* parameters, bool isDeclaration, ORX_DATATYPE returnType) {
    if (!procedure) return 0;
    returnType = ResultType(*procedure, returnType);
    std::vector<ORX_DATATYPE> types;
    std::vector<std::string> names;
    for (; parameters; parameters = parameters->next) {
        if (types.size() == mostParameters) {
            compiler.errors.RaiseError(Message::TooManyParameters);
            break;
        }
        Parameter& parameter = *parameters->item;
        parameter.type = CheckParameterType(parameter, source, isDeclaration);
        // types has not grown yet, so its size is the position of this parameter, counted from 0.
        // A mere declaration has no body and puts nothing into localNames.
        if (!isDeclaration) DeclareParameter(parameter, uint16_t(types.size()));
        types.push_back(parameter.type);
        names.push_back(parameter.name);
    }
    uint16_t count = uint16_t(types.size());
    if (isDeclaration && procedure->hasHeader) {
        compiler.errors.RaiseError(Message::ProcedureRedefinition, procedure->name);
        return count;
    }
    if (platform::equalNoCase(procedure->name, "main") && !isDeclaration &&
        (count || returnType != ORX_DATATYPE_VOID))
        compiler.errors.RaiseError(Message::InvalidMain);
    // This must come before BindPrototype, which overwrites the announced types. Flags are
    // compared too: a parameter that is Optional in only one of the two headers differs. The new
    // header then replaces the prototype in spite of the error.
    const ProcDescriptor* prototype = procedure->overloads.get();
    if (prototype && (prototype->parameters != types || prototype->resultType != returnType))
        compiler.errors.RaiseErrorOnce(Message::ProcedureDiffersFromPrototype, procedure->name);
    BindPrototype(*procedure, source, isDeclaration, std::move(types), std::move(names), returnType);
    procedure->hasHeader = true;
    RecordInModule(*procedure);
    return count;
}

// The option -Z enters procedures of libraries and other modules although nothing calls them.
void Procedures::RecordInModule(ProcedureSymbol& procedure) {
    uint8_t origin = compiler.source.IsInInclude() ? recordIncluded : recordMainSource;
    if (!compiler.isRealCompile || !(compiler.options.recordDeclarations & origin)) return;
    ProcDescriptor& declared = *procedure.overloads;
    if (is(declared, CallingConvention::ExternalProcedure))
        compiler.calls.ProcedureIndex(declared, procedure);
    else if (declared.bindingKind == uint16_t(BindingKind::Library))
        compiler.module.AddExternalCall(procedure.name.c_str(), declared);
}

// The result is a local variable under the name of the procedure, so the body can set it by that
// name. Subroutines and constructors have none, and PlaceReturnVariable accepts the null they get.
VariableSymbol* Procedures::ReturnVariable(ProcedureSymbol* procedure) {
    if (!procedure || procedure->declaredType == ORX_DATATYPE_VOID ||
        isClassConstructor(procedure->declaredType))
        return nullptr;
    auto result =
        std::make_unique<VariableSymbol>(&compiler.instance, procedure->name, SymbolKind::FunctionResult);
    result->line = compiler.scanner.LinesRead();
    result->storage = StorageKind::Local;
    return compiler.instance.names->localNames.Insert(std::move(result));
}

void Procedures::PlaceReturnVariable(ProcedureSymbol* procedure, VariableSymbol* result) {
    if (!procedure || !result || !procedure->overloads) return;
    const ProcDescriptor& prototype = *procedure->overloads;
    TypeCode code = typeCodeOf(prototype.resultType);
    // Strings, Variants and objects take one cell whatever their content; another type takes its
    // aligned size. The offset also depends on the number of parameters, hence the need for a
    // bound prototype.
    bool holdsAddress = code == TypeCode::String || code == TypeCode::Variant || isObjectType(code);
    int size = holdsAddress ? cellSize : sizeOfType(compiler.instance, prototype.resultType).aligned;
    result->type = prototype.resultType;
    result->offset = uint16_t(resultOffset(int(prototype.parameters.size()), size));
}

// A constructor of a derived class begins with making its base object.
void Procedures::NewPrologue(ArgumentList* arguments, ORX_DATATYPE baseClass) {
    // The code made here stores a new base object in a temporary and then assigns that to
    // me.inherit. If the base class has no descriptor, only the error is raised and nothing is
    // compiled.
    constexpr const char* temporary = "__pnew.temp";
    TypeDescriptor* type = descriptorFromTypeHandle(compiler.instance, typeHandleOf(baseClass));
    if (!type) {
        compiler.errors.RaiseError(Message::NotAClass, compiler.operands.TypeNameText(baseClass));
        return;
    }
    compiler.declarations.DeclareTypedVariable(temporary, 0, baseClass, false, nullptr);
    auto name = [this](const char* first, const char* second) {
        Operand operand{};
        operand.flags = operandName | operandObject;
        operand.path = compiler.names.NewNamePart(first);
        if (second) operand.path->next = compiler.names.NewNamePart(second);
        return operand;
    };
    Operand created, constructed;
    compiler.objects.NewObjectOperand(created, type->name.c_str());
    compiler.objects.ApplyNewArguments(constructed, created, arguments);
    Operand target = name(temporary, nullptr);
    compiler.assignments.CompileAssignment(target, compiler.operands.MakeArgument(constructed), nullptr,
                                           AssignmentMode::Keyword);
    Operand inherited = name("me", ".inherit"), value = name(temporary, nullptr);
    // value is read, so it is bound before MakeArgument takes it, whereas both targets go to
    // CompileAssignment unbound. If binding fails, the assignment to me.inherit is left out.
    if (compiler.names.ResolveName(value, resolveValue)) return;
    compiler.assignments.CompileAssignment(inherited, compiler.operands.MakeArgument(value), nullptr,
                                           AssignmentMode::Keyword);
}

// Must run before the code of a body is emitted: it restarts the code buffer and opens the local
// scope that EndScope closes. EndProcedure later reads the firstLine set here.
void Procedures::BeginProcedureCode() {
    compiler.code.Restart();
    compiler.storage.BeginProcedure();
    number++;
    compiler.declarations.scope = StorageKind::Local;
    compiler.state.firstLine = compiler.SourceLine();
}

void Procedures::EndScope() {
    compiler.storage.EndProcedure();
    compiler.instance.names->EndProcedure();
    compiler.declarations.scope = StorageKind::Module;
}

void Procedures::AbandonHeader(ProcedureSymbol* procedure) {
    // A header that failed before BindPrototype leaves a symbol without a prototype, which would
    // make a later definition look like a redefinition. An announced symbol has one and stays.
    if (procedure && !procedure->overloads) compiler.instance.names->unitNames.Remove(*procedure);
    EndScope();
}

void Procedures::EndProcedure(ProcedureSymbol* procedure) {
    // Loops still open here lack their Next and are reported from the innermost outwards. Clearing
    // innermost afterwards keeps them from being reported again in the next procedure.
    for (ForRecord* loop = compiler.loops.innermost; loop; loop = loop->outer) {
        compiler.errors.With("it begins in " + compiler.source.PlaceOf(loop->line))
            .RaiseError(Message::MissingNext, loop->variable ? loop->variable->name.c_str() : "unknown");
    }
    compiler.loops.innermost = nullptr;
    compiler.state.ForgetBlocks();
    compiler.jumps.EndProcedure();
    if (procedure && procedure->overloads) {
        const ProcDescriptor& prototype = *procedure->overloads;
        std::vector<ORX_DATATYPE> parameters;
        for (ORX_DATATYPE type : prototype.parameters) parameters.push_back(compiler.image.ModuleType(type));
        compiler.module.EndProcedure({.index = prototype.moduleIndex,
                                      .resultType = compiler.image.ModuleType(prototype.resultType),
                                      .parameters = std::move(parameters),
                                      .parameterNames = prototype.parameterNames,
                                      .isPrivate = (compiler.state.procedureAttributes & 1) != 0,
                                      .firstLine = uint16_t(compiler.state.firstLine),
                                      .lastLine = uint16_t(compiler.SourceLine()),
                                      .code = compiler.code.Bytes(),
                                      .codeSize = compiler.code.Offset()});
        // Each copy is stamped with the module index of its procedure, because the list of the
        // instance gathers the statements of one procedure after another.
        for (ORX_INCLUDED_STATEMENT statement : compiler.code.Included()) {
            statement.procedure = prototype.moduleIndex;
            compiler.instance.included.statements.push_back(statement);
        }
    }
    EndScope();
    compiler.operands.ReleaseConstants();
}

void Procedures::EndModule() {
    constexpr const char* subprogram = "Subprogram";
    constexpr const char* function = "Function";
    for (Symbol* symbol = compiler.instance.names->unitNames.First(); symbol; symbol = symbol->next) {
        if (symbol->kind != SymbolKind::Procedure || symbol->storage == StorageKind::Global) continue;
        // A prototype keeps the convention AnnouncedProcedure until BindPrototype completes it, so
        // one found here was declared but never defined. The whole chain is searched, as any form
        // of the name can lack its body.
        for (auto* form = static_cast<ProcedureSymbol*>(symbol)->overloads.get(); form;
             form = form->next.get())
            if (is(*form, CallingConvention::AnnouncedProcedure))
                compiler.errors.RaiseError(Message::ProcedureNeverProvided,
                                           form->resultType == ORX_DATATYPE_VOID ? subprogram : function,
                                           symbol->name);
    }
}
