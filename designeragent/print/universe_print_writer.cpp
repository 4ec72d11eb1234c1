/*
 * Prints a universe as a series of titled sections into a PrintLines. Write goes through the table
 * of sections in order, skips those whose setting is off and calls the writer of each other one
 * through a member pointer. The writers read the universe and pass text on through Line, Value,
 * Name and Heading or straight to lines. They share count, which Write sets to zero before a
 * section and reads after it, so a writer of elements must raise it for each section that isn't
 * empty. IsPrinted and SourceOf settle how elements of linked universes appear.
 */
#include "designeragent/print/universe_print_writer.h"

#include <algorithm>
#include <array>
#include <ranges>

#include "designeragent/print/format_description.h"
#include "designeragent/print/universe_contents.h"
#include "designeragent/strategies/strategy_choices.h"

using namespace reporting;

namespace {

const char* yesOrNo(bool value) {
    return value ? "yes" : "no";
}

// The arrays from here to optionalEndNames are indexed by the numeric code of a value, so their
// order must follow those codes. A new code needs its text at the same position.
constexpr std::array typeNames = {"other", "number", "text", "date", "long text", "time"};
constexpr std::array columnTypeNames = {"", "number", "text", "date"};
constexpr std::array qualificationNames = {"dimension", "detail", "measure"};
constexpr std::array aggregateNames = {"sum", "maximum", "minimum", "count", "average", "none"};
constexpr std::array cardinalityNames = {"unknown", "one to one", "one to many", "many to one",
                                         "many to many"};
constexpr std::array optionalEndNames = {"none", "the left table", "the right table"};

// A code past the end of the array gives an empty text. A negative one becomes a huge std::size_t
// and ends there too. With columnTypeNames, 2 gives "text" and 4 gives "".
template <class Names, class Code>
std::string nameIn(const Names& names, Code code) {
    return std::size_t(code) < names.size() ? names[std::size_t(code)] : "";
}

std::string keyName(ColumnKey key) {
    if (key == ColumnKey::primary) return "primary key";
    return key == ColumnKey::foreign ? "foreign key" : "";
}

// The numbers of elements, one per line, with the conditions at the end.
std::string contentsText(const Universe& universe) {
    // The position of the conditions in the result of universeContents; it has to change with the
    // order there.
    constexpr int conditions = 2;
    std::vector<std::string> counts = universeContents(universe);
    // Moves the entry at position 2 behind the last and the later ones up by one: classes,
    // objects, conditions, tables, ..., hierarchies becomes classes, objects, tables, ...,
    // hierarchies, conditions.
    std::rotate(counts.begin() + conditions, counts.begin() + conditions + 1, counts.end());
    std::string text;
    for (const std::string& count : counts) text += (text.empty() ? "" : "\n") + count;
    return text;
}

// The value is divided by unit before it is printed, so 600 with unit 60 is shown as 10. A control
// that is off prints "none", whatever value it holds.
std::string limit(const QueryControl& control, int unit, const char* unitName) {
    return control.isOn ? std::to_string(control.value / unit) + ' ' + unitName : "none";
}

// A period has its date before it: "Order date/Year".
std::string shownName(const Universe& universe, const ObjectValues& object) {
    // Without a date to be found under derivedFrom, the object's own name stands alone.
    const Object* date = universe.Objects().Find(object.derivedFrom);
    return date ? (*date)->name + '/' + object.name : object.name;
}

// The list's name comes first, or a phrase in its place if it has none, then the options that are
// on. A list without name and SQL whose first option is set gives "standard, users may change it".
// The texts in options must keep the order of list.options.
std::string listText(const ListOfValues& list) {
    if (!list.exists) return "none";
    constexpr std::array options = {"users may change it", "read again before each use",
                                    "exported with the universe"};
    std::string text = list.name;
    if (text.empty()) text = list.sql.empty() ? "standard" : "with its own SQL";
    for (std::size_t i = 0; i < options.size(); i++) {
        if (list.options[i]) text += std::string(", ") + options[i];
    }
    return text;
}

// Joins the uses that are set, in the order of object.uses: the first and the third give "results,
// sorts". If none is set, the text is "nothing" rather than empty.
std::string usesOf(const ObjectValues& object) {
    constexpr std::array names = {"results", "conditions", "sorts"};
    std::string text;
    for (std::size_t i = 0; i < names.size(); i++) {
        if (object.uses[i]) text += (text.empty() ? "" : ", ") + std::string(names[i]);
    }
    return text.empty() ? "nothing" : text;
}

}  // namespace

