/*
 * Checks the SQL of objects, joins and conditions with faultOf, which gets the universe and the
 * connection. Each function announces an element through Begin, where the user can stop the run,
 * and passes the fault to add, which drops an empty one. The size of the group is then the number
 * of findings, provided that the group was empty at the start.
 */
#include "designeragent/check/check_run.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/totals.h"

using namespace reporting;

namespace {

std::string typeFault(const CheckRun& run, const ObjectValues& object) try {
    return typeFaultOf(run.universe, run.connection, object);
} catch (const ConnectionLost&) {
    // A lost connection is passed on to the caller, as it says nothing about the type of this
    // object.
    throw;
} catch (const DatabaseError&) {
    return "";  // the type of a text is unknown if it fails only when it runs
}

void add(IntegrityResultItem& group, ElementReference element, const std::string& name,
         const std::string& fault) {
    if (!fault.empty()) group.children.push_back({.text = name + ": " + fault, .element = element});
}

}  // namespace

std::size_t checkObjects(const CheckRun& run, IntegrityResultItem& group) {
    const Universe& universe = run.universe;
    // Goes through the classes in their order and through the objects of each, so the findings
    // follow the tree of the universe.
    for (ElementId classId : universe.ClassesInOrder()) {
        const ClassValues& owner = **universe.Classes().Find(classId);
        for (ElementId id : owner.objects) {
            const ObjectValues& object = **universe.Objects().Find(id);
            run.Begin("Checking " + object.name);
            std::string fault = faultOf(universe, run.connection, object);
            // The thorough tests run one after another while no fault is known, so an object gets
            // at most one finding, and a faulty SQL text isn't tested for its type.
            if (fault.empty() && run.isThorough) fault = typeFault(run, object);
            bool isMeasure = object.qualification == Qualification::measure;
            // The two tests on totals complement each other: this one is for objects that aren't
            // measures, the next one for measures.
            if (fault.empty() && run.isThorough && !isMeasure && computesTotals(universe, object.select))
                fault = "it computes totals, but isn't a measure";
            if (fault.empty() && run.isThorough && isMeasure && isOfEachRow(universe, object.select))
                fault = "it is a measure, but computes no total, such as sum(sale.amount)";
            // The class is named as well, since objects in different classes can share a name.
            add(group, {ElementKind::object, id}, owner.name + '/' + object.name, fault);
        }
    }
    return group.children.size();
}

std::size_t checkJoins(const CheckRun& run, IntegrityResultItem& group) {
    for (const Join* join : run.universe.Joins()) {
        run.Begin("Checking " + (*join)->text);
        add(group, {ElementKind::join, join->Id()}, (*join)->text,
            faultOf(run.universe, run.connection, **join));
    }
    return group.children.size();
}

std::size_t checkConditions(const CheckRun& run, IntegrityResultItem& group) {
    for (const PredefinedCondition* condition : run.universe.Conditions()) {
        run.Begin("Checking " + (*condition)->name);
        add(group, {ElementKind::condition, condition->Id()}, (*condition)->name,
            faultOf(run.universe, run.connection, **condition));
    }
    return group.children.size();
}
