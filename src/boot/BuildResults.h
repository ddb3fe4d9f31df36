#pragma once

#include <memory>
#include <typeinfo>
#include <vector>

#include "base/Errors.h"
#include "base/TypeName.h"
#include "boot/TypeKey.h"

// The services that exist so far, each under one type, in the order in which they came. They go in the reverse order.
class BuildResults {
public:
    BuildResults() = default;
    ~BuildResults() {
        while (!entries.empty()) entries.pop_back();
    }
    BuildResults(const BuildResults&) = delete;
    BuildResults& operator=(const BuildResults&) = delete;

    // How an object is seen as one of its interfaces.
    struct View {
        const TypeKey* type;
        std::shared_ptr<void> (*convert)(const std::shared_ptr<void>& object);
    };
    struct Entry {
        const TypeKey* type;
        std::shared_ptr<void> object;  // as that type; may be empty: then the type is taken and its users wait
        std::vector<View> views;
        const std::type_info* actualType;
        void* actualObject;  // as its own class
    };

    // Interfaces are those under which an object that is registered under its class can also be found.
    template <class T, class... Interfaces>
    void Add(std::shared_ptr<T> object) {
        const std::type_info* actualType = &typeid(T);
        void* actualObject = object.get();
        if constexpr (std::is_polymorphic_v<T>) {
            if (object) actualType = &typeid(*object), actualObject = dynamic_cast<void*>(object.get());
        }
        Add({&keyOf<T>,
             std::move(object),
             {View{&keyOf<Interfaces>, &Convert<T, Interfaces>}...},
             actualType,
             actualObject});
    }
    void Add(Entry entry);

    const Entry* Find(const TypeKey& type) const;
    const std::vector<Entry>& All() const { return entries; }

    // The object under exactly this type.
    template <class T>
    std::shared_ptr<T> Get() const {
        const Entry* entry = Find(keyOf<T>);
        if (!entry) Fail("Could not find build result of type {}", TypeName<T>());
        return std::static_pointer_cast<T>(entry->object);
    }
    // The object under this type, or the only one that was registered as having this interface.
    template <class T>
    std::shared_ptr<T> GetAny() const {
        return std::static_pointer_cast<T>(GetAny(keyOf<T>));
    }

private:
    template <class T, class Interface>
    static std::shared_ptr<void> Convert(const std::shared_ptr<void>& object) {
        return std::shared_ptr<Interface>(std::static_pointer_cast<T>(object));
    }
    std::shared_ptr<void> GetAny(const TypeKey& type) const;

    std::vector<Entry> entries;
};
