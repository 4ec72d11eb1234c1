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

// Reads the rows of a statement into columns, in blocks of many rows if the driver can.
class BlockReader {
public:
    BlockReader(const Session& usedSession, const OdbcHandle& runningStatement,
                std::vector<ResultColumn>& target);
    ~BlockReader();
    BlockReader(const BlockReader&) = delete;
    BlockReader& operator=(const BlockReader&) = delete;

    // Reads the next block, but at most `mostRows` rows. False: there are no more.
    bool ReadBlock(std::size_t mostRows, std::size_t mostCharacters);

private:
    static constexpr std::size_t cellSize = 256;
    struct Block {
        std::vector<std::array<char, cellSize>> cells;
        std::vector<double> reals;  // in place of cells for the type REAL, whose texts lack digits
        std::vector<SQLLEN> lengths;
    };

    bool AreCellsLarge() const;  // for any value of the columns
    void Bind(Block& block, std::size_t column);
    void AppendCell(std::size_t row, std::size_t column, std::size_t mostCharacters);
    bool ReadLongCell(std::size_t row, std::size_t column, std::string& text);  // false: the value is missing

    const Session& session;
    const OdbcHandle& statement;
    std::vector<ResultColumn>& columns;
    std::vector<platform::OdbcCellForm> forms;
    std::vector<Block> blocks;  // one for each column; empty if the driver can't read a cell again
    std::size_t rowsInBlock = 1;
    SQLULEN rowsRead = 0;
};

}  // namespace reporting
