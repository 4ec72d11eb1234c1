#pragma once

#include <QRect>
#include <QStringList>
#include <functional>

// A control of a macro's dialog, as the engine uses it. Each one is a widget as well.
class DialogControl {
public:
    std::function<void()> onUse;  // the user pressed it or chose another item

    virtual ~DialogControl() = default;

    virtual int Value() const { return 0; }
    virtual bool SetValue(int) { return false; }
    virtual QString Text() const { return ""; }
    virtual void SetText(const QString&) {}
    virtual void SetItems(const QStringList&) {}

    virtual bool FitsInto(QSize) const { return true; }         // whether the whole caption is shown
    virtual QRect PlaceIn(QRect given) const { return given; }  // the part that the control fills

protected:
    void Use() const {
        if (onUse) onUse();
    }
};
