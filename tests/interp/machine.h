#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string_view>

#include "core/instance/instance.h"
#include "core/modules/module_format.h"
#include "core/threads/thread.h"
#include "interp/assembler.h"
#include "interp/modules/module.h"

// An instance with one module of hand-made procedures and a thread to run them.
class Machine {
public:
    Machine() {
        EXPECT_EQ(OrxInitiate(&instance, 0), 0);
        EXPECT_EQ(OrxCreateThread(instance, &thread), 0);
        module.handle = handle;
        module.name = "test";
        instance->modules[handle >> 16] = &module;
    }
    ~Machine() {
        instance->modules[handle >> 16] = nullptr;
        EXPECT_EQ(OrxTerminate(instance), 0);
    }

    // Gives the number of the procedure.
    uint16_t Add(std::string_view source, std::initializer_list<ORX_DATATYPE> parameters = {},
                 ORX_DATATYPE result = ORX_DATATYPE_VOID) {
        ModuleProcedure& procedure = module.procedures.emplace_back();
        procedure.name = "P" + std::to_string(module.procedures.size() - 1);
        procedure.parameterTypes = parameters;
        procedure.resultType = result;
        procedure.firstLine = 100;
        procedure.code = assemble(source);
        procedure.codeSize = uint16_t(procedure.code.size());
        procedure.locals.variables = locals;
        return uint16_t(module.procedures.size() - 1);
    }

    // A variable that nobody initialises or releases. Other places in frames are for numbers and for Strings.
    static ModuleVariable Local(ORX_DATATYPE type, uint16_t offset) {
        return {type, offset, storedInFrame, 0};
    }

    ORX_ERROR Run(uint16_t procedure, void* result = nullptr, std::initializer_list<void*> arguments = {}) {
        std::vector<void*> all{result};
        all.insert(all.end(), arguments.begin(), arguments.end());
        return OrxCallProc(thread, handle, procedure, all.data());
    }

    ORX_ERROR_INFO Error() {
        ORX_ERROR_INFO info{};
        EXPECT_EQ(OrxGetErrorInfo(thread, &info, sizeof info), 0);
        return info;
    }

    static constexpr ORX_MODULE handle = 3 << 16 | 7;
    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;
    Module module;
    std::vector<ModuleVariable> locals;  // of the procedures that are added from now on
};
