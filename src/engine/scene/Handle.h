#pragma once

#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "base/ValueTypes.h"

// What stays of a part of the scene once it is destroyed: the news of it, and its name.
struct Life {
    bool isOver = false;
    std::string name;
};

// Everything that the scene owns: objects and components. Its routines keep its memory, not its life.
class Thing : public std::enable_shared_from_this<Thing> {
public:
    Thing() : life(std::make_shared<Life>()) {}
    virtual ~Thing();
    Thing(const Thing&) = delete;
    Thing& operator=(const Thing&) = delete;

    bool IsDestroyed() const { return life->isOver; }

protected:
    template <class>
    friend class Handle;
    std::shared_ptr<Life> life;
};

[[noreturn]] void FailOfDeadHandle(const Life* life, std::string_view type);

// Refers to an object or a component without owning it. It tests false once that is destroyed; using it then throws an
// error that says what it was.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* thing) : thing(thing) {
        if (thing) life = thing->life;
    }
    template <class Derived>
        requires(!std::is_same_v<Derived, T> && std::is_convertible_v<Derived*, T*>)
    Handle(const Handle<Derived>& other) : Handle(other.Get()) {}

    explicit operator bool() const { return life && !life->isOver; }
    T* Get() const { return *this ? thing : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!*this) FailOfDeadHandle(life.get(), TypeName<T>());
        return *thing;
    }

    friend bool operator==(const Handle& a, const Handle& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Handle& a, const T* b) { return a.Get() == b; }

private:
    std::shared_ptr<Life> life;
    T* thing = nullptr;
};

// How templates and clones see a handle.
struct HandleType : ReferenceType {
    using ReferenceType::ReferenceType;
    virtual Thing* Get(const void* handle) const = 0;
    virtual bool Set(void* handle, Thing* thing) const = 0;  // false when the thing is of another type
    virtual bool Fits(Thing& thing) const = 0;
};

template <class T>
struct ValueTypeFor<Handle<T>> final : BasicType<Handle<T>, HandleType, ValueType::Kind::Reference> {
    Thing* Get(const void* handle) const override { return static_cast<const Handle<T>*>(handle)->Get(); }
    bool Set(void* handle, Thing* thing) const override {
        T* fitting = dynamic_cast<T*>(thing);
        *static_cast<Handle<T>*>(handle) = Handle<T>(fitting);
        return fitting || !thing;
    }
    bool Fits(Thing& thing) const override { return dynamic_cast<T*>(&thing); }
};
