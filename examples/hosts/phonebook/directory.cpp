/*
 * Offers a phone book to macros and hosts as an automation object. Callers turn names into ids
 * with FindIds and hand these to Invoke; both read the table `members`, as does the type
 * description, so a change to that table changes all three. Invoke picks a row by id, kind and
 * number of arguments, converts the arguments to UTF-8, works on the book of its own object and
 * answers with a Variant.
 */
#include "examples/hosts/phonebook/directory.h"

#include <algorithm>
#include <fstream>

namespace {

// ---- The members, as macros and hosts see them

enum Member : int32_t { Number = ORX_ID_DEFAULT, Count, Find, Add, Remove };
enum Parameter : int32_t { ofName, ofNumber };  // the id of a parameter is its place

// `textVariable` is for the parameter that Find writes its answer to, the others are just read.
constexpr ORX_TYPEDESC text = {ORX_VT_STRING}, textVariable = {ORX_VT_STRING, 1}, nothing = {ORX_VT_VOID};
constexpr ORX_PARAMDESC entry[] = {{"name", text}, {"number", text}};
constexpr ORX_PARAMDESC answer[] = {{"name", text}, {"number", textVariable}};
// The first row of `entry`, for the members that take a name and nothing else.
constexpr auto nameAlone = std::span(entry).first(1);

constexpr ORX_FUNCDESC row(Member id, const char* name, ORX_INVOKE_KIND kind,
                           std::span<const ORX_PARAMDESC> parameters, ORX_TYPEDESC result) {
    ORX_FUNCDESC row{.memberId = id, .name = name};
    row.invokeKind = uint16_t(kind);
    row.kind = ORX_FUNCDESC::Dispatch;
    row.parameters = parameters;
    row.result = result;
    return row;
}

// Number has two rows with one id: reading takes the name, setting takes the name and the new
// number. FindIds stops at the first row that fits, so the reading one must keep standing before
// the other.
constexpr ORX_FUNCDESC members[] = {
    row(Number, "Number", ORXINVOKE_PROPERTYGET, nameAlone, text),
    row(Number, "Number", ORXINVOKE_PROPERTYSET, entry, nothing),
    row(Count, "Count", ORXINVOKE_PROPERTYGET, {}, {ORX_VT_LONG}),
    row(Find, "Find", ORXINVOKE_FUNC, answer, {ORX_VT_BOOLEAN}),
    row(Add, "Add", ORXINVOKE_FUNC, entry, nothing),
    row(Remove, "Remove", ORXINVOKE_FUNC, nameAlone, nothing),
};

// ---- Values

ORX_VARIANT& argument(const ORX_MEMBER_CALL& call, int32_t parameter) {
    // Named arguments stand first, in the order of call.named, and the rest follow in reverse. For
    // Add "Ann", "555-0142" the array holds the number and then the name, so ofName gives index 2
    // - 1 - 0 = 1 and ofNumber gives 0.
    auto named = std::ranges::find(call.named, parameter);
    if (named != call.named.end()) return call.arguments[size_t(named - call.named.begin())];
    return call.arguments[call.arguments.size() - 1 - size_t(parameter)];
}

std::string textOf(const ORX_VARIANT& value) {
    ORX_VARIANT converted{};
    // The thrown result is caught at the end of Invoke and becomes its return value.
    if (OrxVariantChangeType(&converted, &value, 0, ORX_VT_STRING)) throw ORX_MEMBER_WRONG_TYPE;
    // Copied before OrxVariantClear gives up the converted string.
    std::string text(converted.asString.Get(), OrxStringLen(converted.asString));
    OrxVariantClear(&converted);
    return platform::toUtf8(text);
}

// Allocates a new string, which whoever receives the Variant has to free.
ORX_VARIANT variant(const std::string& text) {
    ORX_VARIANT made{};
    made.type = ORX_VT_STRING;
    made.asString = OrxAllocString(platform::fromUtf8(text).c_str());
    return made;
}

ORX_VARIANT variant(ORX_VARTYPE type, int32_t value) {
    ORX_VARIANT made{};
    made.type = type;
    made.asLong = value;
    return made;
}

// Arguments that are no variables stay as they are.
void assign(ORX_VARIANT& argument, const std::string& text) {
    void* variable = argument.asReference.Get();
    // A String variable holds just a string, so the old one is freed and the new one takes its
    // place. A Variant variable may hold a value of another type, so it is cleared and replaced as
    // a whole.
    if (argument.type == (ORX_VT_STRING | ORX_VT_BYREF)) {
        auto& string = *static_cast<orxRef<char>*>(variable);
        OrxFreeString(string);
        string = variant(text).asString;
    } else if (argument.type == (ORX_VT_VARIANT | ORX_VT_BYREF)) {
        OrxVariantClear(static_cast<ORX_VARIANT*>(variable));
        *static_cast<ORX_VARIANT*>(variable) = variant(text);
    }
}

}  // namespace

