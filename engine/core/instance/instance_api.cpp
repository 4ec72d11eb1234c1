#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/threads/thread_block.h"

ORX_ERROR OrxInitiateEx(orxInstance** instance, ORX_WINDOW owner, int16_t hostLongs) {
    *instance = nullptr;
    ThreadBlock::Current();
    return resultOf([&] {
        *instance = orxInstance::Create(owner, hostLongs);
        return 0;
    });
}

ORX_ERROR OrxInitiate(orxInstance** instance, ORX_WINDOW owner) {
    return OrxInitiateEx(instance, owner, 0);
}

ORX_ERROR OrxTerminate(orxInstance* instance) {
    if (!instance) return 0;
    return resultOf([&] { return orxInstance::End(instance); });
}

ORX_ERROR OrxReset(orxInstance* instance) {
    InstanceStep::RunAll(*instance, InstanceMoment::Reset, InstanceMoment::Reset);
    return 0;
}

ORX_ERROR OrxGetCurrentInstance(orxInstance** instance) {
    *instance = orxInstance::Current();
    return *instance ? 0 : Message::UnhandledError;
}

orxHeap* OrxGetInstanceHeap(orxInstance* instance) {
    return &instance->Heap();
}

ORX_ERROR OrxGetInstanceContext(orxInstance* instance, orxContext** context) {
    *context = instance;
    return 0;
}

int16_t OrxVersion() {
    return ORX_VERSION;
}

ORX_ERROR OrxSetInstanceLong(orxInstance* instance, int16_t index, ORX_LONG value) {
    return instance->SetLong(index, value);
}

ORX_ERROR OrxGetInstanceLong(orxInstance* instance, int16_t index, ORX_LONG* value) {
    return instance->GetLong(index, *value);
}

ORX_ERROR OrxSetClientInstanceData(orxInstance* instance, ORX_LONG value) {
    return instance->SetLong(orxInstance::hostDataLong, value);
}

ORX_ERROR OrxGetClientInstanceData(orxInstance* instance, ORX_LONG* value) {
    return instance->GetLong(orxInstance::hostDataLong, *value);
}
