/*
 * Builds a universe as a series of commands on a document, so that users can undo what they added
 * but not the steps of the wizard. Begin() sets the name and connection and clears the draft if
 * the database is another one. The adding methods then bring in tables, classes and objects, and
 * look up what exists by name or SELECT text to avoid duplicates. FindJoins() works on a trimmed
 * copy; Finish() trims the draft itself and adds the joins, and TakeFinishBack() reverses that
 * while it is the latest command.
 */
#include "designeragent/wizard/universe_draft.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "designeragent/catalogue/table_classes.h"
#include "reporting/databases/connection_text.h"
#include "reporting/databases/types/object_type.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

namespace {

struct MeasureText {
    const char* name;  // before the column's
    const char* function;
    Aggregate aggregate;  // of the measures themselves
};
// Indexed by Measure, so the rows must keep the order of the enum. The bracket stays open for the
// column: "sum(" ends up as sum(orders.amount), for example.
constexpr MeasureText measureTexts[] = {
    {"Number of ", "count(", Aggregate::sum},
    {"Sum of ", "sum(", Aggregate::sum},
    {"Smallest ", "min(", Aggregate::minimum},
    {"Largest ", "max(", Aggregate::maximum},
};

// A known table keeps the columns it has; those of the draft table count only when it is added.
const Table& findOrAdd(Universe& universe, const DraftTable& table) {
    const Table* known = findSameTable(universe, table.name);
    return known ? *known : universe.Tables().Add({.name = table.name, .columns = table.columns});
}

bool hasObjectFor(const Universe& universe, ElementId classId, const std::string& select) {
    return std::ranges::any_of(universe.Objects(), [&](const Object* object) {
        return (*object)->classId == classId && (*object)->select == select;
    });
}

// Finds the classes of tables by their objects, each of which selects a column.
class ClassesOfTables {
public:
    ClassesOfTables(Universe& changedUniverse, ElementId measuresClass) : universe(changedUniverse) {
        for (const Object* object : universe.Objects()) {
            // A column that was moved among the measures must not make theirs the class of its
            // table. Of several objects with the same text, emplace keeps the first.
            if ((*object)->classId != measuresClass) classOf.emplace((*object)->select, (*object)->classId);
        }
    }

    ElementId Add(const DraftTable& table) {
        const Table& known = findOrAdd(universe, table);
        ElementId classId = 0;
        // The class may have been renamed, so it is recognised by its objects. If these are spread
        // over several classes, the class of the last column found gets the new ones.
        for (const TableColumn& column : universe.ColumnsOf(known)) {
            auto found = classOf.find(nameInSql(universe, *known, column.name));
            if (found != classOf.end()) classId = found->second;
        }
        for (std::size_t place = 0; place < table.columns.size(); ++place) {
            // The index is a place in the draft table, but the universe may hold the table with
            // other columns, so the name has to link the two.
            const TableColumn* column = universe.FindColumn(known, table.columns[place].name);
            if (!column || !(table.chosen.empty() || table.chosen.contains(place))) continue;
            std::string select = nameInSql(universe, *known, column->name);
            if (classOf.contains(select)) continue;
            // Made only once there is an object to put in. If id and name are in class 7 already
            // and town is chosen, town goes to class 7; with no class and nothing to add, the
            // result stays 0.
            if (classId == 0) classId = addEmptyClassOfTable(universe, known);
            addObjectOfColumn(universe, known, *column, {classId});
            classOf.emplace(std::move(select), classId);
        }
        return classId;
    }

private:
    Universe& universe;
    std::unordered_map<std::string, ElementId> classOf;  // by the SELECT texts of objects
};

}  // namespace

// The steps of the wizard itself, which Undo and Redo leave alone.
static constexpr const char* stepCommand = "Wizard";
static constexpr const char* finishCommand = "Finish";

// An empty name means that there is nothing to undo or redo.
static bool isByUser(const std::string& command) {
    return !command.empty() && command != stepCommand && command != finishCommand;
}

