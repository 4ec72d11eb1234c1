#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"
#include "core/symbols/name_scopes.h"

// Type ... End Type. Members may have the names of reserved words, so every word but End is a name while one
// is read.

void beginRecordType(Parser& parser, const Operand& keyword, const Operand& name) {
    parser.CheckEnabled(keyword.keywordId);
    if (name.type) parser.errors.RaiseError(Message::VariableTypeConflict, name.name);
    parser.state.recordType =
        parser.recordTypes.BeginType(name.name, parser.instance.names->unitTypes, false);
}

// A member without a good type is a Variant, so that its uses are no errors too.
void addMember(Parser& parser, const Operand& name, ORX_DATATYPE type) {
    if (!type || type == ORX_DATATYPE_VOID) type = ORX_DATATYPE_VARIANT;
    parser.recordTypes.AddTypeMember(parser.state.recordType, name.name, type);
}

void endMemberName(Parser& parser, const Operand& name) {
    parser.words.SetSingleWordMode(false);
    if (!name.type) return;
    untypedMember(parser, name);
    parser.StartRecovery();
}

void memberCalledEnd(Parser& parser) {
    parser.words.SetSingleWordMode(false);
    parser.result.name = "end";
}

void untypedMember(Parser& parser, const Operand& name) {
    parser.errors.RaiseError(Message::MissingAsType);
    addMember(parser, name, 0);
}

// Blank lines and comments come here too.
void lineWithoutMember(Parser& parser) {
    int token = parser.lookahead;
    if (token != T_EOL && token != T_REM && token != T_EOF_MARK && !parser.errors.Failed())
        parser.errors.RaiseError(Message::MissingAsType);
}

void endRecordType(Parser& parser) {
    parser.recordTypes.EndType(parser.state.recordType);
    parser.words.SetSingleWordMode(false);
}
