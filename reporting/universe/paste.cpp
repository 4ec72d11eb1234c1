/*
 * Reads a copied block and adds its elements to a universe in one run: tables first, then joins,
 * notes, classes with their contents and items without a class, and at last the references between
 * the copies. The steps share newIds, which maps elements of the block to their counterparts in
 * the universe. Where it has no entry, a reference is matched by name. Tables whose names are
 * taken turn into aliases, and newNames carries their new names into the texts of joins. Before
 * pasting, a caller can ask which names are taken and get a proposal for an alias.
 */
#include "reporting/universe/paste.h"

#include <algorithm>
#include <deque>
#include <map>
#include <utility>
#include <vector>

#include "reporting/universe/element_block.h"
#include "reporting/universe/element_references.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/item_texts.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/names.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/structure_elements.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

// Tries the base with 2, 3 and so on until a name is free: "orders" gives "orders2", or "orders3"
// if that is taken. The base is shortened rather than the number, so that the whole stays within
// longestName and the number isn't cut off.
template <class IsTaken>
std::string numberedAlias(std::string_view base, IsTaken isTaken) {
    for (int number = 2;; number++) {
        std::string digits = std::to_string(number);
        std::string alias(firstCharacters(base, longestName - digits.size()));
        alias += digits;
        if (!isTaken(alias)) return alias;
    }
}

// Serves for one Run, which moves the selection out at its end. It keeps references to the
// universe, the block and the target, so these must outlive it.
class Paste {
public:
    Paste(Universe& pastedUniverse, const ElementBlock& pastedBlock, const PasteTarget& pasteTarget)
        : universe(pastedUniverse), block(pastedBlock), target(pasteTarget) {}

    // Joins and objects refer to tables, and joins and notes need the offset that PasteTables
    // computes. Classes come before loose items, because a period may go to the pasted class of
    // its date. The last two steps need all copies to exist, with their final names.
    Selection Run() {
        PasteTables();
        PasteJoins();
        PasteNotes();
        PasteClasses();
        PasteLooseItems();
        ConnectObjects();
        NameCopiesInTexts();
        return std::move(pasted);
    }

private:
    // The element of the universe that a reference in the block means. 0: there is none.
    ElementId Here(ElementReference element) const {
        // The copy comes first, since the universe may have another element of the same name.
        auto added = newIds.find(element);
        if (added != newIds.end()) return added->second;
        auto name = block.names.find(element);
        if (name == block.names.end()) return 0;
        if (element.kind != ElementKind::table) return findItem(universe, name->second).id;
        const Table* table = universe.FindTable(name->second);
        return table ? table->Id() : 0;
    }

    template <class Values>
    Values Translated(Values values) const {
        // Works on a copy of the values, as the block stays unchanged. A reference without a
        // counterpart becomes 0, by which PasteTable and PasteJoins notice what is lost.
        mapReferences(values, [&](ElementReference element) { return Here(element); });
        return values;
    }

    void PasteTables() {
        GridPoint corner = TopLeft();
        // With the copied corner at (3, 4) and the target at (10, 4), everything moves by (7, 0).
        offset = {target.point.x - corner.x, target.point.y - corner.y};
        // Tables go before aliases, so that the new table of an alias is in newIds when the alias
        // is translated.
        for (const Table* table : block.elements.Tables()) {
            if (!(*table)->IsAlias()) PasteTable(*table);
        }
        for (const Table* table : block.elements.Tables()) {
            if ((*table)->IsAlias()) PasteTable(*table);
        }
    }

