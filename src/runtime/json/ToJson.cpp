/*
 * Turns an object in memory into a Json tree, guided by its runtime type description, and can
 * write that tree as text. ToJson() picks the form by the kind of the value; records and shared
 * objects go on to WriteObject(), which calls ToJson() again for each member, so the recursion
 * follows the data. Elements of lists and dictionaries pass through WriteElement() instead, since
 * shared objects meet stricter rules there than as members. Null members may be dropped on the
 * way, while null elements stay.
 */
#include "base/Errors.h"
#include "runtime/json/JsonForms.h"

namespace {

// Only null can be left out. Where neither option decides, an absent optional number vanishes, but
// an absent optional list or dictionary is written as an explicit null.
bool IsLeftOut(const Member& member, const Json& written) {
    if (!written.IsNull() || member.options == NeverOmitNull) return false;
    if (member.options == AlwaysOmitNull) return true;
    if (member.type->kind != ValueType::Kind::Optional) return true;
    const auto kind = static_cast<const OptionalType*>(member.type)->Element().kind;
    return kind != ValueType::Kind::List && kind != ValueType::Kind::Dictionary;
}

Json WriteObject(const TypeInfo& type, const void* constant) {
    void* object = const_cast<void*>(constant);
    // Comes before the members are read, so that whatever the object changes in response is still
    // written.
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
    const void* object = type.Get(pointer, actual);
    if (!object) return {};
    const TypeInfo& declared = type.Type();
    const std::string_view id = TypeId(*actual);
    // Only the members of the declared class are written here, and no type key.
    if (actual != &declared && id.empty() && !isElement) return WriteObject(declared, actual->Cast(object, declared));
    if (actual != &declared && id.empty() && !actual->Find<JsonOmitValidatingPolymorphism>()) {
        Fail("{} would be read back as {}: it needs a JsonType", actual->fullName, declared.fullName);
    }
    Json written = WriteObject(*actual, object);
    // A key is needed only where the ids differ. A subclass without an id, let through by the
    // attribute above, gets an explicit null if the declared class has an id.
    if (id != TypeId(declared)) written.Set(typeKey, id.empty() ? Json() : Json(id));
    return written;
}

Json WriteElement(const ValueType& type, const void* value) {
    if (type.kind == ValueType::Kind::Shared) return WriteShared(static_cast<const SharedType&>(type), value, true);
    return JsonSerializer::ToJson(type, value);
}

}  // namespace

Json JsonSerializer::ToJson(const ValueType& type, const void* value) {
    switch (type.kind) {
        case ValueType::Kind::Boolean:
            return *static_cast<const bool*>(value);
        case ValueType::Kind::Integer: {
            const std::int64_t number = static_cast<const IntegerType&>(type).Get(value);
            if (type.size == 8) return number;
            // Integers of one or two bytes fit into int32 whatever their sign. An unsigned
            // 4000000000 doesn't, and would turn into -294967296.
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
            // The callback captures nothing, so the entries and the element type reach it through
            // the untyped pointer.
            dictionaryType.Visit(value, &context, [](void* given, const std::string& key, const void* element) {
                auto& [entries, elementType] = *static_cast<Context*>(given);
                entries.push_back({key, WriteElement(elementType, element)});
            });
            return JsonTable(std::move(context.entries));
        }
        case ValueType::Kind::Optional: {
            const auto& optionalType = static_cast<const OptionalType&>(type);
            const void* element = optionalType.Get(value);
            // An empty optional becomes null. As a member it is then up to IsLeftOut(); in a list
            // it keeps its place.
            return element ? ToJson(optionalType.Element(), element) : Json();
        }
        case ValueType::Kind::Record:
            return WriteObject(static_cast<const RecordType&>(type).Type(), value);
        case ValueType::Kind::Shared:
            return WriteShared(static_cast<const SharedType&>(type), value, false);
        case ValueType::Kind::Custom:
            return PrintForm(static_cast<const CustomType&>(type), value);
        case ValueType::Kind::Reference:
            break;
    }
    Fail("{} has no form in JSON", type.name);
}

Json JsonSerializer::ObjectToHashtable(const TypeInfo& type, const void* object) { return WriteObject(type, object); }

// Unlike ObjectToHashtable(), this marks the outermost object with an id, taken from the given
// type and not from the object.
std::string JsonSerializer::Encode(const TypeInfo& type, const void* object) {
    Json written = WriteObject(type, object);
    if (const auto id = TypeId(type); !id.empty()) written.Set(typeKey, id);
    return written.Write();
}
