#pragma once

class QWidget;

// Turns the wheel by a notch towards the user, as the display tells of it.
void turnWheelOver(QWidget& widget);
