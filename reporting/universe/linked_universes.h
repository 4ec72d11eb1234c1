#pragma once

#include <cstdint>
#include <string>

#include "reporting/universe/universe.h"

// A universe can use tables and classes of other universes. It has copies of their elements, whose ids
// contain the number of the link, and updates them whenever it is opened. Tables that were removed there stay
// as long as they are used here.
namespace reporting {

// Date and author of a universe, which tell it from others with the same name. Empty: they are unknown.
std::string originOf(const Universe& universe);
std::string originOf(const Universe& universe, ElementId element);  // of the universe that has the element

// Returns the number of the new link. `distance` moves its elements in the drawing.
std::uint32_t addLink(Universe& universe, const std::string& file, const Universe& linked,
                      GridPoint distance = {});

// Updates the elements of a linked universe, including those that it links itself. Elements keep their places
// in the drawing; new tables have none. Returns the number of the link, which is a new one if the universe
// was created anew.
std::uint32_t refreshLink(Universe& universe, std::uint32_t number, const Universe& linked);

// Links another file in place of the present one. If it has another universe, elements are replaced by those
// with the same names.
std::uint32_t replaceLink(Universe& universe, std::uint32_t number, const std::string& file,
                          const Universe& linked);

// Removes a link and its elements, except those that another link brings too. Tables that are still used
// become the universe's own.
void removeLink(Universe& universe, std::uint32_t number);

// Removes a link. All of its elements become the universe's own.
void adoptLink(Universe& universe, std::uint32_t number);

}  // namespace reporting