    // A base that is present is only mapped to the table here. Another table whose name is taken
    // becomes an alias, or is left out and then gets no entry in newIds. If the name is free, the
    // table is added as it is.
    void PasteTable(const Table& table) {
        bool isBase = block.bases.contains(table.Id());
        const Table* present = findSameTable(universe, table->name);
        if (isBase && present) {
            newIds[{ElementKind::table, table.Id()}] = present->Id();
            return;
        }
        TableValues values = Translated(*table);
        // Its table has no counterpart here, so the alias would stand for nothing.
        if (table->IsAlias() && !values.IsAlias()) return;
        // The table may itself have become an alias in this run. The copy then refers to the table
        // behind it.
        if (values.IsAlias()) values.aliasOf = sourceOfAlias(universe, values.aliasOf);
        if (isBase)
            values.place.reset();  // the drawing puts it beside joined tables
        else
            moveInDrawing(values, offset);
        if (present) {
            std::optional<std::string> alias =
                target.nameAlias ? target.nameAlias(table->name) : std::nullopt;
            if (!alias) return;
            // PasteJoins needs the new name to adapt the texts of joins.
            newNames[table.Id()] = values.name = FreeAlias(*alias);
            // A plain table becomes an alias of the one that has its name, or of that one's source
            // if it is an alias too. The copied columns are dropped below, since the table behind
            // the alias is already here.
            if (!values.IsAlias()) values.aliasOf = sourceOfAlias(universe, present->Id());
            values.columns.clear();
        }
        ElementId added = universe.Tables().Add(std::move(values)).Id();
        newIds[{ElementKind::table, table.Id()}] = added;
        // A base isn't part of the returned selection, even if it had to be added.
        if (!isBase) pasted.insert({ElementKind::table, added});
    }

    // Changes the number of an alias if its name is taken, also by another table of the block.
    std::string FreeAlias(const std::string& alias) const {
        auto isTaken = [this](const std::string& name) {
            return universe.FindTable(name) || block.elements.FindTable(name);
        };
        // The old number is cut off first: a taken "orders2" leads to "orders3", not to
        // "orders22". A name of digits alone leaves an empty stem, because npos + 1 is 0.
        std::size_t stem = alias.find_last_not_of("0123456789") + 1;
        return isTaken(alias) ? numberedAlias(alias.substr(0, stem), isTaken) : alias;
    }

    void PasteJoins() {
        for (const Join* join : block.elements.Joins()) {
            JoinValues values = Translated(**join);
            // A join may have no second table from the start. That end is lost only if it had a
            // table in the block.
            bool hasLostTable =
                values.ends[0].table == 0 || ((*join)->ends[1].table != 0 && values.ends[1].table == 0);
            if (hasLostTable) continue;
            // The new names must be in the text before the search for an equal join. Otherwise the
            // join of a renamed table would pass for that of the table whose name was taken.
            values.text = replaceTables(block.elements, values.text, newNames);
            if (findJoin(universe, values.text)) continue;
            moveInDrawing(values, offset);
            Remember(ElementKind::join, join->Id(), universe.Joins().Add(std::move(values)).Id());
        }
    }

    void PasteNotes() {
        for (const Note* note : block.elements.Notes()) {
            NoteValues values = **note;
            moveInDrawing(values.place, offset);
            Remember(ElementKind::note, note->Id(), universe.Notes().Add(std::move(values)).Id());
        }
    }

    // Pastes the classes whose parent wasn't copied, with all of their contents.
    void PasteClasses() {
        std::size_t place = target.classes.place;
        for (const Class* copied : block.elements.Classes()) {
            if (block.elements.Classes().Find((*copied)->parent)) continue;
            PasteClass(*copied, target.classes.classId, place);
            pasted.insert({ElementKind::classKind, newIds.at({ElementKind::classKind, copied->Id()})});
            // Keeps the classes in order: from place 2, they go to 2, 3 and 4. Universe::last
            // stays, as each class then goes to the end.
            if (place != Universe::last) place++;
        }
    }

    // Goes through the classes breadth first, so that the new id of a parent is known before its
    // subclasses need it. The given place is for the uppermost class. The others go last in their
    // parent, which keeps the order of its list.
    void PasteClass(const Class& uppermost, ElementId parent, std::size_t place) {
        std::deque<const Class*> open{&uppermost};
        for (; !open.empty(); open.pop_front()) {
            const Class& copied = *open.front();
            if (newIds.contains({ElementKind::classKind, copied.Id()}))
                continue;  // a damaged block may have circles
            ElementId owner =
                &copied == &uppermost ? parent : newIds.at({ElementKind::classKind, copied->parent});
            newIds[{ElementKind::classKind, copied.Id()}] = AddClass(*copied, owner, place);
            place = Universe::last;
            for (ElementId subclass : copied->subclasses) {
                const Class* inner = block.elements.Classes().Find(subclass);
                // A class is followed only from the parent that it names itself, not from another
                // one that lists it too.
                if (inner && (*inner)->parent == copied.Id()) open.push_back(inner);
            }
        }
    }

