#include "compiler/names/procedures.h"

#include <algorithm>
#include <cstdio>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "platform/letter_case.h"

namespace {

constexpr size_t mostParameters = 32;

bool Is(const orxProcDescriptor& procedure, orxCallingConvention convention) {
    return procedure.convention == int32_t(convention);
}

bool IsConstructor(ORX_DATATYPE type) {
    return orxTypeCodeOf(type) == orxTypeCode::Handle;
}

bool CanBeResult(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    return !type || code == orxTypeCode::String || code == orxTypeCode::Void ||
           code == orxTypeCode::Variant || (orxIsNumericType(code) && code != orxTypeCode::Date) ||
           orxIsObjectType(code);
}

}  // namespace

const char* orxProcedures::NewProcedureName() {
    char name[16];
    std::snprintf(name, sizeof name, "_new%03d", newProcedures++);
    return compiler.arena.CopyText(name);
}

orxProcedureSymbol* orxProcedures::ProcedureSymbol(const char* name, bool isFunction, ORX_DATATYPE type,
                                                   bool isDeclaration) {
    if (orxSymbol* found = LookupSymbol(name, compiler.instance, orxAskHost::No)) {
        auto* procedure =
            found->kind == orxSymbolKind::Procedure ? static_cast<orxProcedureSymbol*>(found) : nullptr;
        const orxProcDescriptor* newest = procedure ? procedure->overloads.get() : nullptr;
        bool isRegistered = procedure && compiler.instance.names->unitNames.Find(name) != found;
        if (!isRegistered) {
            int16_t error = 0;
            if (!procedure)
                error = Message::IllegalRedefinition;
            else if (newest && type && !isDeclaration && newest->resultType != type)
                error = Message::FunctionTypeConflict;
            else if (isDeclaration || !newest || !Is(*newest, orxCallingConvention::AnnouncedProcedure))
                error = Message::ProcedureRedefinition;
            if (!error) return procedure;
            if (uint32_t line = compiler.source.LineOfProcedure(name);
                line && line < compiler.scanner.Line() && !compiler.errors.Failed())
                compiler.errors.With("the name is taken in line " + std::to_string(line));
            compiler.errors.RaiseErrorOnce(error, name);
            return nullptr;
        }
    }
    auto symbol = std::make_unique<orxProcedureSymbol>(&compiler.instance, name);
    symbol->isFunction = isFunction;
    if (IsConstructor(type)) {
        if (isFunction) compiler.errors.RaiseError(Message::NewMustBeSubroutine);
    } else if (!isFunction) {
        if (type) compiler.errors.RaiseError(Message::SubroutineWithType);
        type = ORX_DATATYPE_VOID;
    }
    symbol->declaredType = type;
    symbol->storage = orxStorageKind::Module;
    return compiler.instance.names->unitNames.Insert(std::move(symbol));
}

orxParameter* orxProcedures::MakeParameter(const char* name, ORX_DATATYPE type, ORX_DATATYPE flags) {
    if (orxTypeCodeOf(type) == orxTypeCode::None) type |= compiler.declarations.DefaultType(name);
    bool isArray = type & ORX_DATATYPE_ARRAY;
    if ((flags & ORX_DATATYPE_OPTIONAL) && (orxTypeCodeOf(type) != orxTypeCode::Variant || isArray))
        compiler.errors.RaiseError(Message::OptionalMustBeVariant);
    if (isArray && (flags & ORX_DATATYPE_BYVAL))
        compiler.errors.RaiseError(Message::ArrayPassedByValue, name);
    else
        type |= flags;
    return compiler.arena.New<orxParameter>(name, type);
}

ORX_DATATYPE orxProcedures::ResultType(const orxProcedureSymbol& procedure, ORX_DATATYPE returnType) {
    ORX_DATATYPE declared = procedure.declaredType;
    if (declared == ORX_DATATYPE_VOID) {
        if (returnType) compiler.errors.RaiseError(Message::SubroutineWithType);
        return ORX_DATATYPE_VOID;
    }
    if (!CanBeResult(returnType)) {
        compiler.errors.RaiseError(Message::InvalidFunctionType);
        returnType = 0;
    }
    if (declared && returnType && declared != returnType)
        compiler.errors.RaiseError(Message::FunctionTypeConflict, procedure.name);
    if (!declared && !returnType) return compiler.declarations.DefaultType(procedure.name.c_str());
    return returnType ? returnType : declared;
}

ORX_DATATYPE orxProcedures::CheckParameterType(const orxParameter& parameter,
                                               const orxProcedureSource& source, bool isDeclaration) {
    ORX_DATATYPE type = parameter.type;
    bool isLibrary = isDeclaration && source.code >= orxLibraryByName;
    if ((type & ORX_DATATYPE_BYVAL) && !isLibrary) {
        compiler.errors.RaiseError(Message::ByValueInMacroProcedure, parameter.name);
        type &= ~ORX_DATATYPE_BYVAL;
    }
    if (orxTypeCodeOf(type) == orxTypeCode::Any && (!isLibrary || (type & ORX_DATATYPE_ARRAY))) {
        compiler.errors.RaiseError(Message::AnyNotAllowed, parameter.name);
        type = ORX_DATATYPE_DOUBLE;
    }
    return type;
}

