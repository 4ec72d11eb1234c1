#pragma once

#include <QMimeData>
#include <string>

// Elements of a universe on the clipboard or on their way by drag and drop, also to other programs.
class ElementData : public QMimeData {
    Q_OBJECT

public:
    explicit ElementData(const std::string& block, const void* dragSource = nullptr);

    static const QString type;
    static std::string BlockIn(const QMimeData* data);  // empty: there is none

    const void* const source;  // the window that they are dragged out of
};

void copyElements(const std::string& block);
bool clipboardHasElements();
std::string clipboardElements();

void copyText(const std::string& text);
bool clipboardHasText();
std::string clipboardText();
