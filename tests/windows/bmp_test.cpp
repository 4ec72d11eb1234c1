/*
 * Feeds readBmpFile with files in a temporary folder and looks at the picture that comes back. Qt
 * itself writes the sound samples, which the tests then cut short or alter; a null image stands
 * for any file that can't be read.
 */
#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "windows/dialogs/bmp_file.h"

namespace {

class BmpTest : public testing::Test {
protected:
    // The file is closed when the function returns, so its content is complete before the path is
    // read. Each call replaces the previous picture.
    QString Write(const QByteArray& content) {
        QFile file(folder.filePath("picture.bmp"));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        return file.fileName();
    }
    // The name has no extension, so the format argument alone decides what is written.
    QByteArray Saved(const char* format) {
        QImage picture(10, 20, QImage::Format_RGB32);
        picture.fill(Qt::red);
        picture.save(folder.filePath("saved"), format);
        QFile file(folder.filePath("saved"));
        EXPECT_TRUE(file.open(QIODevice::ReadOnly));
        return file.readAll();
    }
    const QTemporaryDir folder;
};

TEST_F(BmpTest, IsReadWhenWhole) {
    const QImage picture = readBmpFile(Write(Saved("bmp")));
    EXPECT_EQ(picture.size(), QSize(10, 20));
    EXPECT_EQ(picture.pixelColor(5, 5), QColor(Qt::red));
}

TEST_F(BmpTest, MayHaveTheOldHeader) {
    // The explicit length keeps the zero bytes, at the first of which a plain C string would end.
    const QByteArray header(
        "BM\x22\0\0\0\0\0\0\0\x1a\0\0\0"
        "\x0c\0\0\0"
        "\2\0\1\0"
        "\1\0\x18\0",
        26);
    const QImage picture = readBmpFile(Write(header + QByteArray("\0\0\xff\0\xff\0\0\0", 8)));
    ASSERT_EQ(picture.size(), QSize(2, 1));
    EXPECT_EQ(picture.pixelColor(0, 0), QColor(Qt::red));
}

TEST_F(BmpTest, IsMissingWhenDamagedOrNoBmpAtAll) {
    const QByteArray whole = Saved("bmp");
    QByteArray huge = whole;
    // Replaces eight bytes by eight, so the file keeps its length and only its header is wrong.
    huge.replace(18, 8, "\xff\xff\xff\x7f\xff\xff\xff\x7f");
    for (const QByteArray& content :
         {QByteArray(), whole.left(20), whole.left(60), whole.chopped(1), huge, Saved("png")})
        EXPECT_TRUE(readBmpFile(Write(content)).isNull()) << content.size();
    EXPECT_TRUE(readBmpFile(folder.filePath("missing.bmp")).isNull());
}

}  // namespace
