/*
 * Lets scripts find the columns of a data provider's result and read or sort by their values.
 * ColumnsObject turns a number or name into a ColumnObject, which keeps the provider weakly and a
 * place in the column list. ColumnObject looks its column up again through Column() on each use,
 * so it follows a refresh and gives empty answers once the column is gone. Numbers from scripts
 * count from 1, places in the code from 0.
 */
#include "scriptagent/model/columns_object.h"

#include "reporting/databases/written_value.h"
#include "scriptagent/model/element_names.h"
#include "scriptagent/values/script_values.h"

// Called after a lookup has failed. If the result has no columns at all, no number or name could
// have been right, so the message points to the refresh instead of the index.
static std::string whyThereIsNone(const reporting::DataProvider& provider) {
    if (!provider.Rows().columns.empty()) return "Invalid index ";
    return "The columns of [" + provider.Definition().name + "] are known after its first refresh.";
}

// Three methods share the name Item and differ in the type of their argument.
std::vector<OrxRow> ColumnsObject::Members() {
    return {
        OrxPropertyGet<&ColumnsObject::Count>("Count"),
        OrxPropertyGet<&ColumnsObject::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ColumnsObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&ColumnsObject::ItemByValue>("Item").Default(),
    };
}

ColumnObject* ColumnsObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

int32_t ColumnsObject::Count(orxContext* context) {
    auto existing = Provider(context);
    return existing ? int32_t(existing->Rows().columns.size()) : 0;
}

// Of three columns, number 3 gives place 2, while 0, -1 and 4 are reported. Without the test for a
// positive number, 0 would pass the comparison and wrap around when 1 is subtracted.
ColumnObject* ColumnsObject::ItemByNumber(int32_t number, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    if (number > 0 && std::size_t(number) <= existing->Rows().columns.size())
        return new ColumnObject(provider, std::size_t(number) - 1);
    ReportScriptError(context, whyThereIsNone(*existing).c_str());
    return nullptr;
}

ColumnObject* ColumnsObject::ItemByName(const char* name, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    std::string meant =
        nameMeant(applicationText(name), existing->Rows().columns, &reporting::ResultColumn::Name);
    // FindColumn points into the provider's column list, so the distance from its start is the
    // place: the third column gives 2.
    if (const reporting::ResultColumn* found = existing->FindColumn(meant))
        return new ColumnObject(provider, std::size_t(found - existing->Rows().columns.data()));
    ReportScriptError(context, whyThereIsNone(*existing).c_str());
    return nullptr;
}

std::vector<OrxRow> ColumnObject::Members() {
    return {
        OrxPropertyGet<&ColumnObject::Count>("Count"),
        OrxPropertyGet<&ColumnObject::Name>("Name"),
        OrxPropertyGet<&ColumnObject::Item>("Item").Default(),
        OrxMethod<&ColumnObject::CustomSort>("CustomSort"),
    };
}

// The pointer leads into the provider's rows, so use it at once and do not keep it across a
// refresh.
const reporting::ResultColumn* ColumnObject::Column() const {
    auto existing = provider.lock();
    return existing && index < existing->Rows().columns.size() ? &existing->Rows().columns[index] : nullptr;
}

int32_t ColumnObject::Count(orxContext*) {
    const reporting::ResultColumn* column = Column();
    return column ? int32_t(column->Count()) : 0;
}

OrxText ColumnObject::Name(orxContext*) {
    const reporting::ResultColumn* column = Column();
    return column ? scriptText(column->Name()) : OrxText();
}

// Unlike a wrong column, a row outside 1 to Count is not reported; the script gets an empty
// variant.
ORX_VARIANT ColumnObject::Item(int32_t row, orxContext* context) {
    const reporting::ResultColumn* column = Column();
    if (!column || row <= 0 || std::size_t(row) > column->Count()) return emptyVariant();
    const std::size_t place = std::size_t(row) - 1;
    // Long numbers become text, as a Double changes their last digits.
    ORX_VARIANT result =
        scriptValue(isLongNumber(*column, place) ? column->ExactText(place) : column->At(place));
    // What follows concerns text alone, so values of other types are done here.
    if (column->Type() != reporting::ValueType::text) return result;
    const std::string_view text = column->TextAt(place);
    tellLostCharacters(text);
    // A string variant with a null pointer, though the text has bytes, means that no string could
    // be made. An empty text is left out, as nothing is lost there. The result is returned even
    // after the report.
    if (!text.empty() && result.type == ORX_VT_STRING && !result.asString)
        ReportScriptError(context, ("A text of " + std::to_string(text.size()) + " bytes in " +
                                    column->Name() + " is too long for scripts.")
                                       .c_str());
    return result;
}

// Sorts the provider's rows, not just this column, by the listed values. A missing column or one
// that is not text is passed over without a report.
void ColumnObject::CustomSort(const char* values, orxContext*) {
    const reporting::ResultColumn* column = Column();
    if (!column || column->Type() != reporting::ValueType::text) return;
    provider.lock()->SortRows(index, reporting::splitValues(applicationText(values)));
}
