#include "core/codes/types.h"
#include "compiler/rules/rule_actions.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

// Type names behind As.

void FixedStringType(orxParser& parser, const orxOperand& givenLength) {
    int32_t length = givenLength.number;
    if (length < 1) {
        if (parser.errors.lastErrorLine != parser.scanner.Line())
            parser.errors.RaiseError(Message::FixedStringTooShort);
        length = 1;
    }
    parser.result.type = orxMakeType(orxTypeCode::FixedString, uint16_t(length));
}

static ORX_DATATYPE ObjectType(ORX_DATATYPE classType) {
    return orxMakeType(orxTypeCode::Handle, orxTypeHandleOf(classType));
}

void NewType(orxParser& parser, const orxOperand& name) {
    ORX_DATATYPE type = parser.recordTypes.RecordTypeForNew(name.name);
    parser.result.type = type;
    if (orxTypeCodeOf(type) != orxTypeCode::Class)
        parser.errors.RaiseErrorOnce(Message::NotAClass, name.name);
    else if (!HasClassFlag(parser.instance, type, orxClassSupportsNew))
        parser.errors.RaiseErrorOnce(Message::ClassWithoutNew);
    else if (HasClassFlag(parser.instance, type, orxClassNewTakesArguments))
        parser.errors.RaiseErrorOnce(Message::NewNotSupportedInDim);
    else
        parser.result.type = ObjectType(type);
}

void NamedTypeOfVariable(orxParser& parser) {
    ORX_DATATYPE type = parser.result.type;
    if (orxTypeCodeOf(type) == orxTypeCode::Class &&
        HasClassFlag(parser.instance, type, orxClassTemporaryObjects))
        parser.result.type = ObjectType(type);
}

void InvalidType(orxParser& parser) {
    parser.errors.RaiseError(Message::InvalidType);
    parser.result.type = ORX_DATATYPE_VOID;
}
