#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/memory/heap.h"
#include "core/memory/layout.h"
#include "core/modules/module_types.h"
#include "core/orx.h"

class PreparedCode;
struct ProcDescriptor;

// A data pool of the module. It is allocated in script memory, as scripts have addresses of its items.
class ModulePool {
public:
    ~ModulePool() { orxHeap::Free(bytes); }
    ModulePool() = default;
    ModulePool(const ModulePool&) = delete;
    ModulePool& operator=(const ModulePool&) = delete;

    // Zero-filled; false when memory is short.
    bool Create(orxHeap& heap, uint32_t poolSize) {
        orxHeap::Free(bytes);
        bytes = static_cast<uint8_t*>(heap.Alloc(poolSize));
        size = bytes ? poolSize : 0;
        return bytes;
    }

    uint32_t Size() const { return size; }

    // Null: the item isn't inside the pool.
    uint8_t* At(uint32_t offset, uint32_t length) const {
        return offset <= size && length <= size - offset ? bytes + offset : nullptr;
    }

private:
    uint8_t* bytes = nullptr;
    uint32_t size = 0;
};

struct ModuleProcedure {
    static constexpr uint16_t isPrivate = 1;  // not callable from other modules

    std::string name;
    uint32_t signature = 0;
    ORX_DATATYPE resultType = ORX_DATATYPE_VOID;
    std::vector<ORX_DATATYPE> parameterTypes;
    std::vector<std::string> parameterNames;
    VariableLayout locals;
    std::vector<std::string> localNames;
    uint16_t firstLine = 0;
    uint16_t lastLine = 0;
    uint16_t codeSize = 0;
    uint16_t flags = 0;

    std::vector<uint8_t> code;
    std::shared_ptr<PreparedCode> prepared;  // what the interpreter made of it
};

struct ExternalModule {
    std::string name;
    ORX_MODULE handle = ORX_NO_MODULE;  // of the loaded module, once a call needed it
};

struct ExternalFunction {
    static constexpr uint16_t unresolved = 0xffff;

    std::string name;
    uint32_t signature = 0;
    uint16_t externalModule = 0;
    uint16_t procedure = unresolved;
};

struct ModuleLibrary {
    std::string name;
    ORX_LIBRARY handle = nullptr;
};

struct LibraryFunction {
    std::string name;  // empty: found by its ordinal
    uint16_t library = 0;
    uint16_t ordinal = 0;
    ORX_ENTRY entry = nullptr;
};

// A routine outside BASIC that the module calls.
struct NativeRef {
    static constexpr uint32_t kindMask = 7;  // ReferenceKind
    static constexpr uint32_t objectResult = 8;
    static constexpr uint32_t hasInterface = 0x10;
    static constexpr uint32_t directResult = 0x20;

    uint16_t type = 0;   // type code of the result, or the module's handle of its class
    uint16_t index = 0;  // library function, member reference, member id or offset into dataTypes
    int32_t convention = 0;
    int32_t invokeKind = 0;
    uint32_t flags = 0;
    ORX_DATATYPE interface = 0;
    uint32_t memberId = 0;
};

struct ModuleGlobal {
    std::string name;
    ModuleVariable variable;
    uint32_t signature = 0;
    uint16_t size = 0;
    void* storage = nullptr;  // shared by all modules; it never moves while this module is loaded
};

struct ClassReference {
    std::string name;
    uint16_t moduleHandle = 0;
    int32_t loadCheck = 0;
};

struct MemberReference {
    std::string name;  // empty: the default member
    uint16_t classHandle = 0;
    uint16_t parameterCount = 0;
    ORX_DATATYPE resultType = 0;
    uint8_t convention = 0;
    uint8_t invokeKind = 0;
    uint8_t bindingKind = 0;
    uint16_t flags = 0;
    std::vector<ORX_DATATYPE> parameterTypes;
};

