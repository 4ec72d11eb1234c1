/*
 * Answers a host's questions about the procedures of a loaded module. A procedure's number is its
 * position in the module's list; OrxFindProc returns it, and the other functions take it. No
 * pointer to a module is kept between calls: it is found again by its handle, so a handle that has
 * become invalid gives an error. An enumeration starts with OrxBeginEnumProc and goes on with
 * OrxGetNextProc until ORX_ENUM_END; its object lives until OrxEndEnumProc.
 */
#include <algorithm>

#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/values/letter_case.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"

// The functions of the public header that find and describe the procedures of a loaded module.

static constexpr ORX_ERROR noModule = -1016;
static constexpr ORX_ERROR noProcedure = -1017;
static constexpr ORX_ERROR badInfoSize = -1047;
static constexpr ORX_ERROR badModule = -1053;
static constexpr ORX_ERROR tooFewTypes = -1070;
static constexpr ORX_ERROR bufferTooSmall = -1090;

// Runs work on a procedure once the handle and the number are checked. The caller chooses the
// error for an unknown module, as the functions report different ones.
template <typename Work>
static ORX_ERROR withProcedure(orxInstance* instance, ORX_MODULE handle, uint16_t index,
                               ORX_ERROR moduleError, Work&& work) {
    const orxModule* module = orxFindModule(*instance, handle);
    if (!module) return moduleError;
    return index < module->procedures.size() ? work(*module, module->procedures[index]) : noProcedure;
}

static ORX_ERROR describe(const orxModule& module, uint16_t index, ORX_PROC_INFO& info) {
    const orxModuleProcedure& procedure = module.procedures[index];
    info.module = module.handle;
    info.index = index;
    info.flags = procedure.flags;
    orxCopyText(procedure.name, info.name, sizeof info.name);
    info.firstLine = procedure.firstLine;
    info.lastLine = procedure.lastLine;
    return 0;
}

ORX_ERROR OrxFindProc(orxInstance* instance, ORX_MODULE handle, const char* name, uint16_t* procedure) {
    const orxModule* module = orxFindModule(*instance, handle);
    if (!module) return noModule;
    // Tested before the search, as comparing a std::string with a null pointer is undefined.
    if (!name) return noProcedure;
    bool exact = instance->HasFlag(ORX_INSTANCE_CASE);
    auto found = std::find_if(module->procedures.begin(), module->procedures.end(), [&](const auto& entry) {
        return exact ? entry.name == name : orxEqualNoCase(entry.name, name);
    });
    if (found == module->procedures.end()) return noProcedure;
    *procedure = uint16_t(found - module->procedures.begin());
    return 0;
}

ORX_ERROR OrxGetProcName(orxInstance* instance, ORX_MODULE module, uint16_t procedure, char name[141]) {
    return withProcedure(instance, module, procedure, noModule, [&](auto&, const orxModuleProcedure& found) {
        // The 141 is repeated because an array parameter is really a pointer, and sizeof would
        // give the size of that.
        orxCopyText(found.name, name, 141);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetProcLine(orxInstance* instance, ORX_MODULE module, uint16_t procedure, uint16_t* line) {
    return withProcedure(instance, module, procedure, noModule, [&](auto&, const orxModuleProcedure& found) {
        *line = found.firstLine;
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetProcInfo(orxInstance* instance, ORX_MODULE module, uint16_t procedure, ORX_PROC_INFO* info,
                         uint16_t size) {
    // The size must match exactly, so a host with another layout of ORX_PROC_INFO gets an error
    // before anything is written.
    if (size != sizeof *info) return badInfoSize;
    return withProcedure(instance, module, procedure, noModule,
                         [&](const orxModule& owner, auto&) { return describe(owner, procedure, *info); });
}

ORX_ERROR OrxGetParameterNames(orxInstance* instance, ORX_MODULE module, uint16_t procedure, char* buffer,
                               uint16_t size) {
    return withProcedure(instance, module, procedure, badModule, [&](auto&, const orxModuleProcedure& found) {
        std::string names;
        // Each name gets a terminating zero, and one more ends the list: a and bc take 2 + 3 + 1 =
        // 6 bytes. Without parameters the call succeeds and leaves the buffer as it was.
        for (const std::string& name : found.parameterNames) names.append(name).push_back('\0');
        if (names.empty()) return ORX_ERROR{0};
        names.push_back('\0');
        if (names.size() > size) return bufferTooSmall;
        names.copy(buffer, names.size());
        return ORX_ERROR{0};
    });
}

int16_t OrxGetProcPrototype(orxInstance* instance, ORX_MODULE module, uint16_t procedure, ORX_DATATYPE* types,
                            uint16_t count) {
    return withProcedure(
        instance, module, procedure, badModule, [&](const orxModule& owner, const orxModuleProcedure& found) {
            // For objects, the class handle replaces the upper 16 bits: a handle of 0x12 gives
            // 0x0012 there, above the unchanged lower half. Other types pass as they are.
            auto hostType = [&owner](ORX_DATATYPE type) {
                if (!orxIsObjectType(orxTypeCodeOf(type))) return type;
                return (type & 0xffff) | ORX_DATATYPE{owner.ClassHandle(orxTypeHandleOf(type))} << 16;
            };
            size_t parameters = found.parameterTypes.size();
            // Entry 0 is for the result, so 2 parameters need a count of 3. The value returned on
            // success is the number of parameters, without the result.
            if (count <= parameters) return tooFewTypes;
            types[0] = hostType(found.resultType);
            std::transform(found.parameterTypes.begin(), found.parameterTypes.end(), types + 1, hostType);
            return ORX_ERROR(parameters);
        });
}

// ---- Listing the procedures

class orxProcEnumerator {
public:
    orxProcEnumerator(orxInstance& owner, ORX_MODULE module) : instance(owner), handle(module) {}

    ORX_ERROR Next(ORX_PROC_INFO& info) {
        const orxModule* module = orxFindModule(instance, handle);
        if (!module) return badModule;
        // The postfix increment passes on the current number and then advances. At the end index
        // stays, so a further call returns ORX_ENUM_END again.
        return index < module->procedures.size() ? describe(*module, index++, info) : ORX_ENUM_END;
    }

private:
    orxInstance& instance;
    ORX_MODULE handle;
    uint16_t index = 0;
};

ORX_ERROR OrxBeginEnumProc(orxInstance* instance, ORX_MODULE module, orxProcEnumerator** enumerator) {
    return orxResultOf([&] {
        if (!orxFindModule(*instance, module)) return badModule;
        *enumerator = new orxProcEnumerator(*instance, module);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetNextProc(orxProcEnumerator* enumerator, ORX_PROC_INFO* info, uint16_t size) {
    return size == sizeof *info ? enumerator->Next(*info) : badInfoSize;
}

ORX_ERROR OrxEndEnumProc(orxProcEnumerator* enumerator) {
    delete enumerator;
    return 0;
}
