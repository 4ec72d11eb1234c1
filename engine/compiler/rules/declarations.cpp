#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Dim, Static, Global, DEFtype and Const.

void NewBounds(orxParser& parser, ORX_BOUNDS* pair, orxBoundsList* earlier) {
    parser.result.item = parser.arena.New<orxBoundsList>(pair, earlier);
}

void BoundPair(orxParser& parser, int32_t lower, int32_t upper) {
    parser.result.item = parser.declarations.BoundPair(int16_t(lower), int16_t(upper));
}

void EndBounds(orxParser& parser, const orxOperand& bounds) {
    parser.result.item = bounds.item;
    parser.options.baseFixed = true;
}

void EndDim(orxParser& parser) {
    if (parser.declarations.localStorage == orxLocalStorage::StaticStatement)
        parser.declarations.localStorage = orxLocalStorage::Automatic;
}

void StaticVariables(orxParser& parser, const orxOperand& keyword) {
    parser.CheckEnabled(keyword.keywordId);
    if (parser.declarations.localStorage == orxLocalStorage::Automatic)
        parser.declarations.localStorage = orxLocalStorage::StaticStatement;
}

void DeclareIn(orxParser& parser, const orxOperand& keyword, orxStorageKind scope) {
    parser.CheckEnabled(keyword.keywordId);
    parser.declarations.scope = scope;
}

void DimVariable(orxParser& parser, const orxOperand& name, const orxOperand& bounds,
                 const orxOperand& declaredType) {
    ORX_DATATYPE type = declaredType.type;
    if (type == ORX_DATATYPE_VOID) type = 0;  // the type's error is reported
    if (type & ORX_DATATYPE_STRUCTURE)
        parser.declarations.DeclareTypedVariable(name.name, name.type, type, false,
                                                 bounds.Item<orxBoundsList>());
    else
        parser.declarations.DeclareVariable(name.name, name.type, type, bounds.Item<orxBoundsList>(),
                                            parser.declarations.localStorage);
}

void DimDialog(orxParser& parser, const orxOperand& name, const orxOperand& bounds, const orxOperand& type) {
    if (type.type & ORX_DATATYPE_STRUCTURE)
        parser.declarations.DeclareTypedVariable(name.name, name.type, type.type, true,
                                                 bounds.Item<orxBoundsList>());
    else
        parser.errors.RaiseError(Message::NotADialog, name.name);
}

void DefaultType(orxParser& parser, const orxOperand& keyword, ORX_DATATYPE type) {
    parser.CheckEnabled(keyword.keywordId);
    parser.result.type = type;
}

void DefaultTypeLetter(orxParser& parser, const orxOperand& letter) {
    parser.result.number = uint8_t(letter.name[0]);
    if (letter.name[1]) parser.errors.RaiseError(Message::DefaultTypeNeedsLetter, letter.name);
}

void DeclareConstant(orxParser& parser, const orxOperand& name, ORX_DATATYPE type, orxOperand& value) {
    parser.declarations.DeclareConstant(name.name, parser.declarations.scope, type, value);
}

void DeclareTypedConstant(orxParser& parser, const orxOperand& name, const orxOperand& declaredType,
                          orxOperand& value) {
    ORX_DATATYPE suffix = name.type, type = declaredType.type;
    if ((suffix && suffix != type) || orxTypeCodeOf(type) == orxTypeCode::FixedString)
        parser.errors.RaiseError(Message::ConstSyntaxError);
    DeclareConstant(parser, name, type, value);
}
