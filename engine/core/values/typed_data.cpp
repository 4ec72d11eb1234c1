/*
 * Initialises, releases or duplicates script values in place, guided by type descriptions instead
 * of C++ types. The functions below set up a DataWalk for a block, a record or an array; it goes
 * down through arrays and nested records to single values and applies its one operation to each.
 * It keeps the first error of its own and goes on, and Result adds what classes left in the
 * context. Copying a record builds on this by releasing the target, copying the bytes and
 * duplicating what they refer to. Comparing types and streaming records follow the same
 * descriptions without a walk.
 */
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
    DataWalk(orxContext& callersContext, const DataTypes& dataTypes, DataOperation wanted)
        : context(callersContext), types(dataTypes), operation(wanted) {}

    // The operations are single bits that variables, members and whole layouts carry too, so one
    // test tells whether there is anything to do.
    bool Needs(uint16_t flags) const { return flags & uint16_t(operation); }

    void Variable(const ModuleVariable& variable, void* at) {
        if (variable.type & arrayFlags) {
            Array(types.Array(variable.type), *static_cast<ORX_DESCR*>(at));
        } else {
            Value(variable.type, at);
        }
    }

    // Members are taken as single values; array bits in their types aren't looked at.
    void Record(const ModuleRecord& type, void* record) {
        for (const ModuleVariable& member : type.members) {
            if (Needs(member.flags)) Value(member.type, static_cast<uint8_t*>(record) + member.offset);
        }
    }

    void Elements(ORX_DESCR& array, uint16_t first) {
        ORX_ARRAY_BLOCK* block = arrayBlock(array);
        // Numbers own nothing, so large numeric arrays cost no loop. An array without a block has
        // no elements to visit.
        if (!block || isNumericType(typeCodeOf(block->elementType))) return;
        uint8_t* element = block->Elements() + std::size_t{first} * block->elementSize;
        // The loop doesn't run when first is at or beyond the length.
        for (int i = first; i < array.length; ++i, element += block->elementSize) {
            Value(block->elementType, element);
        }
    }

    // What classes report stands in the context.
    ORX_ERROR Result() {
        // The stored error is taken even when firstError wins, so that it doesn't stay in the
        // context and turn up in a later call.
        ORX_ERROR stored = context.HasError() ? context.TakeError().code : ORX_ERROR{0};
        return firstError ? firstError : stored;
    }

private:
    template <typename Step>
    void Try(Step&& step) {
        // After the first error no more steps run, but the callers have emptied or prepared their
        // value before they come here. It therefore stays valid without the step.
        if (firstError) return;
        firstError = resultOf([&] {
            step();
            return ORX_ERROR{0};
        });
    }

    void Array(const ModuleArray& shape, ORX_DESCR& array) {
        if (operation == DataOperation::Release) {
            // The elements go first, because they lie in the block that is freed next. Clearing
            // the descriptor makes a second release harmless.
            Elements(array, 0);
            orxHeap::Free(array.data);
            array = {};
        } else if (operation == DataOperation::Initialise) {
            Try([&] {
                ORX_ARRAY_BLOCK header{types.module, shape.elementSize, 0, 0, shape.elementType};
                // The module lists the bounds in the opposite order to the one newArray takes. A
                // shape without bounds is passed on as such by the last argument.
                std::vector<ORX_BOUNDS> bounds(shape.bounds.rbegin(), shape.bounds.rend());
                array = newArray(context.Heap(), header, bounds, bounds.empty());
            });
            // The new elements are zeros and may need objects or locks of their own.
            Elements(array, 0);
        }
    }

    void Value(ORX_DATATYPE type, void* at) {
        switch (typeCodeOf(type)) {
            case TypeCode::String: return String(*static_cast<ORX_DESCR*>(at));
            case TypeCode::Variant: return Variant(*static_cast<ORX_VARIANT*>(at));
            case TypeCode::Record: return Record(types.Record(type), at);
            case TypeCode::Handle:
            case TypeCode::ObjectOutput:
            case TypeCode::Class: return Object(type, at);
            case TypeCode::Lock: return Lock(at);
            case TypeCode::Dialog:
            case TypeCode::DialogDescriptor:
                // Dialog records are only ever released here; the other operations leave them as
                // they are.
                if (operation == DataOperation::Release) OrxFreeDescr(static_cast<ORX_DESCR*>(at));
                return;
            default: return;
        }
    }

    void String(ORX_DESCR& string) {
        if (operation == DataOperation::Release) freeStringDescr(string);
        if (operation != DataOperation::Duplicate) return;
        // After a copy byte by byte, this descriptor still refers to the source's text. It is
        // emptied without being freed, since the source owns that text, and the view stays usable
        // for the new string. If that can't be made, the copy is empty and doesn't share the
        // source's block.
        std::string_view text = textOf(string);
        string = {};
        Try([&] { string = newStringDescr(context, text); });
    }

    void Variant(ORX_VARIANT& variant) {
        if (operation == DataOperation::Release) clearVariant(context, variant);
        if (operation != DataOperation::Duplicate) return;
        // The same order as for Strings: the bytes still belong to the source, so they are set
        // aside and not cleared with clearVariant.
        ORX_VARIANT original = variant;
        variant = {};
        Try([&] {
            if (ORX_ERROR error = copyVariant(context, variant, original)) throw orxError(error);
        });
    }

    void Object(ORX_DATATYPE type, void* at) {
        auto cell = readAt<ObjectCell>(at);
        // The flag shares a word with the class number and has to be masked out before a class is
        // called.
        uint16_t classHandle = cell.classHandle & uint16_t(~ObjectCell::createOnFirstUse);
        if (!classHandle) classHandle = types.ClassHandle(type);  // in arrays that nothing initialised
        if (operation == DataOperation::Initialise) {
            cell.classHandle = types.ClassHandle(type);
            if (typeCodeOf(type) == TypeCode::Class) {
                // A Class variable begins with its object, whereas a Handle only gets the mark to
                // create one on first use. If creation fails, the cell is still written, with its
                // class and no object.
                Try([&] { cell.object = newVariableObject(context, cell.classHandle); });
            } else if (typeCodeOf(type) == TypeCode::Handle) {
                cell.classHandle |= ObjectCell::createOnFirstUse;
            }
            writeAt<ObjectCell>(at, cell);
            return;
        }
        // The variable is emptied before the class is called, so whatever runs during that call no
        // longer finds the object here. The local cell still has the address.
        if (operation == DataOperation::Release) writeAddress(at, nullptr);
        bool isChecked = context.Instance()->HasFlag(ORX_INSTANCE_CHECK_OBJECTS);
        // With the checking flag set, an address that belongs to no known heap is passed over, and
        // its class isn't called.
        if (!cell.object || (isChecked && !orxHeap::OwnerOf(cell.object))) return;
        if (operation == DataOperation::Duplicate) callClassAddRef(context, cell.object, classHandle);
        if (operation == DataOperation::Release) callClassDecRef(context, cell.object, classHandle);
    }

    void Lock(void* at) {
        if (operation == DataOperation::Initialise) {
            Try([&] { writeAddress(at, new (context.Heap()) ReentrantLock); });
        } else if (operation == DataOperation::Release) {
            // Deleting null does nothing, so a lock that couldn't be made needs no test.
            delete readAddress<ReentrantLock>(at);
            writeAddress(at, nullptr);
        }
    }

    orxContext& context;
    const DataTypes& types;
    const DataOperation operation;
    ORX_ERROR firstError = 0;
};

}  // namespace

