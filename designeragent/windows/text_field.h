#pragma once

#include <QPlainTextEdit>

class QLineEdit;

// A field for a text of a few lines, which Tab leaves. It is five lines high, where Qt proposes a dozen, and
// shrinks to two on a small screen.
class TextField : public QPlainTextEdit {
    Q_OBJECT

public:
    explicit TextField(QWidget* parent = nullptr);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

private:
    int HeightOf(int lines) const;
};

// Replace the text of a field as an edit, which Ctrl+Z in the field undoes.
void replaceText(QPlainTextEdit& field, const QString& text);
void replaceText(QLineEdit& field, const QString& text);