static void run(UniverseDocument& document, const char* command,
                const std::function<void(Universe&)>& change) {
    // The universe is given the database's names first, as the change may build SQL texts from
    // names.
    document.Run(command, [&](Universe& universe) {
        useNamesOf(universe, document.databaseCan.names);
        change(universe);
    });
}

void UniverseDraft::Change(const std::function<void(reporting::Universe&)>& change) {
    run(document, stepCommand, change);
}

void UniverseDraft::Add(const std::function<void(reporting::Universe&)>& change) {
    run(document, "Add", change);
}

void UniverseDraft::Undo() {
    // Looks at the latest command alone: if a step of the wizard lies on top, the additions below
    // it stay.
    if (isByUser(document.UndoName())) document.Undo();
}

void UniverseDraft::Redo() {
    if (isByUser(document.RedoName())) document.Redo();
}

bool UniverseDraft::HasOtherDatabase(const Identity& identity) const {
    const reporting::ConnectionText present(Universe().Definition().connectionText);
    return !present.HasSameDatabaseAs(reporting::ConnectionText(identity.connectionText));
}

bool UniverseDraft::LosesContentsBy(const Identity& identity) const {
    return Universe().Tables().Count() > 0 && HasOtherDatabase(identity);
}

void UniverseDraft::Begin(const Identity& identity) {
    // Both are worked out before the change, which overwrites the text that they compare with.
    const bool isOtherText = identity.connectionText != Universe().Definition().connectionText;
    const bool isOtherDatabase = HasOtherDatabase(identity);
    Change([&](reporting::Universe& universe) {
        if (isOtherDatabase) {
            Selection all;
            for (const Class* old : universe.Classes()) all.insert({ElementKind::classKind, old->Id()});
            for (const Table* old : universe.Tables()) all.insert({ElementKind::table, old->Id()});
            universe.Remove(all);
        }
        universe.ModifyDefinition([&](UniverseDefinition& definition) {
            definition.name = identity.name;
            definition.connectionName = identity.connectionName;
            definition.connectionText = identity.connectionText;
            definition.connectionParameters = identity.connectionParameters;
        });
    });
    // Another text can mean the same database, which keeps the contents, but what was known of its
    // capabilities is dropped in either case.
    if (isOtherText) document.databaseCan = {};
}

Selection UniverseDraft::AddTables(const std::vector<DraftTable>& tables) {
    Selection made;
    Add([&](reporting::Universe& universe) {
        ClassesOfTables classes(universe, measuresClass);
        for (const DraftTable& table : tables) {
            if (ElementId classId = classes.Add(table)) made.insert({ElementKind::classKind, classId});
        }
    });
    return made;
}

std::vector<std::string> UniverseDraft::AddCandidates(const std::vector<ChosenCandidate>& chosen,
                                                      const std::vector<TableToInsert>& missingTables,
                                                      ElementId intoClass) {
    std::vector<std::string> knownClasses;
    Add([&](reporting::Universe& universe) {
        // In one command with the import, so that a single Undo takes back both.
        insertTables(universe, missingTables, std::nullopt);
        ImportedCandidates imported = importCandidates(universe, chosen, intoClass);
        universe.Select(std::move(imported.added));
        knownClasses = std::move(imported.knownClasses);
    });
    return knownClasses;
}

ElementId UniverseDraft::MeasuresClass() const {
    // The id is kept even when its class is gone, after Undo or a removal by the user. The next
    // measure then makes a new class.
    return Universe().Classes().Find(measuresClass) ? measuresClass : 0;
}

