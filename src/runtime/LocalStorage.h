// Places for a text or an object among the preferences of this device.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "runtime/JsonSerializer.h"
#include "runtime/VantrelPlayerPrefs.h"

class ILocalStorageString {
public:
    virtual ~ILocalStorageString() = default;
    virtual void Save(std::string data) = 0;
    virtual std::string Load() = 0;  // empty when there is none
    virtual bool Exists() const = 0;
    virtual void Delete() = 0;
};

// Stores an unsigned text. Its name consists of domain and key, with nothing between them.
class PlayerPrefsUnsignedString : public ILocalStorageString {
public:
    PlayerPrefsUnsignedString(std::string_view domain, std::string_view key) : name(std::string(domain).append(key)) {}

    void Save(std::string data) override { VantrelPlayerPrefs::SetString(name, std::move(data)); }
    std::string Load() override { return VantrelPlayerPrefs::GetString(name); }
    bool Exists() const override { return VantrelPlayerPrefs::HasKey(name); }
    void Delete() override { VantrelPlayerPrefs::DeleteKey(name); }

protected:
    std::string name;
};

class PlayerPrefsSignedString final : public PlayerPrefsUnsignedString {
public:
    using PlayerPrefsUnsignedString::PlayerPrefsUnsignedString;
    void Save(std::string data) override { VantrelPlayerPrefs::SetSecuredString(name, std::move(data)); }
    std::string Load() override { return VantrelPlayerPrefs::GetSecuredString(name); }
};

template <class T>
class ILocalStorageObject {
public:
    virtual ~ILocalStorageObject() = default;
    virtual void Save(const T& data) = 0;
    virtual T Load() = 0;  // returns a new object when none is stored or it can't be read
    virtual bool Exists() const = 0;
    virtual void Delete() = 0;
};

template <class T>
class LocalStorageJSONObject final : public ILocalStorageObject<T> {
public:
    explicit LocalStorageJSONObject(std::shared_ptr<ILocalStorageString> place) : place(std::move(place)) {}
    // Stores the object in a signed text with this name.
    LocalStorageJSONObject(std::string_view domain, std::string_view key)
        : place(std::make_shared<PlayerPrefsSignedString>(domain, key)) {}

    void Save(const T& data) override { place->Save(JsonSerializer::Encode(data)); }
    T Load() override { return JsonSerializer::Decode<T>(place->Load()).value_or(T()); }
    bool Exists() const override { return place->Exists(); }
    void Delete() override { place->Delete(); }

private:
    std::shared_ptr<ILocalStorageString> place;
};
