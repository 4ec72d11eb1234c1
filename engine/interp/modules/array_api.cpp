#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "interp/modules/data_types.h"
#include "interp/modules/module_manager.h"

// Functions for hosts that create arrays. Elements can be records of a loaded module or of the Globals.

ORX_ERROR OrxInitArrayDescr(orxInstance* instance, ORX_MODULE handle, uint16_t dimensions,
                            const ORX_BOUNDS* bounds, ORX_DATATYPE elementType, ORX_DESCR* descr) {
    if (elementType & ORX_DATATYPE_BYVAL) return Message::BadByValue;
    return resultOf([&]() -> ORX_ERROR {
        ORX_ARRAY_BLOCK header{ORX_NO_MODULE, valueSize(elementType), 0, 0, elementType};
        if (typeCodeOf(elementType) == TypeCode::Record) {
            if (handle != ORX_NO_MODULE && !findModule(*instance, handle))
                return Message::InvalidModuleHandle;
            header.module = handle;
            header.elementSize = typesOf(*instance, header).Record(elementType).sizeOffset;
        }
        if (header.elementSize == 0) return Message::InvalidType;
        *descr = newArray(instance->Heap(), header, {bounds, dimensions}, true);
        return 0;
    });
}

ORX_ERROR OrxClearArrayDescr(orxInstance* instance, ORX_DESCR* descr) {
    return resultOf([&]() -> ORX_ERROR {
        const ORX_ARRAY_BLOCK* block = arrayBlock(*descr);
        if (!block) return 0;
        ORX_ERROR error =
            applyDataOpToArray(*instance, typesOf(*instance, *block), *descr, DataOperation::Release);
        if (error) return error;
        orxHeap::Free(descr->data);
        *descr = {};
        return 0;
    });
}
