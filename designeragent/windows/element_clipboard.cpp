/*
 * Carries elements and columns through the clipboard and drag and drop, each as bytes under a MIME
 * type of its own, so that a receiver can tell them from ordinary text. The functions at the end
 * wrap the system clipboard for blocks of elements and for plain text.
 */
#include "designeragent/windows/element_clipboard.h"

#include <QApplication>
#include <QClipboard>
#include <algorithm>

const QString ElementData::type = "application/x-plinth-elements";

ElementData::ElementData(const std::string& block, const void* dragSource) : source(dragSource) {
    setData(type, QByteArray::fromStdString(block));
}

std::string ElementData::BlockIn(const QMimeData* data) {
    return data ? data->data(type).toStdString() : "";
}

const QString ColumnData::type = "application/x-plinth-column";

ColumnData::ColumnData(const std::string& table, const std::string& column) {
    setData(type, QByteArray::fromStdString(table + '\n' + column));
}

ColumnData::Column ColumnData::In(const QMimeData& data) {
    std::string text = data.data(type).toStdString();
    // "ORDERS\nID" gives end 6, so the table is "ORDERS" and the name "ID". Without a line break
    // the whole text is the table and the name is empty; the second min is needed then, because
    // substr throws for a start beyond the end.
    std::size_t end = std::min(text.find('\n'), text.size());
    return {text.substr(0, end), text.substr(std::min(end + 1, text.size()))};
}

void copyElements(const std::string& block) {
    // The clipboard takes ownership of the new object. An empty block leaves its former content
    // alone.
    if (!block.empty()) QApplication::clipboard()->setMimeData(new ElementData(block));
}

bool clipboardHasElements() {
    const QMimeData* data = QApplication::clipboard()->mimeData();
    return data && data->hasFormat(ElementData::type);
}

std::string clipboardElements() {
    return ElementData::BlockIn(QApplication::clipboard()->mimeData());
}

void copyText(const std::string& text) {
    QApplication::clipboard()->setText(QString::fromStdString(text));
}

bool clipboardHasText() {
    const QMimeData* data = QApplication::clipboard()->mimeData();
    return data && data->hasText();
}

std::string clipboardText() {
    return QApplication::clipboard()->text().toStdString();
}
