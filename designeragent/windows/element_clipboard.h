#pragma once

#include <QMimeData>
#include <string>

// Elements of a universe on the clipboard or in drag and drop, also between programs.
class ElementData : public QMimeData {
    Q_OBJECT

public:
    explicit ElementData(const std::string& block, const void* dragSource = nullptr);

    static const QString type;
    static std::string BlockIn(const QMimeData* data);  // empty: there is none

    const void* const source;  // the model of the class tree that they are dragged out of
};

// A column of a table, dragged to the class tree.
class ColumnData : public QMimeData {
    Q_OBJECT

public:
    ColumnData(const std::string& table, const std::string& column);

    static const QString type;
    struct Column {
        std::string table, name;
    };
    static Column In(const QMimeData& data);
};

void copyElements(const std::string& block);
bool clipboardHasElements();
std::string clipboardElements();

void copyText(const std::string& text);
bool clipboardHasText();
std::string clipboardText();
