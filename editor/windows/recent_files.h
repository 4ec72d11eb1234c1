#pragma once

#include <QStringList>

// The files that were opened or saved last, the newest first. The settings keep four.
QStringList recentFiles();
void rememberRecentFile(const QString& path);
