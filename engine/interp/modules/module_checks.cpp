/*
 * Tests the numbers read from a module before other code uses them as indexes, sizes or places.
 * checkModule resolves the user types first and then goes over variables, procedures, globals and
 * call references, which rely on those types. checkFrame handles the variables in a procedure's
 * frame separately, as their limits come from the code of the procedure; getProcCode runs it
 * before it prepares that code. Both report a violation by throwing through requireFormat.
 */
#include "interp/modules/module_checks.h"

#include "core/codes/opcodes.h"
#include "core/codes/types.h"
#include "core/modules/module_format.h"
#include "interp/modules/module.h"

namespace {

// Checks of the places of variables.
class Area {
public:
    explicit Area(uint32_t size) : taken(size) {}

    void Require(uint32_t offset, uint32_t size) const { requireFormat(offset + size <= taken.size()); }
    // Two variables must not overlap, as both would release the value.
    void Take(uint32_t offset, uint32_t size) {
        // The range has to be tested first, as the loop below indexes the vector without a check
        // of its own.
        Require(offset, size);
        for (uint32_t byte = offset; byte < offset + size; byte++) {
            requireFormat(!taken[byte]);
            taken[byte] = true;
        }
    }

private:
    std::vector<bool> taken;
};

class ModuleChecks {
public:
    // Values and descriptors are two areas with places that count from zero in both. Three
    // descriptor slots, for example, give an area of 3 * sizeof(ORX_DESCR) bytes, whatever the
    // size of the values before them.
    explicit ModuleChecks(Module& checkedModule)
        : module(checkedModule),
          values(uint32_t(module.DescriptorsStart())),
          descriptors(module.descriptorSlots * uint32_t{sizeof(ORX_DESCR)}) {}

    void Check() {
        // While type n is resolved, typesKnown is n, so Find accepts just the types 0 to n-1.
        // After the loop it equals the number of types, and the checks below can refer to each of
        // them.
        for (typesKnown = 0; typesKnown < module.userTypes.size(); typesKnown++) {
            std::visit([this](auto& type) { Resolve(type); }, module.userTypes[typesKnown]);
        }
        CheckVariables(module.variables);
        for (const ModuleProcedure& procedure : module.procedures) {
            CheckVariables(procedure.locals);
            CheckResult(procedure.resultType);
            for (ORX_DATATYPE type : procedure.parameterTypes) CheckParameter(type);
        }
        for (const ModuleGlobal& global : module.globals) {
            uint32_t size = CheckType(global.variable.type);
            bool isConstant = global.variable.flags & storedConstant;  // a text's size is its length
            // The shared storage may be larger than the type needs, but not smaller: for a type of
            // 4 bytes, a size of 10 passes and 2 is refused. The range of a constant is tested by
            // constantOf when the global is bound.
            requireFormat(isConstant || global.size >= size);
        }
        for (const ExternalFunction& function : module.externalFunctions)
            requireFormat(function.externalModule < module.externalModules.size());
        for (const NativeRef& reference : module.callReferences) CheckTarget(reference);
    }

private:
    // A type can only contain earlier ones, and so not itself.
    template <typename Description>
    const Description& Find(ORX_DATATYPE type) {
        uint16_t index = typeHandleOf(type);
        // The order matters: the index is compared before userTypes is accessed with it, and the
        // kind of description is known before std::get.
        requireFormat(index < typesKnown && std::holds_alternative<Description>(module.userTypes[index]));
        return std::get<Description>(module.userTypes[index]);
    }

    uint32_t CheckType(ORX_DATATYPE type) {
        // The array flags go first, so that an array has to name a ModuleArray even if its type
        // code is Record. The type must be found before ValueSize is asked about it.
        if (type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC))
            Find<ModuleArray>(type);
        else if (typeCodeOf(type) == TypeCode::Record)
            Find<ModuleRecord>(type);
        return module.ValueSize(type);
    }

