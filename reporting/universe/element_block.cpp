/*
 * Writes selected elements as a text block and reads such a block back. Before writing, the
 * selection is widened by its contents and by the tables that these need, called bases, and joins
 * that would lack a table are dropped. Elements keep their ids, so references within the block
 * still match after reading. For references that lead out of it, the block carries names, by which
 * a reader can tell what was meant.
 */
#include "reporting/universe/element_block.h"

#include <vector>

#include "reporting/universe/element_references.h"
#include "reporting/universe/fields_text.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/universe_text.h"

namespace reporting {

namespace {

// The values are text of their own within the block, as their type depends on the kind and is
// known only once the kind has been read.
struct StoredElement {
    std::string kind;
    ElementId id = 0;
    std::string values;
    bool isBase = false;

    bool operator==(const StoredElement&) const = default;
};

// Stands for an element that the block refers to but doesn't contain.
struct StoredName {
    std::string kind;
    ElementId id = 0;
    std::string name;

    bool operator==(const StoredName&) const = default;
};

struct StoredBlock {
    std::vector<StoredElement> elements;
    std::vector<StoredName> names;
};

}  // namespace

// Writing and reading share these lists, so a changed field name affects both. They stand outside
// the unnamed namespace because a template can't be specialized in a namespace nested in its own.
template <>
inline constexpr auto fieldsOf<StoredElement> = std::tuple(Field{"kind", &StoredElement::kind},
                                                           Field{"id", &StoredElement::id},
                                                           Field{"values", &StoredElement::values},
                                                           Field{"isBase", &StoredElement::isBase});

template <>
inline constexpr auto fieldsOf<StoredName> = std::tuple(Field{"kind", &StoredName::kind},
                                                        Field{"id", &StoredName::id},
                                                        Field{"name", &StoredName::name});

template <>
inline constexpr auto fieldsOf<StoredBlock> = std::tuple(Field{"elements", &StoredBlock::elements},
                                                         Field{"names", &StoredBlock::names});

namespace {

// `elements` is all that gets written and in the end includes the bases, which `bases` marks as
// tables that weren't selected.
struct Copied {
    Selection elements;
    std::set<ElementId> bases;
};

// The tables of objects and conditions, and then those of all aliases.
std::set<ElementId> basesOf(const Universe& universe, const Selection& elements) {
    std::set<ElementId> bases;
    // Collects both the tables chosen by hand and those named in the SQL text. Callers join
    // several texts with spaces, so that the last word of one doesn't run into the first of the
    // next.
    auto addTablesOf = [&](ElementReference item, const std::string& sql, const auto& chosen) {
        if (!elements.contains(item)) return;
        bases.insert(chosen.begin(), chosen.end());
        for (ElementId table : tablesIn(universe, sql)) bases.insert(table);
    };
    for (const Object* object : universe.Objects())
        addTablesOf({ElementKind::object, object->Id()},
                    (*object)->select + ' ' + (*object)->where + ' ' + (*object)->values.sql,
                    (*object)->tables);
    for (const PredefinedCondition* condition : universe.Conditions())
        addTablesOf({ElementKind::condition, condition->Id()}, (*condition)->where, (*condition)->tables);
    // This comes after objects and conditions, because a table that they brought in may be an
    // alias too. An object on an alias of a table thus adds the alias and that table.
    for (const Table* table : universe.Tables()) {
        bool isCopied = elements.contains({ElementKind::table, table->Id()}) || bases.contains(table->Id());
        if (isCopied && (*table)->IsAlias()) bases.insert((*table)->aliasOf);
    }
    // A table that is selected itself is no base, even if an object needs it.
    std::erase_if(bases, [&](ElementId table) { return elements.contains({ElementKind::table, table}); });
    return bases;
}

// The order of steps matters. Joins are filtered while the bases are not yet among the elements,
// so a join between a selected table and a base is dropped, and a base comes without its joins.
Copied withAllThatBelongs(const Universe& universe, const Selection& selected) {
    Copied copied{universe.WithContents(selected), {}};
    copied.bases = basesOf(universe, copied.elements);
    auto hasTable = [&](ElementId table) { return copied.elements.contains({ElementKind::table, table}); };
    std::erase_if(copied.elements, [&](ElementReference element) {
        if (element.kind != ElementKind::join) return false;
        const JoinValues& join = **universe.Joins().Find(element.id);
        // Table 0 at the second end means that the join has only one table, so the first alone
        // decides.
        return !hasTable(join.ends[0].table) || (join.ends[1].table != 0 && !hasTable(join.ends[1].table));
    });
    for (ElementId base : copied.bases) copied.elements.insert({ElementKind::table, base});
    return copied;
}

class BlockWriter {
public:
    BlockWriter(const Universe& copiedUniverse, const Selection& selected)
        : universe(copiedUniverse), copied(withAllThatBelongs(copiedUniverse, selected)) {}

