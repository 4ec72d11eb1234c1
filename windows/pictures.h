#pragma once

#include <QString>
#include <string>

class QWidget;

// Pictures of windows, for looking at them where there is no display. A program with windows takes its own
// when it is started with `--pictures FOLDER`.

void drawWithoutDisplay();  // to be called before the QApplication is made

// The same, with a folder in the place of the user's settings and data: they neither show in the pictures nor
// change by them.
void drawWithoutUser(const std::string& home);

// Writes NAME.png, NAME@2x.png and the same in dark colours, NAME-dark.png and NAME-dark@2x.png. False: said
// that a file can't be written, as where there is one of its name.
[[nodiscard]] bool savePictures(QWidget& window, const QString& folder, const QString& name);

// The same for each page of the window's tabs, as NAME-PAGE.
[[nodiscard]] bool savePagePictures(QWidget& window, const QString& folder, const QString& name);
