/*
 * Shows a window and collects its faults as lines of text. One pass walks down the tree of visible
 * widgets, testing texts and overlaps and noting each widget on the way. The mnemonics and the Tab
 * order are then checked against that list, so the walk has to come first. A pass sees just the
 * pages that are in front, so the window is looked at again for each other page of its tabs. A set
 * merges the passes, which lists a fault seen on several pages once.
 */
#include "windows_tools/window_check.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QCalendarWidget>
#include <QComboBox>
#include <QGroupBox>
#include <QKeySequence>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QRadioButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSizeGrip>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>
#include <QTest>
#include <QToolBar>
#include <QToolButton>
#include <map>
#include <set>

#include "windows_tools/keys.h"
#include "windows_tools/text_room.h"

namespace {

// A widget of a derived class counts as well, and a null pointer is none of them.
template <typename... Classes>
bool isOneOf(const QWidget* widget) {
    return (qobject_cast<const Classes*>(widget) || ...);
}

// Controls that users see as one thing, although Qt makes them of several.
bool isWhole(const QWidget* widget) {
    // QScrollArea is itself a QAbstractScrollArea and has to be ruled out first, as the controls
    // inside it are to be looked at one by one.
    return !isOneOf<QScrollArea>(widget) &&
           isOneOf<QAbstractScrollArea, QComboBox, QAbstractSpinBox, QLineEdit, QTabBar, QAbstractSlider,
                   QMenuBar, QToolBar, QCalendarWidget>(widget);
}

bool isReachedWithTab(const QWidget* widget) {
    if (widget->focusProxy() && !widget->isAncestorOf(widget->focusProxy()))
        return false;  // a part of another one
    // These two are also a QAbstractButton and a QAbstractSlider, which the next step would demand
    // without condition. They need a stop only if their own policy has one. For the others the
    // policy isn't asked: a push button with ClickFocus is a fault.
    if (isOneOf<QToolButton, QScrollBar>(widget)) return widget->focusPolicy() & Qt::TabFocus;
    return isOneOf<QAbstractButton, QLineEdit, QComboBox, QAbstractSpinBox, QAbstractSlider, QCalendarWidget>(
               widget) ||
           (isOneOf<QAbstractScrollArea>(widget) && !isOneOf<QScrollArea>(widget));
}

QString nameOf(const QWidget* widget) {
    // A widget without such a property gives an invalid QVariant, which becomes an empty caption.
    const QVariant caption = widget->property(isOneOf<QGroupBox>(widget) ? "title" : "text");
    return QString("%1 %2 \"%3\"")
        .arg(widget->metaObject()->className(), widget->objectName(), caption.toString());
}

QString captionOf(const QWidget* widget) {
    if (auto* button = qobject_cast<const QAbstractButton*>(widget)) return button->text();
    if (auto* box = qobject_cast<const QGroupBox*>(widget)) return box->title();
    // The mnemonic of a label works only through its buddy, so other labels count as having none.
    if (auto* label = qobject_cast<const QLabel*>(widget); label && label->buddy()) return label->text();
    return "";
}

// A way out of text editors, which keep Tab for themselves.
struct FocusMover : QWidget {
    // focusNextPrevChild is protected in QWidget. Named through a derived class, it gives a
    // pointer to a member of QWidget, which may be called on any window.
    static void MoveOn(QWidget& window) { (window.*&FocusMover::focusNextPrevChild)(true); }
};

class WindowCheck {
public:
    explicit WindowCheck(QWidget& window) : window(window) {}

    void Run() {
        window.show();
        // The checks go on after this, so further faults are still found.
        if (!QTest::qWaitForWindowActive(&window)) Report("The window does not become active");
        LookAt(&window);
        LookAtMnemonics();
        LookAtTabOrder();
    }

    const std::set<QString>& Faults() const { return faults; }

private:
    void Report(const QString& fault) { faults.insert(fault); }

    void LookAt(const QWidget* widget) {
        // Noted before the return below, so that a control seen as a whole still has its mnemonics
        // and its Tab stop checked.
        shown.push_back(widget);
        if (!showsWholeText(*widget)) Report(nameOf(widget) + ": the text is cut");
        if (isWhole(widget)) return;
        const QList<const QWidget*> children = ShownChildren(widget);
        for (const QWidget* child : children) LookAt(child);
        // This is true for the viewport of a scroll area, whose contents may well be larger than
        // it is.
        bool isScrolled = widget->parentWidget() && isOneOf<QScrollArea>(widget->parentWidget());
        if (!isScrolled && !isOneOf<QTabWidget, QSplitter, QScrollArea>(widget))
            LookForOverlaps(widget, children);
    }

    static QList<const QWidget*> ShownChildren(const QWidget* parent) {
        QList<const QWidget*> children;
        for (const QWidget* child : parent->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
            // isVisible() is false on the pages of tabs that are behind, which is why those need
            // passes of their own. Child windows have places of their own on the screen and can't
            // overlap anything here.
            if (child->isVisible() && !child->isWindow() && !isOneOf<QSizeGrip, QSplitterHandle>(child))
                children.push_back(child);
        }
        return children;
    }