void orxProcedures::DeclareParameter(const orxParameter& parameter, uint16_t position) {
    orxSymbolTable& locals = compiler.instance.names->localNames;
    if (locals.Find(parameter.name)) {
        compiler.errors.RaiseError(Message::VariableRedefinition, parameter.name);
        return;
    }
    auto symbol =
        std::make_unique<orxVariableSymbol>(&compiler.instance, parameter.name, orxSymbolKind::Parameter);
    symbol->type = parameter.type & ~ORX_DATATYPE_OPTIONAL;
    symbol->storage = orxStorageKind::Local;
    symbol->offset = uint16_t(orxArgumentOffset(position));
    symbol->position = position;
    if (symbol->type & ORX_DATATYPE_ARRAY) symbol->arrayBounds = std::make_unique<orxArrayBounds>();
    orxTypeCode code = orxTypeCodeOf(symbol->type);
    if (code == orxTypeCode::Record || orxIsObjectType(code)) compiler.image.ModuleType(symbol->type);
    locals.Insert(std::move(symbol));
}

void orxProcedures::BindPrototype(orxProcedureSymbol& procedure, const orxProcedureSource& source,
                                  bool isDeclaration, std::vector<ORX_DATATYPE> types,
                                  std::vector<std::string> names, ORX_DATATYPE returnType) {
    orxProcDescriptor* newest = procedure.overloads.get();
    bool completes = !isDeclaration && newest && Is(*newest, orxCallingConvention::AnnouncedProcedure);
    if (!completes) {
        auto prototype = std::make_unique<orxProcDescriptor>();
        newest = prototype.get();
        procedure.AddOverload(std::move(prototype));
    }
    newest->resultType = returnType;
    newest->parameters = std::move(types);
    newest->parameterNames = std::move(names);
    newest->bindingKind = uint16_t(orxBindingKind::Procedure);
    auto convention =
        isDeclaration ? orxCallingConvention::AnnouncedProcedure : orxCallingConvention::Procedure;
    if (source.code != orxOwnModule) {
        newest->library = source.library;
        newest->entryName = source.alias[0] ? source.alias : procedure.name.c_str();
        convention = orxCallingConvention::ExternalProcedure;
    }
    if (source.code >= orxLibraryByName) {
        newest->bindingKind = uint16_t(orxBindingKind::Library);
        newest->ordinal = source.code;
        convention = orxCallingConvention::CalleeCleans;
    }
    newest->convention = int32_t(convention);
    if (!isDeclaration) compiler.calls.ProcedureIndex(*newest, procedure);
}

