#pragma once

#include <QString>
#include <functional>
#include <optional>

// Returns a path where the file can be changed. Installed examples can't: `confirm` asks whether to open a
// copy in the user's documents, or the example itself if copying fails. It gets the question and the text of
// the button. Nothing: the user cancelled.
std::optional<QString> changeableFile(
    const QString& path, const std::function<bool(const QString& question, const QString& action)>& confirm);
