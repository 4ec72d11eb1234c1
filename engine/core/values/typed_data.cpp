#include "core/values/typed_data.h"

#include <cstring>

#include <algorithm>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/threads/lock.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"

namespace {

constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;

// An error doesn't end the walk: every value has to be whole and its own afterwards, if only an empty one.
class DataWalk {
public:
    DataWalk(orxContext& callersContext, const orxDataTypes& dataTypes, orxDataOperation wanted)
        : context(callersContext), types(dataTypes), operation(wanted) {}

    bool Needs(uint16_t flags) const { return flags & uint16_t(operation); }

    void Variable(const orxModuleVariable& variable, void* at) {
        if (variable.type & arrayFlags) {
            Array(types.Array(variable.type), *static_cast<ORX_DESCR*>(at));
        } else {
            Value(variable.type, at);
        }
    }

    void Record(const orxModuleRecord& type, void* record) {
        for (const orxModuleVariable& member : type.members) {
            if (Needs(member.flags)) Value(member.type, static_cast<uint8_t*>(record) + member.offset);
        }
    }

    void Elements(ORX_DESCR& array, uint16_t first) {
        ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
        if (!block || orxIsNumericType(orxTypeCodeOf(block->elementType))) return;
        uint8_t* element = block->Elements() + std::size_t{first} * block->elementSize;
        for (int i = first; i < array.length; ++i, element += block->elementSize) {
            Value(block->elementType, element);
        }
    }

    // What classes report stands in the context.
    ORX_ERROR Result() {
        ORX_ERROR stored = context.HasError() ? context.TakeError().code : ORX_ERROR{0};
        return firstError ? firstError : stored;
    }

private:
    template <typename Step>
    void Try(Step&& step) {
        if (firstError) return;
        firstError = orxResultOf([&] {
            step();
            return ORX_ERROR{0};
        });
    }

    void Array(const orxModuleArray& shape, ORX_DESCR& array) {
        if (operation == orxDataOperation::Release) {
            Elements(array, 0);
            orxHeap::Free(array.data);
            array = {};
        } else if (operation == orxDataOperation::Initialise) {
            Try([&] {
                ORX_ARRAY_BLOCK header{types.module, shape.elementSize, 0, 0, shape.elementType};
                std::vector<ORX_BOUNDS> bounds(shape.bounds.rbegin(), shape.bounds.rend());
                array = orxNewArray(context.Heap(), header, bounds, bounds.empty());
            });
            Elements(array, 0);
        }
    }

    void Value(ORX_DATATYPE type, void* at) {
        switch (orxTypeCodeOf(type)) {
            case orxTypeCode::String: return String(*static_cast<ORX_DESCR*>(at));
            case orxTypeCode::Variant: return Variant(*static_cast<ORX_VARIANT*>(at));
            case orxTypeCode::Record: return Record(types.Record(type), at);
            case orxTypeCode::Handle:
            case orxTypeCode::ObjectOutput:
            case orxTypeCode::Class: return Object(type, at);
            case orxTypeCode::Lock: return Lock(at);
            case orxTypeCode::Dialog:
            case orxTypeCode::DialogDescriptor:
                if (operation == orxDataOperation::Release) OrxFreeDescr(static_cast<ORX_DESCR*>(at));
                return;
            default: return;
        }
    }

    void String(ORX_DESCR& string) {
        if (operation == orxDataOperation::Release) orxFreeStringDescr(string);
        if (operation != orxDataOperation::Duplicate) return;
        std::string_view text = orxTextOf(string);
        string = {};
        Try([&] { string = NewStringDescr(context, text); });
    }

    void Variant(ORX_VARIANT& variant) {
        if (operation == orxDataOperation::Release) ClearVariant(context, variant);
        if (operation != orxDataOperation::Duplicate) return;
        ORX_VARIANT original = variant;
        variant = {};
        CopyVariant(context, variant, original);
    }

