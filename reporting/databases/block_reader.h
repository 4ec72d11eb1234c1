#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "platform/odbc_cell_form.h"
#include "reporting/databases/odbc_handle.h"
#include "reporting/databases/result_column.h"
#include "reporting/databases/session.h"

namespace reporting {

// Brings the rows of a statement into columns, many at a time where the driver can.
class BlockReader {
public:
    BlockReader(const Session& usedSession, const OdbcHandle& runningStatement,
                std::vector<ResultColumn>& target);
    ~BlockReader();
    BlockReader(const BlockReader&) = delete;
    BlockReader& operator=(const BlockReader&) = delete;

    // Reads the next rows, but no more than that many. False: there are none.
    bool ReadBlock(std::size_t mostRows, std::size_t mostCharacters);

private:
    static constexpr std::size_t cellSize = 256;
    struct Block {
        std::vector<std::array<char, cellSize>> cells;  // or, as texts of them lack digits:
        std::vector<double> singles;
        std::vector<SQLLEN> lengths;
    };

    bool AreCellsLarge() const;  // enough for any value of the columns
    void Bind(Block& block, std::size_t column);
    void AppendCell(std::size_t row, std::size_t column, std::size_t mostCharacters);
    bool ReadLongCell(std::size_t row, std::size_t column, std::string& text);  // false: the value is missing

    const Session& session;
    const OdbcHandle& statement;
    std::vector<ResultColumn>& columns;
    std::vector<platform::OdbcCellForm> forms;
    std::vector<Block> blocks;  // one for each column; empty when the driver can't read a value again
    std::size_t rowsInBlock = 1;
    SQLULEN rowsRead = 0;
};

}  // namespace reporting
