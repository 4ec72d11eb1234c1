/*
 * Maps data members of the universe's value types to text names, so that generic code can walk a
 * value member by member. Each fieldsOf specialization is a constexpr tuple of Field entries that
 * pair a name with a pointer to a member, and the overloads of largest and smallest give bounds
 * for the enums. A specialization has to be declared before fieldsOf is first used for its type,
 * so code that walks these types must include this header before that use. A member that is
 * missing from its tuple stays unseen by such code.
 */
#pragma once

#include <tuple>

#include "reporting/universe/business_elements.h"
#include "reporting/universe/fields_text.h"
#include "reporting/universe/format_fields.h"
#include "reporting/universe/structure_elements.h"
#include "reporting/universe/universe_definition.h"

// The names under which values stand in files, on the clipboard and in the output of universe-text. A name
// never changes its meaning; a field that a file lacks keeps its default.
namespace reporting {

// The argument's value is ignored: its type alone picks the overload, so generic code can pass
// whatever value of the enum it has at hand. When an enumerator with a higher value is added, the
// function for its enum has to return that one, or the new value lies above the stated bound.
constexpr ColumnType largest(ColumnType) {
    return ColumnType::time;
}
constexpr LetterCase largest(LetterCase) {
    return LetterCase::lower;
}
constexpr ColumnKey largest(ColumnKey) {
    return ColumnKey::foreign;
}
// ColumnKey states a lower bound as well, so its range runs from notRead to foreign, and both ends
// have to follow the enum when it changes.
constexpr ColumnKey smallest(ColumnKey) {
    return ColumnKey::notRead;
}
constexpr TableRows largest(TableRows) {
    return TableRows::allColumns;
}
constexpr Cardinality largest(Cardinality) {
    return Cardinality::manyToMany;
}
constexpr Qualification largest(Qualification) {
    return Qualification::measure;
}
constexpr Period largest(Period) {
    return Period::month;
}
// The upper end is none, so an aggregate added behind it would lie outside the range until this
// function returns it.
constexpr Aggregate largest(Aggregate) {
    return Aggregate::none;
}

template <>
inline constexpr auto fieldsOf<GridPoint> = std::tuple(Field{"x", &GridPoint::x}, Field{"y", &GridPoint::y});

template <>
inline constexpr auto fieldsOf<TableColumn> = std::tuple(Field{"name", &TableColumn::name},
                                                         Field{"type", &TableColumn::type},
                                                         Field{"key", &TableColumn::key},
                                                         Field{"isPrimaryToo", &TableColumn::isPrimaryToo});

// aliasOf, incompatibleObjects and incompatibleConditions hold element ids, so they mean something
// only together with the elements that have these ids. A new member with ids also needs a visit in
// visitReferences, or removing, pasting and linking would leave its old ids in place.
template <>
inline constexpr auto fieldsOf<TableValues> =
    std::tuple(Field{"name", &TableValues::name}, Field{"aliasOf", &TableValues::aliasOf},
               Field{"columns", &TableValues::columns}, Field{"rowCount", &TableValues::rowCount},
               Field{"incompatibleObjects", &TableValues::incompatibleObjects},
               Field{"incompatibleConditions", &TableValues::incompatibleConditions},
               Field{"place", &TableValues::place}, Field{"rows", &TableValues::rows},
               Field{"shownRows", &TableValues::shownRows}, Field{"firstRow", &TableValues::firstRow});

// Of these two, only table is an element id that mapReferences rewrites; it leaves columns as they
// are.
template <>
inline constexpr auto fieldsOf<JoinEnd> = std::tuple(Field{"table", &JoinEnd::table},
                                                     Field{"columns", &JoinEnd::columns});

// A join has its tables inside ends, where visitReferences goes over the ends one by one.
// optionalEnd passes a third argument to Field, which has to stay with the entry when it is moved
// or rewritten.
template <>
inline constexpr auto fieldsOf<JoinValues> = std::tuple(
    Field{"text", &JoinValues::text}, Field{"ends", &JoinValues::ends},
    Field{"cardinality", &JoinValues::cardinality}, Field{"optionalEnd", &JoinValues::optionalEnd, 2},
    Field{"isDotted", &JoinValues::isDotted}, Field{"handle", &JoinValues::handle},
    Field{"elbows", &JoinValues::elbows}, Field{"leavesLeft", &JoinValues::leavesLeft});

template <>
inline constexpr auto fieldsOf<ContextValues> = std::tuple(Field{"name", &ContextValues::name},
                                                           Field{"description", &ContextValues::description},
                                                           Field{"joins", &ContextValues::joins});

template <>
inline constexpr auto fieldsOf<NoteValues> = std::tuple(Field{"text", &NoteValues::text},
                                                        Field{"place", &NoteValues::place});

// Containment is held from both sides: a class lists its objects, conditions and subclasses, while
// these name their class or parent. A change on one side has to be matched on the other. For
// example, object 5 in class 2 stands in the objects of class 2 and has 2 as its classId.
template <>
inline constexpr auto fieldsOf<ClassValues> = std::tuple(Field{"name", &ClassValues::name},
                                                         Field{"description", &ClassValues::description},
                                                         Field{"isHidden", &ClassValues::isHidden},
                                                         Field{"parent", &ClassValues::parent},
                                                         Field{"objects", &ClassValues::objects},
                                                         Field{"conditions", &ClassValues::conditions},
                                                         Field{"subclasses", &ClassValues::subclasses});

template <>
inline constexpr auto fieldsOf<ListOfValues> = std::tuple(Field{"exists", &ListOfValues::exists},
                                                          Field{"name", &ListOfValues::name},
                                                          Field{"sql", &ListOfValues::sql},
                                                          Field{"options", &ListOfValues::options});

// The member classId is stored as "class". detailOf and qualification belong together: when
// mapReferences turns the detailOf of a detail into 0, it also makes the object a dimension, so
// that no detail is left without the object it describes.
template <>
inline constexpr auto fieldsOf<ObjectValues> =
    std::tuple(Field{"name", &ObjectValues::name}, Field{"description", &ObjectValues::description},
               Field{"isHidden", &ObjectValues::isHidden}, Field{"class", &ObjectValues::classId},
               Field{"select", &ObjectValues::select}, Field{"where", &ObjectValues::where},
               Field{"type", &ObjectValues::type}, Field{"isTypeChosen", &ObjectValues::isTypeChosen},
               Field{"qualification", &ObjectValues::qualification},
               Field{"detailOf", &ObjectValues::detailOf}, Field{"aggregate", &ObjectValues::aggregate},
               Field{"tables", &ObjectValues::tables}, Field{"securityLevel", &ObjectValues::securityLevel},
               Field{"uses", &ObjectValues::uses}, Field{"databaseFormat", &ObjectValues::databaseFormat},
               Field{"format", &ObjectValues::format}, Field{"values", &ObjectValues::values},
               Field{"derivedFrom", &ObjectValues::derivedFrom}, Field{"period", &ObjectValues::period});

// ElementList builds its name key from classId and the name in lower case, so equal names in
// different classes stay apart: Sales in class 2 has the key 2:sales.
template <>
inline constexpr auto fieldsOf<ConditionValues> =
    std::tuple(Field{"name", &ConditionValues::name}, Field{"description", &ConditionValues::description},
               Field{"isHidden", &ConditionValues::isHidden}, Field{"class", &ConditionValues::classId},
               Field{"where", &ConditionValues::where}, Field{"tables", &ConditionValues::tables});

template <>
inline constexpr auto fieldsOf<HierarchyValues> = std::tuple(Field{"name", &HierarchyValues::name},
                                                             Field{"objects", &HierarchyValues::objects});

template <>
inline constexpr auto fieldsOf<QueryControl> = std::tuple(Field{"isOn", &QueryControl::isOn},
                                                          Field{"value", &QueryControl::value});

template <>
inline constexpr auto fieldsOf<LinkedUniverse> =
    std::tuple(Field{"number", &LinkedUniverse::number}, Field{"name", &LinkedUniverse::name},
               Field{"description", &LinkedUniverse::description}, Field{"file", &LinkedUniverse::file},
               Field{"origin", &LinkedUniverse::origin}, Field{"broughtBy", &LinkedUniverse::broughtBy});

// The member quote is stored as "mark". The member can be renamed freely, but with another string
// here a file that has "mark" would no longer fill it.
template <>
inline constexpr auto fieldsOf<SqlNames> = std::tuple(Field{"mark", &SqlNames::quote},
                                                      Field{"unquoted", &SqlNames::unquoted},
                                                      Field{"areTablesCaseSensitive",
                                                            &SqlNames::areTablesCaseSensitive});

// classes holds the ids of classes and not the classes themselves, and mapReferences drops those
// that it maps to 0.
template <>
inline constexpr auto fieldsOf<UniverseDefinition> = std::tuple(
    Field{"name", &UniverseDefinition::name}, Field{"description", &UniverseDefinition::description},
    Field{"comments", &UniverseDefinition::comments},
    Field{"connectionName", &UniverseDefinition::connectionName},
    Field{"connectionText", &UniverseDefinition::connectionText},
    Field{"connectionParameters", &UniverseDefinition::connectionParameters},
    Field{"controls", &UniverseDefinition::controls}, Field{"sqlOptions", &UniverseDefinition::sqlOptions},
    Field{"tableStrategy", &UniverseDefinition::tableStrategy},
    Field{"joinStrategy", &UniverseDefinition::joinStrategy},
    Field{"objectStrategy", &UniverseDefinition::objectStrategy},
    Field{"hasCaseSensitiveNames", &UniverseDefinition::hasCaseSensitiveNames},
    Field{"sqlNames", &UniverseDefinition::sqlNames},
    Field{"readPassword", &UniverseDefinition::readPassword},
    Field{"writePassword", &UniverseDefinition::writePassword}, Field{"links", &UniverseDefinition::links},
    Field{"pageSetup", &UniverseDefinition::pageSetup},
    Field{"usesHierarchies", &UniverseDefinition::usesHierarchies},
    Field{"classes", &UniverseDefinition::classes});

// These values aren't in the tuple of UniverseDefinition, so code that walks a definition doesn't
// meet them and has to handle the revision separately.
template <>
inline constexpr auto fieldsOf<UniverseRevision> = std::tuple(
    Field{"created", &UniverseRevision::created}, Field{"createdBy", &UniverseRevision::createdBy},
    Field{"modified", &UniverseRevision::modified}, Field{"modifiedBy", &UniverseRevision::modifiedBy},
    Field{"number", &UniverseRevision::number});

}  // namespace reporting
