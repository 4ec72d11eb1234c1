/*
 * Builds the message for a search without a result and names the options that are on, since they
 * may have excluded a match.
 */
#include "designeragent/find/search_message.h"

std::string textOfNothingFound(const TextSearch& search, const std::string& place) {
    std::string text = '"' + search.text + "\" stands nowhere in " + place + '.';
    if (search.matchesCase && search.matchesWord) return text + " Match case and Whole words only are on.";
    if (search.matchesCase) text += " Match case is on.";
    if (search.matchesWord) text += " Whole words only is on.";
    return text;
}
