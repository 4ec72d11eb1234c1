#pragma once

#include <string>
#include <string_view>

// What the names of key columns tell people: film_id is the key of a film, creator_id the one who created it.
namespace reporting {

// The name without what marks it as a key: "creator" of creator_id or creatorId; created_by stays whole.
// Empty: it has no such mark.
std::string meaningOfKey(std::string_view column);

// Whether the column has the name of the table alone: film, in film, films or "shop.film".
bool isNameOfTable(std::string_view column, std::string_view table);

// Whether the column is named after the table: film_id or filmId after film, films or "shop.film".
bool isNamedAfter(std::string_view column, std::string_view table);

// Whether any table could have a column of this name for its key: id, code.
bool isNameOfAnyKey(std::string_view column);

}  // namespace reporting