uint16_t orxProcedures::ProcedureHeader(orxProcedureSymbol* procedure, const orxProcedureSource& source,
                                        orxParameterList* parameters, bool isDeclaration,
                                        ORX_DATATYPE returnType) {
    if (!procedure) return 0;
    returnType = ResultType(*procedure, returnType);
    std::vector<ORX_DATATYPE> types;
    std::vector<std::string> names;
    for (; parameters; parameters = parameters->next) {
        if (types.size() == mostParameters) {
            compiler.errors.RaiseError(Message::TooManyParameters);
            break;
        }
        orxParameter& parameter = *parameters->item;
        parameter.type = CheckParameterType(parameter, source, isDeclaration);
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
    const orxProcDescriptor* prototype = procedure->overloads.get();
    if (prototype && (prototype->parameters != types || prototype->resultType != returnType))
        compiler.errors.RaiseErrorOnce(Message::ProcedureDiffersFromPrototype, procedure->name);
    BindPrototype(*procedure, source, isDeclaration, std::move(types), std::move(names), returnType);
    procedure->hasHeader = true;
    RecordInModule(*procedure);
    return count;
}

// The option -Z enters procedures of libraries and other modules although nothing calls them.
void orxProcedures::RecordInModule(orxProcedureSymbol& procedure) {
    uint8_t origin = compiler.source.IsInInclude() ? orxRecordIncluded : orxRecordMainSource;
    if (!compiler.isRealCompile || !(compiler.options.recordDeclarations & origin)) return;
    orxProcDescriptor& declared = *procedure.overloads;
    if (Is(declared, orxCallingConvention::ExternalProcedure))
        compiler.calls.ProcedureIndex(declared, procedure);
    else if (declared.bindingKind == uint16_t(orxBindingKind::Library))
        compiler.module.AddExternalCall(procedure.name.c_str(), declared);
}

orxVariableSymbol* orxProcedures::ReturnVariable(orxProcedureSymbol* procedure) {
    if (!procedure || procedure->declaredType == ORX_DATATYPE_VOID || IsConstructor(procedure->declaredType))
        return nullptr;
    auto result = std::make_unique<orxVariableSymbol>(&compiler.instance, procedure->name,
                                                      orxSymbolKind::FunctionResult);
    result->storage = orxStorageKind::Local;
    return compiler.instance.names->localNames.Insert(std::move(result));
}

void orxProcedures::PlaceReturnVariable(orxProcedureSymbol* procedure, orxVariableSymbol* result) {
    if (!procedure || !result || !procedure->overloads) return;
    const orxProcDescriptor& prototype = *procedure->overloads;
    orxTypeCode code = orxTypeCodeOf(prototype.resultType);
    bool holdsAddress = code == orxTypeCode::String || code == orxTypeCode::Variant || orxIsObjectType(code);
    int size = holdsAddress ? orxCellSize
                            : compiler.declarations.TypeSize(prototype.resultType | ORX_DATATYPE_BYVAL,
                                                             orxSizeKind::Aligned);
    result->type = prototype.resultType;
    result->offset = uint16_t(orxResultOffset(int(prototype.parameters.size()), size));
}

// A constructor of a derived class begins with making its base object.
void orxProcedures::NewPrologue(orxArgumentList* arguments, ORX_DATATYPE baseClass) {
    constexpr const char* temporary = "__pnew.temp";
    orxTypeDescriptor* type = DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(baseClass));
    if (!type) {
        compiler.errors.RaiseError(Message::NotAClass, compiler.operands.TypeNameText(baseClass));
        return;
    }
    compiler.declarations.DeclareTypedVariable(temporary, 0, baseClass, false, nullptr);
    auto name = [this](const char* first, const char* second) {
        orxOperand operand{};
        operand.flags = orxOperandName | orxOperandObject;
        operand.path = compiler.names.NewNamePart(first);
        if (second) operand.path->next = compiler.names.NewNamePart(second);
        return operand;
    };
    orxOperand created, constructed;
    compiler.objects.NewObjectOperand(created, type->name.c_str());
    compiler.objects.ApplyNewArguments(constructed, created, arguments);
    orxOperand target = name(temporary, nullptr);
    compiler.assignments.CompileAssignment(target, compiler.operands.MakeArgument(constructed), nullptr,
                                           orxAssignmentMode::Keyword);
    orxOperand inherited = name("me", ".inherit"), value = name(temporary, nullptr);
    if (compiler.names.ResolveName(value, orxResolveValue)) return;
    compiler.assignments.CompileAssignment(inherited, compiler.operands.MakeArgument(value), nullptr,
                                           orxAssignmentMode::Keyword);
}

void orxProcedures::BeginProcedureCode() {
    compiler.code.Restart();
    compiler.storage.BeginProcedure();
    number++;
    compiler.declarations.scope = orxStorageKind::Local;
    compiler.state.firstLine = compiler.SourceLine();
}

void orxProcedures::EndScope() {
    compiler.storage.EndProcedure();
    compiler.instance.names->EndProcedure();
    compiler.declarations.scope = orxStorageKind::Module;
}

void orxProcedures::AbandonHeader(orxProcedureSymbol* procedure) {
    if (procedure && !procedure->overloads) compiler.instance.names->unitNames.Remove(*procedure);
    EndScope();
}

void orxProcedures::EndProcedure(orxProcedureSymbol* procedure) {
    for (orxForRecord* loop = compiler.loops.innermost; loop; loop = loop->outer)
        compiler.errors.With("it begins in line " + std::to_string(loop->line))
            .RaiseError(Message::MissingNext, loop->variable ? loop->variable->name.c_str() : "unknown");
    compiler.loops.innermost = nullptr;
    compiler.state.ForgetBlocks();
    compiler.jumps.EndProcedure();
    if (procedure && procedure->overloads) {
        const orxProcDescriptor& prototype = *procedure->overloads;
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
    }
    EndScope();
    compiler.operands.ReleaseConstants();
}

void orxProcedures::EndModule() {
    constexpr const char* subprogram = "Subprogram";
    constexpr const char* function = "Function";
    for (orxSymbol* symbol = compiler.instance.names->unitNames.First(); symbol; symbol = symbol->next) {
        if (symbol->kind != orxSymbolKind::Procedure || symbol->storage == orxStorageKind::Global) continue;
        for (auto* form = static_cast<orxProcedureSymbol*>(symbol)->overloads.get(); form;
             form = form->next.get())
            if (Is(*form, orxCallingConvention::AnnouncedProcedure))
                compiler.errors.RaiseError(Message::ProcedureNeverProvided,
                                           form->resultType == ORX_DATATYPE_VOID ? subprogram : function,
                                           symbol->name);
    }
}
