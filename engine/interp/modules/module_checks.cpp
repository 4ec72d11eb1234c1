#include "interp/modules/module_checks.h"

#include "compiler/module/module_format.h"
#include "core/codes/opcodes.h"
#include "core/codes/types.h"
#include "core/errors/error.h"
#include "interp/modules/module.h"

static void require(bool holds) {
    if (!holds) throw orxError(-1013);
}

namespace {

class ModuleChecks {
public:
    explicit ModuleChecks(orxModule& checkedModule) : module(checkedModule) {}

    void Check() {
        for (typesKnown = 0; typesKnown < module.userTypes.size(); typesKnown++) {
            std::visit([this](auto& type) { Resolve(type); }, module.userTypes[typesKnown]);
        }
        CheckVariables(module.variables);
        for (const orxModuleProcedure& procedure : module.procedures) CheckVariables(procedure.locals);
        for (const orxModuleGlobal& global : module.globals) CheckType(global.variable.type);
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
            bool inModule = &layout == &module.variables || !(variable.flags & orxStoredInFrame);
            if (variable.flags & orxStoredConstant) {
                require(size == 0 || module.constantData.At(variable.constantOffset, size));
            } else if (inModule && orxHasDescriptor(variable.type)) {
                require(variable.offset + size <= module.descriptorSlots * sizeof(ORX_DESCR));
            } else if (inModule) {
                require(variable.offset + size <= uint32_t(module.DescriptorsStart()));
            }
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
    size_t typesKnown = 0;
};

}  // namespace

void orxCheckModule(orxModule& module) {
    ModuleChecks(module).Check();
}

void orxCheckFrame(const orxModule& module, uint16_t index) {
    const orxModuleProcedure& procedure = module.procedures[index];
    uint32_t descriptors = 0, values = 0;
    bool makesFrame = procedure.code.size() >= orxOpcodeLength(orxOpcode::ENTER) &&
                      orxRead<uint16_t>(procedure.code.data()) == uint16_t(orxOpcode::ENTER);
    if (makesFrame) {
        descriptors = orxRead<uint16_t>(&procedure.code[2]) * uint32_t{sizeof(ORX_DESCR)};
        uint32_t all = orxRead<uint16_t>(&procedure.code[4]);
        require(descriptors <= all);
        values = all - descriptors;
    }
    for (const orxModuleVariable& variable : procedure.locals.variables) {
        if (!(variable.flags & orxStoredInFrame) || (variable.flags & orxStoredConstant)) continue;
        uint32_t end = variable.offset + uint32_t{module.ValueSize(variable.type)};
        require(end <= (orxHasDescriptor(variable.type) ? descriptors : values));
    }
}
