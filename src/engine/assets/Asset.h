#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "base/Description.h"

// Something authored that is found by its path and shared by all who use it: a texture, a font, a sound, or a data
// asset, whose described fields stand in an XML file.
class Asset : public std::enable_shared_from_this<Asset> {
public:
    using IsResourceTag = void;

    static void Describe(auto&) {}

    Asset() = default;
    virtual ~Asset() = default;
    Asset(const Asset&) = delete;
    Asset& operator=(const Asset&) = delete;

    const std::string& Path() const { return path; }  // "Atlases/Ui"; empty when it was made by the program
    std::string Name() const { return path.substr(path.rfind('/') + 1); }

    // Called when all fields are set. An error thrown here says what is wrong with them, ":12: ...", and nobody gets
    // the asset.
    virtual void Loaded() {}

private:
    friend class ResourceStore;
    std::string path;
};
extern template const TypeInfo& TypeOf<Asset>();

// Says how a class of assets that is not written in XML is made from its file:
// `type.With(FileFormat{".skel", &Read})`. It throws an Error that says what is wrong with the bytes.
struct FileFormat {
    std::string_view extension;
    std::shared_ptr<Asset> (*read)(std::string_view bytes);
    bool isReadLater = false;  // large ones: handed no bytes, it reads its file itself when it is needed
    // In place of `read`, for formats that are read on another thread: returns the asset at once, and throws as `read`
    // does. `isAhead`: nobody waits for it.
    std::shared_ptr<Asset> (*beginToRead)(const std::filesystem::path& file, bool isAhead) = nullptr;
};

// How templates and data assets see a shared asset: written "$Atlases/Ui".
struct AssetReferenceType : ReferenceType {
    using ReferenceType::ReferenceType;
    virtual const TypeInfo& Type() const = 0;
    virtual std::shared_ptr<Asset> Get(const void* reference) const = 0;
    virtual bool Set(void* reference, std::shared_ptr<Asset> asset) const = 0;  // false when it is of another type
};

template <IsResource T>
struct ValueTypeFor<std::shared_ptr<T>> final
    : BasicType<std::shared_ptr<T>, AssetReferenceType, ValueType::Kind::Reference> {
    ValueTypeFor() { this->target = ReferenceType::Target::Resource; }
    const TypeInfo& Type() const override { return TypeOf<T>(); }
    std::shared_ptr<Asset> Get(const void* reference) const override {
        return *static_cast<const std::shared_ptr<T>*>(reference);
    }
    bool Set(void* reference, std::shared_ptr<Asset> asset) const override {
        auto fitting = std::dynamic_pointer_cast<T>(asset);
        const bool fits = fitting || !asset;
        *static_cast<std::shared_ptr<T>*>(reference) = std::move(fitting);
        return fits;
    }
};