// One row of the table below. The setting and the writer are pointers to members, so Write can
// handle all sections in one loop. A writer that stands in two rows learns from isDetailed which
// of them it serves.
struct UniversePrintWriter::Section {
    bool DesignerSettings::*isPrinted;
    const char* title;
    void (UniversePrintWriter::*write)(bool isDetailed);
    bool isDetailed;
    const char* nothing;  // printed if it has no elements
};

// The order of the rows is the order on paper. The summary has a null text for nothing, because
// its writer never raises count and would otherwise seem empty.
const UniversePrintWriter::Section UniversePrintWriter::sections[] = {
    {&DesignerSettings::printsSummary, "Universe", &UniversePrintWriter::WriteSummary, false, nullptr},
    {&DesignerSettings::printsObjectTree, "Classes and objects", &UniversePrintWriter::WriteObjectTree, false,
     "no classes"},
    {&DesignerSettings::printsObjectDetails, "Classes and objects in detail",
     &UniversePrintWriter::WriteObjects, true, "no classes"},
    {&DesignerSettings::printsConditionTree, "Classes and conditions",
     &UniversePrintWriter::WriteConditionTree, false, "no conditions"},
    {&DesignerSettings::printsConditionDetails, "Conditions in detail", &UniversePrintWriter::WriteConditions,
     true, "no conditions"},
    {&DesignerSettings::printsHierarchies, "Hierarchies", &UniversePrintWriter::WriteHierarchies, false,
     "no hierarchies"},
    {&DesignerSettings::printsHierarchyDetails, "Hierarchies in detail",
     &UniversePrintWriter::WriteHierarchies, true, "no hierarchies"},
    {&DesignerSettings::printsTables, "Tables", &UniversePrintWriter::WriteTables, false, "no tables"},
    {&DesignerSettings::printsTableDetails, "Tables in detail", &UniversePrintWriter::WriteTables, true,
     "no tables"},
    {&DesignerSettings::printsJoins, "Joins", &UniversePrintWriter::WriteJoins, false, "no joins"},
    {&DesignerSettings::printsJoinDetails, "Joins in detail", &UniversePrintWriter::WriteJoins, true,
     "no joins"},
    {&DesignerSettings::printsContexts, "Contexts", &UniversePrintWriter::WriteContexts, false,
     "no contexts"},
    {&DesignerSettings::printsContextDetails, "Contexts in detail", &UniversePrintWriter::WriteContexts, true,
     "no contexts"},
};

void UniversePrintWriter::Write() {
    for (const Section& section : sections) {
        if (!(settings.*section.isPrinted)) continue;
        bool isSummary = section.isPrinted == &DesignerSettings::printsSummary;
        bool listsObjects = section.isPrinted == &DesignerSettings::printsObjectTree ||
                            section.isPrinted == &DesignerSettings::printsObjectDetails;
        // Lines to be kept with the title of the detailed objects. That section starts with a box
        // and an object that are kept together, and without this the title could be left alone at
        // the foot of a page.
        constexpr int classWithAnObject = 10;
        const bool keepsObject = section.isPrinted == &DesignerSettings::printsObjectDetails;
        lines.AddText({.text = section.title,
                       .style = PrintStyle::title,
                       .size = isSummary ? 12 : 14,
                       .linesBelow = keepsObject ? classWithAnObject : 0});
        // The two sections of objects start right below their title; the others get a blank line
        // first.
        if (!listsObjects) lines.AddBlankLine();
        // Must come before the writer runs, or the elements of the section before would hide that
        // this one is empty.
        count = 0;
        (this->*section.write)(section.isDetailed);
        if (count == 0 && section.nothing) Line(section.nothing, 1);
        lines.AddBlankLine();
    }
}

