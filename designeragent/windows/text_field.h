#pragma once

#include <QPlainTextEdit>

// A field of a dialog for a text of a few lines, which Tab leaves. It opens with room for them in the
// dialog's font, where Qt would give each field a dozen lines, and shrinks to two where the screen is small.
class TextField : public QPlainTextEdit {
    Q_OBJECT

public:
    explicit TextField(QWidget* parent = nullptr);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

private:
    int HeightOf(int lines) const;
};
