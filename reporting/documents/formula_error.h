#pragma once

#include <stdexcept>

namespace reporting {

// What is wrong with a formula, for the user to read.
class FormulaError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

}  // namespace reporting
