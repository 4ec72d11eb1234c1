#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ZuColumns;
class ZuQueries;

// A source of a document's rows; the global ActiveDataProvider stands for the one that is active at the
// moment.
class ZuDataProvider : public ScriptObject {
public:
    static constexpr const char* className = "ZuDataProvider";
    static std::vector<OrxRow> Members();

    explicit ZuDataProvider(const std::shared_ptr<mavik::DataProvider>& wrapped) : provider(wrapped) {}
    static ZuDataProvider* Activated(const std::shared_ptr<mavik::DataProvider>& wrapped,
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
    ZuColumns* Columns(orxContext* context);
    ZuQueries* Queries(orxContext* context);
    void Load(orxContext* context);
    int32_t MaxDuration(orxContext* context);
    void SetMaxDuration(int32_t seconds, orxContext* context);
    int32_t MaxNbLines(orxContext* context);
    void SetMaxNbLines(int32_t rows, orxContext* context);
    int32_t NbCubes(orxContext* context);

protected:
    virtual std::weak_ptr<mavik::DataProvider> Provider() const { return provider; }

private:
    std::shared_ptr<mavik::DataProvider> Wrapped(orxContext* context) const;
    void Export(int32_t number, int32_t option, const char* name, orxContext* context);

    std::weak_ptr<mavik::DataProvider> provider;
};

ORX_ERROR registerExportConstants(orxInstance* engine);
