#pragma once

class QObject;

// A field that takes no more than some letters says so where it refuses the rest, which nobody would miss who
// types ahead or pastes a text. Given an application, this holds for all its windows.
void tellOfFullFields(QObject& watched);
