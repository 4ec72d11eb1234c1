#pragma once

#include <memory>

namespace reporting {

// Whether a document differs from its file. Its parts share the mark, and so they may outlive the document
// for as long as somebody works with them.
class ModifiedMark {
public:
    void Set(bool modified = true) { *mark = modified; }
    bool IsSet() const { return *mark; }

private:
    std::shared_ptr<bool> mark = std::make_shared<bool>(false);
};

}  // namespace reporting
