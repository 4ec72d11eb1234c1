#include "designer/designer_style.h"

#include <QStyleOptionMenuItem>
#include <QStyleOptionViewItem>

#include "windows/reading_direction.h"

// The frame of a check box has a darker colour than windows have, which vanishes in a dark list.
void DesignerStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                  const QWidget* widget) const {
    auto* item = qstyleoption_cast<const QStyleOptionViewItem*>(option);
    bool isHidden = element == PE_IndicatorItemViewItemCheck && item &&
                    item->palette.color(QPalette::Base).lightness() < 128;
    if (!isHidden) return QProxyStyle::drawPrimitive(element, option, painter, widget);
    QStyleOptionViewItem visible = *item;
    visible.palette.setColor(QPalette::Window, item->palette.color(QPalette::Text));
    QProxyStyle::drawPrimitive(element, &visible, painter, widget);
}

template <class Option>
static const QStyleOption* inOneDirection(const QStyleOption* option, Option& changed) {
    auto* known = qstyleoption_cast<const Option*>(option);
    if (!known || !hasTurns(known->text)) return option;
    changed = *known;
    changed.text = withoutTurns(known->text);
    return &changed;
}

void DesignerStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                                const QWidget* widget) const {
    QStyleOptionViewItem item;
    QStyleOptionMenuItem command;
    option = inOneDirection(inOneDirection(option, item), command);
    QProxyStyle::drawControl(element, option, painter, widget);
}

void DesignerStyle::drawItemText(QPainter* painter, const QRect& place, int flags, const QPalette& palette,
                                 bool isEnabled, const QString& text, QPalette::ColorRole role) const {
    QProxyStyle::drawItemText(painter, place, flags, palette, isEnabled, withoutTurns(text), role);
}

// Where the screen is too low for a menu, a single item would get a column that covers half of the window.
int DesignerStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                             QStyleHintReturn* more) const {
    return hint == SH_Menu_Scrollable ? 1 : QProxyStyle::styleHint(hint, option, widget, more);
}
