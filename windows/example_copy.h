#pragma once

#include <QString>
#include <functional>

// Installed examples can't be changed. The path of a copy in the user's documents when the file is one and
// the user wants that, else the path as it is. `confirm` gets the question and what its button says.
QString changeableFile(const QString& path,
                       const std::function<bool(const QString& question, const QString& action)>& confirm);
