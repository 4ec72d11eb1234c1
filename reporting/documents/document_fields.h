#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "reporting/documents/data_provider.h"
#include "reporting/documents/report.h"
#include "reporting/documents/summary.h"

// The parts of a document as text, with the names of their fields. Reading a damaged text throws a
// UniverseError.
namespace reporting {

struct StoredColumn {
    std::string name;
    ValueType type = ValueType::text;
    ObjectFormat format{};

    bool operator==(const StoredColumn&) const = default;
};

// A data provider without its rows.
struct StoredDataProvider {
    DataProviderDefinition definition;
    std::optional<DateTime> lastExecution;
    std::vector<StoredColumn> columns;
    std::optional<std::uint32_t> rowsChecksum = {};  // older documents have none
    bool areRowsCut = false;

    bool operator==(const StoredDataProvider&) const = default;
};

std::string writeSummary(const Summary& summary);
Summary readSummary(std::string_view text);
std::string writeReport(const Report& report);
Report readReport(std::string_view text);
std::string writeDataProvider(const DataProvider& provider, std::uint32_t rowsChecksum);
StoredDataProvider readDataProvider(std::string_view text);

}  // namespace reporting
