#include "compiler/compile_options.h"

static uint8_t declarationsOf(char letter) {
    switch (letter) {
        case 'A': return recordAll;
        case 'R': return recordRegistered;
        case 'I': return recordIncluded;
        case 'S': return recordMainSource;
        default: return 0;
    }
}

// What is no option is passed over.
void CompileOptions::Parse(std::string_view text) {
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
                warnsOfMissingDim = take() == '1';
                break;
            case 'Z':
                take();
                while (!text.empty() && declarationsOf(text[0])) recordDeclarations |= declarationsOf(take());
                break;
            default: break;
        }
    }
}
