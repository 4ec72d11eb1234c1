#pragma once

#include <vector>

#include "services/automation/type_info_registration.h"

// The class data of a class of automation objects, with its type information. Members are registered when a
// macro first names them, and all of them when a module that uses the class is loaded.
class OleClassBinding : public TypeInfoRegistration {
public:
    using TypeInfoRegistration::TypeInfoRegistration;

    // Called by the engine for the class that the binding belongs to.
    static int16_t RegisterMissingMember(ORX_DATATYPE type, void* binding, const char* member,
                                         orxContext* context);
    static int16_t AdmitModule(const char* className, void* binding, ORX_DATATYPE type, int32_t version,
                               orxContext* context);

    const ORX_GUID& GetInterfaceId() const { return typeInfo ? typeInfo->id : ORX_IID_DISPATCH; }
    // The object by the interface of the class, with a reference for the caller. Null: it has no such
    // interface.
    virtual void* GetInterface(orxContext* context, OrxAutomationObject* object) const;
    OrxAutomationObject* CreateObject() const;  // null: it can't be made

    void Attach(ORX_DATATYPE type, std::string_view name);  // the instance owns the binding from now on
    bool RegisterMembers(std::string_view name, bool all);  // false: none was registered
    int32_t Version() const { return typeInfo->majorVersion << 16 | typeInfo->minorVersion; }

    OrxAutomationObject* (*create)(const ORX_GUID& interface) = nullptr;
    std::unique_ptr<OleClassBinding> next;  // an older one

private:
    void RegisterRemainingMembers();
    void RegisterFunction(const ORX_FUNCDESC& function);
    void RegisterVariable(const ORX_VARDESC& variable);
    int32_t Convention(const ORX_FUNCDESC& function) const;
    std::vector<ORX_PARAM> Parameters(const ORX_FUNCDESC& function, std::vector<std::string>& names) const;
    void RegisterRow(const ORX_METHOD& row) const;

    ORX_DATATYPE classType = ORX_DATATYPE_NONE;
    std::string className;
};
