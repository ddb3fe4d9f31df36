// A class says once what the rest of the program may know about it, beside its members:
//
//   class GameStatsState {
//       int sessions = 0;
//   public:
//       static void Describe(auto& type) {
//           type.With(SettingsProvider{"stats"}).Json("s", &GameStatsState::sessions);
//       }
//   };
//
// A class with many members, or with members of classes that its header only declares, says
// `static void Describe(Description<Foo>& type);` there and writes it in its .cpp: then one file pays for it.
#pragma once

#include <memory>

#include "base/TypeInfo.h"
#include "base/TypeName.h"
#include "base/ValueTypes.h"

template <class T>
class Description;

// For a class that half the program derives from, one file makes it for all: the header says
// `extern template const TypeInfo& TypeOf<Component>();`, and the source the same without `extern`.
template <class T>
const TypeInfo& TypeOf();

namespace DescriptionDetails {

template <class Function>
struct MessageArgument;
template <class Owner>
struct MessageArgument<void (Owner::*)()> {
    using Type = void;
};
template <class Owner, class Argument>
struct MessageArgument<void (Owner::*)(Argument)> {
    using Type = std::remove_cvref_t<Argument>;
};

template <class T>
alignas(T) inline constexpr char storage[sizeof(T)] = {};

}  // namespace DescriptionDetails

template <class T>
class Description {
public:
    explicit Description(TypeInfo& info) : info(info) {}

    template <class Base>
    Description& Extends() {
        static_assert(std::is_base_of_v<Base, T>);
        info.base = &TypeOf<Base>();
        info.toBase = [](void* object) -> void* { return static_cast<Base*>(static_cast<T*>(object)); };
        return *this;
    }

    // A member in JSON, under its key.
    template <class Value, class Owner>
    Description& Json(std::string_view key, Value Owner::* member, int options = 0) {
        return Add(info.json, key, member, options);
    }

    // A member that templates and data assets set by name, and that clones copy.
    template <class Value, class Owner>
    Description& Field(std::string_view name, Value Owner::* member) {
        return Add(info.fields, name, member, 0);
    }

    // A parameter of an analytics event.
    template <class Value, class Owner>
    Description& Parameter(std::string_view name, Value Owner::* member, int options = 0) {
        return Add(info.parameters, name, member, options);
    }

    // What the object does when it is sent this message. The function takes nothing, although something may be sent, or
    // one value.
    template <class Function>
    Description& Message(std::string_view name, Function function) {
        using Argument = typename DescriptionDetails::MessageArgument<Function>::Type;
        info.messages.push_back({name,
                                 [](void* object, const void* function, AnyReference argument) {
                                     T& self = *static_cast<T*>(object);
                                     const Function& handler = *static_cast<const Function*>(function);
                                     if constexpr (std::is_void_v<Argument>) {
                                         (self.*handler)();
                                     } else if constexpr (std::is_same_v<Argument, AnyReference>) {
                                         (self.*handler)(argument);
                                     } else if (auto* value = argument.As<Argument>()) {
                                         (self.*handler)(const_cast<Argument&>(*value));
                                     }
                                 },
                                 std::make_shared<Function>(function)});
        return *this;
    }

    // A value that instantiators override: set and get are member functions, or the member itself.
    template <class Value>
    Description& Property(std::string_view name, void (T::*set)(Value), auto get, std::any defaultValue = {}) {
        using Plain = std::remove_cvref_t<Value>;
        info.properties.push_back({name, &ValueTypeOf<Plain>(),
                                   [set](void* object, const void* value) {
                                       (static_cast<T*>(object)->*set)(*static_cast<const Plain*>(value));
                                   },
                                   [get](const void* object, void* value) {
                                       *static_cast<Plain*>(value) =
                                           std::invoke(get, *const_cast<T*>(static_cast<const T*>(object)));
                                   },
                                   [set, defaultValue](void* object, const auto& change) {
                                       (static_cast<T*>(object)->*set)(MakeFromDefault<Plain>(defaultValue, change));
                                   },
                                   std::move(defaultValue)});
        return *this;
    }
    template <class Value, class Owner>
    Description& Property(std::string_view name, Value Owner::* member, std::any defaultValue = {}) {
        info.properties.push_back({name, &ValueTypeOf<Value>(),
                                   [member](void* object, const void* value) {
                                       static_cast<T*>(object)->*member = *static_cast<const Value*>(value);
                                   },
                                   [member](const void* object, void* value) {
                                       *static_cast<Value*>(value) = static_cast<const T*>(object)->*member;
                                   },
                                   [member, defaultValue](void* object, const auto& change) {
                                       static_cast<T*>(object)->*member = MakeFromDefault<Value>(defaultValue, change);
                                   },
                                   std::move(defaultValue)});
        return *this;
    }
    // Marks the property declared last: its text is translated.
    Description& Localizable() {
        info.properties.back().isLocalizable = true;
        return *this;
    }

    Description& Constant(std::string_view name, std::any value) {
        info.constants.push_back({name, std::move(value)});
        return *this;
    }

    // Any plain struct that says something about the class.
    template <class Attribute>
    Description& With(Attribute attribute) {
        info.attributes.emplace_back(std::move(attribute));
        return *this;
    }

private:
    template <class Value>
    static Value MakeFromDefault(const std::any& defaultValue, const std::function<void(void*)>& change) {
        Value value = defaultValue.has_value() ? std::any_cast<Value>(defaultValue) : Value();
        if (change) change(&value);
        return value;
    }

    template <class Value, class Owner>
    Description& Add(std::vector<Member>& members, std::string_view name, Value Owner::* member, int options) {
        const auto* object = reinterpret_cast<const T*>(DescriptionDetails::storage<T>);
        const auto offset = reinterpret_cast<const char*>(&(object->*member)) - reinterpret_cast<const char*>(object);
        members.push_back({name, static_cast<std::size_t>(offset), &ValueTypeOf<Value>(), options});
        return *this;
    }

    TypeInfo& info;
};

template <class T>
constexpr NativeType NativeTypeOf() {
    NativeType type{TypeName<T>(), sizeof(T), &typeid(T), std::is_abstract_v<T>, nullptr, nullptr};
    if constexpr (std::is_default_constructible_v<T>) type.make = [] { return static_cast<void*>(new T()); };
    if constexpr (std::is_destructible_v<T>) type.destroy = [](void* object) { delete static_cast<T*>(object); };
    return type;
}

template <class T>
const TypeInfo& TypeOf() {
    static constexpr NativeType native = NativeTypeOf<T>();
    static const TypeInfo info(native, [](TypeInfo& made) {
        Description<T> description(made);
        T::Describe(description);
    });
    return info;
}
