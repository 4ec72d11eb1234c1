#include "interp/modules/module_checks.h"

#include "core/codes/opcodes.h"
#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/modules/module_format.h"
#include "interp/modules/module.h"

static void require(bool holds) {
    if (!holds) throw orxError(Message::BadModuleFormat);
}

namespace {

// Where variables lie.
class Area {
public:
    explicit Area(uint32_t size) : taken(size) {}

    void Require(uint32_t offset, uint32_t size) const { require(offset + size <= taken.size()); }
    // No two variables may have the same place: both would release what is there.
    void Take(uint32_t offset, uint32_t size) {
        Require(offset, size);
        for (uint32_t byte = offset; byte < offset + size; byte++) {
            require(!taken[byte]);
            taken[byte] = true;
        }
    }

private:
    std::vector<bool> taken;
};

class ModuleChecks {
public:
    explicit ModuleChecks(orxModule& checkedModule)
        : module(checkedModule),
          values(uint32_t(module.DescriptorsStart())),
          descriptors(module.descriptorSlots * uint32_t{sizeof(ORX_DESCR)}) {}

    void Check() {
        for (typesKnown = 0; typesKnown < module.userTypes.size(); typesKnown++) {
            std::visit([this](auto& type) { Resolve(type); }, module.userTypes[typesKnown]);
        }
        CheckVariables(module.variables);
        for (const orxModuleProcedure& procedure : module.procedures) {
            CheckVariables(procedure.locals);
            CheckResult(procedure.resultType);
            for (ORX_DATATYPE type : procedure.parameterTypes) CheckParameter(type);
        }
        for (const orxModuleGlobal& global : module.globals) {
            uint32_t size = CheckType(global.variable.type);
            bool isConstant = global.variable.flags & orxStoredConstant;  // a text's size is its length
            require(isConstant || global.size >= size);
        }
        for (const orxExternalFunction& function : module.externalFunctions)
            require(function.externalModule < module.externalModules.size());
        for (const orxNativeRef& reference : module.callReferences) CheckTarget(reference);
    }

private:
    // What a type is made of stands before it, so none contains itself.
    template <typename Description>
    const Description& Find(ORX_DATATYPE type) {
        uint16_t index = orxTypeHandleOf(type);
        require(index < typesKnown && std::holds_alternative<Description>(module.userTypes[index]));
        return std::get<Description>(module.userTypes[index]);
    }

    uint32_t CheckType(ORX_DATATYPE type) {
        if (type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC))
            Find<orxModuleArray>(type);
        else if (orxTypeCodeOf(type) == orxTypeCode::Record)
            Find<orxModuleRecord>(type);
        return module.ValueSize(type);
    }

    static void CheckResult(ORX_DATATYPE type) {
        orxTypeCode code = orxTypeCodeOf(type);
        bool isValue = orxIsNumericType(code) || orxIsObjectType(code) || code == orxTypeCode::String ||
                       code == orxTypeCode::Variant;
        require(type == ORX_DATATYPE_VOID ||
                (isValue && !(type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC))));
    }

    // Here the type word of an array names that of its elements.
    void CheckParameter(ORX_DATATYPE type) {
        if (orxTypeCodeOf(type) == orxTypeCode::Record) Find<orxModuleRecord>(type);
    }

    uint16_t RecordOffset(uint16_t place) {
        require(module.recordOffsets.At(place, sizeof(uint16_t)));
        return module.RecordOffset(place);
    }

    void Resolve(orxModuleRecord& record) {
        record.sizeOffset = RecordOffset(record.sizeOffset);
        for (orxModuleVariable& member : record.members) {
            require(!(member.type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)));
            member.offset = RecordOffset(member.offset);
            require(member.offset + CheckType(member.type) <= record.sizeOffset);
        }
    }

    void Resolve(orxModuleArray& array) {
        require(!(array.elementType & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC)));
        if (orxTypeCodeOf(array.elementType) == orxTypeCode::Record)
            array.elementSize = RecordOffset(array.elementSize);
        require(array.elementSize >= CheckType(array.elementType));
    }

    void CheckVariables(const orxVariableLayout& layout) {
        for (const orxModuleVariable& variable : layout.variables) {
            uint32_t size = CheckType(variable.type);
            Area& area = orxHasDescriptor(variable.type) ? descriptors : values;
            if (variable.flags & orxStoredConstant)
                require(size == 0 || module.constantData.At(variable.constantOffset, size));
            else if (&layout == &module.variables)
                area.Take(variable.offset, size);
            else if (!(variable.flags & orxStoredInFrame))  // static: it stands among those of the module
                area.Require(variable.offset, size);
        }
    }

    void CheckTarget(const orxNativeRef& reference) {
        switch (orxCallTargetOf(reference.flags)) {
            case orxReferenceKind::LibraryFunction:
                return require(reference.index < module.libraryFunctions.size());
            case orxReferenceKind::RegisteredRoutine:
                return require(reference.index < module.memberReferences.size());
            case orxReferenceKind::DispatchMember: return require(module.dataTypes.At(reference.index, 0));
            default: return;
        }
    }

    orxModule& module;
    Area values, descriptors;
    size_t typesKnown = 0;
};

}  // namespace

void orxCheckModule(orxModule& module) {
    ModuleChecks(module).Check();
}

void orxCheckFrame(const orxModule& module, uint16_t index) {
    const orxModuleProcedure& procedure = module.procedures[index];
    uint32_t descriptorBytes = 0, valueBytes = 0;
    bool makesFrame = procedure.code.size() >= orxOpcodeLength(orxOpcode::ENTER) &&
                      orxRead<uint16_t>(procedure.code.data()) == uint16_t(orxOpcode::ENTER);
    if (makesFrame) {
        descriptorBytes = orxRead<uint16_t>(&procedure.code[2]) * uint32_t{sizeof(ORX_DESCR)};
        uint32_t all = orxRead<uint16_t>(&procedure.code[4]);
        require(descriptorBytes <= all);
        valueBytes = all - descriptorBytes;
    }
    Area values(valueBytes), descriptors(descriptorBytes);
    for (const orxModuleVariable& variable : procedure.locals.variables) {
        if (!(variable.flags & orxStoredInFrame) || (variable.flags & orxStoredConstant)) continue;
        Area& area = orxHasDescriptor(variable.type) ? descriptors : values;
        area.Take(variable.offset, module.ValueSize(variable.type));
    }
}
