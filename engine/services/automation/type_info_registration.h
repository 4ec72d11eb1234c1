#pragma once

#include <memory>
#include <string>

#include "core/errors/error_text.h"
#include "core/orx_automation.h"

// Registers a type of a type library in an instance. Errors are thrown, and the instance keeps their text.
class TypeInfoRegistration {
public:
    enum Flags : uint16_t {
        allMembers = 1,  // at once, not when they are first named
        nested = 2,      // a class that has the name already will do
        traced = 4,      // into the file regmsg.dat
    };

    // Null: a type without a description.
    TypeInfoRegistration(orxInstance& owner, orxTypeInfo* description, uint16_t registrationFlags,
                         uint16_t wideTexts);
    virtual ~TypeInfoRegistration() = default;

protected:
    std::string Text(const void* text) const;  // throws for null
    // `unsupported`: macros have no such type.
    ORX_DATATYPE TypeFromTypeDesc(const ORX_TYPEDESC& description) const;
    // The same, but an unsupported type is an error.
    ORX_DATATYPE ParameterType(const ORX_FUNCDESC& function, std::size_t index) const;
    ORX_DATATYPE ValueType(const ORX_TYPEDESC& description, int16_t error, int32_t memberId) const;

    void Trace(std::string_view line) const;
    void TraceError(int16_t code, MessageInserts inserts) const;
    [[noreturn]] void Fail(int16_t code, MessageInserts inserts = {}) const;
    void CheckKind(const char* function, std::initializer_list<orxTypeInfo::Kind> supported) const;

    static constexpr ORX_DATATYPE unsupported = 15;
    static constexpr std::size_t mostParameters = 32;

    struct DropReference {
        void operator()(orxTypeInfo* type) const { type->DropReference(); }
    };

    orxInstance& instance;
    std::unique_ptr<orxTypeInfo, DropReference> typeInfo;
    uint16_t flags;
    uint16_t wide;

private:
    ORX_DATATYPE ObjectType(const ORX_TYPEDESC& description) const;
};

// Registers the class of an interface or of objects; `flags` are those of TypeInfoRegistration.
ORX_DATATYPE OrxRegisterInterface(orxInstance& instance, orxTypeInfo* type, uint16_t flags, uint16_t wide);
