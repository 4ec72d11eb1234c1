#include <algorithm>
#include <string_view>

#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"
#include "platform/letter_case.h"

namespace {

constexpr uint16_t selfHandle = typeHandleOf(ORX_DT_CLASSSELF);
constexpr ORX_DATATYPE objectParameter = makeType(TypeCode::Me, 0, ORX_DATATYPE_BYVAL);

bool isSet(const ORX_METHOD& row) {
    return row.invokeKind == ORXINVOKE_PROPERTYSET || row.invokeKind == ORXINVOKE_PROPERTYPUTREF;
}

std::string_view nameOf(const ORX_METHOD& row) {
    return row.name ? row.name : "";
}

// One row on its way to a prototype. Errors are thrown.
class RowReader {
public:
    RowReader(orxInstance& rowInstance, HostClass* rowOwner, const ORX_METHOD& methodRow)
        : instance(rowInstance), owner(rowOwner), row(methodRow) {}

    std::unique_ptr<ProcDescriptor> Read() {
        if (!owner) CheckFunction();
        if (nameOf(row).starts_with('_')) CheckReserved();
        form = std::make_unique<ProcDescriptor>();
        form->flags = row.flags;
        form->invokeKind = uint16_t(row.invokeKind);
        form->bindingKind = uint16_t(row.binding);
        form->memberId = MemberId();
        form->entry = row.entry;
        form->extra = row.extra;
        if (row.flags & ORX_METHOD_KEYWORD)
            form->keywordId = uint16_t(reinterpret_cast<uintptr_t>(row.extra));
        if (owner) {
            form->flags |= procedureOfClass | procedureTakesObject;
            form->classType = owner->type;
            form->parameters.push_back(objectParameter);
        }
        ReadBinding();
        ReadParameters();
        ReadNames();
        ReadResult();
        CheckCall();
        return std::move(form);
    }

private:
    // Ids of automation members are signed and have 32 bits.
    uint32_t MemberId() const {
        if (row.binding != ORXFUNC_DISPATCH) return uint16_t(row.id);
        return row.extra ? uint32_t(reinterpret_cast<uintptr_t>(row.extra)) : uint32_t(int32_t{row.id});
    }

    void CheckFunction() const {
        if (row.invokeKind != ORXINVOKE_FUNC) throw orxError(Message::FunctionWithInvokeKind);
        if (row.binding == ORXFUNC_VIRTUAL) throw orxError(Message::FunctionIsVirtual);
        if (nameOf(row).empty() || (row.flags & ORX_METHOD_DEFAULT))
            throw orxError(Message::FunctionAsDefaultMember);
        if (nameOf(row).starts_with('_')) throw orxError(Message::FunctionWithReservedName);
    }

    void CheckReserved() const {
        int special = specialMemberIndex(row.name);
        if (special < 0) throw orxError(Message::ReservedMethodName);
        if (row.parameters || row.parameterCount) throw orxError(Message::ReservedMethodWithParameters);
        if (!isReservedMethodConvention(row.callingConvention))
            throw orxError(Message::ReservedMethodConvention);
        bool isNew = special == int(SpecialMember::New);
        bool hasObject = row.binding == ORXFUNC_VIRTUAL && !isNew;
        if (!hasObject && row.binding != ORXFUNC_PLAIN && row.binding != ORXFUNC_DLL)
            throw orxError(Message::ReservedMethodBinding);
    }

    ORX_DATATYPE Resolve(ORX_DATATYPE type) const {
        if (!isObjectType(type) || typeHandleOf(type) != selfHandle) return type;
        if (!owner) throw orxError(Message::FunctionWithSelfClass);
        return (type & 0xffff) | makeType(TypeCode::None, owner->handle);
    }

    void ReadBinding() {
        form->convention = row.callingConvention;
        if (owner && (owner->classFlags & classAutomationCalls)) {
            constexpr int32_t automation[] = {8, 9, 11, 10};
            if (form->convention >= 0 && form->convention < 4)
                form->convention = automation[form->convention];
        }
        bool isProcedure = row.binding == int32_t(BindingKind::Procedure);
        if (isProcedure) form->convention = int32_t(CallingConvention::ExternalProcedure);
        if (row.binding != ORXFUNC_DLL && !isProcedure) return;
        if (!row.dll) throw orxError(Message::MissingLibraryInfo);
        form->library = row.dll->library ? row.dll->library : "";
        form->entryName = row.dll->entry ? row.dll->entry : "";
        form->ordinal = isProcedure ? -1 : row.dll->ordinal;
        if (form->entryName.empty() && form->ordinal < 0) form->entryName = nameOf(row);
    }

