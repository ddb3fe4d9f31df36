#pragma once

#include <type_traits>
#include <typeinfo>

// Refers to a value of any type for the length of a call: the argument of a message, the context of an event. It owns
// nothing and copies nothing. "Nothing" and a number 0 are different.
class AnyReference {
public:
    AnyReference() = default;
    template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, AnyReference>)
    AnyReference(const T& value) : type(&typeid(T)), value(&value) {}

    bool IsEmpty() const { return !type; }
    const std::type_info* Type() const { return type; }

    // The value when it is exactly a T, else null.
    template <class T>
    const T* As() const {
        return type && *type == typeid(T) ? static_cast<const T*>(value) : nullptr;
    }

private:
    const std::type_info* type = nullptr;
    const void* value = nullptr;
};