void UniversePrintWriter::WriteSummary(bool) {
    const UniverseDefinition& definition = universe.Definition();
    const UniverseRevision& revision = universe.revision;
    Line("Definition", 1, PrintStyle::bold, 12);
    Value("Name:", 2, definition.name, 20);
    Value("Description:", 2, definition.description, 20);
    Value("Connection:", 2, definition.connectionName, 20);
    lines.AddBlankLine();
    Line("Information", 1, PrintStyle::bold, 12);
    Value("Created:", 2, momentAndUser(revision.created, revision.createdBy), 20);
    Value("Modified:", 2, momentAndUser(revision.modified, revision.modifiedBy), 20);
    Value("Comments:", 2, definition.comments, 20);
    Value("Contents:", 2, contentsText(universe), 20);
    lines.AddBlankLine();
    Line("Strategies", 1, PrintStyle::bold, 12);
    Value("Joins:", 2, chosenStrategy(StrategyKind::joins, definition), 20);
    Value("Objects:", 2, chosenStrategy(StrategyKind::objects, definition), 20);
    Value("Tables:", 2, chosenStrategy(StrategyKind::tables, definition), 20);
    lines.AddBlankLine();
    WriteLimits();
    Line("Linked universes", 1, PrintStyle::bold, 12);
    for (const LinkedUniverse& link : definition.links) Line(link.name, 36);
    if (definition.links.empty()) Line("none", 2);
}

// Part of the summary, between the strategies and the linked universes. It ends with a blank line,
// as WriteSummary goes straight on with its next heading.
void UniversePrintWriter::WriteLimits() {
    const UniverseDefinition& definition = universe.Definition();
    Line("Limits of queries", 1, PrintStyle::bold, 12);
    Value("Most rows:", 2, limit(definition[Control::rows], 1, "rows"), 44);
    Value("Longest text:", 2, limit(definition[Control::textLength], 1, "characters"), 44);
    Value("Longest time until an answer:", 2, limit(definition[Control::answerTime], 60, "minutes"), 44);
    Value("Longest time for its rows:", 2, limit(definition[Control::fetchTime], 60, "minutes"), 44);
    lines.AddBlankLine();
    Line("SQL", 1, PrintStyle::bold, 12);
    Line("Queries", 2);
    Value("Leave out repeated rows:", 3, yesOrNo(definition.sqlOptions[0]), 44);
    Line("Results", 2);
    Value("Limited number of rows:", 3, yesOrNo(definition[Control::rows].isOn), 44);
    lines.AddBlankLine();
}

void UniversePrintWriter::WriteObjectTree(bool) {
    // The classes directly under 0 are the top of the tree; WriteClassInTree reaches the deeper
    // ones by itself.
    for (ElementId id : universe.SubclassesOf(0)) WriteClassInTree(id, 1, false);
}

void UniversePrintWriter::WriteConditionTree(bool) {
    for (ElementId id : universe.SubclassesOf(0)) WriteClassInTree(id, 1, true);
}

// Writes a class, then its objects or conditions one step further in, then its subclasses by
// calling itself with that same indent. A class that isn't printed returns at once, so its whole
// branch is left out. The ids of the class and its items must exist in the universe, as the
// results of Find are used without a test for null.
void UniversePrintWriter::WriteClassInTree(ElementId id, int indent, bool showsConditions) {
    if (!IsPrinted(id)) return;
    const ClassValues& values = **universe.Classes().Find(id);
    Name(values.name + SourceOf(id), indent, PrintStyle::bold, 12);
    for (ElementId item : showsConditions ? values.conditions : values.objects) {
        if (!IsPrinted(item)) continue;
        if (showsConditions) {
            Name((*universe.Conditions().Find(item))->name + SourceOf(item), indent + 1);
            continue;
        }
        const ObjectValues& object = **universe.Objects().Find(item);
        Name(shownName(universe, object) + SourceOf(item), indent + 1);
    }
    for (ElementId subclass : values.subclasses) WriteClassInTree(subclass, indent + 1, showsConditions);
}

