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

static void EndMemberName(orxParser& parser) {
    ReadWords(parser);
    if (!parser.Value(0).type) return;
    parser.errors.RaiseError(-2287);
    parser.StartRecovery();
}

static void MemberCalledEnd(orxParser& parser) {
    ReadWords(parser);
    parser.result.name = "end";
}

static void AddMember(orxParser& parser) {
    parser.recordTypes.AddTypeMember(parser.state.recordType, parser.Value(1).name, parser.Value(2).type);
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
    {618, Report<-2287>}, {619, AddMember},     {620, ReadNames}, {621, ReadNames},     {622, Report<-2306>},
    {623, ReadWords},     {624, Report<-2103>}, {625, End},       {626, Report<-2102>},
};
