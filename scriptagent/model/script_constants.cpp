/*
 * Registers named whole-number constants with the script engine in order, stopping at the first
 * error and keeping those already registered.
 */
#include "scriptagent/model/script_constants.h"

ORX_ERROR registerConstants(orxInstance* engine, std::span<const ScriptConstant> constants) {
    constexpr std::int16_t everywhere = 1;
    for (const auto& [name, value] : constants) {
        if (ORX_ERROR error = OrxRegisterConst(engine, name, ORX_DATATYPE_LONG, everywhere, &value))
            return error;
    }
    return 0;
}
