// Scripts lack Greek letters. What they can write of a name still finds whatever has it.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/text.h"
#include "reporting/files/universe_file.h"
#include "reporting/universe/join_text.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;
using reporting::ColumnType;

// Makes a database, a universe with Greek names and a script, lets the reporter program run the
// script in a process of its own, and then compares what it printed and logged.
TEST(ForeignNames, FindWhatHasThem) {
    // The link leads to the running test, so the reporter has to be built into the same folder.
    // The /proc path exists on Linux only.
    fs::path program = fs::read_symlink("/proc/self/exe").replace_filename("reporter");
    TemporaryFolder folder;
    // Needs the sqlite3 command. The file is made in the current folder, and the connection text
    // below names it by the same relative path.
    ASSERT_EQ(std::system("sqlite3 shop.db \"CREATE TABLE sale(region TEXT, city TEXT, year INT);"
                          "INSERT INTO sale VALUES('South', 'Patras', 2024), ('North', 'Drama', 2023)\""),
              0);
    reporting::UniverseFile file;
    reporting::Universe& universe = file.Universe();
    // The connection must be known before anything is refreshed, and the name is the one that the
    // script passes to AddQueryTechnique.
    universe.ModifyDefinition([](reporting::UniverseDefinition& definition) {
        definition.name = "Πωλήσεις";
        definition.connectionText = "DRIVER=SQLite3;DATABASE=shop.db";
    });
    universe.Tables().Add(
        {.name = "sale",
         .columns = {{.name = "region"}, {.name = "city"}, {.name = "year", .type = ColumnType::number}}});
    auto owner = universe.AddClass({.name = "Τόποι"}).Id();
    universe.AddObject({.name = "Περιφέρεια", .select = "sale.region"}, owner);
    universe.AddObject({.name = "Πόλη", .select = "sale.city"}, owner);
    universe.AddObject({.name = "Έτος", .select = "sale.year", .type = ColumnType::number}, owner);
    file.Save("Πωλήσεις.universe");
    // What scripts read of a name has question marks.
    folder.Write("ask.spt", platform::fromUtf8(R"script(
Sub Main
    Dim d As ZuDocument, sales As ZuDataProvider, shown As String
    Set d = Documents.Add
    Set sales = d.DataProviders.AddQueryTechnique("Πωλήσεις")
    sales.Queries(1).Results.Add "Τόποι", "Περιφέρεια"
    sales.Queries.Sorts.Add "Τόποι", "Περιφέρεια", 1
    sales.Queries(1).Conditions.Add "Τόποι", "Περιφέρεια", "different from", "x"
    sales.Refresh
    Print sales.Columns(sales.Columns(1).Name)(1)
    d.Reports.CreateQuickReport(sales.Name).AddComplexFilter "Περιφέρεια", "1 = 1"
    d.Reports(d.Reports(1).Name).ExportAsText "south"
    Open "south.txt" For Input As 1
    Line Input #1, shown
    Line Input #1, shown
    Print shown
    sales.Queries(1).Results.Remove "Τόποι", "Περιφέρεια"
    Print sales.Queries(1).Results.Count
    sales.Queries(1).Results.Add "Τόποι", "Περιφέρεια"
    On Error Resume Next
    sales.Queries(1).Results.Add "Τόποι", "Πόλη"
    Print Error$
End Sub
)script"));
    // Output and log go to separate files, so that the output can be compared in full and the log
    // searched.
    std::string run = program.native() + " ask.spt >out.txt 2>log.txt";
    EXPECT_EQ(std::system(run.c_str()), 0);
    // Sorted upwards, North comes before South, so it is the first value of the column and the
    // second line of the export, below the heading. After Remove the count is 0. The last Add
    // fails because Πόλη and Έτος have four letters each and look the same as question marks,
    // while Περιφέρεια is the only object with ten.
    EXPECT_EQ(folder.Read("out.txt"), "North\nNorth\n 0 \nObject does not exist in Universe \n")
        << "two names are read as ????";
    // The log keeps the Greek letters, so a reader can see which objects there are to choose from.
    EXPECT_NE(folder.Read("log.txt").find("It has Περιφέρεια, Πόλη"), std::string::npos);
}
