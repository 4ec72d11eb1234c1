#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <string>

namespace Ui {
class ChangeValueDialog;
}

// Shows the whole value of a variable of a paused macro, and takes another one.
class ChangeValueDialog : public QDialog {
    Q_OBJECT

public:
    ChangeValueDialog(QWidget* parent, const QString& name, const QString& value);
    ~ChangeValueDialog() override;

    // Gives the variable another value. False: it can't have it, as the user was told. What was typed stays
    // to be corrected.
    std::function<bool(const std::string& value)> take = [](const std::string&) { return true; };

    QString Value() const;  // with the line ends that it had

    void accept() override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool HasChanged() const;  // else the value is as it was, also where the dialog can't show it

    const QString lineEnd;            // that it had
    const bool hasForeignCharacters;  // as names of files may
    std::unique_ptr<Ui::ChangeValueDialog> ui;
};
