#pragma once

#include <string>
#include <string_view>

// The meaning of names of key columns: film_id is the key of a film, creator_id that of a creator.
namespace reporting {

// The name without its key word: "creator" for creator_id and creatorId. Names such as created_by stay whole.
// Empty: there is no key word.
std::string meaningOfKey(std::string_view column);

// Whether the column has the name of the table: film, in film, films or "shop.film".
bool isNameOfTable(std::string_view column, std::string_view table);

// Whether the column is named after the table: film_id or filmId after film, films or "shop.film".
bool isNamedAfter(std::string_view column, std::string_view table);

// Whether the name tells nothing about the table, as id and code do.
bool isNameOfAnyKey(std::string_view column);

}  // namespace reporting
