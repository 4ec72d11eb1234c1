#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "reporting/universe/element_id.h"
#include "reporting/universe/object_format.h"
#include "reporting/universe/structure_elements.h"

// What users of a universe see: classes with their objects and conditions, and hierarchies.
namespace reporting {

// A class holds, in this order, its objects or conditions and then its subclasses.
struct ClassValues {
    std::string name{};  // unique in the universe
    std::string description{};
    bool isHidden = false;
    ElementId parent = 0;  // 0: the universe itself
    std::vector<ElementId> objects{};
    std::vector<ElementId> conditions{};
    std::vector<ElementId> subclasses{};

    bool operator==(const ClassValues&) const = default;
};

enum class Qualification : std::uint8_t { dimension = 0, detail = 1, measure = 2 };
enum class Aggregate : std::uint8_t { sum = 0, maximum = 1, minimum = 2, count = 3, average = 4, none = 5 };

struct ListOfValues {
    bool exists = true;
    std::string name{};  // at most 8 letters, digits, - and _
    std::string sql{};   // empty: that of the object
    std::array<bool, 3> options{};

    bool operator==(const ListOfValues&) const = default;
};

// The part of a date that an object shows.
enum class Period : std::uint8_t { year = 0, quarter = 1, month = 2 };

struct ObjectValues {
    std::string name{};  // unique in its class
    std::string description{};
    bool isHidden = false;
    ElementId classId = 0;
    std::string select{};  // SQL, as typed
    std::string where{};
    ColumnType type = ColumnType::text;
    bool isTypeChosen = false;  // by hand, so that it stays when the SELECT text changes
    Qualification qualification = Qualification::dimension;
    ElementId detailOf = 0;  // the object that a detail belongs to
    Aggregate aggregate = Aggregate::none;
    std::vector<ElementId> tables{};  // chosen by the user, in addition to those in the texts

    std::uint8_t securityLevel = 0;              // 0 to 4
    std::array<bool, 3> uses{true, true, true};  // as a result, in conditions, in sorts
    std::string databaseFormat{};                // of dates
    ObjectFormat format{};
    ListOfValues values{};

    ElementId derivedFrom = 0;  // the date object that this is a period of
    Period period = Period::year;

    bool operator==(const ObjectValues&) const = default;
};

struct ConditionValues {
    std::string name{};  // unique in its class
    std::string description{};
    bool isHidden = false;
    ElementId classId = 0;
    std::string where{};
    std::vector<ElementId> tables{};

    bool operator==(const ConditionValues&) const = default;
};

struct HierarchyValues {
    std::string name{};
    std::vector<ElementId> objects{};

    bool operator==(const HierarchyValues&) const = default;
};

}  // namespace reporting