    void Object(ORX_DATATYPE type, void* at) {
        auto cell = orxRead<orxObjectCell>(at);
        uint16_t classHandle = cell.classHandle & uint16_t(~orxObjectCell::createOnFirstUse);
        if (!classHandle) classHandle = types.ClassHandle(type);  // in arrays that nothing initialised
        if (operation == orxDataOperation::Initialise) {
            cell.classHandle = types.ClassHandle(type);
            if (orxTypeCodeOf(type) == orxTypeCode::Class) {
                Try([&] { cell.object = orxNewVariableObject(context, cell.classHandle); });
            } else if (orxTypeCodeOf(type) == orxTypeCode::Handle) {
                cell.classHandle |= orxObjectCell::createOnFirstUse;
            }
            orxWrite<orxObjectCell>(at, cell);
            return;
        }
        if (operation == orxDataOperation::Release) orxWriteAddress(at, nullptr);
        bool isChecked = context.Instance()->HasFlag(ORX_INSTANCE_CHECK_OBJECTS);
        if (!cell.object || (isChecked && !orxHeap::OwnerOf(cell.object))) return;
        if (operation == orxDataOperation::Duplicate) CallClassAddRef(context, cell.object, classHandle);
        if (operation == orxDataOperation::Release) CallClassDecRef(context, cell.object, classHandle);
    }

    void Lock(void* at) {
        if (operation == orxDataOperation::Initialise) {
            Try([&] { orxWriteAddress(at, new (context.Heap()) orxLock); });
        } else if (operation == orxDataOperation::Release) {
            delete orxReadAddress<orxLock>(at);
            orxWriteAddress(at, nullptr);
        }
    }

    orxContext& context;
    const orxDataTypes& types;
    const orxDataOperation operation;
    ORX_ERROR firstError = 0;
};

}  // namespace

template <typename Description>
const Description& orxDataTypes::Find(ORX_DATATYPE type) const {
    uint16_t index = orxTypeHandleOf(type);
    bool isKnown = types && index < types->size() && std::holds_alternative<Description>((*types)[index]);
    if (!isKnown) throw orxError(Message::BadModuleFormat);
    return std::get<Description>((*types)[index]);
}

const orxModuleRecord& orxDataTypes::Record(ORX_DATATYPE type) const {
    return Find<orxModuleRecord>(type);
}

const orxModuleArray& orxDataTypes::Array(ORX_DATATYPE type) const {
    return Find<orxModuleArray>(type);
}

uint16_t orxDataTypes::ClassHandle(ORX_DATATYPE type) const {
    uint16_t handle = orxTypeHandleOf(type);
    if (!classHandles) return handle;
    return handle < classHandles->size() ? (*classHandles)[handle] : uint16_t{0};
}

bool orxIsSameType(const orxDataTypes& types, ORX_DATATYPE type, const orxDataTypes& otherTypes,
                   ORX_DATATYPE otherType) {
    orxTypeCode typeCode = orxTypeCodeOf(type);
    if (typeCode != orxTypeCodeOf(otherType) || (type ^ otherType) & arrayFlags) return false;
    if (type & arrayFlags) {
        const orxModuleArray &array = types.Array(type), &otherArray = otherTypes.Array(otherType);
        return array.elementSize == otherArray.elementSize &&
               array.bounds.size() == otherArray.bounds.size() &&
               orxIsSameType(types, array.elementType, otherTypes, otherArray.elementType);
    }
    if (orxIsObjectType(typeCode)) return types.ClassHandle(type) == otherTypes.ClassHandle(otherType);
    if (typeCode != orxTypeCode::Record) return orxTypeHandleOf(type) == orxTypeHandleOf(otherType);
    const orxModuleRecord &record = types.Record(type), &otherRecord = otherTypes.Record(otherType);
    auto isSameMember = [&](const orxModuleVariable& member, const orxModuleVariable& otherMember) {
        return member.offset == otherMember.offset &&
               orxIsSameType(types, member.type, otherTypes, otherMember.type);
    };
    return &record == &otherRecord || (record.sizeOffset == otherRecord.sizeOffset &&
                                       std::ranges::equal(record.members, otherRecord.members, isSameMember));
}

