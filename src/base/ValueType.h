#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

struct TypeInfo;

// How code that doesn't know a type handles its values: JSON, templates, data assets, clones and overrides all see a
// member only through this. `kind` tells which of the classes below it is.
struct ValueType {
    enum class Kind {
        Boolean,
        Integer,
        Number,
        Text,
        Enumeration,
        List,
        Dictionary,
        Optional,
        Record,
        Shared,
        Reference,
        Custom
    };

    Kind kind;
    std::string_view name;  // as the compiler writes it
    std::size_t size;

    virtual void Copy(void* to, const void* from) const = 0;
    virtual void Reset(void* value) const = 0;  // to what a new value has

protected:
    ValueType(Kind kind, std::string_view name, std::size_t size) : kind(kind), name(name), size(size) {}
    ~ValueType() = default;
};

struct BooleanType : ValueType {
    using ValueType::ValueType;
};

// Whole numbers of any width.
struct IntegerType : ValueType {
    using ValueType::ValueType;
    bool isSigned = true;
    virtual std::int64_t Get(const void* value) const = 0;
    virtual bool Set(void* value, std::int64_t number) const = 0;  // false when it doesn't fit
};

// float and double.
struct NumberType : ValueType {
    using ValueType::ValueType;
    virtual double Get(const void* value) const = 0;
    virtual void Set(void* value, double number) const = 0;
};

struct TextType : ValueType {
    using ValueType::ValueType;
};

struct EnumerationType : ValueType {
    using ValueType::ValueType;
    bool isFlags = false;  // values combine members
    virtual std::int64_t Get(const void* value) const = 0;
    virtual void Set(void* value, std::int64_t number) const = 0;
    virtual std::string_view NameOf(std::int64_t number) const = 0;              // empty when no member has it
    virtual bool Find(std::string_view member, std::int64_t& number) const = 0;  // by the member's exact name
};

// std::vector
struct ListType : ValueType {
    using ValueType::ValueType;
    virtual const ValueType& Element() const = 0;
    virtual std::size_t Count(const void* list) const = 0;
    virtual const void* At(const void* list, std::size_t index) const = 0;
    virtual void* At(void* list, std::size_t index) const = 0;
    virtual void* Append(void* list) const = 0;  // the new element
};

// std::map from text
struct DictionaryType : ValueType {
    using ValueType::ValueType;
    virtual const ValueType& Element() const = 0;
    virtual void* Put(void* dictionary, std::string key) const = 0;  // the value under this key
    using Visitor = void (*)(void* context, const std::string& key, const void* value);
    virtual void Visit(const void* dictionary, void* context, Visitor visitor) const = 0;
};

// std::optional
struct OptionalType : ValueType {
    using ValueType::ValueType;
    virtual const ValueType& Element() const = 0;
    virtual const void* Get(const void* optional) const = 0;  // null when there is none
    virtual void* Emplace(void* optional) const = 0;
};

// A described class, held by value.
struct RecordType : ValueType {
    using ValueType::ValueType;
    virtual const TypeInfo& Type() const = 0;
};

// std::shared_ptr to a described class, which may hold a subclass.
struct SharedType : ValueType {
    using ValueType::ValueType;
    virtual const TypeInfo& Type() const = 0;
    virtual const void* Get(const void* pointer, const TypeInfo*& actual) const = 0;  // null when there is none
    virtual void* Make(void* pointer, const TypeInfo& actual) const = 0;
};

// Something that is found where the value is read: a part of the scene or a resource. The engine knows how.
struct ReferenceType : ValueType {
    using ValueType::ValueType;
    enum class Target { ScenePart, Resource, Method };
    Target target = Target::ScenePart;
};

// A small value with a text form of its own: vectors, colours, dates, curves.
struct CustomType : ValueType {
    using ValueType::ValueType;
    virtual bool Parse(void* value, std::string_view text) const = 0;
    virtual std::string Print(const void* value) const = 0;
};
