/*
 * Builds the controls for formats: a combo box for a list of names, a check box and a choice of
 * colours. Each starts with the present value, or shows that there is no single one, and calls
 * choose when the user picks something. They listen to signals that only the user's actions emit,
 * so setting the first value doesn't call choose. In the colour list each item carries its QColor
 * as data, and the last item opens the colour dialog.
 */
#include "designeragent/windows/format/format_controls.h"

#include <QColorDialog>
#include <QPainter>

using reporting::Colour;

namespace {

constexpr struct {
    const char* name;
    Colour colour;
} usualColours[] = {
    {"automatic", {.isAutomatic = true}}, {"black", {0, 0, 0}},        {"grey", {128, 128, 128}},
    {"light grey", {217, 217, 217}},      {"white", {255, 255, 255}},  {"red", {192, 0, 0}},
    {"orange", {237, 125, 49}},           {"yellow", {255, 230, 100}}, {"green", {0, 128, 0}},
    {"light green", {198, 239, 206}},     {"blue", {0, 70, 180}},      {"light blue", {204, 225, 245}},
    {"violet", {112, 48, 160}},
};

QIcon iconOf(const Colour& colour) {
    QPixmap picture(14, 14);
    picture.fill(shownColour(colour, Qt::transparent));
    QPainter painter(&picture);
    painter.setPen(Qt::gray);
    painter.drawRect(0, 0, picture.width() - 1, picture.height() - 1);
    return picture;
}

// The index of a colour in the list. An unknown colour is inserted before the last item.
int placeOf(QComboBox& choice, const Colour& colour) {
    // Automatic is an invalid QColor here and in the item data, so it is found like the others.
    QColor sought = shownColour(colour, {});
    int place = 0;
    while (place < choice.count() - 1 && choice.itemData(place).value<QColor>() != sought) place++;
    // The last item, "other...", is never compared and has to stay last. The list starts with 13
    // colours at 0 to 12: a new {10, 20, 30} goes to place 13 as "#0a141e" and moves "other..." to
    // 14.
    if (place == choice.count() - 1) choice.insertItem(place, iconOf(colour), sought.name(), sought);
    return place;
}

}  // namespace

QComboBox* choiceOf(std::span<const char* const> names, int first, std::optional<int> present,
                    const std::function<void(int code)>& choose) {
    auto* choice = new QComboBox;
    for (const char* name : names.subspan(std::size_t(first))) choice->addItem(name);
    // Codes count from the first name that is offered: with first 1, code 3 is at place 2, and
    // choose gets 2 + 1 again. Without a present code, -1 leaves the box blank.
    choice->setCurrentIndex(present ? *present - first : -1);
    QObject::connect(choice, &QComboBox::activated, choice, [=](int place) { choose(place + first); });
    return choice;
}

QCheckBox* switchOf(const QString& text, std::optional<bool> present,
                    const std::function<void(bool)>& choose) {
    auto* box = new QCheckBox(text);
    box->setCheckState(present.value_or(false) ? Qt::Checked : Qt::Unchecked);
    // Setting this state also makes the box tristate.
    if (!present) box->setCheckState(Qt::PartiallyChecked);
    QObject::connect(box, &QCheckBox::clicked, box, [=](bool isChecked) {
        // The mixed state is only a starting point: after the first click the box switches between
        // on and off.
        box->setTristate(false);
        choose(isChecked);
    });
    return box;
}

QComboBox* colourChoice(const std::optional<Colour>& present,
                        const std::function<void(const Colour&)>& choose) {
    auto* choice = new QComboBox;
    for (const auto& [name, colour] : usualColours)
        choice->addItem(iconOf(colour), name, shownColour(colour, {}));
    choice->addItem("other...");
    int place = present ? placeOf(*choice, *present) : -1;
    choice->setCurrentIndex(place);
    // The lambda is mutable because it remembers the last real colour between calls, to return to
    // it when the colour dialog is cancelled.
    auto take = [=, chosen = place](int wished) mutable {
        if (wished == choice->count() - 1) {
            QColor other = QColorDialog::getColor(choice->itemData(chosen).value<QColor>(), choice);
            if (other.isValid())
                chosen = placeOf(*choice, {std::uint8_t(other.red()), std::uint8_t(other.green()),
                                           std::uint8_t(other.blue())});
            // Needed in both cases: after a cancel the box still shows "other...", and inserting a
            // colour before that item moves the selection along with it.
            choice->setCurrentIndex(chosen);
            if (!other.isValid()) return;
        }
        chosen = choice->currentIndex();
        auto colour = choice->itemData(chosen).value<QColor>();
        // An invalid colour comes from the automatic item and sets the last member, isAutomatic.
        choose({std::uint8_t(colour.red()), std::uint8_t(colour.green()), std::uint8_t(colour.blue()),
                !colour.isValid()});
    };
    QObject::connect(choice, &QComboBox::activated, choice, take);
    return choice;
}
