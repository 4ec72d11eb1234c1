#include <string_view>

#include "designeragent/check/check_run.h"
#include "outside/mavik/data/sql_check.h"
#include "outside/mavik/universe/sql_tables.h"

using namespace mavik;

namespace {

void Add(Finding& group, ElementReference element, const std::string& name, const std::string& fault) {
    if (!fault.empty()) group.children.push_back({.text = name + ": " + fault, .element = element});
}

const char* NameOf(ColumnType type) {
    switch (type) {
        case ColumnType::number: return "a number";
        case ColumnType::date: return "a date";
        case ColumnType::time: return "a time";
        default: return "a text";
    }
}

// Drivers describe the types of expressions wrongly, so only a plain column has a certain one: its own.
std::string TypeFault(const Universe& universe, const ObjectValues& object) {
    std::vector<SqlPiece> pieces = cutSql(object.select);
    if (pieces.size() != 1 || pieces[0].kind != SqlPiece::Kind::name) return "";
    const Table* table = findTableIn(universe, pieces[0]);
    const TableColumn* column = table ? universe.FindColumn(*table, pieces[0].parts.back()) : nullptr;
    if (!column || column->type == ColumnType::other ||
        NameOf(column->type) == std::string_view(NameOf(object.type)))
        return "";
    return std::string("its column is ") + NameOf(column->type) + ", not " + NameOf(object.type);
}

}  // namespace

std::size_t checkObjects(const CheckRun& run, Finding& group) {
    const Universe& universe = run.universe;
    for (ElementId classId : universe.ClassesInOrder()) {
        const ClassValues& owner = **universe.Classes().Find(classId);
        for (ElementId id : owner.objects) {
            const ObjectValues& object = **universe.Objects().Find(id);
            run.Begin("Checking " + object.name);
            std::string fault = faultOf(universe, run.connection, object);
            if (fault.empty() && run.isThorough) fault = TypeFault(universe, object);
            Add(group, {ElementKind::object, id}, owner.name + '/' + object.name, fault);
        }
    }
    return group.children.size();
}

std::size_t checkJoins(const CheckRun& run, Finding& group) {
    for (const Join* join : run.universe.Joins()) {
        run.Begin("Checking " + (*join)->text);
        Add(group, {ElementKind::join, join->Id()}, (*join)->text,
            faultOf(run.universe, run.connection, **join));
    }
    return group.children.size();
}

std::size_t checkConditions(const CheckRun& run, Finding& group) {
    for (const PredefinedCondition* condition : run.universe.Conditions()) {
        run.Begin("Checking " + (*condition)->name);
        Add(group, {ElementKind::condition, condition->Id()}, (*condition)->name,
            faultOf(run.universe, run.connection, **condition));
    }
    return group.children.size();
}