    // The lists of members aren't copied, as their ids belong to the block. Objects and conditions
    // are pasted one by one at the end of the new class, which keeps their order, and PasteClass
    // adds the subclasses. The name must be free among all classes of the universe, not only under
    // this parent.
    ElementId AddClass(const ClassValues& copied, ElementId parent, std::size_t place) {
        ClassValues values{.name = freeNameLike(copied.name, [&](const std::string& name) {
                               return universe.Classes().FindByName(name) != nullptr;
                           })};
        values.description = copied.description;
        values.isHidden = copied.isHidden;
        ElementId id = universe.AddClass(std::move(values), parent, place).Id();
        for (ElementId object : copied.objects) {
            if (const Object* one = block.elements.Objects().Find(object)) PasteObject(*one, {id});
        }
        for (ElementId condition : copied.conditions) {
            if (const auto* one = block.elements.Conditions().Find(condition)) PasteCondition(*one, {id});
        }
        return id;
    }

    // The pasted class of a period's date, where the period goes without a class of its own. 0: there is
    // none.
    ElementId PastedClassOfDate(const ObjectValues& period) const {
        const Object* date = block.elements.Objects().Find(period.derivedFrom);
        auto added = date ? newIds.find({ElementKind::classKind, (*date)->classId}) : newIds.end();
        return added == newIds.end() ? 0 : added->second;
    }

    void PasteLooseItems() {
        TreePlace place = target.items;
        // Gives an item its place and moves on: 4, then 5. The check stands here, so that a block
        // without items for the target class needs no such class.
        auto next = [&] {
            if (place.classId == 0)
                throw UniverseError("Objects and conditions stand in a class. Choose one first.");
            return TreePlace{place.classId, place.place == Universe::last ? place.place : place.place++};
        };
        for (const Object* object : block.elements.Objects()) {
            if (block.elements.Classes().Find((*object)->classId)) continue;
            // Such a period uses up no place in the target class. It isn't selected by itself, as
            // it belongs to a class that was pasted.
            if (ElementId classOfDate = PastedClassOfDate(**object))
                PasteObject(*object, {classOfDate});
            else
                pasted.insert({ElementKind::object, PasteObject(*object, next())});
        }
        // Objects and conditions are counted separately, so conditions begin at the target's place
        // again.
        place = target.items;
        for (const PredefinedCondition* condition : block.elements.Conditions()) {
            if (!block.elements.Classes().Find((*condition)->classId))
                pasted.insert({ElementKind::condition, PasteCondition(*condition, next())});
        }
    }

    ElementId PasteObject(const Object& copied, TreePlace to) {
        const ElementId id = AddItem(copied, universe.Objects(), to.classId);
        // The object already names its class, but this enters it in the list of that class.
        universe.MoveObject(id, to.classId, to.place);
        return newIds[{ElementKind::object, copied.Id()}] = id;
    }

    ElementId PasteCondition(const PredefinedCondition& copied, TreePlace to) {
        const ElementId id = AddItem(copied, universe.Conditions(), to.classId);
        universe.MoveCondition(id, to.classId, to.place);
        return newIds[{ElementKind::condition, copied.Id()}] = id;
    }

    // Adds an object or a condition, which isn't in the list of its class yet.
    template <class Values>
    ElementId AddItem(const Element<Values>& copied, ElementList<Values>& items, ElementId classId) const {
        // A reference to an object may miss its copy here, because that may not be pasted yet.
        // ConnectObjects sets the references of details and periods again.
        Values values = Translated(*copied);
        values.classId = classId;
        values.name = freeNameLike(copied->name, [&](const std::string& name) {
            return items.FindByName(name, classId) != nullptr;
        });
        const bool keepsId = target.keepsIds && !items.Find(copied.Id());
        return (keepsId ? items.Add(std::move(values), copied.Id()) : items.Add(std::move(values))).Id();
    }