    void ReadParameters() {
        if (row.parameterCount > mostParameters) throw orxError(Message::TooManyParameters);
        std::size_t first = form->parameters.size();
        for (const ORX_PARAM& parameter : Parameters()) form->parameters.push_back(Resolve(parameter.type));
        auto own = std::span(form->parameters).subspan(first);
        auto count = [&](ORX_DATATYPE flag) {
            return std::count_if(own.begin(), own.end(), [flag](ORX_DATATYPE type) { return type & flag; });
        };
        if (count(ORX_DATATYPE_RETVAL) > 1) throw orxError(Message::SecondReturnParameter);
        if (isSet(row) && count(ORX_DATATYPE_RHS) != 1) throw orxError(Message::PropertyPutWithoutValue);
        if (!isSet(row) && count(ORX_DATATYPE_RHS) != 0) throw orxError(Message::PropertyGetWithValue);
        int optional = row.optionalCount;
        for (std::size_t i = own.size(); i-- > 0 && optional > 0;) {
            if (!takesArgument(own[i])) continue;
            own[i] |= ORX_DATATYPE_OPTIONAL;
            --optional;
        }
        checkParameters(*form);
        markObjectOutputs(*form);
    }

    void ReadNames() {
        bool isNamed = false, isFirst = true;
        for (const ORX_PARAM& parameter : Parameters()) {
            if (!takesArgument(parameter.type)) continue;
            if (isFirst) isNamed = parameter.name;
            isFirst = false;
            if (!isNamed) return;
            if (!parameter.name) throw orxError(Message::OnlySomeParametersNamed);
            AddName(parameter.name);
        }
    }

    void AddName(std::string_view name) {
        bool caseSensitive = instance.names->IsCaseSensitive();
        for (const std::string& other : form->parameterNames)
            if (caseSensitive ? other == name : platform::equalNoCase(other, name))
                throw orxError(namedTwice);
        form->parameterNames.emplace_back(name);
    }

    void ReadResult() {
        form->resultType = row.result == ORX_DATATYPE_NONE ? ORX_DATATYPE_VOID : Resolve(row.result);
        for (ORX_DATATYPE parameter : form->parameters) {
            if (!(parameter & ORX_DATATYPE_RETVAL)) continue;
            if (row.result != ORX_DATATYPE_INTEGER && row.result != ORX_DATATYPE_LONG)
                throw orxError(Message::ReturnParameterNeedsInteger);
            form->resultType = parameter & ~ORX_DATATYPE_RETVAL;
            form->flags |= procedureFillsParameter;
        }
    }

    // What macros could be compiled for, but never call.
    void CheckCall() const {
        if (row.binding == int32_t(BindingKind::Procedure)) return;
        bool isReserved = isReservedMethodConvention(form->convention) && nameOf(row).starts_with('_');
        if (!isReserved && !isNativeConvention(form->convention))
            throw orxError(Message::BadCallingConvention);
        for (ORX_DATATYPE parameter : form->parameters) {
            bool isByValue = parameter & ORX_DATATYPE_BYVAL;
            if (typeCodeOf(parameter) == TypeCode::FixedString && !isByValue)
                throw orxError(Message::ParameterTypeNotSupported);
        }
        TypeCode result = typeCodeOf(form->resultType);
        bool isGiven = result == TypeCode::Void || result == TypeCode::String ||
                       result == TypeCode::Variant || isNumericType(result) || isObjectType(result);
        if (!isGiven || (form->resultType & ORX_DATATYPE_ARRAY)) throw orxError(Message::InvalidFunctionType);
    }

    std::span<const ORX_PARAM> Parameters() const { return {row.parameters, row.parameterCount}; }

    static constexpr int16_t namedTwice = -120;

    orxInstance& instance;
    HostClass* owner;
    const ORX_METHOD& row;
    std::unique_ptr<ProcDescriptor> form;
};

void addRow(orxInstance& instance, HostClass* owner, const ORX_METHOD& row) {
    std::unique_ptr<ProcDescriptor> form = RowReader(instance, owner, row).Read();
    bool stays =
        owner ? owner->permanent && !(row.flags & ORX_METHOD_TEMPORARY) : registersPermanently(instance);
    auto goes = [&](ORX_DATATYPE type) { return isTemporaryType(instance, type); };
    if (stays &&
        (goes(form->resultType) || std::any_of(form->parameters.begin(), form->parameters.end(), goes)))
        throw orxError(Message::PermanentUsesTemporaryType);
    if (owner)
        owner->AddMember(nameOf(row), std::move(form));
    else
        registerProcedure(instance, row.name, std::move(form));
}

}  // namespace

ORX_ERROR registerRows(orxInstance& instance, HostClass* owner, std::span<const ORX_METHOD> rows,
                       int16_t* failingRow) {
    for (std::size_t i = 0; i < rows.size(); ++i) {
        ORX_ERROR error = resultOf([&]() -> ORX_ERROR {
            ORX_METHOD row = rows[i];
            if (owner && row.id == ORX_NEXT_ID) row.id = int16_t(owner->NextMemberId());
            addRow(instance, owner, row);
            if (!(row.flags & ORX_METHOD_DEFAULT) || nameOf(row).empty()) return 0;
            row.name = nullptr;  // the default member is found by the empty name
            addRow(instance, owner, row);
            return 0;
        });
        if (!error) continue;
        if (failingRow) *failingRow = int16_t(i);
        return error;
    }
    return 0;
}
