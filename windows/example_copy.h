#pragma once

#include <QString>
#include <functional>
#include <optional>

// Installed examples can't be changed: when the file is one, `confirm` asks whether to open a copy in the
// user's documents. It gets the question and what its button says. Nothing: the user doesn't want that.
// Where nothing can be copied, it asks whether to open the example itself.
std::optional<QString> changeableFile(
    const QString& path, const std::function<bool(const QString& question, const QString& action)>& confirm);
