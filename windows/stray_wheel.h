#pragma once

class QObject;

// The wheel turns a combo box, a number box or a slider only while that has the focus and nothing that was
// typed there, and takes the focus from nothing else. On a page that scrolls it always turns the page.
// Whoever scrolls past a box changes nothing, and what is typed next goes where it went before. Given an
// application, this holds for all its windows.
void guardFromStrayWheel(QObject& watched);