template <typename Description>
const Description& DataTypes::Find(ORX_DATATYPE type) const {
    uint16_t index = typeHandleOf(type);
    // The kind is checked along with the range: a number that names an array is refused where a
    // record is wanted, and so is any number when there is no table.
    bool isKnown = types && index < types->size() && std::holds_alternative<Description>((*types)[index]);
    if (!isKnown) throw orxError(Message::BadModuleFormat);
    return std::get<Description>((*types)[index]);
}

const ModuleRecord& DataTypes::Record(ORX_DATATYPE type) const {
    return Find<ModuleRecord>(type);
}

const ModuleArray& DataTypes::Array(ORX_DATATYPE type) const {
    return Find<ModuleArray>(type);
}

uint16_t DataTypes::ClassHandle(ORX_DATATYPE type) const {
    uint16_t handle = typeHandleOf(type);
    if (!classHandles) return handle;
    // A number beyond the table gives class 0, without an error.
    return handle < classHandles->size() ? (*classHandles)[handle] : uint16_t{0};
}

bool isSameType(const DataTypes& types, ORX_DATATYPE type, const DataTypes& otherTypes,
                ORX_DATATYPE otherType) {
    TypeCode typeCode = typeCodeOf(type);
    // A fixed and a dynamic array differ already here, by their flags.
    if (typeCode != typeCodeOf(otherType) || (type ^ otherType) & arrayFlags) return false;
    if (type & arrayFlags) {
        const ModuleArray &array = types.Array(type), &otherArray = otherTypes.Array(otherType);
        // The number of dimensions counts, but not their bounds: arrays of 1 To 5 and 0 To 9 are
        // the same type if their elements are.
        return array.elementSize == otherArray.elementSize &&
               array.bounds.size() == otherArray.bounds.size() &&
               isSameType(types, array.elementType, otherTypes, otherArray.elementType);
    }
    // Two modules may number the same class differently, so the instance's handles are compared.
    if (isObjectType(typeCode)) return types.ClassHandle(type) == otherTypes.ClassHandle(otherType);
    if (typeCode != TypeCode::Record) return typeHandleOf(type) == typeHandleOf(otherType);
    const ModuleRecord &record = types.Record(type), &otherRecord = otherTypes.Record(otherType);
    auto isSameMember = [&](const ModuleVariable& member, const ModuleVariable& otherMember) {
        return member.offset == otherMember.offset &&
               isSameType(types, member.type, otherTypes, otherMember.type);
    };
    // One shared description needs no closer look. Otherwise size, number of members, offsets and
    // member types have to agree.
    return &record == &otherRecord || (record.sizeOffset == otherRecord.sizeOffset &&
                                       std::ranges::equal(record.members, otherRecord.members, isSameMember));
}