// The refusals all come before Add(), so that a refused measure leaves no command to undo.
ElementId UniverseDraft::AddMeasure(Measure measure, const DraftTable& table, const TableColumn& column) {
    if (measure == Measure::sum && column.type != ColumnType::number) return 0;
    const MeasureText& text = measureTexts[int(measure)];
    ElementId classId = MeasuresClass();
    std::string function = text.function;
    if (measure == Measure::count && allowsDistinct(Universe().Definition())) function += "distinct ";
    ObjectValues object;
    object.select = function + nameInSql(Universe(), {.name = table.name}, column.name) + ')';
    object.qualification = Qualification::measure;
    object.aggregate = text.aggregate;
    if (hasObjectFor(Universe(), classId, object.select)) return 0;
    object.name = text.name + column.name;
    // If "Number of id" is taken, "Number of id in orders" is tried; if that is taken too, no
    // measure is made.
    if (Universe().FindObjectIn(classId, object.name)) object.name += " in " + table.name;
    if (Universe().FindObjectIn(classId, object.name)) return 0;
    ElementId added = 0;
    Add([&](reporting::Universe& universe) {
        // Comes before the type, which is worked out from a text that names this table.
        findOrAdd(universe, table);
        object.type = typeWithoutDatabase(universe, object.select);
        if (classId == 0) {
            ClassValues values;
            values.name = universe.Definition().name + " measures";
            classId = measuresClass = universe.AddClass(std::move(values)).Id();
        }
        added = universe.AddObject(object, classId).Id();
    });
    return added;
}

// ---- The end

static std::set<ElementId> tablesOfObjects(const Universe& universe) {
    std::set<ElementId> used;
    for (const Object* object : universe.Objects()) {
        // Conditions are not looked at, so a table that only they use counts as unused.
        for (ElementId table : sqlOf(universe, **object).tables) used.insert(table);
    }
    return used;
}

static void removeUnusedTables(Universe& universe) {
    std::set<ElementId> used = tablesOfObjects(universe);
    Selection unused;
    for (const Table* table : universe.Tables()) {
        if (!used.contains(table->Id())) unused.insert({ElementKind::table, table->Id()});
    }
    universe.Remove(unused);
}

// Adds a class for each unused alias, such as the manager of a department, so that queries can use it.
static void addClassesOfAliases(Universe& universe) {
    std::set<ElementId> used = tablesOfObjects(universe);
    std::vector<ElementId> aliases;
    for (const Table* table : universe.Tables()) {
        if ((*table)->IsAlias() && !used.contains(table->Id())) aliases.push_back(table->Id());
    }
    addClassesOfTables(universe, aliases, {});
}

static void removeIfEmpty(Universe& universe, ElementId classId) {
    const Class* found = universe.Classes().Find(classId);
    if (found && (*found)->objects.empty() && (*found)->conditions.empty() && (*found)->subclasses.empty())
        universe.Remove({{ElementKind::classKind, classId}});
}

std::vector<JoinValues> UniverseDraft::FindJoins(const reporting::Universe& universe,
                                                 Connection& connection) {
    reporting::Universe finished;
    // A copy, so that the caller's universe keeps its tables. It is trimmed as in Finish(), so
    // that joins are sought only between tables that will stay.
    finished.Restore(universe.TakeSnapshot());
    removeUnusedTables(finished);
    std::vector<ElementId> tables;
    for (const Table* table : finished.Tables()) tables.push_back(table->Id());
    std::vector<JoinValues> joins = detectJoins(finished, connection, tables);
    std::erase_if(joins, repeatsRows);
    return joins;
}

void UniverseDraft::Finish(const std::vector<JoinValues>& joins) {
    document.Run(finishCommand, [&](reporting::Universe& universe) {
        // The order matters. Tables are trimmed before the joins come in, so an unused alias that
        // these bring survives and gets a class in the last step; trimming later would remove it.
        removeIfEmpty(universe, measuresClass);
        removeUnusedTables(universe);
        addJoins(universe, joins);
        addClassesOfAliases(universe);
    });
}

void UniverseDraft::TakeFinishBack() {
    // Undo() of this class would not do, as it leaves this command alone.
    if (document.UndoName() == finishCommand) document.Undo();  // there is none if it changed nothing
}

std::unique_ptr<UniverseDocument> UniverseDraft::Result() const {
    return std::make_unique<UniverseDocument>(Universe().TakeSnapshot());
}