void UniversePrintWriter::WriteObjects(bool) {
    for (ElementId id : universe.ClassesInOrder()) {
        if (!IsPrinted(id)) continue;
        const ClassValues& values = **universe.Classes().Find(id);
        // Raised by hand, since the name of the class goes out through Value, which doesn't count.
        count++;
        std::vector<ElementId> objects = values.objects;
        // Filtering comes first so that front() below is the first object that is really printed.
        // It works on a copy, as the universe is const.
        std::erase_if(objects, [this](ElementId object) { return !IsPrinted(object); });
        auto write = [&](ElementId item) {
            const Object& object = *universe.Objects().Find(item);
            std::string name = shownName(universe, *object);
            // A period is shown with its class as well, such as "Orders/Order date/Year", while
            // another object has its bare name.
            WriteObject(object, object->derivedFrom == 0 ? name : values.name + '/' + name);
        };
        // The box of the class and its first object form one block, so that a page break can't
        // part them. Each further object is a block of its own.
        lines.KeepTogether([&] {
            lines.OpenBox(1);
            Value("Class:", 2, values.name + SourceOf(id), 20, PrintStyle::bold, 12);
            Value("Description:", 2, values.description, 20, PrintStyle::plain, 12);
            lines.CloseBox();
            if (values.objects.empty()) Line("no objects", 2);
            if (!objects.empty()) write(objects.front());
        });
        // On an empty list, drop(1) yields nothing, so a class without printed objects needs no
        // test here.
        for (ElementId item : objects | std::views::drop(1)) lines.KeepTogether([&] { write(item); });
    }
}

// Writes the object's properties as labels with values in one column, and leaves out lines that
// don't apply: the aggregate is for measures only, and the SQL of the list needs a list that
// exists and has SQL. The caller passes the name, as it may carry the date and the class.
void UniversePrintWriter::WriteObject(const Object& object, const std::string& name) {
    auto value = [&](const char* label, const std::string& text, PrintStyle style = PrintStyle::plain) {
        Value(label, 4, text, 22, style, 12);
    };
    lines.AddSeparator(4);
    value("Object:", name + SourceOf(object.Id()), PrintStyle::bold);
    value("Type:", nameIn(typeNames, object->type));
    value("Description:", object->description);
    value("SELECT:", object->select);
    value("WHERE:", object->where);
    value("Qualification:", nameIn(qualificationNames, object->qualification));
    if (object->qualification == Qualification::measure)
        value("Aggregate:", nameIn(aggregateNames, object->aggregate));
    const Object* owner = universe.Objects().Find(object->detailOf);
    // Both tests are needed: the object must be a detail now, and the object it belongs to must be
    // found.
    if (object->qualification == Qualification::detail && owner) value("Detail of:", (*owner)->name);
    value("List of values:", listText(object->values));
    if (object->values.exists && !object->values.sql.empty()) value("SQL of the list:", object->values.sql);
    value("Security level:", std::to_string(object->securityLevel));
    value("Can be used in:", usesOf(*object));
    const Object* date = universe.Objects().Find(object->derivedFrom);
    if (date) value("Period of:", (*date)->name);
    describeFormat(object->format, lines);
}

void UniversePrintWriter::WriteConditions(bool) {
    for (const Class* owner : universe.Classes()) {
        // Classes without conditions are left out before their box is opened, so no empty boxes
        // are printed for them.
        if ((*owner)->conditions.empty() || !IsPrinted(owner->Id())) continue;
        lines.OpenBox(1);
        Value("Class:", 2, (*owner)->name + SourceOf(owner->Id()), 20, PrintStyle::bold, 12);
        Value("Description:", 2, (*owner)->description, 20, PrintStyle::plain, 12);
        lines.CloseBox();
        for (ElementId id : (*owner)->conditions) {
            if (!IsPrinted(id)) continue;
            const PredefinedCondition& condition = *universe.Conditions().Find(id);
            // Heading raises count for each condition; the box of the class adds nothing to it.
            // The 1 keeps the name on the page of its WHERE line.
            Heading(condition->name + SourceOf(id), 1);
            Line("WHERE: " + condition->where, 2);
        }
    }
}

// The short form is the names alone. The detailed form adds the objects in the order of the
// hierarchy, each with its class in front, as in "Orders/Country".
void UniversePrintWriter::WriteHierarchies(bool isDetailed) {
    for (const Hierarchy* hierarchy : universe.Hierarchies()) {
        Heading((*hierarchy)->name, isDetailed ? 1 : 0);
        if (!isDetailed) continue;
        for (ElementId id : (*hierarchy)->objects) {
            const Object* object = universe.Objects().Find(id);
            // Ids whose object can't be found are passed over, as are objects from linked
            // universes when those aren't printed.
            if (!object || !IsPrinted(id)) continue;
            Name((*universe.Classes().Find((*object)->classId))->name + '/' + (*object)->name + SourceOf(id),
                 2);
        }
    }
}

