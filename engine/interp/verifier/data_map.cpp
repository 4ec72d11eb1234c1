#include "interp/verifier/data_map.h"

#include <algorithm>

#include "core/memory/layout.h"
#include "core/modules/module_format.h"
#include "interp/code/prepared_code.h"
#include "interp/modules/data_types.h"

static constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;

static bool holdsNumbers(orxTypeCode code) {
    return orxIsNumericType(code) || code == orxTypeCode::FixedString || code == orxTypeCode::HiddenInteger ||
           code == orxTypeCode::Condition;
}

orxDataMap::orxDataMap(const orxPreparedCode& preparedCode)
    : code(preparedCode), module(code.module), procedure(module.procedures[code.procedure]) {
    auto add = [this](std::vector<Variable>& variables, const orxModuleVariable& variable, int descriptors) {
        if (variable.flags & orxStoredConstant) return;
        int32_t start = variable.offset + (orxHasDescriptor(variable.type) ? descriptors : 0);
        int32_t size = module.ValueSize(variable.type);
        if (size) variables.push_back({start, start + size, variable.type});
    };
    for (const orxModuleVariable& variable : procedure.locals.variables)
        if (variable.flags & orxStoredInFrame) add(locals, variable, code.descriptorsStart);
    for (const orxModuleVariable& variable : module.variables.variables)
        add(moduleVariables, variable, module.DescriptorsStart());
    Sort(locals);
    Sort(moduleVariables);
}

void orxDataMap::Sort(std::vector<Variable>& variables) {
    std::ranges::sort(variables, {}, &Variable::start);
}

const orxDataMap::Variable* orxDataMap::Find(const std::vector<Variable>& variables, int32_t offset) {
    auto next = std::ranges::upper_bound(variables, offset, {}, &Variable::start);
    return next == variables.begin() || next[-1].end <= offset ? nullptr : &next[-1];
}

orxKnownCell orxDataMap::PlaceIn(ORX_DATATYPE storedType, int32_t offset) const {
    orxKnownCell place{orxKnownCell::Place, 0, offset, storedType};
    if (!(storedType & arrayFlags)) return place;
    uint16_t index = orxTypeHandleOf(storedType);
    const auto* shape =
        index < module.userTypes.size() ? std::get_if<orxModuleArray>(&module.userTypes[index]) : nullptr;
    if (!shape) return {};
    place.type = shape->elementType | ORX_DATATYPE_ARRAY;
    place.dimensions = uint8_t(shape->bounds.size());
    return place;
}

const orxModuleRecord* orxDataMap::RecordOf(ORX_DATATYPE type) const {
    uint16_t index = orxTypeHandleOf(type);
    return index < module.userTypes.size() ? std::get_if<orxModuleRecord>(&module.userTypes[index]) : nullptr;
}

orxKnownCell orxDataMap::InModule(uint32_t offset) const {
    int32_t place = int32_t(offset);
    if (const Variable* variable = Find(moduleVariables, place))
        return PlaceIn(variable->type, place - variable->start);
    // Between the variables are bytes that nobody owns.
    auto next = std::ranges::upper_bound(moduleVariables, place, {}, &Variable::start);
    int32_t end = next == moduleVariables.end() ? int32_t{module.dataSize} : next->start;
    if (place >= end) return {};
    return {orxKnownCell::Place, 0, 0, orxMakeType(orxTypeCode::FixedString, uint16_t(end - place))};
}

orxKnownCell orxDataMap::GlobalOf(uint16_t number) const {
    if (number == 0 || number > module.globals.size()) return {};
    return PlaceIn(module.globals[number - 1].variable.type, 0);
}

orxKnownCell orxDataMap::ArgumentAt(int32_t frameOffset) const {
    constexpr ORX_DATATYPE passing = ORX_DATATYPE_BYVAL | ORX_DATATYPE_OPTIONAL | ORX_DATATYPE_DYNAMIC;
    int argument = (orxArgumentOffset(0) - frameOffset) / orxCellSize;
    int count = int(procedure.parameterTypes.size());
    if (argument < 0 || argument > count || frameOffset != orxArgumentOffset(argument)) return {};
    bool isResult = argument == count;
    ORX_DATATYPE type = isResult ? procedure.resultType : procedure.parameterTypes[size_t(argument)];
    if (isResult && (orxIsNumericType(orxTypeCodeOf(type)) || type == ORX_DATATYPE_VOID)) return {};
    type &= ~passing;
    // Behind an object that was passed may be a temporary, which has no reference of its own to give away.
    bool isBorrowed = !isResult && orxIsSingleObject(type);
    return {orxKnownCell::Place, 0, 0, type | (isBorrowed ? ORX_DATATYPE_BYVAL : 0)};
}

