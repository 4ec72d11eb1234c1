#include "scriptagent/model/columns_object.h"

#include "scriptagent/values/script_values.h"

std::vector<OrxRow> ZuColumns::Members() {
    return {
        OrxPropertyGet<&ZuColumns::Count>("Count"),
        OrxPropertyGet<&ZuColumns::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ZuColumns::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuColumns::ItemByValue>("Item").Default(),
    };
}

ZuColumn* ZuColumns::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

int32_t ZuColumns::Count(orxContext* context) {
    auto existing = Provider(context);
    return existing ? int32_t(existing->Rows().columns.size()) : 0;
}

ZuColumn* ZuColumns::ItemByNumber(int32_t number, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    if (number > 0 && std::size_t(number) <= existing->Rows().columns.size())
        return new ZuColumn(provider, std::size_t(number) - 1);
    ReportScriptError(context, "Invalid index ");
    return nullptr;
}

ZuColumn* ZuColumns::ItemByName(const char* name, orxContext* context) {
    auto existing = Provider(context);
    if (!existing) return nullptr;
    if (const mavik::ResultColumn* found = existing->FindColumn(applicationText(name)))
        return new ZuColumn(provider, std::size_t(found - existing->Rows().columns.data()));
    ReportScriptError(context, "Invalid index ");
    return nullptr;
}

std::vector<OrxRow> ZuColumn::Members() {
    return {
        OrxPropertyGet<&ZuColumn::Count>("Count"),
        OrxPropertyGet<&ZuColumn::Name>("Name"),
        OrxPropertyGet<&ZuColumn::Item>("Item").Default(),
        OrxMethod<&ZuColumn::CustomSort>("CustomSort"),
    };
}

const mavik::ResultColumn* ZuColumn::Column() const {
    auto existing = provider.lock();
    return existing && index < existing->Rows().columns.size() ? &existing->Rows().columns[index] : nullptr;
}

int32_t ZuColumn::Count(orxContext*) {
    const mavik::ResultColumn* column = Column();
    return column ? int32_t(column->Count()) : 0;
}

OrxText ZuColumn::Name(orxContext*) {
    const mavik::ResultColumn* column = Column();
    return column ? scriptText(column->Name()) : OrxText();
}

ORX_VARIANT ZuColumn::Item(int32_t row, orxContext*) {
    const mavik::ResultColumn* column = Column();
    if (!column || row <= 0 || std::size_t(row) > column->Count()) return emptyVariant();
    return scriptValue(column->At(std::size_t(row) - 1));
}

void ZuColumn::CustomSort(const char* values, orxContext*) {
    const mavik::ResultColumn* column = Column();
    if (column && column->Type() == mavik::ValueType::text)
        provider.lock()->SortRows(index, splitValues(applicationText(values)));
}
