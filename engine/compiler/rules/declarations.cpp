/*
 * Turns declaring statements into calls of parser.declarations. The keyword rules run first and
 * leave the storage and scope there; the rules for the names that follow read them. Bounds are
 * collected as a linked list and handed over with the variable.
 */
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Dim, Static, Global, DEFtype and Const.

void newBounds(Parser& parser, ORX_BOUNDS* pair, BoundsList* earlier) {
    // The new pair is linked to the earlier ones, so the list starts with the dimension read last.
    parser.result.item = parser.arena.New<BoundsList>(pair, earlier);
}

void boundPair(Parser& parser, int32_t lower, int32_t upper) {
    parser.result.item = parser.declarations.BoundPair(int16_t(lower), int16_t(upper));
}

void endBounds(Parser& parser, const Operand& bounds) {
    parser.result.item = bounds.item;
    // Bounds may have used the default lower bound, so from here on the base counts as fixed.
    parser.options.baseFixed = true;
}

void endDim(Parser& parser) {
    // Only what a Static statement set is undone. Any other storage was chosen elsewhere and has
    // to outlast the statement.
    if (parser.declarations.localStorage == LocalStorage::StaticStatement)
        parser.declarations.localStorage = LocalStorage::Automatic;
}

void staticVariables(Parser& parser, const Operand& keyword) {
    parser.CheckEnabled(keyword.keywordId);
    // Changes only the automatic case, so that endDim can tell its own setting from one that was
    // there before.
    if (parser.declarations.localStorage == LocalStorage::Automatic)
        parser.declarations.localStorage = LocalStorage::StaticStatement;
}

void declareIn(Parser& parser, const Operand& keyword, StorageKind scope) {
    parser.CheckEnabled(keyword.keywordId);
    parser.declarations.scope = scope;
}

void dimVariable(Parser& parser, const Operand& name, const Operand& bounds, const Operand& declaredType) {
    ORX_DATATYPE type = declaredType.type;
    if (type == ORX_DATATYPE_VOID) type = 0;  // the type's error is reported
    // Records take a road of their own, which isn't given localStorage; the false says that the
    // type isn't meant as a dialog.
    if (type & ORX_DATATYPE_STRUCTURE)
        parser.declarations.DeclareTypedVariable(name.name, name.type, type, false,
                                                 bounds.Item<BoundsList>());
    else
        parser.declarations.DeclareVariable(name.name, name.type, type, bounds.Item<BoundsList>(),
                                            parser.declarations.localStorage);
}

void dimDialog(Parser& parser, const Operand& name, const Operand& bounds, const Operand& type) {
    if (type.type & ORX_DATATYPE_STRUCTURE)
        parser.declarations.DeclareTypedVariable(name.name, name.type, type.type, true,
                                                 bounds.Item<BoundsList>());
    else
        parser.errors.RaiseError(Message::NotADialog, name.name);
}

void defaultType(Parser& parser, const Operand& keyword, ORX_DATATYPE type) {
    parser.CheckEnabled(keyword.keywordId);
    parser.result.type = type;
}

void defaultTypeLetter(Parser& parser, const Operand& letter) {
    // The cast keeps characters above 127 positive, so 0xE4 gives 228 even where char is signed.
    // For a longer name the first character still counts, after the error.
    parser.result.number = uint8_t(letter.name[0]);
    if (letter.name[1]) parser.errors.RaiseError(Message::DefaultTypeNeedsLetter, letter.name);
}

void declareConstant(Parser& parser, const Operand& name, ORX_DATATYPE type, Operand& value) {
    parser.declarations.DeclareConstant(name.name, parser.declarations.scope, type, value);
}

void declareTypedConstant(Parser& parser, const Operand& name, const Operand& declaredType, Operand& value) {
    ORX_DATATYPE suffix = name.type, type = declaredType.type;
    // A suffix may only repeat the declared type: a% As Integer passes, a% As Long is an error.
    // Fixed-length strings are refused too. The constant is declared in either case, so later uses
    // find its name.
    if ((suffix && suffix != type) || typeCodeOf(type) == TypeCode::FixedString)
        parser.errors.RaiseError(Message::ConstSyntaxError);
    declareConstant(parser, name, type, value);
}
