// What writing and reading of JSON share.
#pragma once

#include "runtime/JsonSerializer.h"

inline constexpr std::string_view typeKey = "$type";

inline std::string_view TypeId(const TypeInfo& type) {
    const JsonType* id = type.FindOwn<JsonType>();
    return id ? id->id : std::string_view();
}

// Values with a text form of their own. In JSON a colour has no "#", and a date is written as programs do.
Json PrintForm(const CustomType& type, const void* value);
bool ParseForm(const CustomType& type, void* value, const Json& json);
