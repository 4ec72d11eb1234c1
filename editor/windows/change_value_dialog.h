#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <string>

namespace Ui {
class ChangeValueDialog;
}

// Shows and changes the value of a variable while its macro is paused.
class ChangeValueDialog : public QDialog {
    Q_OBJECT

public:
    ChangeValueDialog(QWidget* parent, const QString& name, const QString& value);
    ~ChangeValueDialog() override;

    // Sets the value. False: it was refused with a message, and the dialog stays open.
    std::function<bool(const std::string& value)> take = [](const std::string&) { return true; };

    QString Value() const;  // with the line ends of the former value

    void accept() override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool HasChanged() const;  // if not, the variable keeps its value, which the dialog may not show exactly

    const QString lineEnd;            // of the former value
    const bool hasForeignCharacters;  // as names of files may have
    std::unique_ptr<Ui::ChangeValueDialog> ui;
};