    void LookForOverlaps(const QWidget* parent, const QList<const QWidget*>& children) {
        for (int i = 0; i < children.size(); i++) {
            if (!parent->rect().contains(children[i]->geometry()) && !children[i]->size().isEmpty())
                Report(nameOf(children[i]) + ": reaches beyond " + nameOf(parent));
            // Each pair is compared once, and the later child is named as the one that overlaps.
            // Controls that just touch don't intersect.
            for (int j = 0; j < i; j++) {
                if (children[i]->geometry().intersects(children[j]->geometry()) &&
                    !Frames(children[i], children[j]) && !Frames(children[j], children[i]))
                    Report(nameOf(children[i]) + ": overlaps " + nameOf(children[j]));
            }
        }
    }

    // A group box may stand beside the controls that it frames, as in the dialogs of macros.
    static bool Frames(const QWidget* box, const QWidget* control) {
        if (!isOneOf<QGroupBox>(box)) return false;
        const int title = box->fontMetrics().height();
        // The upper half of the title's height doesn't count as inside: with a font 16 high, a
        // control has to begin at least 8 below the top of the box. One that covers the title is
        // reported.
        return box->geometry().adjusted(0, title / 2, 0, 0).contains(control->geometry());
    }

    void LookAtMnemonics() {
        std::map<QKeySequence, QString> owners;
        const auto add = [&](const QString& caption, const QString& owner) {
            const QKeySequence mnemonic = QKeySequence::mnemonic(caption);
            if (mnemonic.isEmpty()) return;
            // emplace() leaves an existing entry alone, so each further owner of a letter is
            // reported against the first one.
            const auto [other, isNew] = owners.emplace(mnemonic, owner);
            if (!isNew) Report(owner + ": has the mnemonic of " + other->second);
        };
        for (const QWidget* widget : shown) {
            add(captionOf(widget), nameOf(widget));
            if (auto* tabs = qobject_cast<const QTabBar*>(widget)) {
                for (int tab = 0; tab < tabs->count(); tab++)
                    add(tabs->tabText(tab), "tab " + tabs->tabText(tab));
            }
            if (auto* menus = qobject_cast<const QMenuBar*>(widget)) {
                for (const QAction* menu : menus->actions()) add(menu->text(), "menu " + menu->text());
            }
        }
    }

    void LookAtTabOrder() {
        std::set<const QWidget*> reached;
        QWidget* control = QApplication::focusWidget();
        // More than one round through the window: 6 widgets noted give 14 presses. The count ends
        // the loop even if the focus never comes back to where it began.
        for (std::size_t presses = 0; presses < 2 * shown.size() + 2; presses++) {
            if (control) reached.insert(control);
            pressKeys("Tab");
            // The focus has stayed, so the control took the Tab for itself and has to be left in
            // another way. Otherwise nothing behind it would be reached.
            if (control && QApplication::focusWidget() == control) FocusMover::MoveOn(window);
            control = QApplication::focusWidget();
        }
        for (const QWidget* widget : shown) {
            // Tab passes over disabled controls, so they aren't expected.
            if (isReachedWithTab(widget) && widget->isEnabled() && !IsReached(widget, reached))
                Report(nameOf(widget) + ": is not reached with Tab");
        }
    }

    // A group of option buttons is one stop.
    static bool IsReached(const QWidget* widget, const std::set<const QWidget*>& reached) {
        const auto* option = qobject_cast<const QRadioButton*>(widget);
        for (const QWidget* other : reached) {
            // The focus may be in an inner part of a control, which counts for the control.
            if (other == widget || widget->isAncestorOf(other)) return true;
            const auto* otherOption = qobject_cast<const QRadioButton*>(other);
            // Buttons without a QButtonGroup both have a null group here, so the parent has to be
            // the same too.
            if (option && otherOption && option->group() == otherOption->group() &&
                option->parent() == otherOption->parent())
                return true;
        }
        return false;
    }

    QWidget& window;
    std::vector<const QWidget*> shown;
    std::set<QString> faults;
};

}  // namespace

std::string faultsOf(QWidget& window) {
    std::set<QString> faults;
    const auto look = [&] {
        WindowCheck check(window);
        check.Run();
        faults.insert(check.Faults().begin(), check.Faults().end());
    };
    look();
    // The tab widgets are turned one at a time, not in all combinations: two with 3 pages each
    // take 1 + 2 + 2 = 5 looks. Each gets its page back before the next is turned.
    for (QTabWidget* tabs : window.findChildren<QTabWidget*>()) {
        const int current = tabs->currentIndex();
        for (int page = 0; page < tabs->count(); page++) {
            if (page == current) continue;
            tabs->setCurrentIndex(page);
            look();
        }
        tabs->setCurrentIndex(current);
    }
    std::string text;
    for (const QString& fault : faults) text += fault.toStdString() + '\n';
    return text;
}

std::string faultsAtAllFontSizes(const std::function<std::unique_ptr<QWidget>()>& make) {
    const QFont usual = QApplication::font();
    std::string faults;
    for (int points : {9, 13, 20}) {
        QFont font = usual;
        font.setPointSize(points);
        QApplication::setFont(font);
        // The font has to be set before make() builds the window, so that its layout is worked out
        // with it. The window lives until this statement ends.
        const std::string found = faultsOf(*make());
        if (!found.empty()) faults += "With a font of " + std::to_string(points) + " points:\n" + found;
    }
    QApplication::setFont(usual);
    return faults;
}
