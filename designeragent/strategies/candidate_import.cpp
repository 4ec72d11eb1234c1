/*
 * Finds the tables that chosen candidates need and adds the candidates to a universe as classes,
 * objects and conditions. The tables come first: missingTablesOf lists those to insert, and
 * importCandidates then relies on them. One Import handles all candidates of a call in their
 * order, so that a class made for one is found again for the next. Its result collects what was
 * added and which class names were taken already.
 */
#include "designeragent/strategies/candidate_import.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/items/select_text.h"
#include "platform/unicode_case.h"
#include "reporting/databases/types/object_type.h"
#include "reporting/universe/names.h"

using namespace reporting;

// ---- Tables

std::vector<TableToInsert> missingTablesOf(const std::vector<ChosenCandidate>& chosen,
                                           const Universe& universe, Connection& connection) {
    // A set, so a table that several candidates use is inserted once.
    std::set<std::string> missing;
    for (const ChosenCandidate& one : chosen) {
        if (!universe.FindTable(one.candidate.table)) missing.insert(one.candidate.table);
    }
    if (missing.empty()) return {};
    // The database's contents are read after the early return, so nothing is read when no table is
    // missing.
    DatabaseContents contents(universe, connection);
    std::unordered_map<std::string, const CatalogueTable*> byName;
    // Names are compared in lower case, as a candidate may write a table differently from the
    // database. Of names that differ in case alone, the first one stays, since emplace doesn't
    // replace.
    for (const CatalogueTable& table : contents.tables)
        byName.emplace(platform::toLowerUnicode(contents.NameOf(table)), &table);
    std::vector<TableToInsert> tables;
    for (const std::string& name : missing) {
        auto known = byName.find(platform::toLowerUnicode(name));
        if (known == byName.end()) throw DatabaseError("The database has no table " + name + '.');
        // The name is spelled as the contents have it, not as the candidate does.
        tables.push_back({.name = contents.NameOf(*known->second),
                          .columns = contents.ColumnsOf(*known->second, connection)});
    }
    return tables;
}

// ---- Classes with their items

ElementId classToFill(const Universe& universe, ElementReference item) {
    ElementId id = 0;
    // A class stands for itself, an object or condition for the class that holds it. An item that
    // isn't found leaves the id 0.
    if (item.kind == ElementKind::classKind) {
        id = item.id;
    } else if (item.kind == ElementKind::object) {
        if (const Object* object = universe.Objects().Find(item.id)) id = (*object)->classId;
    } else if (item.kind == ElementKind::condition) {
        if (const PredefinedCondition* condition = universe.Conditions().Find(item.id))
            id = (*condition)->classId;
    }
    return isOwnElement(id) ? id : 0;
}

namespace {

class Import {
public:
    Import(Universe& changedUniverse, ElementId givenClass)
        : universe(changedUniverse), intoClass(givenClass) {}

    void Add(const ChosenCandidate& chosen) {
        const Candidate& candidate = chosen.candidate;
        ElementId holder =
            chosen.classes > 0 ? ClassFor(candidate, chosen.classes) : ClassOfSingle(candidate);
        if (holder == 0) return;
        ElementReference added =
            candidate.isCondition ? AddCondition(candidate.values, holder) : AddObject(candidate, holder);
        // With classes, NewClass has already noted the outermost new one, so the item inside it
        // isn't noted again.
        if (chosen.classes == 0 && added.id != 0) result.added.insert(added);
    }

    ImportedCandidates result;

private:
    // The innermost class of a candidate, which is added if it is missing. 0: it or a class around it was
    // left out.
    ElementId ClassFor(const Candidate& candidate, std::size_t depth) {
        ElementId parent = 0;
        // Goes from the outermost wanted class inwards. With the classes A, B, C and a depth of 2,
        // i runs from 1 to 2: B is made without a parent, then C inside B. The depth must not
        // exceed the number of classes, or the subtraction wraps around.
        for (std::size_t i = candidate.classes.size() - depth; i < candidate.classes.size(); ++i) {
            std::vector<std::string> path(candidate.classes.begin(),
                                          candidate.classes.begin() + std::ptrdiff_t(i) + 1);
            // Looking here before asking the universe matters: NewClass would take a class made
            // for an earlier candidate for a known one and leave it out. A stored 0 also keeps the
            // same path from being reported twice.
            auto made = madeClasses.find(path);
            if (made == madeClasses.end())
                made = madeClasses.emplace(path, NewClass(path.back(), parent)).first;
            if (made->second == 0) return 0;
            parent = made->second;
        }
        const std::string& description = candidate.classDescription;
        if (!description.empty())
            universe.Classes().Modify(parent, [&](ClassValues& values) { values.description = description; });
        return parent;
    }

