// Makes sales.document: make_document UNIVERSE FILE. A file that a user has saved again stays as it is.
#include <chrono>
#include <cstdio>
#include <exception>
#include <filesystem>

#include "reporting/documents/document.h"
#include "reporting/files/universe_file.h"

using namespace reporting;

namespace {

// The name of an object is unique only together with its class, so both are needed to look one up.
struct NamedObject {
    const char *className, *name;
};

// The first revision is the one that was made here.
bool hasUsersChanges(const std::string& path) {
    // A path with nothing there counts as unchanged, and the test for it comes first so that Open
    // isn't called for it. What Open throws isn't caught here: main reports it and ends with
    // status 1.
    return std::filesystem::exists(path) && Document::Open(path)->Revision() != 1;
}

void makeDocument(const Universe& universe, const std::string& path) {
    auto idOf = [&](const NamedObject& object) {
        // The result is used at once, so the universe must have an object of this class and name.
        // Whoever renames one in make_universe.cpp has to rename it here too.
        return universe.FindObject(object.className, object.name)->Id();
    };

    Query revenue;
    for (const NamedObject& result :
         {NamedObject{"Geography", "Country"}, NamedObject{"Products", "Category"},
          NamedObject{"Measures", "Revenue"}, NamedObject{"Measures", "Quantity"}}) {
        revenue.results.push_back(idOf(result));
    }
    // Relies on the order of the list above: results[0] is Country and results[1] is Category.
    revenue.sorts = {{revenue.results[0], true}, {revenue.results[1], true}};
    // Region is a condition without being a result, so it limits the rows but adds no column.
    revenue.conditions.Add({idOf({"Geography", "Region"}),
                            false,
                            ConditionOperator::inList,
                            {{OperandType::constant, {"Europe", "Americas"}}}});

    Query customers;
    for (const char* name : {"Customer", "City", "Customer since"}) {
        customers.results.push_back(idOf({"Customers", name}));
    }
    customers.sorts = {{customers.results[0], true}};

    std::shared_ptr<Document> document = Document::Create("sales");
    auto addReport = [&](const char* name, const char* providerName, const Query& query) {
        // The provider comes before the report, which refers to it by its id. Each report has a
        // provider of its own, with one query.
        std::shared_ptr<DataProvider> provider =
            document->AddDataProvider(providerName, universe.Definition().name);
        provider->SetQueries({query});
        document->AddReport({.name = name, .dataProvider = provider->Definition().id});
    };
    addReport("Revenue", "Revenue by country", revenue);
    addReport("Customers", "Customers", customers);
    document->Save(path);
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 3) {
        std::fputs("make_document UNIVERSE FILE\n", stderr);
        return 2;
    }
    const char* path = arguments[2];
    try {
        if (hasUsersChanges(path)) {
            std::printf("%s has changes of yours and stays as it is. Delete it to get the example back.\n",
                        path);
            // Only the time changes, not the content. A build that compares times then finds the
            // file newer than what it is made from.
            std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now());
        } else {
            // The temporary UniverseFile lives to the end of this statement, so its universe lasts
            // as long as makeDocument runs.
            makeDocument(UniverseFile(arguments[1]).Universe(), path);
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