// Makes a new object with a book of its own for the one class name known here, in any letter case,
// and gives null for other names.
OrxAutomationObject* OrxMakeServerObject(const char* className) {
    return platform::equalNoCase(className, "Phonebook.Directory") ? new Directory : nullptr;
}

orxTypeInfo* Directory::Description() {
    // Built on the first call and kept until the program ends, so callers get the same pointer
    // each time and must not delete it.
    static orxTypeInfo* const type = [] {
        constexpr ORX_GUID id = {
            0x5e3b9a41, 0x7c02, 0x4d1f, {0x8a, 0x66, 0x21, 0x90, 0x4b, 0xd3, 0x5f, 0x0e}};
        auto* made = new orxTypeInfo(orxTypeInfo::Dispatch, "Directory", id);
        made->functions = members;
        made->create = [](const ORX_GUID&) -> OrxAutomationObject* { return new Directory; };
        return made;
    }();
    return type;
}

OrxAutomationObject* Directory::GetInterface(const ORX_GUID& id) {
    // The id of this class is answered as the dispatch interface; other ids go to the base class
    // as they are.
    return OrxAutomationObject::GetInterface(id == Description()->id ? ORX_IID_DISPATCH : id);
}

// names[0] is a member and the names after it are parameters of that member. For "add" and
// "number", ids becomes the id of Add and 1, the parameter's place in its row.
ORX_MEMBER_RESULT Directory::FindIds(std::span<const char* const> names, int32_t* ids) {
    for (const ORX_FUNCDESC& member : members) {
        // An empty name means the default member, Number.
        bool isDefault = member.memberId == ORX_ID_DEFAULT && !*names[0];
        if (!isDefault && !platform::equalNoCase(static_cast<const char*>(member.name), names[0])) continue;
        ids[0] = member.memberId;
        for (std::size_t i = 1; i < names.size(); i++) {
            auto parameter = std::ranges::find_if(member.parameters, [&](const ORX_PARAMDESC& known) {
                return platform::equalNoCase(static_cast<const char*>(known.name), names[i]);
            });
            if (parameter == member.parameters.end()) return ORX_MEMBER_UNKNOWN_ARGUMENT;
            ids[i] = int32_t(parameter - member.parameters.begin());
        }
        return ORX_MEMBER_DONE;
    }
    return ORX_MEMBER_UNKNOWN;
}

ORX_MEMBER_RESULT Directory::Invoke(const ORX_MEMBER_CALL& call) try {
    auto member = std::ranges::find_if(members, [&call](const ORX_FUNCDESC& known) {
        // `kinds` may have several bits set, and one in common is enough. The number of arguments
        // must match exactly, so there are no optional ones, and the code below can rely on the
        // arguments of its row being there.
        return known.memberId == call.id && known.invokeKind & call.kinds &&
               known.parameters.size() == call.arguments.size();
    });
    if (member == std::end(members)) return ORX_MEMBER_REFUSED;
    // Count has no arguments to take a name from.
    std::string name = call.arguments.empty() ? "" : textOf(argument(call, ofName));

    bool isSet = member->invokeKind == ORXINVOKE_PROPERTYSET;
    const std::string* known = book.Find(name);
    // Reading Number and Remove need a name that exists, and the check also keeps `known` from
    // being null where it is dereferenced below. Find reports a missing name as its result
    // instead.
    if (!known && (call.id == Remove || (call.id == Number && !isSet)))
        throw OrxObjectError("Phonebook", "No such name: " + platform::fromUtf8(name));

    ORX_VARIANT result{};
    switch (call.id) {
        case Number:
            if (isSet)
                book.Set(name, textOf(argument(call, ORX_ID_ASSIGNED)));
            else
                result = variant(*known);
            break;
        case Count: result = variant(ORX_VT_LONG, int32_t(book.Count())); break;
        case Find:
            // For a missing name, the macro's variable keeps its value.
            if (known) assign(argument(call, ofNumber), *known);
            result = variant(ORX_VT_BOOLEAN, known != nullptr);
            break;
        case Add: book.Set(name, textOf(argument(call, ofNumber))); break;
        // Just Remove is left: ids without a row were refused above.
        default: book.Remove(name); break;
    }
    if (call.result) *call.result = result;
    return ORX_MEMBER_DONE;
} catch (ORX_MEMBER_RESULT failure) {
    return failure;
}

ORX_LOAD_RESULT Directory::Load(const char* path) {
    std::ifstream file(path);
    // Checked before the book is cleared, so a file that can't be opened leaves the entries as
    // they were.
    if (!file) return ORX_LOAD_ACCESS_DENIED;
    book.Clear();
    for (std::string line; std::getline(file, line);) {
        // The first equals sign divides the line: "Ann=555-0142" gives Ann and 555-0142. Lines
        // without one are skipped, and a later line for the same name replaces the earlier one.
        std::size_t equals = line.find('=');
        if (equals != std::string::npos) book.Set(line.substr(0, equals), line.substr(equals + 1));
    }
    return ORX_LOAD_DONE;
}
