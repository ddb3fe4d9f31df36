/*
 * Gives JSON values, colours and dates forms of their own and leaves the other custom types to
 * their own Print and Parse, telling the types apart by the address of their description.
 */
#include "runtime/json/JsonForms.h"

#include "base/Color.h"
#include "base/DateTime.h"
#include "base/Text.h"

namespace {

constexpr std::string_view dateFormat = "MM/dd/yyyy HH:mm:ss";

// What is no colour becomes a transparent one.
void ParseColor(const CustomType& type, Color& color, const std::string& text) {
    std::string digits = Text::Replace(Text::Replace(text, "0x", ""), "#", "");
    // Six digits lack the alpha part and are taken as opaque: "0xff8000" ends up as "#ff8000FF".
    if (digits.size() == 6) digits += "FF";
    if (!type.Parse(&color, "#" + digits.substr(0, 8))) color = Color::clear;
}

}  // namespace

Json PrintForm(const CustomType& type, const void* value) {
    if (&type == &ValueTypeOf<Json>()) return *static_cast<const Json*>(value);
    // Print begins with "#", which is cut off here.
    if (&type == &ValueTypeOf<Color>()) return type.Print(value).substr(1);
    if (&type == &ValueTypeOf<DateTime>()) return static_cast<const DateTime*>(value)->Format(dateFormat);
    return type.Print(value);
}

bool ParseForm(const CustomType& type, void* value, const Json& json) {
    if (&type == &ValueTypeOf<Json>()) {
        *static_cast<Json*>(value) = json;
        return true;
    }
    if (&type == &ValueTypeOf<Color>()) {
        ParseColor(type, *static_cast<Color*>(value), json.ToText());
        return true;
    }
    if (&type == &ValueTypeOf<DateTime>()) {
        const auto date = DateTime::ParseAny(json.ToText());
        // value changes only when the date could be read.
        if (date) *static_cast<DateTime*>(value) = *date;
        return date.has_value();
    }
    return type.Parse(value, json.ToText());
}
