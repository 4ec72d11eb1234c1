#pragma once

class QObject;

// Lets the wheel change combo boxes, number boxes and sliders only while they have the focus. Otherwise it
// scrolls the page around them. Given an application, this holds for all its windows.
void guardFromStrayWheel(QObject& watched);
