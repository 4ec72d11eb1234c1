#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Dim, Static, Global, DEFtype and Const.

static orxBoundsList* Bounds(orxParser& parser, int k) {
    return parser.Value(k).Item<orxBoundsList>();
}

static void NewBounds(orxParser& parser, ORX_BOUNDS* pair, orxBoundsList* earlier) {
    parser.result.item = parser.arena.New<orxBoundsList>(pair, earlier);
}

static void UpperBound(orxParser& parser) {
    parser.result.item = parser.declarations.BoundPair(parser.options.base, int16_t(parser.Value(1).number));
}

static void BothBounds(orxParser& parser) {
    parser.result.item =
        parser.declarations.BoundPair(int16_t(parser.Value(1).number), int16_t(parser.Value(3).number));
}

static void EndBounds(orxParser& parser) {
    parser.result.item = Bounds(parser, 3);
    parser.options.baseFixed = true;
}

static void EndDim(orxParser& parser) {
    if (parser.declarations.localStorage == orxLocalStorage::StaticStatement)
        parser.declarations.localStorage = orxLocalStorage::Automatic;
}

static void StaticKeyword(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    if (parser.declarations.localStorage == orxLocalStorage::Automatic)
        parser.declarations.localStorage = orxLocalStorage::StaticStatement;
}

template <orxStorageKind scope>
static void ScopeKeyword(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.declarations.scope = scope;
}

static void GlobalConst(orxParser& parser) {
    ScopeKeyword<orxStorageKind::Global>(parser);
    parser.CheckEnabled(parser.Value(2).keywordId);
}

static void DimItem(orxParser& parser) {
    const orxOperand& name = parser.Value(1);
    ORX_DATATYPE type = parser.Value(3).type;
    if (type == ORX_DATATYPE_VOID) type = 0;  // the type's error is reported
    if (type & ORX_DATATYPE_STRUCTURE)
        parser.declarations.DeclareTypedVariable(name.name, name.type, type, false, Bounds(parser, 2));
    else
        parser.declarations.DeclareVariable(name.name, name.type, type, Bounds(parser, 2),
                                            parser.declarations.localStorage);
}

static void DimDialog(orxParser& parser) {
    const orxOperand& name = parser.Value(1);
    ORX_DATATYPE type = parser.Value(4).type;
    if (type & ORX_DATATYPE_STRUCTURE)
        parser.declarations.DeclareTypedVariable(name.name, name.type, type, true, Bounds(parser, 2));
    else
        parser.errors.RaiseError(-2251, name.name);
}

template <ORX_DATATYPE type>
static void DefaultTypeKeyword(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.result.type = type;
}

static void Letter(orxParser& parser) {
    const char* name = parser.Value(1).name;
    parser.result.number = uint8_t(name[0]);
    if (name[1]) parser.errors.RaiseError(-2403, name);
}

static void LetterRange(orxParser& parser) {
    parser.declarations.DefTypeRange(parser.state.defaultType, parser.Value(1).number,
                                     parser.Value(3).number);
}

static void Constant(orxParser& parser, ORX_DATATYPE type, int valueAt) {
    const orxOperand& name = parser.Value(1);
    parser.declarations.DeclareConstant(name.name, parser.declarations.scope, type, parser.Value(valueAt));
}

static void TypedConstant(orxParser& parser) {
    ORX_DATATYPE suffix = parser.Value(1).type, type = parser.Value(3).type;
    if ((suffix && suffix != type) || orxTypeCodeOf(type) == orxTypeCode::FixedString)
        parser.errors.RaiseError(-2424);
    Constant(parser, type, 5);
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {64,
     [](orxParser& parser) {
         parser.declarations.DefTypeRange(parser.state.defaultType, parser.Value(1).number);
     }},
    {65, EndDim},
    {66, [](orxParser& parser) { parser.CheckEnabled(parser.Value(1).keywordId); }},
    {67, ScopeKeyword<orxStorageKind::Global>},
    {68, [](orxParser& parser) { parser.state.constantError = -2363; }},
    {70, UpperBound},
    {306, [](orxParser&) {}},
    {307, BothBounds},
    {308, [](orxParser& parser) { NewBounds(parser, parser.Value(1).Item<ORX_BOUNDS>(), nullptr); }},
    {309,
     [](orxParser& parser) { NewBounds(parser, parser.Value(3).Item<ORX_BOUNDS>(), Bounds(parser, 1)); }},
    {310, [](orxParser& parser) { NewBounds(parser, nullptr, nullptr); }},
    {311, EndBounds},
    {312, [](orxParser&) {}},
    {313, [](orxParser& parser) { parser.errors.RaiseErrorOnce(-2408, parser.scanner.TokenText()); }},
    {314, DimDialog},
    {315, DimItem},
    {316, ScopeKeyword<orxStorageKind::Module>},
    {317, Report<-2116>},
    {318, StaticKeyword},
    {319, Letter},
    {320, LetterRange},
    {321, DefaultTypeKeyword<ORX_DATATYPE_VARIANT>},
    {322, DefaultTypeKeyword<ORX_DATATYPE_STRING>},
    {323, DefaultTypeKeyword<ORX_DATATYPE_SINGLE>},
    {324, DefaultTypeKeyword<ORX_DATATYPE_LONG>},
    {325, DefaultTypeKeyword<ORX_DATATYPE_CURRENCY>},
    {326, DefaultTypeKeyword<ORX_DATATYPE_INTEGER>},
    {327, DefaultTypeKeyword<ORX_DATATYPE_DOUBLE>},
    {328, [](orxParser& parser) { parser.state.defaultType = parser.Value(0).type; }},
    {329, [](orxParser&) {}},
    {330, ScopeKeyword<orxStorageKind::Module>},
    {331, GlobalConst},
    {332, TypedConstant},
    {333, [](orxParser& parser) { Constant(parser, parser.Value(1).type, 3); }},
    {334, Report<-2424>},
    {335, Report<-2424>},
    {554, [](orxParser& parser) { parser.CheckEnabled(parser.Value(1).keywordId); }},
};
