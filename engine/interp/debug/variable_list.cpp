/*
 * Collects descriptions of variables, with name, type, scope and address, into one list for
 * debuggers and for the explanation of errors. Parameters and locals come from an activation of
 * the interpreter, module variables from a data block that the caller passes, and globals from the
 * table of the instance. The entries point at the live values instead of copying them, so they
 * hold only as long as the frame or data block does. Callers add the kinds they want in the order
 * in which they want to search or show them.
 */
#include "interp/debug/variable_list.h"

#include "core/codes/types.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/shared_globals.h"
#include "core/threads/thread.h"
#include "core/values/array.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"

static constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;

// Flags of variables.
static constexpr uint16_t inFrame = 0x04;
// The value stands in the module's constant data, at constantOffset instead of offset.
static constexpr uint16_t isConstant = 0x20;
static constexpr uint16_t isMarked = 0x100;
// Such variables are left out of the list.
static constexpr uint16_t isHidden = 0x200;

// Variables of these types are kept as descriptors in an area apart from the plain values, so
// their offsets count from another start.
static bool hasOwnDescriptor(ORX_DATATYPE type) {
    return type & arrayFlags || typeCodeOf(type) == TypeCode::String;
}

// The type for hosts, with the instance's handle of a class, and for an array that of its elements.
static ORX_DATATYPE typeForHost(const Module& module, ORX_DATATYPE type, const void* value) {
    uint16_t handle = typeHandleOf(type);
    // For an array of records the handle leads to an entry that describes the array. The handle of
    // the element type is taken from there; if the entry is of another kind, the handle stays.
    if (type & arrayFlags && typeCodeOf(type) == TypeCode::Record && handle < module.userTypes.size()) {
        const auto* shape = std::get_if<ModuleArray>(&module.userTypes[handle]);
        if (shape) handle = typeHandleOf(shape->elementType);
    }
    if (type & arrayFlags && typeCodeOf(type) == TypeCode::FixedString) {
        // The handle of a fixed string array becomes the size of an element, for instance 20 for
        // strings of 20 bytes. It is read from the array's block, so value must point to a
        // descriptor; an array without a block keeps its handle.
        const ORX_ARRAY_BLOCK* block = arrayBlock(*static_cast<const ORX_DESCR*>(value));
        if (block) handle = block->elementSize;
    }
    ORX_DATATYPE low = type & 0xffff;
    if (typeCodeOf(type) == TypeCode::Handle)
        low = (low & ~ORX_DATATYPE(TypeCode::Handle)) | ORX_DATATYPE_CLASS;
    if (isObjectType(type)) handle = module.ClassHandle(handle);
    // The handle goes into the upper half: low 0x0008 with handle 20 gives 0x00140008.
    return low | ORX_DATATYPE(handle) << 16;
}

ORX_VAR_INFO VariableList::Describe(const Module& module, const std::string& name, ORX_SCOPE scope) const {
    ORX_VAR_INFO info{};
    copyText(module.name, info.module, sizeof info.module);
    copyText(name, info.name, sizeof info.name);
    info.moduleHandle = module.handle;
    info.scope = scope;
    // Fits the innermost procedure; the methods for a given level overwrite it.
    info.level = uint16_t(thread.interpreter->Depth());
    return info;
}

// Takes the starts of both storage areas and picks one by the variable's type. With offset 8, an
// Integer lies at values + 8, but a String's descriptor at descriptors + 8.
void VariableList::Add(ORX_VAR_INFO info, const Module& module, const ModuleVariable& variable,
                       uint8_t* values, uint8_t* descriptors) {
    if (variable.flags & isHidden) return;
    if (variable.flags & isConstant) {
        info.scope |= ORX_SCOPE_CONSTANT;
        info.value = module.constantData.At(variable.constantOffset, 1);
    } else {
        info.value = (hasOwnDescriptor(variable.type) ? descriptors : values) + variable.offset;
    }
    // Locals that live in the frame get no mark; static ones and module variables do.
    if (!(variable.flags & inFrame) || info.scope & ORX_SCOPE_MODULE)
        info.marks = variable.flags & isMarked ? 1 : 0;
    // Needs info.value from above, because the type of some arrays is read from their descriptor.
    info.type = typeForHost(module, variable.type, info.value);
    variables.push_back(info);
}

// ---- Of running procedures

