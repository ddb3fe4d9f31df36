/*
 * Reads JSON into C++ values by means of type descriptions. FromJson settles null first and then
 * picks a reader by the kind of the type, and the readers of lists, dictionaries, objects and
 * shared pointers call back into FromJson for their parts. A value that doesn't fit is logged
 * under its name. Containers and objects ignore the results of their parts, so one wrong member
 * doesn't stop the others, and true means only that the outer shape was right.
 */
#include <charconv>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/TypeRegistry.h"
#include "runtime/json/JsonForms.h"

namespace {

// Returns false in every case, so a reader can report and fail in one expression. At most 60 bytes
// of the JSON get into the log.
bool IsWrong(std::string_view name, const Json& json, std::string_view expected) {
    constexpr std::size_t longest = 60;
    const std::string text = json.Write();
    Log::Warning("JSON: '{}' should be {}, not {}{}", name, expected, text.substr(0, longest),
                 text.size() > longest ? "..." : "");
    return false;
}

// The whole text is one number, perhaps with a sign and blanks around it.
std::optional<std::int32_t> ParseInteger(std::string_view text) {
    text = Text::Trim(text);
    // std::from_chars takes a minus but no plus, so "+5" loses its sign. "+-5" keeps the plus and
    // is refused, as it would otherwise pass for -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::int32_t number = 0;
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, number);
    // "12a" stops before the end and 3000000000 doesn't fit into 32 bits, so both give nullopt.
    return error == std::errc() && end == last ? std::optional(number) : std::nullopt;
}

bool ReadInteger(const IntegerType& type, void* value, const Json& json, std::string_view name) {
    std::optional<std::int64_t> number = json.AsInteger();
    const bool isCommon = type.size == 4 && type.isSigned;  // only this kind is also read from texts
    if (const std::string* text = json.AsText(); text && isCommon) {
        // "12" gives 12, an empty text gives 0 silently, and "abc" gives 0 with a warning. The
        // last still counts as read, because the 0 goes on to Set.
        number = ParseInteger(*text);
        if (!number && !text->empty()) IsWrong(name, json, type.name);
        number = number.value_or(0);
    }
    return (number && type.Set(value, *number)) || IsWrong(name, json, type.name);
}

// Numbers and names both come in as text. A text that parses as an integer is taken for the
// number, and anything else is looked up as a name.
bool ReadEnumeration(const EnumerationType& type, void* value, const Json& json, std::string_view name) {
    const std::string text = json.ToText();
    const std::optional<std::int32_t> written = ParseInteger(text);
    std::int64_t number = written.value_or(0);
    // Combined flags such as 1 | 2 need not have a name of their own, so flags take any number.
    // Other enumerations take only numbers with a name.
    const bool isKnown = written ? type.isFlags || !type.NameOf(number).empty() : type.Find(text, number);
    // An unlisted name becomes the member "Unknown" if there is one, which is logged but counts as
    // read. An unlisted number doesn't get this replacement: it sets 0 and fails.
    const bool isReplaced = !isKnown && !written && type.Find("Unknown", number);
    type.Set(value, isKnown || isReplaced ? number : 0);
    if (!isKnown) IsWrong(name, json, type.name);
    return isKnown || isReplaced;
}

bool ReadList(const ListType& type, void* list, const Json& json, std::string_view name) {
    const Json::List* elements = json.AsList();
    if (!elements) return IsWrong(name, json, "a list");
    // The old content is dropped only after the JSON has proved to be a list.
    type.Reset(list);
    for (const Json& element : *elements) {
        // The element is added before it is read, so a null or a wrong one stays as Append made
        // it. [1, null, 3] gives three elements, and the places of the others don't shift.
        void* added = type.Append(list);
        if (!element.IsNull()) JsonSerializer::FromJson(type.Element(), added, element, name);
    }
    return true;
}

bool ReadDictionary(const DictionaryType& type, void* dictionary, const Json& json, std::string_view name) {
    const JsonTable* table = json.AsTable();
    if (!table) return IsWrong(name, json, "an object");
    type.Reset(dictionary);
    for (const auto& [key, member] : *table) {
        void* added = type.Put(dictionary, key);
        // The key is passed as the name, so a warning points to the entry and not to the
        // dictionary.
        if (!member.IsNull()) JsonSerializer::FromJson(type.Element(), added, member, key);
    }
    return true;
}

// Reads null into a value. Texts, lists and objects become empty. Flags, 32-bit numbers and values with a text form
// keep what they have.
bool ReadNull(const ValueType& type, void* value, std::string_view name) {
    switch (type.kind) {
        case ValueType::Kind::Integer:
        case ValueType::Kind::Number:
            // Numbers of eight bytes go on to Reset. Smaller ones, also those below 32 bits, are
            // reported and left alone.
            if (type.size < 8) return IsWrong(name, {}, type.name);
            break;
        case ValueType::Kind::Boolean:
        case ValueType::Kind::Enumeration:
        case ValueType::Kind::Custom:
            return IsWrong(name, {}, type.name);
        default:
            break;
    }
    type.Reset(value);
    return true;
}

