#include "benchmarks/large_universe.h"

#include "reporting/universe/join_text.h"

void addLargeStructure(reporting::Universe& universe, int tableCount, int joinCount) {
    auto nameOf = [](int number) { return "table_" + std::to_string(number); };
    for (int i = 0; i < tableCount; i++) {
        reporting::TableValues table{.name = nameOf(i)};
        for (const char* column : {"id", "parent_id", "name", "size_", "day_"})
            table.columns.push_back({.name = column + std::to_string(i % 100)});
        universe.Tables().Add(std::move(table));
    }
    for (int i = 1; i <= joinCount; i++) {
        int from = i % tableCount, to = i < tableCount ? i / 10 : (i * 7) % tableCount;
        universe.Joins().Add(reporting::makeJoin(universe, nameOf(from) + ".parent_id" +
                                                               std::to_string(from % 100) + "=" + nameOf(to) +
                                                               ".id" + std::to_string(to % 100)));
    }
}
