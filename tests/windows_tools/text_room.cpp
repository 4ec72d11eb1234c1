/*
 * Tells whether a control has room for its text by measuring the text in the control's own font
 * and comparing it with the space that its style leaves. The function at the end picks the measure
 * by the control's class. Controls of other classes pass.
 */
#include "windows_tools/text_room.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QStyle>
#include <QStyleOption>
#include <QTabBar>

namespace {

// With TextShowMnemonic the & that marks a letter takes no room: "&Name" is measured as "Name".
QSize sizeOf(const QWidget& control, const QString& text) {
    return control.fontMetrics().size(Qt::TextShowMnemonic, text);
}

bool fits(QSize text, QSize room) {
    return text.width() <= room.width() && text.height() <= room.height();
}

bool showsWholeLabel(const QLabel& label) {
    if (label.text().isEmpty()) return true;
    // Wrapped text needs height for the lines that the present width gives. The width is compared
    // as well, in the next step, as a long word can't be wrapped.
    if (label.wordWrap() && label.heightForWidth(label.width()) > label.height()) return false;
    return label.wordWrap() ? label.minimumSizeHint().width() <= label.width()
                            : fits(label.sizeHint(), label.size());
}

bool showsWholeCaption(const QAbstractButton& button) {
    if (button.text().isEmpty()) return true;
    // The style works out the room from this option, so it needs the same font, state, text and
    // icon as the button.
    QStyleOptionButton option;
    option.initFrom(&button);
    option.text = button.text();
    option.icon = button.icon();
    option.iconSize = button.iconSize();
    // Buttons of other classes, such as tool buttons, are measured against their whole area.
    QRect room = button.rect();
    if (qobject_cast<const QPushButton*>(&button)) {
        room = button.style()->subElementRect(QStyle::SE_PushButtonContents, &option, &button);
    } else if (qobject_cast<const QCheckBox*>(&button)) {
        room = button.style()->subElementRect(QStyle::SE_CheckBoxContents, &option, &button);
    } else if (qobject_cast<const QRadioButton*>(&button)) {
        room = button.style()->subElementRect(QStyle::SE_RadioButtonContents, &option, &button);
    }
    QSize caption = sizeOf(button, button.text());
    // An icon stands beside the text and takes its own width and 4 pixels more: a text of 50 with
    // an icon of 16 needs 70.
    if (!button.icon().isNull()) caption.rwidth() += button.iconSize().width() + 4;
    return fits(caption, room.size());
}

bool showsWholeTitle(const QGroupBox& box) {
    // The frame counts on both sides: a title of 60 with a frame of 1 needs a box at least 62
    // wide.
    const int frame = box.style()->pixelMetric(QStyle::PM_DefaultFrameWidth, nullptr, &box);
    return sizeOf(box, box.title()).width() + 2 * frame <= box.width();
}

bool showsWholeChoice(const QComboBox& box) {
    QStyleOptionComboBox option;
    option.initFrom(&box);
    option.subControls = QStyle::SC_All;
    option.editable = box.isEditable();
    const QRect room =
        box.style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, &box);
    // Only the height of a line counts, whatever the length of the choices.
    return box.fontMetrics().height() <= room.height();
}

bool showsWholeTabs(const QTabBar& tabs) {
    for (int tab = 0; tab < tabs.count(); tab++) {
        // tabRect() is the whole tab, and the first one that is too small decides. A bar without
        // tabs passes.
        if (!fits(sizeOf(tabs, tabs.tabText(tab)), tabs.tabRect(tab).size())) return false;
    }
    return true;
}

bool showsWholeLine(const QLineEdit& line) {
    // The placeholder has to fit in width, whereas the text in the field isn't measured.
    return line.fontMetrics().height() <= line.height() &&
           sizeOf(line, line.placeholderText()).width() <= line.width();
}

}  // namespace

bool showsWholeText(const QWidget& control) {
    if (auto* label = qobject_cast<const QLabel*>(&control)) return showsWholeLabel(*label);
    if (auto* button = qobject_cast<const QAbstractButton*>(&control)) return showsWholeCaption(*button);
    if (auto* box = qobject_cast<const QGroupBox*>(&control)) return showsWholeTitle(*box);
    if (auto* box = qobject_cast<const QComboBox*>(&control)) return showsWholeChoice(*box);
    if (auto* tabs = qobject_cast<const QTabBar*>(&control)) return showsWholeTabs(*tabs);
    if (auto* line = qobject_cast<const QLineEdit*>(&control)) return showsWholeLine(*line);
    return true;
}
