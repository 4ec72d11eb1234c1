/*
 * Works out the type that a declaration gets from the words behind As and leaves it in
 * parser.result.type. Errors are reported on the way, but a type is left in each case, so the
 * declaration can go on.
 */
#include "core/codes/types.h"
#include "compiler/rules/rule_actions.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

// Type names behind As.

void fixedStringType(Parser& parser, const Operand& givenLength) {
    int32_t length = givenLength.number;
    if (length < 1) {
        // A line that has an error already gets no second one for its length.
        if (parser.errors.lastErrorLine != parser.scanner.LinesRead())
            parser.errors.RaiseError(Message::FixedStringTooShort);
        // Lengths such as 0 or -5 go on as 1, so the variable is still a fixed string.
        length = 1;
    }
    parser.result.type = makeType(TypeCode::FixedString, uint16_t(length));
}

static ORX_DATATYPE objectType(ORX_DATATYPE classType) {
    return makeType(TypeCode::Handle, typeHandleOf(classType));
}

void newType(Parser& parser, const Operand& name) {
    ORX_DATATYPE type = parser.recordTypes.RecordTypeForNew(name.name);
    parser.result.type = type;
    // The class flags are asked for only once the type is known to be a class.
    if (typeCodeOf(type) != TypeCode::Class)
        parser.errors.RaiseErrorOnce(Message::NotAClass, name.name);
    else if (!hasClassFlag(parser.instance, type, classSupportsNew))
        parser.errors.RaiseErrorOnce(Message::ClassWithoutNew);
    else if (hasClassFlag(parser.instance, type, classNewTakesArguments))
        parser.errors.RaiseErrorOnce(Message::NewNotSupportedInDim);
    else
        parser.result.type = objectType(type);
}

void namedTypeOfVariable(Parser& parser) {
    ORX_DATATYPE type = parser.result.type;
    if (typeCodeOf(type) == TypeCode::Class && hasClassFlag(parser.instance, type, classTemporaryObjects))
        parser.result.type = objectType(type);
}

void invalidType(Parser& parser) {
    parser.errors.RaiseError(Message::InvalidType);
    parser.result.type = ORX_DATATYPE_VOID;
}
