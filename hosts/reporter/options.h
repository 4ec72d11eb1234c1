#pragma once

#include <string>
#include <vector>

extern const char* const usage;

enum class Task { run, runKept, listKept, keep, takeOut, edit };

struct Options {
    Task task = Task::run;
    std::string document;
    std::string script;  // a file, or the name of a script that the document keeps
    std::string procedure;
    bool isWrong = false;
};

Options readOptions(const std::vector<std::string>& arguments);
