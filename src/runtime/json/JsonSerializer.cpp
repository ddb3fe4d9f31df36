/*
 * Converts objects to JSON and back, led by the type descriptions of their members. ToJson and
 * FromJson branch on the kind of a value and recurse through lists, dictionaries, optionals and
 * nested objects. Writing fails where a list or dictionary element would lose its class, while
 * reading goes on past a part that doesn't fit. Objects behind shared pointers carry a class id
 * under "$type" where it differs from that of the declared class, and reading looks the class up
 * by it in the type registry. Objects can prepare themselves before writing and complete
 * themselves after reading.
 */
#include "runtime/JsonSerializer.h"

#include <charconv>

#include "base/Color.h"
#include "base/DateTime.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/TypeRegistry.h"

namespace {

constexpr std::string_view typeKey = "$type";
constexpr std::string_view dateFormat = "MM/dd/yyyy HH:mm:ss";

// Returns false in every case, so that callers can log and fail in one expression. Values longer
// than 60 bytes are cut.
bool IsWrong(std::string_view name, const Json& json, std::string_view expected) {
    constexpr std::size_t longest = 60;
    const std::string text = json.Write();
    Log::Warning("JSON: '{}' should be {}, not {}{}", name, expected, text.substr(0, longest),
                 text.size() > longest ? "..." : "");
    return false;
}

// Writing

std::string_view TypeId(const TypeInfo& type) {
    const JsonType* id = type.FindOwn<JsonType>();
    return id ? id->id : std::string_view();
}

// A null is written only for NeverOmitNull members and, unless AlwaysOmitNull is set, for optional
// lists and dictionaries: an empty optional list gives null, an empty optional int disappears.
bool IsLeftOut(const Member& member, const Json& written) {
    if (!written.IsNull() || member.options == NeverOmitNull) return false;
    if (member.options == AlwaysOmitNull) return true;
    if (member.type->kind != ValueType::Kind::Optional) return true;
    const auto kind = static_cast<const OptionalType*>(member.type)->Element().kind;
    return kind != ValueType::Kind::List && kind != ValueType::Kind::Dictionary;
}

Json WriteObject(const TypeInfo& type, const void* constant) {
    void* object = const_cast<void*>(constant);
    // The handler may change the object, for instance to fill a member that is written, so it must
    // run before the members are read.
    type.Send(object, "PreSerialize");
    std::vector<JsonTable::Entry> entries;
    entries.reserve(type.json.size());
    type.ForEach(&TypeInfo::json, object, [&](const Member& member, void* part) {
        Json written = JsonSerializer::ToJson(*member.type, member.In(part));
        if (!IsLeftOut(member, written)) entries.push_back({std::string(member.name), std::move(written)});
    });
    return JsonTable(std::move(entries));
}

// A subclass without a JsonType is written as the declared class where it is a member of its own, and refused in lists.
Json WriteShared(const SharedType& type, const void* pointer, bool isElement) {
    const TypeInfo* actual = nullptr;
    // Get also sets actual to the class the object really has, which is used only once the object
    // is known not to be null.
    const void* object = type.Get(pointer, actual);
    if (!object) return {};
    const TypeInfo& declared = type.Type();
    const std::string_view id = TypeId(*actual);
    if (actual != &declared && id.empty() && !isElement) return WriteObject(declared, actual->Cast(object, declared));
    // What gets here as a subclass without an id is an element, which would come back as the
    // declared class. JsonOmitValidatingPolymorphism accepts that loss.
    if (actual != &declared && id.empty() && !actual->Find<JsonOmitValidatingPolymorphism>()) {
        Fail("{} would be read back as {}: it needs a JsonType", actual->fullName, declared.fullName);
    }
    Json written = WriteObject(*actual, object);
    // The id is written only where it differs from the declared class's. In a list of Animal, a
    // Bird gets "$type":"bird" and an Animal gets nothing. A class without an id under a declared
    // class that has one gets null, which ReadShared takes as the declared class.
    if (id != TypeId(declared)) written.Set(typeKey, id.empty() ? Json() : Json(id));
    return written;
}

Json WriteElement(const ValueType& type, const void* value) {
    if (type.kind == ValueType::Kind::Shared) return WriteShared(static_cast<const SharedType&>(type), value, true);
    return JsonSerializer::ToJson(type, value);
}

std::string WriteColor(const Color& color) {
    return static_cast<const CustomType&>(ValueTypeOf<Color>()).Print(&color).substr(1);
}

Json WriteCustom(const CustomType& type, const void* value) {
    // Types are told apart by address, so this relies on ValueTypeOf giving the same object each
    // time.
    if (&type == &ValueTypeOf<Json>()) return *static_cast<const Json*>(value);
    if (&type == &ValueTypeOf<Color>()) return WriteColor(*static_cast<const Color*>(value));
    if (&type == &ValueTypeOf<DateTime>()) return static_cast<const DateTime*>(value)->Format(dateFormat);
    return type.Print(value);
}

// Reading

// The whole text is one number, perhaps with a sign and blanks around it.
std::optional<std::int32_t> ParseInteger(std::string_view text) {
    text = Text::Trim(text);
    // from_chars takes a minus sign but no plus, so a plus is removed here. In "+-5" it stays,
    // which makes the conversion fail instead of giving -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    std::int32_t number = 0;
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, number);
    // end must reach the last character, or "12abc" would pass as 12.
    return error == std::errc() && end == last ? std::optional(number) : std::nullopt;
}