ORX_ERROR applyDataOpToBlock(orxContext& context, const DataTypes& types, const VariableLayout& layout,
                             void* values, void* descriptors, DataOperation operation) {
    DataWalk walk(context, types, operation);
    // The flags of the layout spare the loop for blocks where no variable needs the operation. The
    // context isn't touched then, and an error stored in it stays there.
    if (!walk.Needs(layout.flags)) return 0;
    for (const ModuleVariable& variable : layout.variables) {
        if (!walk.Needs(variable.flags)) continue;
        // The offset counts from the start of whichever area holds the variable, so the area has
        // to be chosen first.
        void* area = hasDescriptor(variable.type) ? descriptors : values;
        walk.Variable(variable, static_cast<uint8_t*>(area) + variable.offset);
    }
    return walk.Result();
}

ORX_ERROR applyDataOpToRecord(orxContext& context, const DataTypes& types, const ModuleRecord& type,
                              void* record, DataOperation operation) {
    DataWalk walk(context, types, operation);
    walk.Record(type, record);
    return walk.Result();
}

// True when the record owns nothing but Strings. Each of them keeps its block where the new text fits.
static bool copyTexts(orxContext& context, const ModuleRecord& type, uint8_t* to, const uint8_t* from) {
    constexpr auto owns = uint16_t(DataOperation::Release) | uint16_t(DataOperation::Duplicate);
    // Everything before this offset has been copied. Members that own nothing are skipped in the
    // loop and travel with the next run of bytes: with a String at offset 4, bytes 0 to 3 go
    // first, then the text, and the next run begins behind the descriptor. This needs members in
    // ascending order of offset.
    uint16_t copied = 0;
    auto copyBytesTo = [&](uint16_t end) {
        if (copied < end) std::memcpy(to + copied, from + copied, end - copied);
    };
    for (const ModuleVariable& member : type.members) {
        if (!(member.flags & owns)) continue;
        // Some Strings may have been copied by now. That does no harm, since the target still owns
        // all its values and copyRecord can release and replace them.
        if (typeCodeOf(member.type) != TypeCode::String) return false;
        copyBytesTo(member.offset);
        setStringDescrCtx(context, *reinterpret_cast<ORX_DESCR*>(to + member.offset),
                          textOf(*reinterpret_cast<const ORX_DESCR*>(from + member.offset)));
        copied = uint16_t(member.offset + sizeof(ORX_DESCR));
    }
    copyBytesTo(type.sizeOffset);
    return true;
}

ORX_ERROR copyRecord(orxContext& context, const DataTypes& types, const ModuleRecord& type, void* to,
                     const void* from) {
    // A record copied to itself has to stop here, because the release below would destroy the
    // source.
    if (to == from || copyTexts(context, type, static_cast<uint8_t*>(to), static_cast<const uint8_t*>(from)))
        return 0;
    ORX_ERROR error = applyDataOpToRecord(context, types, type, to, DataOperation::Release);
    // From here until the duplication the target holds the source's addresses without owning them.
    // Releasing it after this line would free the source's values, so the release comes first.
    std::memcpy(to, from, type.sizeOffset);
    ORX_ERROR copyError = applyDataOpToRecord(context, types, type, to, DataOperation::Duplicate);
    // Both steps run in full even after an error, and the earlier error is returned.
    return error ? error : copyError;
}

ORX_ERROR applyDataOpToArray(orxContext& context, const DataTypes& types, ORX_DESCR& array,
                             DataOperation operation, uint16_t first) {
    DataWalk walk(context, types, operation);
    walk.Elements(array, first);
    return walk.Result();
}

// Reading and writing share this one order, so a stream gets the values back in the sequence in
// which it took them. Nested records are resolved in place, member by member.
void transferRecord(const DataTypes& types, const ModuleRecord& type, void* record, RecordStream& stream) {
    for (const ModuleVariable& member : type.members) {
        void* at = static_cast<uint8_t*>(record) + member.offset;
        switch (typeCodeOf(member.type)) {
            case TypeCode::String: stream.TransferString(*static_cast<ORX_DESCR*>(at)); break;
            case TypeCode::Variant: stream.TransferVariant(*static_cast<ORX_VARIANT*>(at)); break;
            case TypeCode::Record: transferRecord(types, types.Record(member.type), at, stream); break;
            case TypeCode::FixedString: stream.TransferBytes(at, fixedLengthOf(member.type)); break;
            default:
                // Objects, locks and dialog records end here and transfer nothing.
                if (isNumericType(typeCodeOf(member.type))) {
                    stream.TransferBytes(at, valueSize(member.type));
                }
        }
    }
}
