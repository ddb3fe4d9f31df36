// Maps objects of described classes to JSON and back: the members that a class lists with `Json(key, member)`.
//
// What is missing in the JSON keeps the value that it has; keys that nobody knows are ignored; a value of the wrong
// kind is reported and left out; null empties a text, a list or an object. Optional members without a value are left
// out, optional lists are written as null.
// Before an object is written it is sent the message PreSerialize, after it was read PostDeserialize, if it describes
// them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Description.h"
#include "runtime/Json.h"

// The name by which a class is known in JSON. It is written as "$type" where an object stands for one of its base
// classes, and tells the reader which class to make: `type.With(JsonType{"cachedPrerequisite"})`.
struct JsonType {
    std::string_view id;
};
// Objects of this class may be written in lists of a base class without such an id. They are read back as the base
// class.
struct JsonOmitValidatingPolymorphism {};

// For the last argument of `Json(key, member, option)`.
enum NullOmission : int { DefaultBehavior, NeverOmitNull, AlwaysOmitNull };

namespace JsonSerializer {

Json ToJson(const ValueType& type, const void* value);
// Reads a value from JSON. False when the JSON is of the wrong kind, which is reported with `name`. The value is then
// unchanged, or contains what could be read of it.
bool FromJson(const ValueType& type, void* value, const Json& json, std::string_view name);

// Writes the whole object as text, as it is stored and sent, even if it is passed as one of its base classes. The text
// contains its JsonType, if it has one.
std::string Encode(const TypeInfo& type, const void* object);
template <Described T>
std::string Encode(const T& object) {
    if constexpr (std::is_polymorphic_v<T>) {
        if (const TypeInfo* actual = FindNativeType(typeid(object)))
            return Encode(*actual, dynamic_cast<const void*>(&object));
    }
    return Encode(TypeOf<T>(), &object);
}
// Reads an object from text. Nothing when the text is empty or damaged, or contains no object.
template <Described T>
std::optional<T> Decode(std::string_view text);

// These do the same with JSON values in place of text.
template <class T>
Json ObjectToHashtable(const T& value) {
    return ToJson(ValueTypeOf<T>(), &value);
}
template <class T>
std::optional<T> HashtableToObject(const Json& json) {
    std::optional<T> object;
    if (json.IsNull()) return object;
    if (!FromJson(ValueTypeOf<T>(), &object.emplace(), json, TypeName<T>())) object.reset();
    return object;
}
template <Described T>
void ApplyHashtableToObject(T& object, const Json& json) {
    FromJson(ValueTypeOf<T>(), &object, json, TypeName<T>());
}
// These are for objects whose class is known only while the game runs.
Json ObjectToHashtable(const TypeInfo& type, const void* object);
void ApplyHashtableToObject(const TypeInfo& type, void* object, const Json& json);

}  // namespace JsonSerializer

template <Described T>
std::optional<T> JsonSerializer::Decode(std::string_view text) {
    return HashtableToObject<T>(Json::Parse(text));
}
