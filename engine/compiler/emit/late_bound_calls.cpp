#include "compiler/emit/late_bound_calls.h"

#include <string>
#include <vector>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "platform/letter_case.h"

namespace {

constexpr size_t mostArguments = 32;
constexpr uint8_t memberMark = 0x80, longNameMark = 0x20, argumentsMark = 0x40, namesMark = 0x80;
constexpr size_t longestShortName = 31;  // with its NUL

std::string lowered(const char* name) {
    std::string text(name);
    for (char& character : text) character = platform::toLower(character);
    text.push_back(0);
    return text;
}

void describeName(std::string& description, const NamePart& part) {
    if (!part.name[0]) return;  // the default member
    std::string name = lowered(part.name);
    uint8_t mark = part.flags & partMemberMark ? memberMark : uint8_t{0};
    if (name.size() <= longestShortName) {
        description.push_back(char(mark | name.size()));
    } else {
        description.push_back(char(mark | longNameMark));
        description.push_back(char(name.size()));
    }
    description += name;
}

}  // namespace

// Takes the arguments in source order and lists the names of named ones, the last one first.
static int16_t describeArguments(std::string& description, const std::vector<SavedOperand*>& arguments) {
    if (arguments.empty()) return 0;
    if (arguments.size() > mostArguments) return Message::TooManyParameters;
    size_t positional = 0;
    while (positional < arguments.size() && !arguments[positional]->name[0]) positional++;
    for (size_t i = positional; i < arguments.size(); i++)
        if (!arguments[i]->name[0]) return Message::NamedBeforeUnnamed;
    size_t named = arguments.size() - positional;
    description.push_back(char(argumentsMark | (named ? namesMark : 0) | (arguments.size() - 1)));
    if (named) description.push_back(char(named));
    for (size_t i = arguments.size(); i > positional; i--) {
        std::string name = lowered(arguments[i - 1]->name);
        description.push_back(char(name.size()));
        description += name;
    }
    return 0;
}

int16_t LateBoundCalls::EncodeLateBoundCall(AccessEntry& entry, ORX_DATATYPE objectType) {
    std::string description;
    std::vector<std::vector<SavedOperand*>> parts;
    for (NamePart* part = entry.part; part; part = part->next) {
        std::vector<SavedOperand*>& arguments = parts.emplace_back();
        for (const ArgumentList* cell = part->arguments; cell; cell = cell->next)
            if (cell->item) arguments.insert(arguments.begin(), cell->item);
        describeName(description, *part);
        if (int16_t error = describeArguments(description, arguments)) {
            compiler.errors.RaiseError(error);
            return Message::AlreadyReported;
        }
    }
    description.push_back(0);
    compiler.operands.EmitStringConstant(description);
    compiler.image.RegisterClassReference(objectType);
    entry.classHandle = typeHandleOf(objectType);
    for (auto part = parts.rbegin(); part != parts.rend(); ++part)
        for (SavedOperand* argument : *part) {
            entry.lateBoundArguments++;
            int16_t error = PushVariantArgument(*argument);
            if (!error) continue;
            compiler.errors.RaiseError(
                error, entry.lateBoundArguments,
                compiler.calls.RoutineKindText(entry.part->declaredType, CallKind::ClassMethod),
                entry.part->name);
            return Message::AlreadyReported;
        }
    return 0;
}

int16_t LateBoundCalls::PushVariantArgument(SavedOperand& argument) {
    Operand& operand = argument.operand;
    argument.slotCode = uint8_t(SlotCode::VariantByValue);
    TypeCode code = typeCodeOf(operand.type);
    if (operand.Is(operandName) && compiler.references.IsAddressable(operand) && !isObjectType(code) &&
        code != TypeCode::FixedString) {
        ORX_VARTYPE varType = dataTypeToVarType(operand.type);
        // Records and whole arrays have no Variant form.
        if ((operand.type & ORX_DATATYPE_ARRAY) || varType == noVarType)
            return Message::ParameterTypeMismatch;
        if (!compiler.access.EmitNameAddress(operand)) return Message::AlreadyReported;
        compiler.code.Emit(Opcode::CVT_BYREF_V, uint16_t(varType));
        return 0;
    }
    compiler.operands.EmitSaved(argument);  // first, for an argument that was left out
    compiler.operands.Coerce(operand, ORX_DATATYPE_VARIANT);
    return 0;
}

void LateBoundCalls::EmitDynBindGet(const AccessEntry& entry, bool objectWanted) {
    compiler.code.Emit(objectWanted ? Opcode::DYNBIND_GETREF : Opcode::DYNBIND_GET, entry.classHandle,
                       entry.lateBoundArguments);
    compiler.storage.NoteTemporary();
}

void LateBoundCalls::EmitDynBindStore(const AccessEntry& entry, bool isSet) {
    compiler.code.Emit(isSet ? Opcode::DYNBIND_SET : Opcode::DYNBIND_LET, entry.classHandle,
                       entry.lateBoundArguments);
}

void LateBoundCalls::EmitDynBindCall(const AccessEntry& entry) {
    compiler.code.Emit(Opcode::DYNBIND_CALL, entry.classHandle, entry.lateBoundArguments);
}

uint16_t LateBoundCalls::EmitDynBindForCopyBack(const AccessEntry& entry) {
    uint16_t slot = compiler.storage.StringTemporary();
    compiler.code.Emit(Opcode::DYNBIND_GETNODEFMEM, slot, entry.classHandle);
    compiler.code.EmitWord(entry.lateBoundArguments);
    compiler.storage.NoteTemporary();
    return slot;
}
