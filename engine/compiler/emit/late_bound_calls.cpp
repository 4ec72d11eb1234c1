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

std::string Lowered(const char* name) {
    std::string text(name);
    for (char& character : text) character = platform::toLower(character);
    text.push_back(0);
    return text;
}

void DescribeName(std::string& description, const orxNamePart& part) {
    if (!part.name[0]) return;  // the default member
    std::string name = Lowered(part.name);
    uint8_t mark = part.flags & orxPartMemberMark ? memberMark : uint8_t{0};
    if (name.size() <= longestShortName) {
        description.push_back(char(mark | name.size()));
    } else {
        description.push_back(char(mark | longNameMark));
        description.push_back(char(name.size()));
    }
    description += name;
}

}  // namespace

// The arguments in source order; the description names those that have a name, the last one first.
static int16_t DescribeArguments(std::string& description, const std::vector<orxSavedOperand*>& arguments) {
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
        std::string name = Lowered(arguments[i - 1]->name);
        description.push_back(char(name.size()));
        description += name;
    }
    return 0;
}

int16_t orxLateBoundCalls::EncodeLateBoundCall(orxAccessEntry& entry, ORX_DATATYPE objectType) {
    std::string description;
    std::vector<std::vector<orxSavedOperand*>> parts;
    for (orxNamePart* part = entry.part; part; part = part->next) {
        std::vector<orxSavedOperand*>& arguments = parts.emplace_back();
        for (const orxArgumentList* cell = part->arguments; cell; cell = cell->next)
            if (cell->item) arguments.insert(arguments.begin(), cell->item);
        DescribeName(description, *part);
        if (int16_t error = DescribeArguments(description, arguments)) {
            compiler.errors.RaiseError(error);
            return Message::AlreadyReported;
        }
    }
    description.push_back(0);
    compiler.operands.EmitStringConstant(description);
    compiler.image.RegisterClassReference(objectType);
    entry.classHandle = orxTypeHandleOf(objectType);
    for (auto part = parts.rbegin(); part != parts.rend(); ++part)
        for (orxSavedOperand* argument : *part) {
            entry.lateBoundArguments++;
            int16_t error = PushVariantArgument(*argument);
            if (!error) continue;
            compiler.errors.RaiseError(
                error, entry.lateBoundArguments,
                compiler.calls.RoutineKindText(entry.part->declaredType, orxCallKind::ClassMethod),
                entry.part->name);
            return Message::AlreadyReported;
        }
    return 0;
}

int16_t orxLateBoundCalls::PushVariantArgument(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    argument.slotCode = uint8_t(orxSlotCode::VariantByValue);
    orxTypeCode code = orxTypeCodeOf(operand.type);
    if (operand.Is(orxOperandName) && compiler.references.IsAddressable(operand) && !orxIsObjectType(code) &&
        code != orxTypeCode::FixedString) {
        ORX_VARTYPE varType = DataTypeToVarType(operand.type);
        // Records and whole arrays have no Variant form.
        if ((operand.type & ORX_DATATYPE_ARRAY) || varType == orxNoVarType)
            return Message::ParameterTypeMismatch;
        if (!compiler.access.EmitNameAddress(operand)) return Message::AlreadyReported;
        compiler.code.Emit(orxOpcode::CVT_BYREF_V, uint16_t(varType));
        return 0;
    }
    compiler.operands.EmitSaved(argument);  // first, for an argument that was left out
    compiler.operands.Coerce(operand, ORX_DATATYPE_VARIANT);
    return 0;
}

void orxLateBoundCalls::EmitDynBindGet(const orxAccessEntry& entry, bool objectWanted) {
    compiler.code.Emit(objectWanted ? orxOpcode::DYNBIND_GETREF : orxOpcode::DYNBIND_GET, entry.classHandle,
                       entry.lateBoundArguments);
    compiler.storage.NoteTemporary();
}

void orxLateBoundCalls::EmitDynBindStore(const orxAccessEntry& entry, bool isSet) {
    compiler.code.Emit(isSet ? orxOpcode::DYNBIND_SET : orxOpcode::DYNBIND_LET, entry.classHandle,
                       entry.lateBoundArguments);
}

void orxLateBoundCalls::EmitDynBindCall(const orxAccessEntry& entry) {
    compiler.code.Emit(orxOpcode::DYNBIND_CALL, entry.classHandle, entry.lateBoundArguments);
}

uint16_t orxLateBoundCalls::EmitDynBindForCopyBack(const orxAccessEntry& entry) {
    uint16_t slot = compiler.storage.StringTemporary();
    compiler.code.Emit(orxOpcode::DYNBIND_GETNODEFMEM, slot, entry.classHandle);
    compiler.code.EmitWord(entry.lateBoundArguments);
    compiler.storage.NoteTemporary();
    return slot;
}
