/*
 * Looks for dialog units with which the captions fit, then places the dialog and its controls by
 * them. Layout::Apply calls unitsThatShow, which calls back into Shows for the units it tries. The
 * units found give the dialog's size, then the controls' places and last the dialog's position, as
 * Move reads the size set before. Entry i of the controls has to belong to entry i of the
 * description's controls.
 */
#include "windows/dialogs/dialog_layout.h"

#include <QDialog>
#include <QScreen>
#include <QStyle>
#include <algorithm>
#include <cmath>

#include "windows/dialogs/controls/dialog_control.h"
#include "windows/dialogs/dialog_owner.h"
#include "windows/dialogs/dialog_units.h"

namespace {

// Keeps references to its arguments, so they have to outlive it.
class Layout {
public:
    Layout(QDialog& dialog, const ORX_DIALOG& description, const std::vector<DialogControl*>& controls,
           const DialogOwner& owner)
        : dialog(dialog),
          owner(owner),
          description(description),
          controls(controls),
          usual(DialogUnits::Of(dialog.font())) {}

    void Apply() {
        // The title bar lies outside the dialog's own size, so its height comes off the room on
        // the screen.
        const DialogUnits units = unitsThatShow(
            usual, {description.width, description.height},
            dialog.screen()->availableSize() - QSize(0, TitleHeight()),
            [this](const DialogUnits& grown, bool labelsCount) { return Shows(grown, labelsCount); });
        dialog.setFixedSize(SizeWith(units));
        for (std::size_t i = 0; i < controls.size(); i++)
            dynamic_cast<QWidget&>(*controls[i]).setGeometry(controls[i]->PlaceIn(PlaceOf(i, units)));
        Move(units);
    }

private:
    int TitleHeight() const {
        return description.title ? dialog.style()->pixelMetric(QStyle::PM_TitleBarHeight, nullptr, &dialog)
                                 : 0;
    }

    bool Shows(const DialogUnits& units, bool labelsCount) const {
        for (std::size_t i = 0; i < controls.size(); i++) {
            const bool counts = labelsCount || description.controls[i].kind != ORX_LABEL;
            // A caption is measured against the place given in the macro, before PlaceIn changes
            // it.
            if (counts && !controls[i]->FitsInto(PlaceOf(i, units).size())) return false;
        }
        return true;
    }

    QSize SizeWith(const DialogUnits& units) const {
        return units.ToPixels(0, 0, description.width, description.height).size();
    }

    QRect PlaceOf(std::size_t control, const DialogUnits& units) const {
        const ORX_CONTROL& given = description.controls[control];
        return units.ToPixels(given.x, given.y, given.width, given.height);
    }

    void Move(const DialogUnits& units) const {
        const QRect visible = dialog.screen()->availableGeometry();
        const bool isOnScreen = description.flags & ORX_DIALOG_ON_SCREEN;
        const QRect around = isOnScreen ? visible : owner.Place().value_or(visible);
        // move() positions the window with its frame, so the title bar counts here.
        QRect place(QPoint(), dialog.size() + QSize(0, TitleHeight()));
        // ORX_CENTRED in x centres the dialog in both directions, and y isn't read.
        if (description.x == ORX_CENTRED) {
            place.moveCenter(around.center());
        } else {
            place.moveTopLeft(around.topLeft() +
                              units.ToPixels(description.x, description.y, 0, 0).topLeft());
        }
        // The left and top edges come last, so that a dialog larger than the screen still shows
        // its upper left corner. If 120 pixels have to go into 0 to 99, the left edge first moves
        // to -20 and then back to 0.
        place.moveRight(std::min(place.right(), visible.right()));
        place.moveBottom(std::min(place.bottom(), visible.bottom()));
        place.moveLeft(std::max(place.left(), visible.left()));
        place.moveTop(std::max(place.top(), visible.top()));
        dialog.move(place.topLeft());
    }

    QDialog& dialog;
    const DialogOwner& owner;
    const ORX_DIALOG& description;
    const std::vector<DialogControl*>& controls;
    const DialogUnits usual;
};

}  // namespace

DialogUnits unitsThatShow(const DialogUnits& usual, const QSize& size, const QSize& room,
                          const std::function<bool(const DialogUnits& units, bool labelsCount)>& shows) {
    constexpr double step = 1.04;
    constexpr double largest = 2;
    // The unit height at which the dialog fills the room, but no less than the usual one. A room
    // of 800 pixels and a dialog of 200 units give 4. The inner max avoids a division by zero.
    const double highest = std::max(usual.height, double(room.height()) / std::max(size.height(), 1));
    // The second pass starts again from the usual units and leaves the labels out.
    for (const bool labelsCount : {true, false}) {
        // Tries at most 18 sizes in a pass, the last at about 1.95 times the usual one.
        for (double growth = 1; growth < largest; growth *= step) {
            const DialogUnits grown = usual.Grown(growth);
            const DialogUnits units{grown.width, std::min(grown.height, highest)};
            const int width = units.ToPixels(0, 0, size.width(), size.height()).width();
            // The usual units are tried even if the dialog is too wide with them.
            if (growth > 1 && width > room.width()) break;
            if (shows(units, labelsCount)) return units;
        }
    }
    return usual;
}

void layOutDialog(QDialog& dialog, const ORX_DIALOG& description, const std::vector<DialogControl*>& controls,
                  const DialogOwner& owner) {
    Layout(dialog, description, controls, owner).Apply();
}