orxKnownCell orxDataMap::Resolve(orxKnownCell address) const {
    if (address.kind != orxKnownCell::FrameAddress) return address;
    if (address.offset >= 0) {
        if (const Variable* variable = Find(locals, address.offset))
            return PlaceIn(variable->type, address.offset - variable->start);
        if (address.offset < code.descriptorsStart || address.offset >= code.localBytes) return address;
        // Descriptors that no variable has are Strings.
        int32_t part = (address.offset - code.descriptorsStart) % orxDescriptorSize;
        return {orxKnownCell::Place, 0, part, ORX_DATATYPE_STRING};
    }
    // Of what lies there only a number that the procedure returns is no address.
    ORX_DATATYPE type = procedure.resultType;
    int32_t result = orxResultOffset(int(procedure.parameterTypes.size()), orxValueSize(type));
    bool isResult = orxIsNumericType(orxTypeCodeOf(type)) && address.offset >= result;
    return isResult ? orxKnownCell{orxKnownCell::Place, 0, address.offset - result, type} : orxKnownCell{};
}

orxKnownCell orxDataMap::Member(orxKnownCell place) const {
    while (IsRecord(place)) place = MemberOf(place);
    return place;
}

bool orxDataMap::IsRecord(const orxKnownCell& place) {
    return place.kind == orxKnownCell::Place && !(place.type & arrayFlags) &&
           orxTypeCodeOf(place.type) == orxTypeCode::Record;
}

orxKnownCell orxDataMap::MemberOf(const orxKnownCell& recordPlace) const {
    const orxModuleRecord* record = RecordOf(recordPlace.type);
    if (!record) return {};
    for (const orxModuleVariable& member : record->members) {
        int32_t offset = recordPlace.offset - member.offset;
        if (offset >= 0 && offset < int32_t(SizeOf(member.type)))
            return {orxKnownCell::Place, 0, offset, member.type};
    }
    return {};
}

bool orxDataMap::IsPlain(ORX_DATATYPE type, uint32_t offset, uint32_t bytes) const {
    if (uint64_t{offset} + bytes > SizeOf(type) || type & arrayFlags) return false;
    orxTypeCode typeCode = orxTypeCodeOf(type);
    if (typeCode != orxTypeCode::Record) return holdsNumbers(typeCode);
    const orxModuleRecord* record = RecordOf(type);
    return record && std::ranges::all_of(record->members, [&](const orxModuleVariable& member) {
               uint32_t start = std::max<uint32_t>(offset, member.offset);
               uint32_t end = std::min(offset + bytes, member.offset + SizeOf(member.type));
               return start >= end || IsPlain(member.type, start - member.offset, end - start);
           });
}

bool orxDataMap::IsFree(int32_t frameOffset, uint32_t bytes) const {
    if (frameOffset < 0 || frameOffset + int64_t{bytes} > code.descriptorsStart) return false;
    auto next = std::ranges::upper_bound(locals, frameOffset, {}, &Variable::start);
    bool isBehindLast = next == locals.begin() || next[-1].end <= frameOffset;
    return isBehindLast && (next == locals.end() || next->start >= frameOffset + int64_t{bytes});
}

uint32_t orxDataMap::SizeOf(ORX_DATATYPE type) const {
    return module.ValueSize(type);
}

orxKnownCell orxDataMap::Element(ORX_DATATYPE arrayType) const {
    return {orxKnownCell::Place, 0, 0, arrayType & ~arrayFlags};
}

bool orxDataMap::IsSameType(ORX_DATATYPE type, ORX_DATATYPE other, const orxModule& otherModule) const {
    return orxIsSameType(orxTypesOf(module), type & ~arrayFlags, orxTypesOf(otherModule),
                         other & ~arrayFlags);
}
