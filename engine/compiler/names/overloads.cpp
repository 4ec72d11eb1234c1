/*
 * Scores the descriptors linked under one name against a call or an assignment and picks the best.
 * ChooseOverload walks the chain, drops the forms that CheckMemberAccess or MapNamedArguments
 * refuses, and adds ScoreForm and ScoreArguments for the rest. A refusal can leave its reason in
 * the shared OverloadError even if another form is chosen, so look at the chosen procedure before
 * the error. Argument lists run from the last argument to the first, and the pairing with
 * parameters depends on that. FindExactOverload uses no scores but demands equal types.
 */
#include "compiler/names/overloads.h"

#include <algorithm>
#include <array>
#include <vector>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_descriptor.h"
#include "platform/letter_case.h"

namespace {

constexpr size_t mostArguments = 32;
constexpr int exactMatch = 100;

// By what a conversion keeps. Rows: the value that is given; columns: the parameter.
constexpr int conversionClasses = 8;
// An Integer scores 80 for a Long parameter and 90 for a Variant one, so all else being equal the
// Variant form wins. A 0 adds nothing, but does not rule the form out.
constexpr int16_t conversionScores[conversionClasses][conversionClasses] = {
    // Integer, Long, Single, Double, Currency, Variant, String, fixed String
    {100, 80, 50, 60, 70, 90, 0, 0}, {40, 100, 50, 70, 70, 90, 0, 0}, {30, 40, 100, 80, 50, 90, 0, 0},
    {30, 40, 50, 100, 50, 90, 0, 0}, {30, 40, 50, 60, 100, 90, 0, 0}, {5, 5, 5, 5, 5, 100, 20, 20},
    {0, 0, 0, 0, 0, 90, 100, 90},    {0, 0, 0, 0, 0, 90, 90, 100},
};

// Index of the row or column in conversionScores, so the numbers must keep the order of that
// table. ScoreValue turns -1 into a score of 0.
int conversionClass(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::Condition:
        case TypeCode::Integer: return 0;
        case TypeCode::Long: return 1;
        case TypeCode::Single: return 2;
        case TypeCode::Double: return 3;
        case TypeCode::Currency: return 4;
        case TypeCode::Variant:
        case TypeCode::Date:
        case TypeCode::Null: return 5;
        case TypeCode::String: return 6;
        case TypeCode::FixedString: return 7;
        default: return -1;
    }
}

bool takesAssignedValue(ORX_DATATYPE parameter) {
    return parameter & ORX_DATATYPE_RHS;
}

std::vector<const char*> namesOf(const ProcDescriptor& procedure) {
    std::vector<const char*> names;
    for (const std::string& name : procedure.parameterNames) names.push_back(name.c_str());
    return names;
}

}  // namespace

bool Overloads::CheckMemberAccess(const ProcDescriptor& procedure, const OverloadQuery& query,
                                  OverloadError& error) {
    // A form of another kind or without the mark is passed over silently: error keeps what an
    // earlier form left there.
    if (!(procedure.invokeKind & query.invokeKinds)) return false;
    // The test is one-sided: a form that needs the mark but is called without it stays in and
    // loses 4000 in ScoreForm.
    if (query.memberMark && !(procedure.flags & procedureNeedsMark)) return false;
    if (!procedure.classType || !(procedure.flags & (procedurePrivate | procedureProtected))) return true;
    uint16_t own = compiler.moduleClass ? compiler.moduleClass->handle : uint16_t{0};
    uint16_t owner = typeHandleOf(procedure.classType);
    if (own == owner) return true;
    if (procedure.flags & procedurePrivate) {
        error.code = Message::PrivateMethod;
        return false;
    }
    if (own && isDerivedFrom(compiler.instance, own, owner)) return true;
    error.code = Message::ProtectedMethod;
    return false;
}

