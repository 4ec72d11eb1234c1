#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/symbols/name_scopes.h"

// Type ... End Type. Members may have the names of reserved words, so every word but End is a name while one
// is read.

static void ReadNames(orxParser& parser) {
    parser.words.SetSingleWordMode(true);
}

static void ReadWords(orxParser& parser) {
    parser.words.SetSingleWordMode(false);
}

static void Begin(orxParser& parser) {
    parser.CheckEnabled(parser.Value(0).keywordId);
    const orxOperand& name = parser.Value(1);
    if (name.type) parser.errors.RaiseError(-2109, name.name);
    parser.state.recordType =
        parser.recordTypes.BeginType(name.name, parser.instance.names->unitTypes, false);
}

// A member without a good type is a Variant, so that its uses are no errors too.
static void AddMember(orxParser& parser, const char* name, ORX_DATATYPE type) {
    if (!type || type == ORX_DATATYPE_VOID) type = ORX_DATATYPE_VARIANT;
    parser.recordTypes.AddTypeMember(parser.state.recordType, name, type);
}

static void EndMemberName(orxParser& parser) {
    ReadWords(parser);
    if (!parser.Value(0).type) return;
    parser.errors.RaiseError(-2287);
    AddMember(parser, parser.Value(0).name, 0);
    parser.StartRecovery();
}

static void MemberCalledEnd(orxParser& parser) {
    ReadWords(parser);
    parser.result.name = "end";
}

static void TypedMember(orxParser& parser) {
    AddMember(parser, parser.Value(1).name, parser.Value(2).type);
}

static void UntypedMember(orxParser& parser) {
    parser.errors.RaiseError(-2287);
    AddMember(parser, parser.Value(1).name, 0);
}

// Blank lines and comments come here too.
static void NoMember(orxParser& parser) {
    int token = parser.lookahead;
    if (token != T_EOL && token != T_REM && token != T_EOF_MARK) parser.errors.RaiseErrorOnce(-2287);
}

static void End(orxParser& parser) {
    parser.recordTypes.EndType(parser.state.recordType);
    ReadWords(parser);
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {2, NoMember},        {3, MemberCalledEnd}, {593, ReadWords}, {616, EndMemberName}, {617, Begin},
    {618, UntypedMember}, {619, TypedMember},   {620, ReadNames}, {621, ReadNames},     {622, Report<-2306>},
    {623, ReadWords},     {624, Report<-2103>}, {625, End},       {626, Report<-2102>},
};