// A loaded module. Record sizes and member offsets are offsets into recordOffsets until the module is bound;
// from then on the values themselves stand in their places.
class Module {
public:
    bool IsClassModule() const { return classHandle != 0; }

    int DescriptorsStart() const { return dataSize - descriptorSlots * descriptorSize; }

    // Bytes of a variable of a type that the module names.
    uint16_t ValueSize(ORX_DATATYPE type) const {
        bool isRecord = typeCodeOf(type) == TypeCode::Record && !hasDescriptor(type);
        uint16_t index = typeHandleOf(type);
        const auto* record =
            isRecord && index < userTypes.size() ? std::get_if<ModuleRecord>(&userTypes[index]) : nullptr;
        return record ? record->sizeOffset : valueSize(type);
    }

    // The instance's handle of a class that the code names by the module's own; 0 for none.
    uint16_t ClassHandle(uint16_t moduleHandle) const {
        return moduleHandle < typeHandleMap.size() ? typeHandleMap[moduleHandle] : 0;
    }

    // The type for hosts, with the instance's handle of a class.
    ORX_DATATYPE TypeForHost(ORX_DATATYPE type) const {
        if (!isObjectType(type)) return type;
        return (type & 0xffff) | ORX_DATATYPE(ClassHandle(typeHandleOf(type))) << 16;
    }

    // A size or member offset from the record offset pool, or 0 outside of the pool.
    uint16_t RecordOffset(uint16_t offset) const {
        const uint8_t* at = recordOffsets.At(offset, 2);
        return at ? readAt<uint16_t>(at) : uint16_t{0};
    }

    std::string name, file;
    ORX_MODULE handle = 0;
    uint16_t classHandle = 0;          // of the class that the module implements
    std::vector<std::string> folders;  // its own and its callers', where called modules are searched

    // The variables of the module, in one block with the descriptors at its end. Of a class module, each
    // object has its own block.
    uint16_t dataSize = 0;  // of the whole block, a multiple of 4
    uint16_t descriptorSlots = 0;
    VariableLayout variables;
    std::vector<std::string> variableNames;
    uint8_t* dataBlock = nullptr;

    std::vector<ModuleProcedure> procedures;
    std::vector<ModuleType> userTypes;
    std::vector<ModuleGlobal> globals;

    std::vector<ExternalModule> externalModules;
    std::vector<ExternalFunction> externalFunctions;
    std::vector<ModuleLibrary> libraries;
    std::vector<LibraryFunction> libraryFunctions;
    std::vector<NativeRef> callReferences;

    ModulePool constantData;
    ModulePool dataTypes;
    ModulePool sizeVectors;
    ModulePool recordOffsets;

    std::vector<uint16_t> typeHandleMap;                // the instance's handles by the module's own
    std::vector<const ProcDescriptor*> memberBindings;  // by the number of the member reference

    // Needed only until the module is bound.
    std::vector<ClassReference> classReferences;
    std::vector<MemberReference> memberReferences;

    uint16_t checksum = 0;  // of the file
    bool loadedByHost = false;
    // The number of running calls from the host and from other modules. Above 0, the module isn't unloaded.
    std::atomic<uint16_t> useCount = 0;

    // The number of threads that release arrays of its types. The last one deletes a module that is unloaded
    // meanwhile.
    int typeUsers = 0;
    bool isUnloaded = false;
};

// Keeps a module loaded. Constructed while the instance's moduleLock is held.
class ModuleUse {
public:
    explicit ModuleUse(Module& used) : module(&used) { used.useCount++; }
    ModuleUse(ModuleUse&& other) noexcept : module(std::exchange(other.module, nullptr)) {}
    ~ModuleUse() {
        if (module) module->useCount--;
    }
    ModuleUse& operator=(ModuleUse&&) = delete;

    Module& operator*() const { return *module; }
    Module* operator->() const { return module; }
    void HandOver() { module = nullptr; }  // to a procedure that begins

private:
    Module* module;
};
