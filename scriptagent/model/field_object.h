#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "scriptagent/model/script_object.h"
#include "scriptagent/values/script_values.h"

// Base of script objects that consist of values: a property for each field, which accepts any value. Dates
// and times are texts in the format of the user's settings, and "" if they are invalid.
class FieldObject : public ScriptObject {
public:
    using Time = std::optional<reporting::DateTime>;

    template <auto field, std::size_t... place>
    int32_t Number() {
        return Value<field, place...>();
    }
    template <auto field, std::size_t... place>
    void SetNumber(int32_t value) {
        Value<field, place...>() = value;
    }
    template <auto field>
    OrxText Text() {
        if constexpr (std::is_same_v<decltype(Value<field>()), Time&>)
            return scriptText(scriptDateText(Value<field>()));
        else
            return scriptText(Value<field>());
    }
    template <auto field>
    void SetText(const char* value) {
        if constexpr (std::is_same_v<decltype(Value<field>()), Time&>)
            Value<field>() = readScriptTime(applicationText(value));
        else
            Value<field>() = applicationText(value);
    }

protected:
    // Adds the two rows of a property. An array has a property for each of its places.
    template <auto field, std::size_t... place>
    static void AddProperty(std::vector<OrxRow>& rows, const char* name) {
        using Type = std::remove_reference_t<decltype(std::declval<FieldObject>().Value<field, place...>())>;
        if constexpr (std::is_same_v<Type, int32_t>) {
            rows.push_back(OrxPropertyGet<&FieldObject::Number<field, place...>>(name));
            rows.push_back(OrxPropertySet<&FieldObject::SetNumber<field, place...>>(name));
        } else {
            rows.push_back(OrxPropertyGet<&FieldObject::Text<field>>(name));
            rows.push_back(OrxPropertySet<&FieldObject::SetText<field>>(name));
        }
    }

private:
    template <typename Owner, typename Type>
    static Owner OwnerOf(Type Owner::*);

    template <auto field, std::size_t... place>
    auto& Value() {
        auto& value = static_cast<decltype(OwnerOf(field))*>(this)->*field;
        if constexpr (sizeof...(place) > 0)
            return value[(place + ...)];
        else
            return value;
    }
};