ORX_ERROR ApplyDataOpToBlock(orxContext& context, const orxDataTypes& types, const orxVariableLayout& layout,
                             void* values, void* descriptors, orxDataOperation operation) {
    DataWalk walk(context, types, operation);
    if (!walk.Needs(layout.flags)) return 0;
    for (const orxModuleVariable& variable : layout.variables) {
        if (!walk.Needs(variable.flags)) continue;
        void* area = orxHasDescriptor(variable.type) ? descriptors : values;
        walk.Variable(variable, static_cast<uint8_t*>(area) + variable.offset);
    }
    return walk.Result();
}

ORX_ERROR ApplyDataOpToRecord(orxContext& context, const orxDataTypes& types, const orxModuleRecord& type,
                              void* record, orxDataOperation operation) {
    DataWalk walk(context, types, operation);
    walk.Record(type, record);
    return walk.Result();
}

// True when the record owns nothing but Strings. Each of them keeps its block where the new text fits.
static bool copyTexts(orxContext& context, const orxModuleRecord& type, uint8_t* to, const uint8_t* from) {
    constexpr auto owns = uint16_t(orxDataOperation::Release) | uint16_t(orxDataOperation::Duplicate);
    uint16_t copied = 0;
    auto copyBytesTo = [&](uint16_t end) {
        if (copied < end) std::memcpy(to + copied, from + copied, end - copied);
    };
    for (const orxModuleVariable& member : type.members) {
        if (!(member.flags & owns)) continue;
        if (orxTypeCodeOf(member.type) != orxTypeCode::String) return false;
        copyBytesTo(member.offset);
        SetStringDescrCtx(context, *reinterpret_cast<ORX_DESCR*>(to + member.offset),
                          orxTextOf(*reinterpret_cast<const ORX_DESCR*>(from + member.offset)));
        copied = uint16_t(member.offset + sizeof(ORX_DESCR));
    }
    copyBytesTo(type.sizeOffset);
    return true;
}

ORX_ERROR orxCopyRecord(orxContext& context, const orxDataTypes& types, const orxModuleRecord& type, void* to,
                        const void* from) {
    if (to == from || copyTexts(context, type, static_cast<uint8_t*>(to), static_cast<const uint8_t*>(from)))
        return 0;
    ORX_ERROR error = ApplyDataOpToRecord(context, types, type, to, orxDataOperation::Release);
    std::memcpy(to, from, type.sizeOffset);
    ORX_ERROR copyError = ApplyDataOpToRecord(context, types, type, to, orxDataOperation::Duplicate);
    return error ? error : copyError;
}

ORX_ERROR ApplyDataOpToArray(orxContext& context, const orxDataTypes& types, ORX_DESCR& array,
                             orxDataOperation operation, uint16_t first) {
    DataWalk walk(context, types, operation);
    walk.Elements(array, first);
    return walk.Result();
}

void orxTransferRecord(const orxDataTypes& types, const orxModuleRecord& type, void* record,
                       orxRecordStream& stream) {
    for (const orxModuleVariable& member : type.members) {
        void* at = static_cast<uint8_t*>(record) + member.offset;
        switch (orxTypeCodeOf(member.type)) {
            case orxTypeCode::String: stream.TransferString(*static_cast<ORX_DESCR*>(at)); break;
            case orxTypeCode::Variant: stream.TransferVariant(*static_cast<ORX_VARIANT*>(at)); break;
            case orxTypeCode::Record: orxTransferRecord(types, types.Record(member.type), at, stream); break;
            case orxTypeCode::FixedString: stream.TransferBytes(at, orxFixedLengthOf(member.type)); break;
            default:
                if (orxIsNumericType(orxTypeCodeOf(member.type))) {
                    stream.TransferBytes(at, orxValueSize(member.type));
                }
        }
    }
}
