#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "services/automation/ole_class_binding.h"

// Class data for classes whose objects the host itself converts.
class orxOleApplHandle : public OleClassBinding {
public:
    orxOleApplHandle(orxInstance& owner, ORX_OLEAPPL_ROUTINE hostRoutine, ORX_LONG value)
        : OleClassBinding(owner, nullptr, 0, 0), hostValue(value), routine(hostRoutine) {}

    void* GetInterface(orxContext* context, OrxAutomationObject* object) const override {
        return routine(context, hostValue, object);
    }

    const ORX_LONG hostValue;

private:
    ORX_OLEAPPL_ROUTINE routine;
};

ORX_ERROR OrxCreateOleApplHandle(orxInstance* instance, ORX_OLEAPPL_ROUTINE routine, ORX_LONG hostValue,
                                 orxOleApplHandle** handle) {
    *handle = new (std::nothrow) orxOleApplHandle(*instance, routine, hostValue);
    return *handle ? 0 : Message::OutOfMemory;
}

ORX_ERROR OrxDestroyOleApplHandle(orxOleApplHandle* handle) {
    delete handle;
    return 0;
}

ORX_ERROR OrxConvertHandleFromApplHandle(orxOleApplHandle* handle, ORX_LONG* hostValue) {
    *hostValue = handle->hostValue;
    return 0;
}
