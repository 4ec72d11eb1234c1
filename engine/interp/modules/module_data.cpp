/*
 * Creates, finds and frees the blocks that hold the variables of modules. getModuleDataBlock
 * serves a run: it takes the one block of an ordinary module, or asks the object of a class module
 * for its own through ObjectData. A block ends with a DataEnd, whose checksum tells whether the
 * block still fits the module and whose count of users keeps OrxFreeObjectVars from freeing it
 * during a run. Calls of useData and endUseOfData have to be paired for that count to be right.
 */
#include "interp/modules/module_data.h"

#include <atomic>
#include <utility>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/threads/thread.h"
#include "core/values/object_reference.h"
#include "interp/modules/data_types.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"

// The data after the variables.
struct DataEnd {
    uint16_t checksum;  // of the module that they belong to
    uint16_t users;     // procedures that were called with them and are not over
};

static ORX_ERROR apply(orxContext& context, const Module& module, uint8_t* data, DataOperation operation) {
    return applyDataOpToBlock(context, typesOf(module), module.variables, data,
                              data + module.DescriptorsStart(), operation);
}

// The size of the variables is a multiple of 4.
static DataEnd& endOf(const Module& module, uint8_t* data) {
    // As dataSize is a multiple of 4, the DataEnd behind the variables is aligned for its 16-bit
    // fields.
    return *reinterpret_cast<DataEnd*>(data + module.dataSize);
}

void useData(const Module& module, uint8_t* data) {
    // The count is needed for class modules alone, as OrxFreeObjectVars refuses others. It is
    // atomic because several threads can run procedures with one object. Data is null for a module
    // without variables.
    if (data && module.IsClassModule()) std::atomic_ref(endOf(module, data).users)++;
}
void endUseOfData(const Module& module, uint8_t* data) {
    if (data && module.IsClassModule()) std::atomic_ref(endOf(module, data).users)--;
}

ORX_ERROR newModuleData(orxContext& context, const Module& module, uint8_t*& data) {
    data = nullptr;
    if (module.dataSize == 0) return 0;
    data = static_cast<uint8_t*>(context.Heap().Alloc(module.dataSize + sizeof(DataEnd)));
    if (!data) return Message::OutOfMemory;
    endOf(module, data).checksum = module.checksum;
    ORX_ERROR error = apply(context, module, data, DataOperation::Initialise);
    // The caller's pointer is cleared before the block is freed, so a failure leaves it null. The
    // error of the initialisation is returned, and one from releasing is dropped.
    if (error) freeModuleData(context, module, std::exchange(data, nullptr));
    return error;
}

ORX_ERROR freeModuleData(orxContext& context, const Module& module, uint8_t* data) {
    if (!data) return 0;
    ORX_ERROR error = apply(context, module, data, DataOperation::Release);
    orxHeap::Free(data);
    return error;
}

// ---- Class modules

// Whether the module was compiled again since the object got its variables.
static bool areOf(const Module& module, uint8_t* data) {
    // The size is compared first, as the checksum is read at a place that this module's dataSize
    // gives. A block of 40 + 4 bytes is refused for a module that now has 60 bytes of variables,
    // without reading behind its end.
    return orxHeap::SizeOf(data) >= module.dataSize + sizeof(DataEnd) &&
           endOf(module, data).checksum == module.checksum;
}

namespace {

// The place of an object's variables of a class module, from the object's class. During that call, the
// context has this module.
class ObjectData {
public:
    template <typename Caller>  // the running thread, or the instance when none runs
    ObjectData(Caller& caller, ORX_MODULE& namedModule, const Module& classModule, void* itsObject)
        : context(caller),
          handle(&caller),
          named(namedModule),
          previous(std::exchange(namedModule, classModule.handle)),
          classHandle(classModule.classHandle),
          object(itsObject) {}
    // The former module is put back on every way out, so calls of this kind can be nested.
    ~ObjectData() { named = previous; }
    ObjectData(const ObjectData&) = delete;
    ObjectData& operator=(const ObjectData&) = delete;

    ORX_ERROR Get(uint8_t*& data) {
        auto get = findMethod<ORX_GETDATA_METHOD>(context, classHandle, SpecialMember::GetInstanceData);
        if (!get) return Message::MissingGetInstanceData;
        data = static_cast<uint8_t*>(get(handle, object, &context));
        // The host's method reports a failure through the context. Taking the error also keeps it
        // from being found by later code.
        return context.TakeError().code;
    }

    ORX_ERROR Put(uint8_t* data) {
        auto put = findMethod<ORX_PUTDATA_METHOD>(context, classHandle, SpecialMember::PutInstanceData);
        if (!put) return Message::MissingPutInstanceData;
        put(handle, object, data, &context);
        return context.TakeError().code;
    }

private:
    orxContext& context;
    void* handle;
    ORX_MODULE& named;
    ORX_MODULE previous;
    uint16_t classHandle;
    void* object;
};

}  // namespace

ORX_ERROR getModuleDataBlock(orxThread& thread, Module& module, void* object, uint8_t*& data) {
    if (!module.IsClassModule()) {
        if (object) return Message::ModuleNeedsNoObject;
        // The data argument is left as it was in this case.
        if (module.dataSize == 0) return 0;
        {
            LockGuard guard(thread.instance.moduleLock);
            data = module.dataBlock;
        }
        if (data) return 0;
        // A module for which the host has a callback stays loaded without its variables.
        LoadGuard guard(thread.instance);
        // The block is tested again, as another thread may have created it between the release of
        // moduleLock and the LoadGuard.
        ORX_ERROR error = module.dataBlock ? ORX_ERROR{0} : newModuleData(thread, module, module.dataBlock);
        data = module.dataBlock;
        return error;
    }
    if (!object) return Message::ModuleNeedsObject;
    if (module.dataSize == 0) return 0;
    ObjectData kept(thread, thread.dataModule, module, object);
    uint8_t* old = nullptr;
    ORX_ERROR error = kept.Get(old);
    // An object that has variables of the same compilation keeps them. Otherwise it gets a new
    // block, and its former values are not carried over.
    if (error || areOf(module, old)) {
        data = old;
        return error;
    }
    error = newModuleData(thread, module, data);
    if (!error) error = kept.Put(data);
    // If the object didn't take the new block, nobody else would free it. On success the old block
    // is freed without releasing its values, since module.variables describes another layout and
    // would be applied to the wrong bytes.
    if (error)
        freeModuleData(thread, module, std::exchange(data, nullptr));
    else
        orxHeap::Free(old);
    return error;
}

ORX_ERROR OrxFreeObjectVars(orxInstance* instance, ORX_MODULE handle, void* object) {
    return resultOf([&]() -> ORX_ERROR {
        Module* module = findModule(*instance, handle);
        if (!module) return Message::InvalidModuleHandle;
        if (!module->IsClassModule()) return Message::ModuleNeedsNoObject;
        if (module->dataSize == 0) return 0;
        ObjectData kept(*instance, instance->callbackModule, *module, object);
        uint8_t* data = nullptr;
        ORX_ERROR error = kept.Get(data);
        if (error || !data) return error;
        // The count of users may be read only after areOf has confirmed that the block has its
        // DataEnd at this place.
        if (areOf(*module, data) && std::atomic_ref(endOf(*module, data).users) > 0)
            return Message::ModuleIsRunning;
        // The object has to give up its pointer before the block is freed. If it refuses, the
        // block stays valid and with the object.
        if (ORX_ERROR refused = kept.Put(nullptr)) return refused;
        if (areOf(*module, data)) return freeModuleData(*instance, *module, data);
        orxHeap::Free(data);
        return 0;
    });
}
