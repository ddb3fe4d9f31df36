#pragma once

#include <any>
#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "base/AnyReference.h"
#include "base/ValueType.h"

// A member that can be read and written through its place in the object.
struct Member {
    std::string_view name;
    std::size_t offset;
    const ValueType* type;
    int options = 0;  // for the reader of the list: JsonOption, ...

    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
    void* In(void* object) const { return static_cast<char*>(object) + offset; }
};

// A value that is set through a function: what instantiators override and animations drive.
struct Property {
    std::string_view name;
    const ValueType* type;
    std::function<void(void* object, const void* value)> set;
    std::function<void(const void* object, void* value)> get;
    // Sets it to its default, after `change` has made something else of that.
    std::function<void(void* object, const std::function<void(void* value)>& change)> setFromDefault;
    std::any defaultValue;  // empty: the value that a new one of its type has
    bool isLocalizable = false;
};

// What an object does when it is sent a message by name.
struct MessageHandler {
    std::string_view name;
    void (*call)(void* object, const void* function, AnyReference argument);
    std::shared_ptr<const void> function;  // the member function
};

struct Constant {
    std::string_view name;
    std::any value;
};

// What the compiler knows of a class.
struct NativeType {
    std::string_view fullName;  // "Fibers::Fiber"
    std::size_t size;
    const std::type_info* native;
    bool isAbstract;
    void* (*make)();  // null when it has no constructor without arguments
    void (*destroy)(void* object);
};

// What a class says about itself. There is one for each class; its address is the class's identity.
struct TypeInfo : NativeType {
    TypeInfo(const NativeType& type, void (*describe)(TypeInfo& info));
    TypeInfo(const TypeInfo&) = delete;
    ~TypeInfo();

    std::string_view name;  // "Fiber"

    const TypeInfo* base = nullptr;
    void* (*toBase)(void* object) = nullptr;

    // Each list holds what this class adds to its base.
    std::vector<Member> json;        // mapped to JSON, by key
    std::vector<Member> fields;      // authored in templates and data assets
    std::vector<Member> parameters;  // of analytics events
    std::vector<Property> properties;
    std::vector<MessageHandler> messages;
    std::vector<Constant> constants;
    std::vector<std::any> attributes;  // any plain structs

    bool Is(const TypeInfo& other) const;

    // The object as the given base class of this one, null when that is none.
    void* Cast(void* object, const TypeInfo& target) const;
    const void* Cast(const void* object, const TypeInfo& target) const {
        return Cast(const_cast<void*>(object), target);
    }

    // The attribute of this kind on the class itself, or on it or its nearest base.
    template <class Attribute>
    const Attribute* FindOwn() const {
        for (const std::any& attribute : attributes) {
            if (auto* found = std::any_cast<Attribute>(&attribute)) return found;
        }
        return nullptr;
    }
    template <class Attribute>
    const Attribute* Find() const {
        for (const TypeInfo* type = this; type; type = type->base) {
            if (auto* found = type->FindOwn<Attribute>()) return found;
        }
        return nullptr;
    }

    // Calls the handler of the most derived class that has one. False when there is none.
    bool Send(void* object, std::string_view message, AnyReference argument = {}) const;
    bool Handles(std::string_view message) const;

    // Visits the members of a list, those of the base classes first, each with the object as the class that declares
    // it.
    template <class Item, class Visitor>
    void ForEach(std::vector<Item> TypeInfo::* list, void* object, Visitor&& visit) const {
        if (base) base->ForEach(list, object ? toBase(object) : nullptr, visit);
        for (const Item& item : this->*list) visit(item, object);
    }

    // A member by name, own ones before those of the base classes; `object` becomes the part that holds it.
    const Member* FindMember(std::vector<Member> TypeInfo::* list, std::string_view name, void*& object) const;
};