    // Connects details and periods with their objects, once all of these exist.
    void ConnectObjects() {
        auto objectHere = [&](ElementId id) { return id == 0 ? 0 : Here({ElementKind::object, id}); };
        for (const Object* copied : block.elements.Objects()) {
            // An owner or a date that wasn't copied can still be found by its name.
            const ElementId owner = objectHere((*copied)->detailOf),
                            date = objectHere((*copied)->derivedFrom);
            const ElementId added = objectHere(copied->Id());
            if (added == 0 || (owner == 0 && date == 0)) continue;
            universe.Objects().Modify(added, [&](ObjectValues& values) {
                values.derivedFrom = date;
                if (owner == 0) return;
                values.qualification = Qualification::detail;
                values.detailOf = owner;
            });
        }
    }

    // References between copied elements mean the copies: a copied year is that of the copied date, not of
    // another date with the same name.
    void NameCopiesInTexts() {
        // Texts are read against the copied elements, not the universe, where the same path may
        // mean another item.
        copies.Restore(block.elements.TakeSnapshot());
        for (const auto& [element, name] : block.names)  // classes that weren't copied
            if (element.kind == ElementKind::classKind) copies.Classes().Put({.name = name}, element.id);
        auto follow = [&](auto& values) {
            visitTexts(values, [&](std::string& text) {
                // The path is written anew from the pasted item, whose class or name may differ
                // from the copied one.
                text = withPaths(copies, text, [&](ElementReference item) {
                    const auto added = newIds.find(item);
                    return added == newIds.end() ? "" : pathOfItem(universe, {item.kind, added->second});
                });
            });
        };
        for (const auto& [copied, added] : newIds) {
            if (copied.kind == ElementKind::object) universe.Objects().Modify(added, follow);
            if (copied.kind == ElementKind::condition) universe.Conditions().Modify(added, follow);
        }
    }

    // For joins and notes, which are selected whenever they are added. The other kinds write to
    // newIds themselves, since some of their elements aren't selected.
    void Remember(ElementKind kind, ElementId copied, ElementId added) {
        newIds[{kind, copied}] = added;
        pasted.insert({kind, added});
    }

    // Takes the smallest x and the smallest y separately: places (2, 9) and (5, 1) give (2, 1).
    // Bases don't count, since PasteTable removes their places. Without any place, the result is a
    // default GridPoint.
    GridPoint TopLeft() const {
        std::optional<GridPoint> corner;
        auto include = [&](const std::optional<GridPoint>& place) {
            if (!place) return;
            if (!corner) corner = place;
            corner->x = std::min(corner->x, place->x);
            corner->y = std::min(corner->y, place->y);
        };
        for (const Table* table : block.elements.Tables()) {
            if (!block.bases.contains(table->Id())) include((*table)->place);
        }
        for (const Note* note : block.elements.Notes()) include((*note)->place);
        return corner.value_or(GridPoint());
    }

    Universe& universe;
    const ElementBlock& block;
    const PasteTarget& target;
    Universe copies;  // the copied elements, with the names of their classes
    GridPoint offset;
    std::map<ElementReference, ElementId> newIds;  // by the ids in the block
    std::map<ElementId, std::string> newNames;     // of tables
    Selection pasted;
};

}  // namespace

// The block is read before Paste touches the universe, so an exception from readBlock leaves that
// unchanged.
Selection pasteBlock(Universe& universe, std::string_view bytes, const PasteTarget& target) {
    ElementBlock block;
    readBlock(bytes, block);
    return Paste(universe, block, target).Run();
}

// Uses the same test as PasteTable: a base doesn't count, because the present table serves in its
// stead.
std::vector<std::string> takenTables(const Universe& universe, std::string_view bytes) {
    ElementBlock block;
    readBlock(bytes, block);
    std::vector<std::string> taken;
    for (const Table* table : block.elements.Tables()) {
        if (!block.bases.contains(table->Id()) && findSameTable(universe, (*table)->name))
            taken.push_back((*table)->name);
    }
    return taken;
}

// Digits at the end of the name stay, unlike in FreeAlias: "orders2" becomes "orders22". Only the
// universe is searched, so FreeAlias checks the name against the block later.
std::string proposeAlias(const Universe& universe, std::string_view tableName) {
    std::string base(tableName);
    std::ranges::replace(base, '.', '_');
    return numberedAlias(base, [&](const std::string& alias) { return universe.FindTable(alias); });
}

}  // namespace reporting