void VariableList::AddOfProcedure(int level, const std::string& name, ORX_DATATYPE type, uint8_t* value) {
    const Activation& running = thread.interpreter->activations[size_t(level)];
    const Module& module = running.code->module;
    ORX_VAR_INFO info = Describe(module, name, ORX_SCOPE_PARAMETER);
    copyText(module.procedures[running.code->procedure].name, info.procedure, sizeof info.procedure);
    info.procedureIndex = running.code->procedure;
    info.level = uint16_t(level);
    info.value = value;
    info.type = typeForHost(module, type, value);
    variables.push_back(info);
}

void VariableList::AddParameters(int level) {
    const Activation& running = thread.interpreter->activations[size_t(level)];
    const ModuleProcedure& procedure = running.code->module.procedures[running.code->procedure];
    int count = int(procedure.parameterTypes.size());
    // A result is listed under the procedure's own name. A number lies in the frame itself, while
    // for other types the frame holds the address of the result.
    if (procedure.resultType != ORX_DATATYPE_VOID) {
        bool isNumber = isNumericType(typeCodeOf(procedure.resultType));
        uint16_t size = isNumber ? valueSize(procedure.resultType) : uint16_t{cellSize};
        uint8_t* place = running.frame + resultOffset(count, size);
        AddOfProcedure(level, procedure.name, procedure.resultType,
                       isNumber ? place : readAddress<uint8_t>(place));
    }
    // Parameters for which the module keeps no name are left out.
    for (int i = 0; i < count && size_t(i) < procedure.parameterNames.size(); i++) {
        // The argument's cell holds an address, which becomes the value's address for the host.
        AddOfProcedure(level, procedure.parameterNames[size_t(i)], procedure.parameterTypes[size_t(i)],
                       readAddress<uint8_t>(running.frame + argumentOffset(i)));
    }
}

void VariableList::AddLocals(int level) {
    const Activation& running = thread.interpreter->activations[size_t(level)];
    const Module& module = running.code->module;
    const ModuleProcedure& procedure = module.procedures[running.code->procedure];
    // Variables and names are parallel lists; the shorter one ends the loop.
    for (size_t i = 0; i < procedure.locals.variables.size() && i < procedure.localNames.size(); i++) {
        const ModuleVariable& variable = procedure.locals.variables[i];
        ORX_VAR_INFO info = Describe(module, procedure.localNames[i], ORX_SCOPE_LOCAL);
        copyText(procedure.name, info.procedure, sizeof info.procedure);
        info.procedureIndex = running.code->procedure;
        info.level = uint16_t(level);
        // Static variables are stored with those of the module.
        bool isStatic = !(variable.flags & inFrame);
        uint8_t* values = isStatic ? running.moduleData : running.frame;
        // Both areas have their descriptors behind a start of their own: the module's for static
        // variables, that of the procedure's code for the others.
        Add(info, module, variable, values,
            values + (isStatic ? module.DescriptorsStart() : running.code->descriptorsStart));
    }
}

// ---- Of modules and of all

void VariableList::AddModuleVariables(Module& module, uint8_t* data) {
    // The data must be there if the module has variables, since addresses are computed from it.
    // Callers check this first.
    for (size_t i = 0; i < module.variables.variables.size() && i < module.variableNames.size(); i++) {
        Add(Describe(module, module.variableNames[i], ORX_SCOPE_MODULE), module,
            module.variables.variables[i], data, data + module.DescriptorsStart());
    }
}

// The type is passed on as it is stored, without typeForHost.
static void addGlobal(std::vector<ORX_VAR_INFO>& variables, ORX_VAR_INFO info, const SharedGlobal& global) {
    if (global.flags & isHidden) return;
    if (global.flags & isConstant) info.scope |= ORX_SCOPE_CONSTANT;
    info.marks = global.flags & isMarked ? 1 : 0;
    info.type = global.type;
    info.value = global.value;
    variables.push_back(info);
}

void VariableList::AddDeclaredGlobals(const Module& module) {
    for (const ModuleGlobal& declared : module.globals) {
        const SharedGlobal* global = thread.instance.globals->Find(declared.name);
        // A declared name that the instance's table doesn't have is skipped.
        if (global) addGlobal(variables, Describe(module, declared.name, ORX_SCOPE_DECLARED_GLOBAL), *global);
    }
}

void VariableList::AddSharedGlobals() {
    if (!thread.instance.globals) return;
    for (Symbol* symbol = thread.instance.globals->All().First(); symbol; symbol = symbol->next) {
        // These belong to no module, so moduleHandle stays 0. OrxGetNextVar relies on that to skip
        // its check of the module.
        ORX_VAR_INFO info{};
        copyText(symbol->name, info.name, sizeof info.name);
        info.scope = ORX_SCOPE_GLOBAL;
        addGlobal(variables, info, static_cast<SharedGlobal&>(*symbol));
    }
}