    static void CheckResult(ORX_DATATYPE type) {
        TypeCode code = typeCodeOf(type);
        bool isValue = isNumericType(code) || isObjectType(code) || code == TypeCode::String ||
                       code == TypeCode::Variant;
        requireFormat(type == ORX_DATATYPE_VOID ||
                      (isValue && !(type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC))));
    }

    // The type word of an array is that of its elements here.
    void CheckParameter(ORX_DATATYPE type) {
        if (typeCodeOf(type) == TypeCode::Record) Find<ModuleRecord>(type);
    }

    uint16_t RecordOffset(uint16_t place) {
        requireFormat(module.recordOffsets.At(place, sizeof(uint16_t)));
        return module.RecordOffset(place);
    }

    // The places are overwritten by what they refer to, so this may run once for a type. A second
    // run would take a size for a place.
    void Resolve(ModuleRecord& record) {
        record.sizeOffset = RecordOffset(record.sizeOffset);
        for (ModuleVariable& member : record.members) {
            requireFormat(!(member.type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)));
            member.offset = RecordOffset(member.offset);
            // The member has to end inside the record: in a record of 12 bytes, a member of 4
            // bytes fits at 8 but not at 10.
            requireFormat(member.offset + CheckType(member.type) <= record.sizeOffset);
        }
    }

    void Resolve(ModuleArray& array) {
        requireFormat(!(array.elementType & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)));
        if (typeCodeOf(array.elementType) == TypeCode::Record)
            array.elementSize = RecordOffset(array.elementSize);
        // Elements may be further apart than their type needs, but must not be closer, or
        // neighbours would share bytes.
        requireFormat(array.elementSize >= CheckType(array.elementType));
    }

    void CheckVariables(const VariableLayout& layout) {
        for (const ModuleVariable& variable : layout.variables) {
            uint32_t size = CheckType(variable.type);
            Area& area = hasDescriptor(variable.type) ? descriptors : values;
            // Constants lie in the constant data, where an empty one needs no place. The module's
            // own variables claim their bytes. Static variables of a procedure are just tested for
            // range, as claiming the same bytes again would refuse them. Those in a frame are left
            // to checkFrame.
            if (variable.flags & storedConstant)
                requireFormat(size == 0 || module.constantData.At(variable.constantOffset, size));
            else if (&layout == &module.variables)
                area.Take(variable.offset, size);
            else if (!(variable.flags & storedInFrame))  // static: it stands among those of the module
                area.Require(variable.offset, size);
        }
    }

    void CheckTarget(const NativeRef& reference) {
        switch (callTargetOf(reference.flags)) {
            case ReferenceKind::LibraryFunction:
                return requireFormat(reference.index < module.libraryFunctions.size());
            case ReferenceKind::RegisteredRoutine:
                return requireFormat(reference.index < module.memberReferences.size());
            case ReferenceKind::DispatchMember: return requireFormat(module.dataTypes.At(reference.index, 0));
            default: return;
        }
    }

    Module& module;
    Area values, descriptors;
    size_t typesKnown = 0;
};

}  // namespace

void checkModule(Module& module) {
    ModuleChecks(module).Check();
}

// The caller has to make sure that the index is a valid procedure. Without ENTER at the start of
// the code both areas stay empty, so a frame variable that takes up bytes is refused.
void checkFrame(const Module& module, uint16_t index) {
    const ModuleProcedure& procedure = module.procedures[index];
    uint32_t descriptorBytes = 0, valueBytes = 0;
    // The length is compared first, as shorter code can't be read as an ENTER with its operands.
    bool makesFrame = procedure.code.size() >= opcodeLength(Opcode::ENTER) &&
                      readAt<uint16_t>(procedure.code.data()) == uint16_t(Opcode::ENTER);
    if (makesFrame) {
        descriptorBytes = readAt<uint16_t>(&procedure.code[2]) * uint32_t{sizeof(ORX_DESCR)};
        uint32_t all = readAt<uint16_t>(&procedure.code[4]);
        // Without this test the unsigned subtraction would wrap to a huge area. With 64 bytes in
        // all and 48 for descriptors, 16 are left for values.
        requireFormat(descriptorBytes <= all);
        valueBytes = all - descriptorBytes;
    }
    Area values(valueBytes), descriptors(descriptorBytes);
    for (const ModuleVariable& variable : procedure.locals.variables) {
        if (!(variable.flags & storedInFrame) || (variable.flags & storedConstant)) continue;
        Area& area = hasDescriptor(variable.type) ? descriptors : values;
        area.Take(variable.offset, module.ValueSize(variable.type));
    }
}