bool ReadInteger(const IntegerType& type, void* value, const Json& json, std::string_view name) {
    std::optional<std::int64_t> number = json.AsInteger();
    const bool isCommon = type.size == 4 && type.isSigned;  // only this kind is also read from texts
    if (const std::string* text = json.AsText(); text && isCommon) number = ParseInteger(*text).value_or(0);
    // Set refuses a number that doesn't fit: 2147483648 for an int leaves the old value in place
    // and logs a warning.
    return (number && type.Set(value, *number)) || IsWrong(name, json, type.name);
}

bool ReadEnumeration(const EnumerationType& type, void* value, const Json& json, std::string_view name) {
    const std::string text = json.ToText();
    const std::optional<std::int32_t> written = ParseInteger(text);
    std::int64_t number = written.value_or(0);
    // A number is known if a name belongs to it; flags are let through without one, since a
    // combination may have none. 4294967297 is too large for ParseInteger, so it is looked up as a
    // name and can't wrap round to 1.
    const bool isKnown = written ? type.isFlags || !type.NameOf(number).empty() : type.Find(text, number);
    const bool isReplaced = !isKnown && !written && type.Find("Unknown", number);
    // The old value is given up in any case: an unknown name becomes "Unknown" if the type has
    // such an entry, and whatever else isn't known becomes 0.
    type.Set(value, isKnown || isReplaced ? number : 0);
    if (!isKnown) IsWrong(name, json, type.name);
    // A replaced name still counts as read, so an optional keeps it; an unknown number makes the
    // optional empty.
    return isKnown || isReplaced;
}

// Never reports failure: "#ff8000" turns into "#ff8000FF", fully opaque, digits past the eighth
// are dropped, and what can't be parsed becomes transparent black without a warning.
bool ReadColor(Color& color, const Json& json) {
    std::string digits = Text::Replace(Text::Replace(json.ToText(), "0x", ""), "#", "");
    if (digits.size() == 6) digits += "FF";
    if (!static_cast<const CustomType&>(ValueTypeOf<Color>()).Parse(&color, "#" + digits.substr(0, 8)))
        color = {0, 0, 0, 0};
    return true;
}

bool ReadCustom(const CustomType& type, void* value, const Json& json, std::string_view name) {
    if (&type == &ValueTypeOf<Json>()) {
        *static_cast<Json*>(value) = json;
        return true;
    }
    if (&type == &ValueTypeOf<Color>()) return ReadColor(*static_cast<Color*>(value), json);
    if (&type == &ValueTypeOf<DateTime>()) {
        const auto date = DateTime::ParseAny(json.ToText());
        if (date) *static_cast<DateTime*>(value) = *date;
        return date || IsWrong(name, json, "a date");
    }
    return type.Parse(value, json.ToText()) || IsWrong(name, json, type.name);
}

bool ReadList(const ListType& type, void* list, const Json& json, std::string_view name) {
    const Json::List* elements = json.AsList();
    if (!elements) return IsWrong(name, json, "a list");
    // The old elements go only after the JSON has proved to be a list.
    type.Reset(list);
    for (const Json& element : *elements) {
        void* added = type.Append(list);
        // The result is ignored, so a damaged element keeps its place and the following ones keep
        // their index. A null leaves the element as Append made it.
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
        if (!member.IsNull()) JsonSerializer::FromJson(type.Element(), added, member, key);
    }
    return true;
}

// Null empties what can be empty. A flag, a 32-bit number or a value with a text form keeps what it has.
bool ReadNull(const ValueType& type, void* value, std::string_view name) {
    switch (type.kind) {
        case ValueType::Kind::Integer:
        case ValueType::Kind::Number:
            // An 8-byte number leaves the switch and is set back by Reset, while a smaller one is
            // kept with a warning.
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
    // The loop goes over the members of the class, not the keys of the table, so unknown keys are
    // ignored and absent members keep their value. One bad member doesn't fail the object, as the
    // results are dropped.
    type.ForEach(&TypeInfo::json, object, [&](const Member& member, void* part) {
        if (const Json* found = table->Find(member.name))
            JsonSerializer::FromJson(*member.type, member.In(part), *found, member.name);
    });
    // Must come last: a handler may work out values from members that have just been read.
    type.Send(object, "PostDeserialize");
    return true;
}

const TypeInfo* FindClass(std::string_view id, const TypeInfo& declared) {
    for (const TypeInfo* type : TypeRegistry::With<JsonType>()) {
        // An id counts only for the declared class and those that extend it; otherwise the pointer
        // would be given an object of an unrelated class. A class has to be in the registry to be
        // found.
        if (TypeId(*type) == id && type->Is(declared)) return type;
    }
    return nullptr;
}

bool ReadShared(const SharedType& type, void* pointer, const Json& json, std::string_view name) {
    const TypeInfo* actual = &type.Type();
    if (const JsonTable* table = json.AsTable(); table && table->Contains(typeKey)) {
        const Json& id = json[typeKey];
        if (!id.IsNull()) actual = FindClass(id.ToText(), type.Type());  // null says the same as no id
        if (!actual) return IsWrong(name, id, fmt::format("the JsonType of a {}", type.Type().fullName));
    }
    if (!json.AsTable()) return IsWrong(name, json, "an object");
    // Make is called only after all checks, so a wrong id or a value that isn't an object leaves
    // the pointer as it was.
    return ReadObject(*actual, type.Make(pointer, *actual), json, name);
}

}  // namespace