bool ReadObject(const TypeInfo& type, void* object, const Json& json, std::string_view name) {
    const JsonTable* table = json.AsTable();
    if (!table) return IsWrong(name, json, "an object");
    // The members of the type lead the search, not the keys of the JSON. A member without a key
    // keeps its value, and a key without a member is passed over silently.
    type.ForEach(&TypeInfo::json, object, [&](const Member& member, void* part) {
        if (const Json* found = table->Find(member.name))
            JsonSerializer::FromJson(*member.type, member.In(part), *found, member.name);
    });
    // Sent after all members were tried, even if some failed. Objects inside this one have had
    // theirs by then.
    type.Send(object, "PostDeserialize");
    return true;
}

// The id must belong to a class that is the declared one or derives from it. The id of an
// unrelated class gives null, just like an unknown id.
const TypeInfo* FindClass(std::string_view id, const TypeInfo& declared) {
    for (const TypeInfo* type : TypeRegistry::With<JsonType>()) {
        if (TypeId(*type) == id && type->Is(declared)) return type;
    }
    return nullptr;
}

// The entry under typeKey chooses the class, and without it the declared type is used. Make comes
// after all checks, so a wrong id or JSON that isn't an object leaves the pointer as it was.
bool ReadShared(const SharedType& type, void* pointer, const Json& json, std::string_view name) {
    const TypeInfo* actual = &type.Type();
    if (const JsonTable* table = json.AsTable(); table && table->Contains(typeKey)) {
        const Json& id = json[typeKey];
        if (!id.IsNull()) actual = FindClass(id.ToText(), type.Type());  // null says the same as no id
        if (!actual) return IsWrong(name, id, fmt::format("the JsonType of a {}", type.Type().fullName));
    }
    if (!json.AsTable()) return IsWrong(name, json, "an object");
    return ReadObject(*actual, type.Make(pointer, *actual), json, name);
}

}  // namespace

bool JsonSerializer::FromJson(const ValueType& type, void* value, const Json& json, std::string_view name) {
    // A value that is itself Json can hold null, so it goes on to its own reader. Types are
    // compared by address, which needs a single description for each type.
    if (json.IsNull() && &type != &ValueTypeOf<Json>()) return ReadNull(type, value, name);
    switch (type.kind) {
        case ValueType::Kind::Boolean:
            if (!json.AsBool()) return IsWrong(name, json, "true or false");
            *static_cast<bool*>(value) = *json.AsBool();
            return true;
        case ValueType::Kind::Integer:
            return ReadInteger(static_cast<const IntegerType&>(type), value, json, name);
        case ValueType::Kind::Number:
            if (!json.AsNumber()) return IsWrong(name, json, "a number");
            static_cast<const NumberType&>(type).Set(value, *json.AsNumber());
            return true;
        case ValueType::Kind::Text:
            *static_cast<std::string*>(value) = json.ToText();
            return true;
        case ValueType::Kind::Enumeration:
            return ReadEnumeration(static_cast<const EnumerationType&>(type), value, json, name);
        case ValueType::Kind::List:
            return ReadList(static_cast<const ListType&>(type), value, json, name);
        case ValueType::Kind::Dictionary:
            return ReadDictionary(static_cast<const DictionaryType&>(type), value, json, name);
        case ValueType::Kind::Optional: {
            const auto& optionalType = static_cast<const OptionalType&>(type);
            // The element must exist before it can be read into. If that fails, the optional is
            // emptied again, so no half-read value remains. Null doesn't get here, because
            // ReadNull has already emptied it.
            if (FromJson(optionalType.Element(), optionalType.Emplace(value), json, name)) return true;
            type.Reset(value);
            return false;
        }
        case ValueType::Kind::Record:
            return ReadObject(static_cast<const RecordType&>(type).Type(), value, json, name);
        case ValueType::Kind::Shared:
            return ReadShared(static_cast<const SharedType&>(type), value, json, name);
        case ValueType::Kind::Custom:
            return ParseForm(static_cast<const CustomType&>(type), value, json) || IsWrong(name, json, type.name);
        // A reference ends in Fail instead of a warning, since the fault lies in the declared type
        // and not in the JSON.
        case ValueType::Kind::Reference:
            break;
    }
    Fail("{} has no form in JSON", type.name);
}

// Members that json doesn't name keep their values, so it may hold just the changes.
void JsonSerializer::ApplyHashtableToObject(const TypeInfo& type, void* object, const Json& json) {
    ReadObject(type, object, json, type.fullName);
}
