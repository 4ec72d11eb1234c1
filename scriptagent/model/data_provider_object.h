/*
 * Declares the object through which a script handles one data provider, and the function that
 * registers the numbers of the export formats. The object only refers to its provider, so each
 * method has to cope with one that no longer exists, and takes the script's context for reporting
 * that.
 */
#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ColumnsObject;
class QueriesObject;

// A data provider of a document. The global ActiveDataProvider is the active one.
class DataProviderObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuDataProvider";
    static std::vector<OrxRow> Members();

    explicit DataProviderObject(const std::shared_ptr<reporting::DataProvider>& wrapped)
        : provider(wrapped) {}
    // Unlike the constructor, this also makes the provider the active one.
    static DataProviderObject* Activated(const std::shared_ptr<reporting::DataProvider>& wrapped,
                                         orxContext* context);

    OrxText Name(orxContext* context);
    OrxText UniverseName(orxContext* context);
    OrxText LastExecutionTime(orxContext* context);
    OrxText Sql(orxContext* context);
    void SetSql(const char* sql, orxContext* context);
    OrxText GetType(orxContext* context);
    void Activate(orxContext* context);
    void Refresh(orxContext* context);
    void Edit(orxContext* context);
    void ConvertTo(int32_t format, int32_t option, const char* name, orxContext* context);
    void ConvertToChosen(int32_t format, int32_t option, orxContext* context);
    ColumnsObject* Columns(orxContext* context);
    QueriesObject* Queries(orxContext* context);
    void Load(orxContext* context);
    int32_t MaxDuration(orxContext* context);
    void SetMaxDuration(int32_t seconds, orxContext* context);
    int32_t MaxNbLines(orxContext* context);
    void SetMaxNbLines(int32_t rows, orxContext* context);
    int32_t NbCubes(orxContext* context);

private:
    std::shared_ptr<reporting::DataProvider> Wrapped(orxContext* context) const;
    // Does the work of ConvertTo and ConvertToChosen. The number counts the formats from 1.
    void Export(int32_t number, int32_t option, const char* name, orxContext* context);

    // Weak, so a script that keeps this object doesn't keep the provider alive.
    std::weak_ptr<reporting::DataProvider> provider;
};

// Returns 0 when all the constants were registered, otherwise the first error.
ORX_ERROR registerExportConstants(orxInstance* engine);
