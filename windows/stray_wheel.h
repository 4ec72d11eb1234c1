#pragma once

class QObject;

// The wheel turns a combo box, a number box or a slider only while that has the focus, so that whoever
// scrolls past one changes nothing. Given an application, this holds for all its windows.
void guardFromStrayWheel(QObject& watched);
