#pragma once

// Where the rows of a result go in a two-dimensional array. Places count from 0 in each dimension.

struct ArrayPlace {
    int first = 0;
    int second = 0;
    bool operator==(const ArrayPlace&) const = default;
};

struct SqlResultLayout {
    // What a macro asks for. 0: as many as the array takes.
    struct Wishes {
        int maxColumns = 0;
        int maxRows = 0;
        bool columnNames = false;  // in a row before the others
        bool rowNumbers = false;   // in a column before the others
    };

    // `size` counts the elements of each dimension. The first index is the column, with `rowsFirst` the row.
    SqlResultLayout(ArrayPlace size, bool rowsFirst, int resultColumns, const Wishes& wishes);

    ArrayPlace PlaceOfName(int column) const { return Place(firstColumn + column, 0); }
    ArrayPlace PlaceOfNumber(int row) const { return Place(0, firstRow + row); }
    ArrayPlace PlaceOfValue(int column, int row) const { return Place(firstColumn + column, firstRow + row); }

    int columns;  // of the result that fit
    int rows;

private:
    ArrayPlace Place(int column, int row) const {
        return swapped ? ArrayPlace{row, column} : ArrayPlace{column, row};
    }

    bool swapped;
    int firstColumn;
    int firstRow;
};
