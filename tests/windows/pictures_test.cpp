/*
 * Checks that savePictures draws a widget into four files, in light and dark and each at single
 * and double size. It must make a folder that is missing, and report failure where a file stands
 * in the folder's place or has one of the names already.
 */
#include "windows/pictures.h"

#include <QImage>
#include <QLabel>
#include <QTemporaryDir>
#include <memory>

#include "windows_tools/window_test.h"

namespace {

using PicturesTest = WindowTest;

TEST_F(PicturesTest, AreDrawnInLightAndDarkAndAtDoubleSize) {
    const QTemporaryDir folder;
    QLabel window("text");
    window.resize(80, 30);
    ASSERT_TRUE(savePictures(window, folder.path(), "label"));

    struct Case {
        const char* file;
        int width;
        bool isDark;
    };
    for (const Case& expected : {Case{"label.png", 80, false}, Case{"label@2x.png", 160, false},
                                 Case{"label-dark.png", 80, true}, Case{"label-dark@2x.png", 160, true}}) {
        const QImage picture(folder.filePath(expected.file));
        EXPECT_EQ(picture.width(), expected.width) << expected.file;
        // The pixel lies near the corner, where the background shows. Lightness runs from 0 to
        // 255, so below 128 counts as dark.
        EXPECT_EQ(picture.pixelColor(1, 1).lightness() < 128, expected.isDark) << expected.file;
    }
    EXPECT_TRUE(savePictures(window, folder.filePath("new/one"), "label"));
    // The first call made label.png a file, so it can't serve as a folder.
    EXPECT_FALSE(savePictures(window, folder.filePath("label.png"), "label"));
}

TEST_F(PicturesTest, ReplaceNoFile) {
    const QTemporaryDir folder;
    const QString others = folder.filePath("label-dark.png");
    // One of the four names is taken. The width of 3 tells afterwards whether the file was written
    // over.
    QImage(3, 3, QImage::Format_RGB32).save(others);
    EXPECT_FALSE(savePictures(*std::make_unique<QLabel>("text"), folder.path(), "label"));
    EXPECT_EQ(QImage(others).width(), 3);
}

}  // namespace
