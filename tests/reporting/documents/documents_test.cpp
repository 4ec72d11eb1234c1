/*
 * Checks how a collection of documents names, saves, finds, opens and closes them. One file
 * belongs to at most one open document: opening it again yields the same object and activates it,
 * and saving another one over it throws.
 */
#include "reporting/documents/documents.h"

#include <gtest/gtest.h>

#include "reporting/files/file_error.h"
#include "temporary_folder.h"

namespace reporting {
namespace {

TEST(Documents, OpenEachFileOnce) {
    TemporaryFolder folder;
    Documents documents;
    std::shared_ptr<Document> first = documents.Create(), second = documents.Create();
    EXPECT_EQ(second->Name(), "Document2");
    documents.Save(*first, "a.document");
    EXPECT_EQ(documents.Find("a"), first);
    EXPECT_THROW(documents.Save(*second, "./a.document"), FileError);
    documents.Save(*first, "a.document");
    EXPECT_EQ(documents.Active(), second);
    EXPECT_EQ(documents.Open(folder.Path("a.document")), first);
    EXPECT_EQ(documents.Active(), first);

    // Closing drops the collection's reference; the test has to drop its own too before the weak
    // pointer can show that nothing else holds the document.
    std::weak_ptr<Document> gone = first;
    documents.Close(first);
    first.reset();
    EXPECT_TRUE(gone.expired());
    EXPECT_EQ(documents.Active(), second);
    EXPECT_NE(documents.Open("a.document"), nullptr);
    EXPECT_THROW(documents.Open("missing.document"), FileError);
    EXPECT_EQ(documents.All().size(), 2u);
}

}  // namespace
}  // namespace reporting