// Named arguments go to the place of their parameter, and what is left out becomes a missing argument.
bool Overloads::MapNamedArguments(ArgumentList* arguments, const ProcDescriptor& procedure,
                                  ArgumentList*& mapped, OverloadError& error) {
    std::vector<const char*> names = namesOf(procedure);
    bool ignoresCase = procedure.convention == int32_t(CallingConvention::Builtin);
    std::array<SavedOperand*, mostArguments> slots{};
    size_t count = 0;
    for (const ArgumentList* cell = arguments; cell; cell = cell->next) count++;
    if (count > mostArguments) return false;
    // The first cell is the last argument, so places count down: of three arguments the cells get
    // 2, 1 and 0.
    size_t position = count;
    for (const ArgumentList* cell = arguments; cell; cell = cell->next) {
        SavedOperand* argument = cell->item;
        size_t slot = --position;
        if (argument->name[0]) {
            auto found = std::find_if(names.begin(), names.end(), [&](const char* name) {
                return ignoresCase ? platform::equalNoCase(name, argument->name)
                                   : compiler.SameName(name, argument->name);
            });
            if (found == names.end()) return error = {Message::NoSuchParameter, argument->name}, false;
            slot = size_t(found - names.begin());
        }
        if (slot >= mostArguments || slots[slot])
            return error = {Message::ParameterAlreadyHasValue,
                            slot < names.size() ? names[slot] : argument->name},
                   false;
        slots[slot] = argument;
    }
    size_t slot = 0, omitted = 0;
    for (ORX_DATATYPE parameter : procedure.parameters) {
        if (!takesArgument(parameter)) continue;
        if (!slots[slot]) {
            if (!(parameter & ORX_DATATYPE_OPTIONAL))
                return error = {Message::ParameterNotOptional, names[slot]}, false;
            omitted++;
        }
        slot++;
    }
    mapped = nullptr;
    // Building from the first parameter on puts the last one at the head, as in the caller's list.
    // With three optional parameters and only the third named, omitted is 2 and the list gets 1 +
    // 2 = 3 cells, two of them missing arguments.
    for (size_t i = 0; i < std::min(count + omitted, slot); i++)
        mapped = compiler.operands.NewArgumentCell(slots[i] ? slots[i] : compiler.operands.MissingArgument(),
                                                   mapped);
    return true;
}

// The weights rank the rules: being preferred (7000) counts more than a fitting result (1500) and
// the comparison option (2000) together. The sum may be negative.
int Overloads::ScoreForm(const ProcDescriptor& procedure, const OverloadQuery& query) const {
    int score = 0;
    if ((procedure.flags & procedureNeedsMark) && !query.memberMark) score -= 4000;
    if (procedure.flags & procedurePreferred) score += 7000;
    if (procedure.resultType == query.requested)
        score += 1500;
    else if (!query.requested && procedure.resultType != ORX_DATATYPE_VOID)
        score += 1000;
    if (procedure.flags & (procedureForBinary | procedureForText)) {
        bool comparesText = compiler.options.compare == OptionCompare::Text;
        // The form for the comparison in force gains 2000 and its counterpart loses 1, so a form
        // with neither flag ranks between them.
        score += procedure.flags & (comparesText ? procedureForText : procedureForBinary) ? 2000 : -1;
    }
    return score;
}

int Overloads::ScoreValue(ORX_DATATYPE given, ORX_DATATYPE wanted) const {
    constexpr ORX_DATATYPE passing = ORX_DATATYPE_BYVAL | ORX_DATATYPE_OPTIONAL | ORX_DATATYPE_RHS;
    given &= ~passing;
    wanted &= ~passing;
    if ((given | wanted) & ORX_DATATYPE_ARRAY) return given == wanted ? exactMatch : 0;
    if (isObjectType(given) && isObjectType(wanted)) {
        int steps = derivationSteps(compiler.instance, typeHandleOf(given), typeHandleOf(wanted));
        // Each step of derivation costs a point, so the nearest base class scores best: two steps
        // give 98.
        return steps < 0 ? 0 : exactMatch - steps;
    }
    int from = conversionClass(given), to = conversionClass(wanted);
    return from < 0 || to < 0 ? 0 : conversionScores[from][to];
}

