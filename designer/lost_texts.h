#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// A text that a universe had and has nowhere any more.
struct LostText {
    std::string text;
    std::string element, field;  // for users to read: "Object Region", "description"
    bool isElementGone = false;  // else the element has another text there
};

// A text that was only written on, in one place, isn't lost.
std::vector<LostText> textsLost(const reporting::UniverseSnapshot& former,
                                const reporting::UniverseSnapshot& later);
// Of those that the former state had, what a kept one has too, or has longer in the same place: a text that
// is deleted letter by letter is kept once.
void leaveOutKept(const reporting::UniverseSnapshot& former, const reporting::UniverseSnapshot& kept,
                  std::vector<LostText>& lost);
// Elements that go together take along what was chosen for them, such as cardinalities. Whether the kept
// state lacks some of that.
bool lacksGoneElements(const reporting::UniverseSnapshot& kept, const reporting::UniverseSnapshot& former,
                       const reporting::UniverseSnapshot& later);
// Whether each text of the state stands in one of the others.
bool hasTextsOf(const reporting::UniverseSnapshot& state, const reporting::UniverseSnapshot& one,
                const reporting::UniverseSnapshot& other);
