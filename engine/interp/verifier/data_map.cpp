/*
 * Tells the verifier what type of value lies at an address in the frame, an argument or the
 * module's data. The constructor lists the variables of the procedure and the module by their
 * start, and the lookups search these sorted tables. They answer with a Place that holds the type
 * of the whole variable and the offset in it, or with a Number if there is nothing to access.
 * Member and IsPlain then look into records, to find a single member or to tell whether a range of
 * bytes may be overwritten freely.
 */
#include "interp/verifier/data_map.h"

#include <algorithm>

#include "core/memory/layout.h"
#include "core/modules/module_format.h"
#include "interp/code/prepared_code.h"
#include "interp/modules/data_types.h"

static constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;

// For these types, each pattern of bits is a valid value, so raw bytes may be written to them.
static bool holdsNumbers(TypeCode code) {
    return isNumericType(code) || code == TypeCode::FixedString || code == TypeCode::HiddenInteger ||
           code == TypeCode::Condition;
}

// The members are initialized in the order of their declaration, and each of these three needs the
// one before it.
DataMap::DataMap(const PreparedCode& preparedCode)
    : code(preparedCode), module(code.module), procedure(module.procedures[code.procedure]) {
    auto add = [this](std::vector<Variable>& variables, const ModuleVariable& variable, int descriptors) {
        if (variable.flags & storedConstant) return;
        // Offsets of variables with a descriptor count from the start of the descriptors, the
        // others from the start of the frame or data. With descriptors at 40, such a variable with
        // offset 8 starts at 48.
        int32_t start = variable.offset + (hasDescriptor(variable.type) ? descriptors : 0);
        int32_t size = module.ValueSize(variable.type);
        if (size) variables.push_back({start, start + size, variable.type});
    };
    for (const ModuleVariable& variable : procedure.locals.variables)
        if (variable.flags & storedInFrame) add(locals, variable, code.descriptorsStart);
    for (const ModuleVariable& variable : module.variables.variables)
        add(moduleVariables, variable, module.DescriptorsStart());
    // The binary searches in Find, InModule and IsFree need this order.
    Sort(locals);
    Sort(moduleVariables);
}

void DataMap::Sort(std::vector<Variable>& variables) {
    std::ranges::sort(variables, {}, &Variable::start);
}

const DataMap::Variable* DataMap::Find(const std::vector<Variable>& variables, int32_t offset) {
    // The search finds the first variable that starts behind the offset, so only the one before it
    // can contain the offset. With variables at 0 to 4 and 8 to 12, ends excluded, 9 finds the
    // second, while 5 finds none because the first has ended.
    auto next = std::ranges::upper_bound(variables, offset, {}, &Variable::start);
    return next == variables.begin() || next[-1].end <= offset ? nullptr : &next[-1];
}

KnownCell DataMap::PlaceIn(ORX_DATATYPE storedType, int32_t offset) const {
    KnownCell place{KnownCell::Place, 0, offset, storedType};
    if (!(storedType & arrayFlags)) return place;
    // The stored type of an array names its shape in the module's user types. It is replaced by
    // the type of the elements, and the array flag remains to show that the place isn't a single
    // value.
    uint16_t index = typeHandleOf(storedType);
    const auto* shape =
        index < module.userTypes.size() ? std::get_if<ModuleArray>(&module.userTypes[index]) : nullptr;
    if (!shape) return {};
    place.type = shape->elementType | ORX_DATATYPE_ARRAY;
    place.dimensions = uint8_t(shape->bounds.size());
    return place;
}

const ModuleRecord* DataMap::RecordOf(ORX_DATATYPE type) const {
    // The type code isn't looked at here; Member and IsPlain make sure of a record before they
    // ask.
    uint16_t index = typeHandleOf(type);
    return index < module.userTypes.size() ? std::get_if<ModuleRecord>(&module.userTypes[index]) : nullptr;
}

KnownCell DataMap::InModule(uint32_t offset) const {
    int32_t place = int32_t(offset);
    if (const Variable* variable = Find(moduleVariables, place))
        return PlaceIn(variable->type, place - variable->start);
    // Bytes between the variables belong to none.
    auto next = std::ranges::upper_bound(moduleVariables, place, {}, &Variable::start);
    // Such a gap passes as a fixed string that ends where the next variable starts, so numbers may
    // be stored in it but can't run into that variable. If the next one starts at 20, offset 14
    // gives a string of 6 bytes.
    int32_t end = next == moduleVariables.end() ? int32_t{module.dataSize} : next->start;
    if (place >= end) return {};
    return {KnownCell::Place, 0, 0, makeType(TypeCode::FixedString, uint16_t(end - place))};
}

KnownCell DataMap::GlobalOf(uint16_t number) const {
    // Numbers of globals start at 1, so 1 names the first entry and 0 is invalid.
    if (number == 0 || number > module.globals.size()) return {};
    return PlaceIn(module.globals[number - 1].variable.type, 0);
}

