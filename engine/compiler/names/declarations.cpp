#include "compiler/names/declarations.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"
#include "core/values/variant.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace {

constexpr size_t mostDimensions = 60;
constexpr uint32_t mostElements = 65534;

int letterIndex(int letter) {
    int upper = uint8_t(platform::toUpper(char(letter)));
    return upper >= 'A' && upper <= 'Z' ? upper - 'A' : -1;
}

size_t countBounds(const BoundsList* bounds) {
    size_t count = 0;
    for (; bounds && bounds->item; bounds = bounds->next) count++;
    return count;
}

}  // namespace

// Hidden variables all have the name "_" and never collide.
bool Declarations::IsDuplicate(const char* name) {
    if (!name[0] || name[0] == '_') return false;
    Symbol* found = lookupSymbol(name, compiler.instance, AskHost::No);
    if (!found) return false;
    bool isVariable = found->kind != SymbolKind::Type && found->kind != SymbolKind::Named;
    bool isUsed = isVariable && static_cast<VariableSymbol*>(found)->usedIn == compiler.procedures.Number();
    if (found->storage != scope && !isUsed) return false;
    compiler.errors.With(PlaceOf(*found)).RaiseError(Message::VariableRedefinition, name);
    return true;
}

std::string Declarations::PlaceOf(const Symbol& symbol) const {
    return symbol.line ? "declared in " + compiler.source.PlaceOf(symbol.line) : "the name is built in";
}

VariableSymbol* Declarations::CreateVariable(const char* name, ORX_DATATYPE type, const BoundsList* bounds,
                                             LocalStorage storage) {
    auto symbol = std::make_unique<VariableSymbol>(&compiler.instance, name);
    symbol->type = type;
    symbol->storage = scope;
    symbol->line = compiler.scanner.LinesRead();
    if (storage != LocalStorage::Automatic) symbol->flags |= variableStatic;
    if (bounds) {
        size_t dimensions = countBounds(bounds);
        uint32_t elements = 1;
        auto shape = std::make_unique<ArrayBounds>();
        const OffsetPair elementSize = sizeOfType(compiler.instance, type);
        shape->elementSize = elementSize.packed;
        shape->elementAlignedSize = elementSize.aligned;
        for (const BoundsList* cell = bounds; cell && cell->item; cell = cell->next) {
            shape->bounds.push_back(*cell->item);
            int extent = cell->item->upper - cell->item->lower + 1;
            elements = std::min(elements * uint32_t(std::max(extent, 0)), mostElements + 1);
        }
        int16_t error = dimensions > mostDimensions ? Message::TooManyDimensions
                        : elements > mostElements   ? Message::ArrayTooLarge
                                                    : 0;
        if (error) {
            compiler.errors.RaiseError(error, name);
            shape->bounds.clear();
            dimensions = 0;
        }
        shape->dimensions = uint8_t(dimensions);
        symbol->type |= dimensions ? ORX_DATATYPE_ARRAY : ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;
        symbol->arrayBounds = std::move(shape);
    }
    NameScopes& names = *compiler.instance.names;
    SymbolTable& table = scope == StorageKind::Local ? names.localNames : names.unitNames;
    VariableSymbol* declared = table.Insert(std::move(symbol));
    if (name[0] != '_') RecordInModule(*declared);
    return declared;
}

// The option -Z enters declarations into the module although nothing uses them.
void Declarations::RecordInModule(Symbol& symbol) {
    uint8_t origin = compiler.source.IsInInclude() ? recordIncluded : recordMainSource;
    if (compiler.isRealCompile && (compiler.options.recordDeclarations & origin))
        compiler.variables.UseVariable(static_cast<VariableSymbol&>(symbol));
}

VariableSymbol* Declarations::DeclareVariable(const char* name, ORX_DATATYPE suffixType, ORX_DATATYPE asType,
                                              const BoundsList* bounds, LocalStorage storage) {
    ORX_DATATYPE type = suffixType ? suffixType : asType;
    if (suffixType && asType) {
        compiler.errors.RaiseError(Message::VariableTypeConflict, name);
        type = ORX_DATATYPE_VARIANT;
    } else if (!type) {
        type = DefaultType(name);
    }
    return IsDuplicate(name) ? nullptr : CreateVariable(name, type, bounds, storage);
}

VariableSymbol* Declarations::DeclareTypedVariable(const char* name, ORX_DATATYPE suffixType,
                                                   ORX_DATATYPE type, bool isDialog,
                                                   const BoundsList* bounds) {
    if (!type) return nullptr;
    if (suffixType) compiler.errors.RaiseError(Message::VariableTypeConflict, name);
    TypeDescriptor* descriptor = descriptorFromTypeHandle(compiler.instance, typeHandleOf(type));
    const char* typeName = descriptor ? descriptor->name.c_str() : "";
    bool isDialogType = typeCodeOf(type) == TypeCode::Dialog;
    if (bounds && (isDialog || isDialogType)) {
        compiler.errors.RaiseError(Message::ArrayOfTypeNotSupported, typeName);
        bounds = nullptr;
    }
    if (isDialog && !isDialogType) compiler.errors.RaiseError(Message::NotADialog, typeName);
    return IsDuplicate(name) ? nullptr : CreateVariable(name, type, bounds, localStorage);
}

VariableSymbol* Declarations::DeclareImplicit(const char* name, ORX_DATATYPE type) {
    const bool isError = compiler.options.explicitDeclarations || compiler.options.optionExplicit;
    if (isError || compiler.options.warnsOfMissingDim)
        compiler.errors.With(compiler.source.LaterProcedure(name))
            .RaiseError(isError ? Message::UndefinedVariable : Message::VariableWithoutDim, name);
    return DeclareVariable(name, type, 0, nullptr, localStorage);
}