    std::string Write() {
        AddAll(ElementKind::table, universe.Tables());
        AddAll(ElementKind::join, universe.Joins());
        AddAll(ElementKind::note, universe.Notes());
        // All classes are visited, also those that aren't copied, because an object or condition
        // may be selected without its class. Add leaves out what isn't in the selection.
        for (ElementId id : universe.ClassesInOrder()) {
            const ClassValues& values = **universe.Classes().Find(id);
            Add(ElementKind::classKind, *universe.Classes().Find(id));
            for (ElementId object : values.objects)
                Add(ElementKind::object, *universe.Objects().Find(object));
            for (ElementId condition : values.conditions)
                Add(ElementKind::condition, *universe.Conditions().Find(condition));
        }
        return block.elements.empty() ? "" : writeFields(block);
    }

private:
    template <class List>
    void AddAll(ElementKind kind, const List& list) {
        for (const auto* element : list) Add(kind, *element);
    }

    template <class Values>
    void Add(ElementKind kind, const Element<Values>& element) {
        if (!copied.elements.contains({kind, element.Id()})) return;
        bool isBase = kind == ElementKind::table && copied.bases.contains(element.Id());
        block.elements.push_back({std::string(nameOf(kind)), element.Id(), writeValues(*element), isBase});
        // Here refersTo serves to visit the references. The callback answers false each time, so
        // that no reference counts as a match, and `named` keeps an element that is referred to
        // twice from getting two names.
        refersTo(*element, [&](ElementReference other) {
            if (!copied.elements.contains(other) && named.insert(other).second) AddName(other);
            return false;
        });
    }

    // An object is stored with its path, as its name is unique only in its class. Other kinds than
    // these three leave the name empty and get no entry.
    void AddName(ElementReference element) {
        std::string name;
        if (element.kind == ElementKind::table) {
            name = (*universe.Tables().Find(element.id))->name;
        } else if (element.kind == ElementKind::object) {
            name = pathOfItem(universe, element);
        } else if (element.kind == ElementKind::classKind) {
            name = (*universe.Classes().Find(element.id))->name;
        }
        if (!name.empty()) block.names.push_back({std::string(nameOf(element.kind)), element.id, name});
    }

    const Universe& universe;
    Copied copied;
    StoredBlock block;
    Selection named;
};

}  // namespace

std::string writeBlock(const Universe& universe, const Selection& elements) {
    return BlockWriter(universe, elements).Write();
}

void readBlock(std::string_view bytes, ElementBlock& block) {
    auto stored = readFields<StoredBlock>(bytes);
    for (const StoredElement& element : stored.elements) {
        bool isKnown = false;
        // The list whose kind has the stored name also determines the type by which the values are
        // read. If no list matches, `isKnown` stays false and the block is refused.
        block.elements.VisitLists([&]<class Values>(ElementKind kind, ElementList<Values>& list) {
            if (nameOf(kind) != element.kind) return;
            list.Add(readValues<Values>(element.values), element.id);
            isKnown = true;
        });
        if (!isKnown) throw UniverseError("These elements come from a newer version of this program.");
        if (element.isBase) block.bases.insert(element.id);
    }
    // The key joins kind and id, the same pair by which elements refer to each other, so a
    // reference that finds nothing in the block can be looked up here.
    for (const StoredName& name : stored.names) block.names[{elementKindOf(name.kind), name.id}] = name.name;
}

}  // namespace reporting
