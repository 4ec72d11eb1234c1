#include "compiler/compile_options.h"

static uint8_t DeclarationsOf(char letter) {
    switch (letter) {
        case 'A': return orxRecordAll;
        case 'R': return orxRecordRegistered;
        case 'I': return orxRecordIncluded;
        case 'S': return orxRecordMainSource;
        default: return 0;
    }
}

// What is no option is passed over.
void orxCompileOptions::Parse(std::string_view text) {
    auto take = [&text] {
        char character = text.empty() ? '\0' : text[0];
        if (!text.empty()) text.remove_prefix(1);
        return character;
    };
    while (!text.empty()) {
        if (take() != '-' || text.empty()) continue;
        switch (text[0]) {
            case 'O': optimize = true; break;
            case 'X': explicitDeclarations = true; break;
            case 'w':
                take();
                warningLevel = take() == '1';
                break;
            case 'Z':
                take();
                while (!text.empty() && DeclarationsOf(text[0])) recordDeclarations |= DeclarationsOf(take());
                break;
            default: break;
        }
    }
}