void UniversePrintWriter::WriteTables(bool isDetailed) {
    for (const Table* table : universe.Tables()) {
        if (!IsPrinted(table->Id())) continue;
        // The 2 keeps the heading of a table with the line "Columns:" and the first column.
        Heading((isDetailed ? "Table: " : "") + (*table)->name + SourceOf(table->Id()), isDetailed ? 2 : 0);
        if (isDetailed) WriteColumns(*table);
    }
}

// Each column takes one printed line made of three texts at indents 3, 30 and 40. Only the last
// one ends the line. A type or key without a text leaves its place blank.
void UniversePrintWriter::WriteColumns(const Table& table) {
    const std::vector<TableColumn>& columns = universe.ColumnsOf(table);
    Line(columns.empty() ? "no columns" : "Columns:", columns.empty() ? 1 : 2);
    for (const TableColumn& column : columns) {
        lines.AddText({.text = column.name, .indent = 3, .endsLine = false});
        lines.AddText({.text = nameIn(columnTypeNames, column.type), .indent = 30, .endsLine = false});
        lines.AddText({.text = keyName(column.key), .indent = 40});
    }
}

void UniversePrintWriter::WriteJoins(bool isDetailed) {
    std::size_t number = 0;
    for (const Join* join : universe.Joins()) {
        // The number is raised before the filter, so a join keeps its number whether or not linked
        // items are printed. If the second of three joins is left out, the labels are "Join 0:"
        // and "Join 2:".
        std::string label = "Join " + std::to_string(number++) + ':';
        if (!IsPrinted(join->Id())) continue;
        // Value doesn't count, so the join is counted here; otherwise "no joins" would follow the
        // list.
        count++;
        Value(label.c_str(), 1, (*join)->text + SourceOf(join->Id()), 8);
        if (isDetailed) {
            Value("Cardinality:", 1, nameIn(cardinalityNames, (*join)->cardinality), 20);
            Value("May be missing:", 1, nameIn(optionalEndNames, (*join)->optionalEnd), 20);
        }
        lines.AddBlankLine();
    }
}

void UniversePrintWriter::WriteContexts(bool isDetailed) {
    for (const Context* context : universe.Contexts()) {
        if (!IsPrinted(context->Id())) continue;
        Heading((isDetailed ? "Context: " : "") + (*context)->name + SourceOf(context->Id()),
                isDetailed ? 1 : 0);
        if (!isDetailed) continue;
        for (ElementId id : (*context)->joins) {
            // The joins of a context are printed by their text alone. An id without a join is
            // passed over.
            if (const Join* join = universe.Joins().Find(id)) Line((*join)->text, 4);
        }
        lines.AddBlankLine();
    }
}

void UniversePrintWriter::Line(const std::string& text, int indent, PrintStyle style, int size) {
    // The braces fill the members by position, here and in Value, so text, indent, style and size
    // must stay the first four in this order.
    lines.AddText({text, indent, style, size});
}

// Puts a label and its value on one line: the label stays open through endsLine, and the value
// follows at the indent given by column. Style and size apply to the value only.
void UniversePrintWriter::Value(const char* label, int indent, const std::string& value, int column,
                                PrintStyle style, int size) {
    lines.AddText({.text = label, .indent = indent, .endsLine = false});
    lines.AddText({value, column, style, size});
}

// A Line that also counts as an element. Use it for elements, and Line for notes such as "no
// objects", which must not make a section look filled.
void UniversePrintWriter::Name(const std::string& text, int indent, PrintStyle style, int size) {
    count++;
    Line(text, indent, style, size);
}

void UniversePrintWriter::Heading(const std::string& text, int linesBelow) {
    count++;
    lines.AddText({.text = text, .indent = 1, .size = 18, .linesBelow = linesBelow});
}

// The one filter for linked universes: the universe's own elements always pass, others only with
// printsLinkedItems.
bool UniversePrintWriter::IsPrinted(ElementId id) const {
    return isOwnElement(id) || settings.printsLinkedItems;
}

std::string UniversePrintWriter::SourceOf(ElementId id) const {
    if (isOwnElement(id)) return "";
    const std::vector<LinkedUniverse>& links = universe.Definition().links;
    // The id of a linked element carries the number of its link, which is looked up here. If no
    // link has that number, the brackets stay empty.
    auto link = std::ranges::find(links, linkNumber(id), &LinkedUniverse::number);
    return " (" + (link == links.end() ? "" : link->name) + ')';
}