    ElementId NewClass(const std::string& name, ElementId parent) {
        // The name is looked up in the whole universe, not just inside the parent.
        if (universe.Classes().FindByName(name)) {
            result.knownClasses.push_back(name);
            return 0;
        }
        ElementId added = universe.AddClass({.name = name}, parent).Id();
        // Classes inside another new one aren't noted, as the outermost one stands for them.
        if (parent == 0) result.added.insert({ElementKind::classKind, added});
        return added;
    }

    ElementId ClassOfSingle(const Candidate& candidate) {
        if (intoClass != 0) return intoClass;
        // The candidate needs at least one class here, as back() of an empty list is undefined. A
        // class made for one single item is found by its name for the next.
        const std::string& name = candidate.classes.back();
        const Class* known = universe.Classes().FindByName(name);
        return known ? known->Id() : universe.AddClass({.name = name}).Id();
    }

    ElementReference AddObject(const Candidate& candidate, ElementId holder) {
        ObjectValues values = candidate.values;
        const Object* namesake = universe.FindObjectIn(holder, values.name);
        // The same name with the same select adds nothing; the empty reference tells Add so. With
        // a different select, the object is added under a free name instead.
        if (namesake && (*namesake)->select == values.select) return {};  // it is here already
        values.name = freeNameLike(
            values.name, [&](const std::string& name) { return universe.FindObjectIn(holder, name); });
        if (values.type == ColumnType::other) values.type = typeWithoutDatabase(universe, values.select);
        // If no aggregate can be derived from the select, the candidate's own stays.
        if (values.qualification == Qualification::measure)
            values.aggregate = aggregateFor(universe, values.select).value_or(values.aggregate);
        // A detail belongs to the last dimension that its class has so far, so the order of the
        // candidates matters. In a class without dimensions it becomes a dimension itself.
        if (values.qualification == Qualification::detail) {
            values.detailOf = LastDimensionOf(holder);
            if (values.detailOf == 0) values.qualification = Qualification::dimension;
        }
        return {ElementKind::object, universe.AddObject(std::move(values), holder).Id()};
    }

    ElementReference AddCondition(const ObjectValues& values, ElementId holder) {
        const PredefinedCondition* namesake = universe.FindConditionIn(holder, values.name);
        // Conditions are the same if name and where agree; a different description doesn't count.
        if (namesake && (*namesake)->where == values.where) return {};
        std::string name = freeNameLike(
            values.name, [&](const std::string& tried) { return universe.FindConditionIn(holder, tried); });
        return {ElementKind::condition,
                universe
                    .AddCondition({.name = name, .description = values.description, .where = values.where},
                                  holder)
                    .Id()};
    }

    ElementId LastDimensionOf(ElementId holder) const {
        ElementId found = 0;
        // The holder must exist, as the result of Find is used unchecked. Later dimensions
        // overwrite earlier ones, and 0 remains if there is none.
        for (ElementId object : (*universe.Classes().Find(holder))->objects) {
            if ((*universe.Objects().Find(object))->qualification == Qualification::dimension) found = object;
        }
        return found;
    }

    Universe& universe;
    ElementId intoClass;
    std::map<std::vector<std::string>, ElementId> madeClasses;  // by their paths; 0: left out
};

}  // namespace

ImportedCandidates importCandidates(Universe& universe, const std::vector<ChosenCandidate>& chosen,
                                    ElementId intoClass) {
    Import import(universe, intoClass);
    for (const ChosenCandidate& one : chosen) import.Add(one);
    return std::move(import.result);
}

std::string textAboutKnownClasses(const std::vector<std::string>& names) {
    std::string text = "The universe has classes with these names already, so they were left out: ";
    // Compares addresses, not texts, so just the first element goes without a comma, even if its
    // name occurs again. A and B give "A, B".
    for (const std::string& name : names) text += (&name == &names.front() ? "" : ", ") + name;
    return text;
}
