/*
 * Renders windows into PNG files in light and dark colours and at two scales. The savePictures
 * function lays the window out, draws it in the usual palette, switches the whole application to
 * the dark one for two more pictures and then switches back. Palette changes reach widgets through
 * events, so these are processed before drawing. The tabbed variant repeats this for each page.
 */
#include "windows/pictures.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QImage>
#include <QPalette>
#include <QTabWidget>
#include <QWidget>

static QPalette darkColours() {
    QPalette dark(QColor(78, 81, 84), QColor(60, 63, 65));  // button, window; the rest follows from them
    dark.setColor(QPalette::Base, QColor(34, 35, 37));
    dark.setColor(QPalette::AlternateBase, QColor(43, 45, 47));
    dark.setColor(QPalette::ToolTipBase, QColor(60, 63, 65));
    dark.setColor(QPalette::ToolTipText, Qt::white);
    dark.setColor(QPalette::PlaceholderText, QColor(150, 152, 154));
    dark.setColor(QPalette::Highlight, QColor(47, 101, 202));
    dark.setColor(QPalette::HighlightedText, Qt::white);
    dark.setColor(QPalette::Link, QColor(110, 160, 255));
    for (QPalette::ColorRole text : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        // Without a group, setColor sets the colour for all groups. The one for disabled text has
        // to come after it, or it would be overwritten.
        dark.setColor(text, QColor(225, 226, 228));
        dark.setColor(QPalette::Disabled, text, QColor(130, 132, 134));
    }
    return dark;
}

static bool savePicture(QWidget& window, const QString& file, int scale) {
    // The picture has more pixels at a higher scale, but the window still draws in its own
    // coordinates: a window of 400 by 300 at scale 2 gives 800 by 600 pixels.
    QImage picture(window.size() * scale, QImage::Format_RGB32);
    picture.setDevicePixelRatio(scale);
    // A new QImage has undefined contents, so what the window doesn't paint needs a colour.
    picture.fill(window.palette().color(QPalette::Window));
    window.render(&picture);
    QFile target(file);
    // NewOnly makes opening fail if the file exists, so an older picture isn't overwritten.
    const bool isSaved = target.open(QIODevice::NewOnly) && picture.save(&target, "PNG");
    if (!isSaved)
        qWarning("The picture %s can't be written: %s", qUtf8Printable(file),
                 qUtf8Printable(target.errorString()));
    return isSaved;
}

// Windows hear of colours and sizes through events.
static void letWindowsFollow() {
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}

static void showColours(const QPalette& colours) {
    QApplication::setPalette(colours);
    letWindowsFollow();
}

void drawWithoutDisplay() {
    qputenv("QT_QPA_PLATFORM", "offscreen");
}

void drawWithoutUser(const std::string& home) {
    drawWithoutDisplay();
    for (const char* place : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"}) qputenv(place, home.c_str());
}

bool savePictures(QWidget& window, const QString& folder, const QString& name) {
    const QPalette usual = QApplication::palette();
    const QString file = QDir(folder).filePath(name);
    QDir().mkpath(folder);
    window.grab();  // lays out what has not been shown yet
    letWindowsFollow();
    bool areSaved = savePicture(window, file + ".png", 1) && savePicture(window, file + "@2x.png", 2);
    showColours(darkColours());
    // After a failure, `&&` skips the remaining pictures, but the usual palette is still restored
    // below.
    areSaved = areSaved && savePicture(window, file + "-dark.png", 1) &&
               savePicture(window, file + "-dark@2x.png", 2);
    showColours(usual);
    return areSaved;
}

bool savePagePictures(QWidget& window, const QString& folder, const QString& name) {
    bool areSaved = true;
    auto* pages = window.findChild<QTabWidget*>();
    for (int page = 0; page < pages->count(); page++) {
        pages->setCurrentIndex(page);
        QString pageName = pages->currentWidget()->objectName();
        // A page without an object name is called after its tab: "&Fonts" gives "fonts".
        if (pageName.isEmpty()) pageName = pages->tabText(page).remove('&').toLower();
        // The call stands before `&&` so that the other pages are still drawn after one has
        // failed.
        areSaved = savePictures(window, folder, name + '-' + pageName) && areSaved;
    }
    return areSaved;
}