Json JsonSerializer::ToJson(const ValueType& type, const void* value) {
    switch (type.kind) {
        case ValueType::Kind::Boolean:
            return *static_cast<const bool*>(value);
        case ValueType::Kind::Integer: {
            const std::int64_t number = static_cast<const IntegerType&>(type).Get(value);
            if (type.size == 8) return number;
            // Smaller integers, signed or not, fit into 32 signed bits; only the unsigned 4-byte
            // one needs its own type to stay positive above 2147483647.
            return type.size == 4 && !static_cast<const IntegerType&>(type).isSigned
                       ? Json(static_cast<std::uint32_t>(number))
                       : Json(static_cast<std::int32_t>(number));
        }
        case ValueType::Kind::Number: {
            const double number = static_cast<const NumberType&>(type).Get(value);
            return type.size == 4 ? Json(static_cast<float>(number)) : Json(number);
        }
        case ValueType::Kind::Text:
            return *static_cast<const std::string*>(value);
        case ValueType::Kind::Enumeration:
            return static_cast<std::int32_t>(static_cast<const EnumerationType&>(type).Get(value));
        case ValueType::Kind::List: {
            const auto& listType = static_cast<const ListType&>(type);
            Json::List list;
            list.reserve(listType.Count(value));
            for (std::size_t i = 0; i < listType.Count(value); ++i)
                list.push_back(WriteElement(listType.Element(), listType.At(value, i)));
            return list;
        }
        case ValueType::Kind::Dictionary: {
            const auto& dictionaryType = static_cast<const DictionaryType&>(type);
            struct Context {
                std::vector<JsonTable::Entry> entries;
                const ValueType& element;
            } context{{}, dictionaryType.Element()};
            // The lambda captures nothing and gets its state through the void pointer that Visit
            // hands back.
            dictionaryType.Visit(value, &context, [](void* given, const std::string& key, const void* element) {
                auto& [entries, elementType] = *static_cast<Context*>(given);
                entries.push_back({key, WriteElement(elementType, element)});
            });
            return JsonTable(std::move(context.entries));
        }
        case ValueType::Kind::Optional: {
            const auto& optionalType = static_cast<const OptionalType&>(type);
            const void* element = optionalType.Get(value);
            return element ? ToJson(optionalType.Element(), element) : Json();
        }
        case ValueType::Kind::Record:
            return WriteObject(static_cast<const RecordType&>(type).Type(), value);
        case ValueType::Kind::Shared:
            return WriteShared(static_cast<const SharedType&>(type), value, false);
        case ValueType::Kind::Custom:
            return WriteCustom(static_cast<const CustomType&>(type), value);
        case ValueType::Kind::Reference:
            break;
    }
    Fail("{} has no form in JSON", type.name);
}

bool JsonSerializer::FromJson(const ValueType& type, void* value, const Json& json, std::string_view name) {
    // Nulls are settled here, before an optional would be filled. A Json member is the exception,
    // as it can hold null itself.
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
            // The optional is filled first so that there is an element to read into. If reading
            // fails it is emptied, so it ends up without a value even if it had one before.
            if (FromJson(optionalType.Element(), optionalType.Emplace(value), json, name)) return true;
            type.Reset(value);
            return false;
        }
        case ValueType::Kind::Record:
            return ReadObject(static_cast<const RecordType&>(type).Type(), value, json, name);
        case ValueType::Kind::Shared:
            return ReadShared(static_cast<const SharedType&>(type), value, json, name);
        case ValueType::Kind::Custom:
            return ReadCustom(static_cast<const CustomType&>(type), value, json, name);
        case ValueType::Kind::Reference:
            break;
    }
    Fail("{} has no form in JSON", type.name);
}

std::string JsonSerializer::Encode(const TypeInfo& type, const void* object) {
    Json written = WriteObject(type, object);
    // Nothing declares a class for the outermost object, so its id is written whenever it has one.
    if (const auto id = TypeId(type); !id.empty()) written.Set(typeKey, id);
    return written.Write();
}
