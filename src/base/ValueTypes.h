// The value types of the language and the standard library. A type with a text form of its own, such as a vector,
// joins by specialising ValueTypeFor<T>: deriving from TextFormType<T> takes two functions.
#pragma once

#include <concepts>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "base/Enumeration.h"
#include "base/TypeName.h"
#include "base/ValueType.h"

template <class T>
class Description;
template <class T>
const TypeInfo& TypeOf();
template <class T>
const ValueType& ValueTypeOf();

template <class T>
concept Described = requires(Description<T>& description) { T::Describe(description); };

// Classes that are found by resource path and shared, not owned: textures, fonts, data assets. The engine's Asset is
// their base; a shared_ptr to one is a reference.
template <class T>
concept IsResource = requires { typename T::IsResourceTag; };

// Adds what is the same for every type.
template <class T, class Base, ValueType::Kind kind>
struct BasicType : Base {
    BasicType() : Base(kind, TypeName<T>(), sizeof(T)) {}
    void Copy(void* to, const void* from) const override { *static_cast<T*>(to) = *static_cast<const T*>(from); }
    void Reset(void* value) const override {
        if constexpr (std::is_default_constructible_v<T>) *static_cast<T*>(value) = T();
    }
};

template <class T>
struct ValueTypeFor;  // specialise it for a type of your own

template <class T>
struct TextFormType : BasicType<T, CustomType, ValueType::Kind::Custom> {
    virtual bool ParseText(T& value, std::string_view text) const = 0;
    virtual std::string PrintText(const T& value) const = 0;
    bool Parse(void* value, std::string_view text) const final { return ParseText(*static_cast<T*>(value), text); }
    std::string Print(const void* value) const final { return PrintText(*static_cast<const T*>(value)); }
};

template <>
struct ValueTypeFor<bool> final : BasicType<bool, BooleanType, ValueType::Kind::Boolean> {};

template <>
struct ValueTypeFor<std::string> final : BasicType<std::string, TextType, ValueType::Kind::Text> {};

template <std::integral T>
struct ValueTypeFor<T> final : BasicType<T, IntegerType, ValueType::Kind::Integer> {
    ValueTypeFor() { this->isSigned = std::is_signed_v<T>; }
    std::int64_t Get(const void* value) const override {
        return static_cast<std::int64_t>(*static_cast<const T*>(value));
    }
    bool Set(void* value, std::int64_t number) const override {
        if (!std::in_range<T>(number)) return false;
        *static_cast<T*>(value) = static_cast<T>(number);
        return true;
    }
};

template <std::floating_point T>
struct ValueTypeFor<T> final : BasicType<T, NumberType, ValueType::Kind::Number> {
    double Get(const void* value) const override { return *static_cast<const T*>(value); }
    void Set(void* value, double number) const override { *static_cast<T*>(value) = static_cast<T>(number); }
};

template <class T>
    requires std::is_enum_v<T>
struct ValueTypeFor<T> final : BasicType<T, EnumerationType, ValueType::Kind::Enumeration> {
    ValueTypeFor() { this->isFlags = ::isFlags<T>; }
    std::int64_t Get(const void* value) const override {
        return static_cast<std::int64_t>(*static_cast<const T*>(value));
    }
    void Set(void* value, std::int64_t number) const override { *static_cast<T*>(value) = static_cast<T>(number); }
    std::string_view NameOf(std::int64_t number) const override { return ::NameOf(static_cast<T>(number)); }
    bool Find(std::string_view name, std::int64_t& number) const override {
        for (const EnumerationMember& member : enumerationMembers<T>) {
            if (member.name != name || name.empty()) continue;
            number = member.value;
            return true;
        }
        return false;
    }
};

template <class T>
struct ValueTypeFor<std::vector<T>> final : BasicType<std::vector<T>, ListType, ValueType::Kind::List> {
    static_assert(!std::is_same_v<T, bool>, "a list of bool has no elements to point at");
    using List = std::vector<T>;
    const ValueType& Element() const override { return ValueTypeOf<T>(); }
    std::size_t Count(const void* list) const override { return static_cast<const List*>(list)->size(); }
    const void* At(const void* list, std::size_t index) const override {
        return &static_cast<const List*>(list)->at(index);
    }
    void* At(void* list, std::size_t index) const override { return &static_cast<List*>(list)->at(index); }
    void* Append(void* list) const override { return &static_cast<List*>(list)->emplace_back(); }
};

template <class T>
struct ValueTypeFor<std::map<std::string, T>> final
    : BasicType<std::map<std::string, T>, DictionaryType, ValueType::Kind::Dictionary> {
    using Dictionary = std::map<std::string, T>;
    const ValueType& Element() const override { return ValueTypeOf<T>(); }
    void* Put(void* dictionary, std::string key) const override {
        return &(*static_cast<Dictionary*>(dictionary))[std::move(key)];
    }
    void Visit(const void* dictionary, void* context, DictionaryType::Visitor visitor) const override {
        for (const auto& [key, value] : *static_cast<const Dictionary*>(dictionary)) visitor(context, key, &value);
    }
};

template <class T>
struct ValueTypeFor<std::optional<T>> final : BasicType<std::optional<T>, OptionalType, ValueType::Kind::Optional> {
    using Optional = std::optional<T>;
    const ValueType& Element() const override { return ValueTypeOf<T>(); }
    const void* Get(const void* optional) const override {
        const Optional& value = *static_cast<const Optional*>(optional);
        return value ? &*value : nullptr;
    }
    void* Emplace(void* optional) const override { return &static_cast<Optional*>(optional)->emplace(); }
};

template <Described T>
struct ValueTypeFor<T> final : BasicType<T, RecordType, ValueType::Kind::Record> {
    const TypeInfo& Type() const override { return TypeOf<T>(); }
};

// Finds the description of what a base class pointer really points at, among the registered types.
const TypeInfo* FindNativeType(const std::type_info& native);

template <Described T>
    requires(!IsResource<T>)
struct ValueTypeFor<std::shared_ptr<T>> final : BasicType<std::shared_ptr<T>, SharedType, ValueType::Kind::Shared> {
    using Pointer = std::shared_ptr<T>;
    const TypeInfo& Type() const override { return TypeOf<T>(); }
    const void* Get(const void* pointer, const TypeInfo*& actual) const override {
        const T* object = static_cast<const Pointer*>(pointer)->get();
        actual = &TypeOf<T>();
        if constexpr (std::is_polymorphic_v<T>) {
            if (!object || typeid(*object) == typeid(T)) return object;
            if (auto* found = FindNativeType(typeid(*object))) {
                actual = found;
                return dynamic_cast<const void*>(object);
            }
        }
        return object;
    }
    void* Make(void* pointer, const TypeInfo& actual) const override;
};

template <class T>
const ValueType& ValueTypeOf() {
    static const ValueTypeFor<T> type;
    return type;
}

#include "base/TypeInfo.h"

template <Described T>
    requires(!IsResource<T>)
void* ValueTypeFor<std::shared_ptr<T>>::Make(void* pointer, const TypeInfo& actual) const {
    void* made = actual.make();
    *static_cast<Pointer*>(pointer) =
        Pointer(static_cast<T*>(actual.Cast(made, TypeOf<T>())), [made, &actual](T*) { actual.destroy(made); });
    return made;
}
