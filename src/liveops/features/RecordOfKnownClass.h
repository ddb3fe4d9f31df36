#pragma once

#include <memory>
#include <string>

#include "base/Errors.h"
#include "base/TypeRegistry.h"
#include "runtime/JsonSerializer.h"

// Holds an object of a class that only its owner knows, and stores it with the name of that class. An older or newer
// version of the game may not have the class: then what is stored stays as it is, so that nothing is lost on the way
// through. These classes must stand in the TypeRegistry; renaming one loses what was stored.
template <class Base>
class RecordOfKnownClass {
public:
    RecordOfKnownClass() = default;
    explicit RecordOfKnownClass(std::shared_ptr<Base> object) : object(std::move(object)) {
        if (!this->object) Fail("a stored record needs a {}", TypeOf<Base>().name);
        className = ClassOfObject().fullName;
    }

    // The object, or null when this version of the game doesn't have its class.
    const std::shared_ptr<Base>& Object() const { return object; }
    template <class T>
    T& Get() const {
        T* found = dynamic_cast<T*>(object.get());
        if (!found) Fail("the record is a {}, no {}", className, TypeOf<T>().fullName);
        return *found;
    }
    void Put(std::shared_ptr<Base> other) { *this = RecordOfKnownClass(std::move(other)); }
    const std::string& CustomDataTypeAsString() const { return className; }
    const TypeInfo* CustomDataType() const { return FindClass(); }

    void PreSerialize() {
        if (!className.empty() && !FindClass()) return;
        if (!object) object = std::make_shared<Base>();
        className = ClassOfObject().fullName;
        stored = JsonSerializer::ObjectToHashtable(ClassOfObject(), dynamic_cast<const void*>(object.get()));
    }
    void PostDeserialize() {
        const TypeInfo* type = FindClass();
        object = nullptr;
        if (!type && !className.empty()) return;
        if (!type) type = &TypeOf<Base>();
        void* made = type->make();
        object = std::shared_ptr<Base>(static_cast<Base*>(type->Cast(made, TypeOf<Base>())));
        if (stored.AsTable()) JsonSerializer::ApplyHashtableToObject(*type, made, stored);
    }

protected:
    static void DescribeRecord(auto& type, std::string_view key) {
        type.Json(key, &RecordOfKnownClass::stored).Json("cdt", &RecordOfKnownClass::className);
        type.Message("PreSerialize", &RecordOfKnownClass::PreSerialize)
            .Message("PostDeserialize", &RecordOfKnownClass::PostDeserialize);
    }

private:
    const TypeInfo& ClassOfObject() const {
        const TypeInfo* type = FindNativeType(typeid(*object));
        if (!type) Fail("{} isn't in the TypeRegistry: it could be stored, but not read again", typeid(*object).name());
        return *type;
    }
    // The name comes from a stored file, so only classes derived from Base are accepted.
    const TypeInfo* FindClass() const {
        const TypeInfo* type = className.empty() ? nullptr : TypeRegistry::Find(className);
        return type && type->Is(TypeOf<Base>()) && type->make ? type : nullptr;
    }

    std::shared_ptr<Base> object;
    Json stored = JsonTable();
    std::string className;
};
