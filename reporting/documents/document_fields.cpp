/*
 * Turns the summary, reports and data providers of a document into text and back. Tables pair the
 * name of a field in the text with a pointer to the member that holds it, and the templates
 * writeFields and readFields are called for the outer types. Summaries and reports go straight
 * through these. A data provider is first copied into a StoredDataProvider, which leaves out its
 * rows, and after reading its queries are checked before anybody gets them.
 */
#include "reporting/documents/document_fields.h"

#include <algorithm>

#include "reporting/universe/format_fields.h"

// The names of the fields belong to the file format. A field that is missing in a file keeps its default.
namespace reporting {

// The argument has no name because its value is ignored: its type alone picks the overload, so
// generic code can ask for the bound of an enum it knows only as a type. The bound is written out
// here and doesn't follow the enum by itself when enumerators are added.
constexpr ConditionOperator largest(ConditionOperator) {
    return ConditionOperator::none;
}
constexpr OperandType largest(OperandType) {
    return OperandType::prompt;
}
constexpr ConditionNode::Kind largest(ConditionNode::Kind) {
    return ConditionNode::Kind::any;
}
// Both ends are given for this enum, from unite to none. An enumerator added outside this range
// needs a change here as well.
constexpr RowsOperator smallest(RowsOperator) {
    return RowsOperator::unite;
}
constexpr RowsOperator largest(RowsOperator) {
    return RowsOperator::none;
}
constexpr ValueType smallest(ValueType) {
    return ValueType::number;
}
constexpr ValueType largest(ValueType) {
    return ValueType::date;
}

// The string is what stands in the text and the pointer says where the value lives, so a member
// can be renamed without touching the format, but a string can't. These specializations have to
// stand above the functions that read and write, since C++ requires them before the first use that
// would instantiate the general template.
template <>
inline constexpr auto fieldsOf<DateTime> = std::tuple(
    Field{"year", &DateTime::year}, Field{"month", &DateTime::month}, Field{"day", &DateTime::day},
    Field{"hour", &DateTime::hour}, Field{"minute", &DateTime::minute}, Field{"second", &DateTime::second},
    Field{"isMidnightAlone", &DateTime::isMidnightAlone}, Field{"microsecond", &DateTime::microsecond});

template <>
inline constexpr auto fieldsOf<Summary> = std::tuple(Field{"author", &Summary::author},
                                                     Field{"subject", &Summary::subject},
                                                     Field{"comments", &Summary::comments},
                                                     Field{"keywords", &Summary::keywords},
                                                     Field{"title", &Summary::title},
                                                     Field{"lastPrinted", &Summary::lastPrinted},
                                                     Field{"lastSaved", &Summary::lastSaved});

template <>
inline constexpr auto fieldsOf<ReportFilter> = std::tuple(Field{"column", &ReportFilter::column},
                                                          Field{"formula", &ReportFilter::formula});

template <>
inline constexpr auto fieldsOf<Report> = std::tuple(Field{"id", &Report::id}, Field{"name", &Report::name},
                                                    Field{"dataProvider", &Report::dataProvider},
                                                    Field{"filters", &Report::filters},
                                                    Field{"style", &Report::style});

template <>
inline constexpr auto fieldsOf<Operand> = std::tuple(Field{"type", &Operand::type},
                                                     Field{"values", &Operand::values});

template <>
inline constexpr auto fieldsOf<QueryCondition> = std::tuple(
    Field{"element", &QueryCondition::element}, Field{"isPredefined", &QueryCondition::isPredefined},
    Field{"comparison", &QueryCondition::comparison}, Field{"operands", &QueryCondition::operands});

// The list is the same for each kind of node: the condition and the children are both named,
// whichever of them the kind makes use of.
template <>
inline constexpr auto fieldsOf<ConditionNode> = std::tuple(Field{"kind", &ConditionNode::kind},
                                                           Field{"condition", &ConditionNode::condition},
                                                           Field{"children", &ConditionNode::children});

template <>
inline constexpr auto fieldsOf<Sort> = std::tuple(Field{"object", &Sort::object},
                                                  Field{"isAscending", &Sort::isAscending});

template <>
inline constexpr auto fieldsOf<StoredColumn> = std::tuple(Field{"name", &StoredColumn::name},
                                                          Field{"type", &StoredColumn::type},
                                                          Field{"format", &StoredColumn::format});

// The names in the text differ from those of the members here: conditions is stored as "list" and
// root as "tree". They are two separate fields, so a text can hold one that doesn't fit the other.
struct QueryConditionsFields {
    static constexpr auto all =
        std::tuple(Field{"list", &QueryConditions::conditions}, Field{"tree", &QueryConditions::root});
};
template <>
inline constexpr auto fieldsOf<QueryConditions> = QueryConditionsFields::all;

template <>
inline constexpr auto fieldsOf<Query> = std::tuple(Field{"name", &Query::name},
                                                   Field{"rowsOperator", &Query::rowsOperator},
                                                   Field{"results", &Query::results},
                                                   Field{"conditions", &Query::conditions},
                                                   Field{"sorts", &Query::sorts});

template <>
inline constexpr auto fieldsOf<KnownItem> = std::tuple(Field{"id", &KnownItem::id},
                                                       Field{"isCondition", &KnownItem::isCondition},
                                                       Field{"origin", &KnownItem::origin},
                                                       Field{"path", &KnownItem::path});

// Queries and SQL are stored side by side, so a definition with its own SQL keeps its queries too.
// readDataProvider insists on at least one query in either case.
template <>
inline constexpr auto fieldsOf<DataProviderDefinition> = std::tuple(
    Field{"id", &DataProviderDefinition::id}, Field{"name", &DataProviderDefinition::name},
    Field{"universe", &DataProviderDefinition::universe}, Field{"queries", &DataProviderDefinition::queries},
    Field{"sql", &DataProviderDefinition::sql}, Field{"mostRows", &DataProviderDefinition::mostRows},
    Field{"mostSeconds", &DataProviderDefinition::mostSeconds},
    Field{"items", &DataProviderDefinition::items});

template <>
inline constexpr auto fieldsOf<StoredDataProvider> = std::tuple(
    Field{"definition", &StoredDataProvider::definition},
    Field{"lastExecution", &StoredDataProvider::lastExecution},
    Field{"columns", &StoredDataProvider::columns}, Field{"rowsChecksum", &StoredDataProvider::rowsChecksum},
    Field{"areRowsCut", &StoredDataProvider::areRowsCut});

std::string writeSummary(const Summary& summary) {
    return writeFields(summary);
}

Summary readSummary(std::string_view text) {
    return readFields<Summary>(text);
}

std::string writeReport(const Report& report) {
    return writeFields(report);
}

Report readReport(std::string_view text) {
    return readFields<Report>(text);
}

// The checksum comes from the caller, since the rows are stored elsewhere and aren't looked at
// here beyond their columns.
std::string writeDataProvider(const DataProvider& provider, std::uint32_t rowsChecksum) {
    // The values are given by position and must follow the order of the members in
    // StoredDataProvider. The columns start empty and are filled below.
    StoredDataProvider stored{
        provider.Definition(), provider.LastExecution(), {}, rowsChecksum, provider.AreRowsCut()};
    // Name, type and format are kept for each column, in the order of the result, so that the
    // columns are known without the rows.
    for (const ResultColumn& column : provider.Rows().columns)
        stored.columns.push_back({column.Name(), column.Type(), column.format});
    return writeFields(stored);
}

// Gives back the stored parts, not a DataProvider: joining them with the rows, and comparing the
// checksum if there is one, is left to the caller.
StoredDataProvider readDataProvider(std::string_view text) {
    auto stored = readFields<StoredDataProvider>(text);
    auto isWhole = [](const Query& query) { return query.conditions.IsWhole(); };
    // The test for an empty list is needed on its own, because all_of is true for no queries at
    // all. One query that isn't whole is enough to refuse the entire provider.
    if (stored.definition.queries.empty() || !std::ranges::all_of(stored.definition.queries, isWhole)) {
        throw UniverseError("The queries of a data provider are damaged.");
    }
    return stored;
}

}  // namespace reporting