// Arguments meet parameters from the last towards the first.
int Overloads::ScoreArguments(const ProcDescriptor& procedure, const ArgumentList* arguments,
                              ORX_DATATYPE valueType, bool& fullMatch) const {
    size_t given = 0, visible = 0;
    for (const ArgumentList* cell = arguments; cell; cell = cell->next) given += cell->item != nullptr;
    if (!given) arguments = nullptr;
    for (ORX_DATATYPE parameter : procedure.parameters) visible += takesArgument(parameter);
    size_t extra = given > visible ? given - visible : 0, unpaired = visible > given ? visible - given : 0;
    // The surplus arguments stand at the head of the list, so skipping them leaves the first ones
    // for the parameters.
    for (size_t i = 0; i < extra; i++) arguments = arguments->next;

    int score = 0;
    bool restIsOptional = true;
    for (size_t i = procedure.parameters.size(); i-- > 0;) {
        ORX_DATATYPE parameter = procedure.parameters[i];
        if (takesAssignedValue(parameter)) {
            score += ScoreValue(valueType, parameter);
        } else if (!takesArgument(parameter)) {
            continue;
        } else if (unpaired) {
            // With three parameters and one argument unpaired is 2: the last two parameters are
            // used up here, and the argument meets the first.
            unpaired--;
            restIsOptional &= (parameter & ORX_DATATYPE_OPTIONAL) != 0;
        } else {
            ORX_DATATYPE type = compiler.operands.ValueType(arguments->item->operand);
            bool leftOut = type == missingArgument && (parameter & ORX_DATATYPE_OPTIONAL);
            // An omitted optional argument costs nothing: it scores 100 like an exact match.
            score += leftOut ? exactMatch : ScoreValue(type, parameter);
            arguments = arguments->next;
        }
    }
    // The match is full by number, not by type: a String given to an Integer parameter scores 0
    // and still leaves it full. Surplus arguments are accepted only by variadic conventions.
    fullMatch = extra ? isVariadicConvention(procedure.convention) : restIsOptional;
    return fullMatch ? score + 10000 : score;
}

OverloadChoice Overloads::ChooseOverload(ProcDescriptor* first, const OverloadQuery& query,
                                         OverloadError& error) {
    bool anyNamed = false, positionalAfterNamed = false;
    for (const ArgumentList* cell = query.arguments; cell && cell->item; cell = cell->next) {
        // In f(a:=1, 2) the head is the unnamed 2 and a named cell follows it, which sets
        // positionalAfterNamed; in f(1, a:=2) the head itself is named.
        bool isNamed = cell->item->name[0];
        // The list runs from the last argument to the first.
        positionalAfterNamed |= isNamed && !anyNamed && cell != query.arguments;
        anyNamed |= isNamed;
    }
    OverloadChoice best;
    if (positionalAfterNamed) {
        error = {Message::NamedBeforeUnnamed, ""};
        return best;
    }
    for (ProcDescriptor* form = first; form; form = form->next.get()) {
        if (!CheckMemberAccess(*form, query, error)) continue;
        ArgumentList* arguments = query.arguments;
        if (anyNamed) {
            if (form->parameterNames.empty()) {
                error = {Message::NoNamedParameters, ""};
                continue;
            }
            if (!MapNamedArguments(query.arguments, *form, arguments, error)) continue;
        }
        bool fullMatch = false;
        int score = ScoreForm(*form, query) + ScoreArguments(*form, arguments, query.valueType, fullMatch);
        // Only a higher score replaces the best, so the earlier form wins a tie. The test for null
        // lets in a first form whose score is negative.
        if (!best.procedure || score > best.score) best = {form, score, fullMatch, arguments};
    }
    return best;
}

const ProcDescriptor* Overloads::FindExactOverload(const ProcDescriptor* first, const ProcDescriptor& like,
                                                   uint16_t invokeKind, ORX_DATATYPE assignedType) {
    auto visible = [](const ProcDescriptor& procedure) {
        std::vector<TypeCode> types;
        for (ORX_DATATYPE parameter : procedure.parameters)
            if (takesArgument(parameter)) types.push_back(typeCodeOf(parameter));
        return types;
    };
    for (const ProcDescriptor* form = first; form; form = form->next.get()) {
        if (form->invokeKind != invokeKind ||
            (form->flags & procedureNeedsMark) != (like.flags & procedureNeedsMark))
            continue;
        auto assigned = std::find_if(form->parameters.begin(), form->parameters.end(), takesAssignedValue);
        // Type codes alone are compared, so flags such as ByVal or the class of an object make no
        // difference. A form without a parameter for the assigned value cannot match.
        if (assigned != form->parameters.end() && typeCodeOf(*assigned) == typeCodeOf(assignedType) &&
            visible(*form) == visible(like))
            return form;
    }
    return nullptr;
}
