#pragma once

#include "runtime/LocalStorage.h"

// An object among the preferences of this device, as a member of whoever keeps it: loaded when it is made, and saved
// after each change, in place or as a whole.
template <class T>
class Stored {
public:
    Stored(std::string_view domain, std::string_view key) : storage(domain, key) {}

    T& operator*() { return value; }
    const T& operator*() const { return value; }
    T* operator->() { return &value; }
    const T* operator->() const { return &value; }

    void Save() { storage.Save(value); }
    void Set(T changed) {
        value = std::move(changed);
        Save();
    }

private:
    LocalStorageJSONObject<T> storage;
    T value = storage.Load();
};