ConstantSymbol* Declarations::DeclareConstant(const char* name, StorageKind constantScope,
                                              ORX_DATATYPE asType, Operand& value) {
    compiler.access.LoadNameOperand(value);
    if (!value.Is(operandConstant)) {
        compiler.errors.RaiseError(Message::ValueNotConstant, name);
        return nullptr;
    }
    if (asType && asType != ORX_DATATYPE_VARIANT) compiler.operands.Coerce(value, asType);
    if (IsDuplicate(name)) return nullptr;
    auto symbol = std::make_unique<ConstantSymbol>(&compiler.instance, name);
    symbol->type = compiler.operands.ValueType(value);
    symbol->storage = constantScope;
    symbol->line = compiler.scanner.LinesRead();
    copyVariant(compiler.context, symbol->value, value.constant);
    NameScopes& names = *compiler.instance.names;
    SymbolTable& table = constantScope == StorageKind::Local ? names.localNames : names.unitNames;
    ConstantSymbol* declared = table.Insert(std::move(symbol));
    if (constantScope == StorageKind::Global)
        compiler.variables.UseVariable(*declared);
    else if (name[0])
        RecordInModule(*declared);
    return declared;
}

Symbol* Declarations::DeclareTemporary(Operand& operand) {
    if (operand.Is(operandConstant)) return DeclareConstant("", StorageKind::Local, 0, operand);
    compiler.operands.MaterializeOperand(operand);
    ORX_DATATYPE type =
        operand.type == ORX_DATATYPE(TypeCode::Condition) ? ORX_DATATYPE_INTEGER : operand.type;
    VariableSymbol* variable = DeclareVariable("_", 0, type, nullptr, LocalStorage::Automatic);
    compiler.variables.UseVariable(*variable);
    compiler.variables.PushSymbolAddress(*variable);
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.variables.EmitStore(type);
    compiler.variables.EmitUnlock(locked);
    return variable;
}

void Declarations::Redim(const char* name, ORX_DATATYPE suffixType, int dimensions, ORX_DATATYPE asType,
                         bool preserve) {
    bool isRecord = asType & ORX_DATATYPE_STRUCTURE;
    Symbol* symbol = lookupSymbol(name, compiler.instance);
    if (symbol) {
        if (suffixType && asType) compiler.errors.RaiseError(Message::VariableTypeConflict, name);
        ORX_DATATYPE wanted = suffixType ? suffixType : asType;
        bool sameType = typeCodeOf(wanted) == typeCodeOf(symbol->type) &&
                        (!isRecord || typeHandleOf(wanted) == typeHandleOf(symbol->type));
        if (wanted && !sameType) compiler.errors.RaiseError(Message::ArrayTypeChanged, name);
    } else {
        BoundsList dynamic{};
        symbol = isRecord ? DeclareTypedVariable(name, suffixType, asType, false, &dynamic)
                          : DeclareVariable(name, suffixType, asType, &dynamic, localStorage);
    }
    if (!symbol) return;
    auto& array = static_cast<VariableSymbol&>(*symbol);
    if (!(array.type & ORX_DATATYPE_ARRAY)) {
        compiler.errors.RaiseError(Message::NotAnArray, name);
        return;
    }
    if (dimensions > int(mostDimensions)) {
        compiler.errors.RaiseError(Message::TooManyDimensions, name);
        dimensions = 8;
    }
    if (!array.arrayBounds) array.arrayBounds = std::make_unique<ArrayBounds>();
    uint8_t& known = array.arrayBounds->dimensions;
    if (!known) known = uint8_t(dimensions);
    if (known != dimensions) compiler.errors.RaiseError(Message::WrongSubscriptCount, name);
    if (!(array.type & ORX_DATATYPE_DYNAMIC) && array.kind != SymbolKind::Parameter)
        compiler.errors.RaiseError(Message::ArrayNotDynamic, name);
    compiler.variables.UseVariable(array);
    compiler.variables.PushSymbolAddress(array);
    compiler.code.Emit(preserve ? Opcode::REDIM_PRESERVE : Opcode::REDIM, uint16_t(dimensions));
}

ORX_BOUNDS* Declarations::BoundPair(int16_t lower, int16_t upper) {
    if (upper < lower) compiler.errors.RaiseError(Message::LowerBoundAboveUpper);
    return compiler.arena.New<ORX_BOUNDS>(lower, upper);
}

void Declarations::DefTypeRange(ORX_DATATYPE type, int first, int last) {
    int from = letterIndex(first), to = last == -1 ? from : letterIndex(last);
    if (from < 0 || to < 0) {
        compiler.errors.RaiseError(Message::DefaultTypeSyntaxError);
        return;
    }
    if (to < from) {
        compiler.errors.RaiseError(Message::DefaultTypeRangeOutOfOrder);
        std::swap(from, to);
    }
    auto begin = defaultTypes.begin() + from, end = defaultTypes.begin() + to + 1;
    if (std::any_of(begin, end, [](ORX_DATATYPE known) { return known != 0; }))
        compiler.errors.RaiseError(Message::DuplicateDefaultType);
    else
        std::fill(begin, end, type);
}

ORX_DATATYPE Declarations::DefaultType(const char* name) {
    int letter = letterIndex(name[0] ? name[0] : 'A');
    if (letter < 0) {
        bool isOtherLetter = name[0] == '_' || uint8_t(name[0]) >= 0x80;  // which no DEFtype names
        if (isOtherLetter) return ORX_DATATYPE_VARIANT;
        compiler.errors.RaiseError(Message::DefaultTypeSyntaxError);
        return ORX_DATATYPE_SINGLE;
    }
    ORX_DATATYPE type = defaultTypes[size_t(letter)];
    return type ? type : ORX_DATATYPE_VARIANT;
}