KnownCell DataMap::ArgumentAt(int32_t frameOffset) const {
    constexpr ORX_DATATYPE passing = ORX_DATATYPE_BYVAL | ORX_DATATYPE_OPTIONAL | ORX_DATATYPE_DYNAMIC;
    // Later arguments have lower offsets, and the cell after the last one belongs to the result.
    // The division also accepts offsets inside a cell, so the comparison below rejects them: with
    // argument 0 at 20 and cells of 4 bytes, 12 is argument 2, but 13 gives argument 1, which is
    // at 16.
    int argument = (argumentOffset(0) - frameOffset) / cellSize;
    int count = int(procedure.parameterTypes.size());
    if (argument < 0 || argument > count || frameOffset != argumentOffset(argument)) return {};
    bool isResult = argument == count;
    ORX_DATATYPE type = isResult ? procedure.resultType : procedure.parameterTypes[size_t(argument)];
    // A numeric result lies in the frame itself, where Resolve finds it, so there is no address to
    // follow.
    if (isResult && (isNumericType(typeCodeOf(type)) || type == ORX_DATATYPE_VOID)) return {};
    type &= ~passing;
    // An object that is passed by reference may be a temporary, whose reference isn't counted.
    bool isBorrowed = !isResult && isSingleObject(type);
    return {KnownCell::Place, 0, 0, type | (isBorrowed ? ORX_DATATYPE_BYVAL : 0)};
}

KnownCell DataMap::Resolve(KnownCell address) const {
    if (address.kind != KnownCell::FrameAddress) return address;
    if (address.offset >= 0) {
        if (const Variable* variable = Find(locals, address.offset))
            return PlaceIn(variable->type, address.offset - variable->start);
        // An address that stays a FrameAddress is a slot of no declared type, and callers rely on
        // this to track what is kept there.
        if (address.offset < code.descriptorsStart || address.offset >= code.localBytes) return address;
        // Other descriptors are Strings.
        int32_t part = (address.offset - code.descriptorsStart) % descriptorSize;
        return {KnownCell::Place, 0, part, ORX_DATATYPE_STRING};
    }
    // All arguments and results are addresses, except a number that the procedure returns.
    ORX_DATATYPE type = procedure.resultType;
    // Below the frame, only the bytes of a numeric result can be used directly. The cells of the
    // arguments hold addresses, so they yield a Number, and code can't overwrite them.
    int32_t result = resultOffset(int(procedure.parameterTypes.size()), valueSize(type));
    bool isResult = isNumericType(typeCodeOf(type)) && address.offset >= result;
    return isResult ? KnownCell{KnownCell::Place, 0, address.offset - result, type} : KnownCell{};
}

KnownCell DataMap::Member(KnownCell place) const {
    while (IsRecord(place)) place = MemberOf(place);
    return place;
}

bool DataMap::IsRecord(const KnownCell& place) {
    return place.kind == KnownCell::Place && !(place.type & arrayFlags) &&
           typeCodeOf(place.type) == TypeCode::Record;
}

KnownCell DataMap::MemberOf(const KnownCell& recordPlace) const {
    const ModuleRecord* record = RecordOf(recordPlace.type);
    if (!record) return {};
    for (const ModuleVariable& member : record->members) {
        int32_t offset = recordPlace.offset - member.offset;
        if (offset >= 0 && offset < int32_t(SizeOf(member.type)))
            return {KnownCell::Place, 0, offset, member.type};
    }
    return {};
}

bool DataMap::IsPlain(ORX_DATATYPE type, uint32_t offset, uint32_t bytes) const {
    // The sum has 64 bits, so that a large offset can't wrap around and pass as a small one.
    if (uint64_t{offset} + bytes > SizeOf(type) || type & arrayFlags) return false;
    TypeCode typeCode = typeCodeOf(type);
    if (typeCode != TypeCode::Record) return holdsNumbers(typeCode);
    const ModuleRecord* record = RecordOf(type);
    // Each member is checked only for the part that the range overlaps, and bytes between members
    // are free. In a record with an Integer at 0 and a String at 4, the bytes 0 to 3 are plain,
    // but a range from 2 to 5 touches the String and is not.
    return record && std::ranges::all_of(record->members, [&](const ModuleVariable& member) {
               uint32_t start = std::max<uint32_t>(offset, member.offset);
               uint32_t end = std::min(offset + bytes, member.offset + SizeOf(member.type));
               return start >= end || IsPlain(member.type, start - member.offset, end - start);
           });
}

bool DataMap::IsFree(int32_t frameOffset, uint32_t bytes) const {
    if (frameOffset < 0 || frameOffset + int64_t{bytes} > code.descriptorsStart) return false;
    // The variable before the range must have ended and the one behind it must not have begun.
    // Between variables that end at 4 and start at 12, 8 bytes are free at 4, but not at 5, as 5 +
    // 8 is 13.
    auto next = std::ranges::upper_bound(locals, frameOffset, {}, &Variable::start);
    bool isBehindLast = next == locals.begin() || next[-1].end <= frameOffset;
    return isBehindLast && (next == locals.end() || next->start >= frameOffset + int64_t{bytes});
}

uint32_t DataMap::SizeOf(ORX_DATATYPE type) const {
    return module.ValueSize(type);
}

KnownCell DataMap::Element(ORX_DATATYPE arrayType) const {
    return {KnownCell::Place, 0, 0, arrayType & ~arrayFlags};
}

bool DataMap::IsSameType(ORX_DATATYPE type, ORX_DATATYPE other, const Module& otherModule) const {
    // Without the array flags, an array equals a single value of its element type, so this result
    // alone doesn't tell the two apart.
    return isSameType(typesOf(module), type & ~arrayFlags, typesOf(otherModule), other & ~arrayFlags);
}
