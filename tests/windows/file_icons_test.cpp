#include "windows/file_icons.h"

#include <gtest/gtest.h>

#include "temporary_folder.h"

// Who reads files to know their kinds waits for those that have nothing to read yet.
TEST(FileIcons, KnowFilesByTheirNames) {
    const TemporaryFolder folder;
    folder.Write("page.html", "%PDF-1.4");
    folder.Write("nameless", "%PDF-1.4");
    auto typeOf = [&](const char* name) {
        return FileIcons().type(QFileInfo(QString::fromStdString(folder.Path(name))));
    };
    EXPECT_TRUE(typeOf("page.html").contains("HTML")) << typeOf("page.html").toStdString();
    EXPECT_FALSE(typeOf("nameless").contains("PDF"));
}
