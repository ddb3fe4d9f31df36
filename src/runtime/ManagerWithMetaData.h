#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Log.h"
#include "engine/assets/Resources.h"

// What authors wrote about each item of a kind (things in the inventory, offers, achievements): one asset an item,
// named exactly like it.
template <class Item, IsResource MetaData>
class IManagerWithMetaData {
public:
    using MetaDataByName = std::map<std::string, std::shared_ptr<MetaData>, std::less<>>;

    virtual ~IManagerWithMetaData() = default;
    virtual const MetaDataByName& GetAllMetaData() const = 0;

    // Null when the item has none, which is logged once, or it is not of this class.
    template <class T = MetaData>
    std::shared_ptr<T> GetMetaData(const Item& item) const {
        const std::string_view name = NameOf(item);
        const auto found = GetAllMetaData().find(name);
        if (found != GetAllMetaData().end()) return std::dynamic_pointer_cast<T>(found->second);
        if (missing.emplace(name).second) Log::Error("there is no {} for '{}'", TypeOf<MetaData>().name, name);
        return nullptr;
    }

    template <class T>
    std::vector<std::shared_ptr<T>> GetAllMetaDataOf() const {
        std::vector<std::shared_ptr<T>> all;
        for (const auto& [name, metaData] : GetAllMetaData()) {
            if (auto fitting = std::dynamic_pointer_cast<T>(metaData)) all.push_back(std::move(fitting));
        }
        return all;
    }

private:
    static std::string_view NameOf(const Item& item) {
        if constexpr (requires { item.Text(); })
            return item.Text();
        else
            return item;
    }

    mutable std::set<std::string, std::less<>> missing;
};

// Reads all descriptions from one folder of the resources when it is made. `Interface` is the manager's own interface,
// which extends the one above.
template <class Interface>
class ManagerWithMetaData : public Interface {
public:
    explicit ManagerWithMetaData(std::string_view folder) {
        for (auto& metaData : Resources::LoadAll<MetaData>(std::string(folder) + "/")) {
            if (metaData) byName[metaData->Name()] = metaData;
        }
    }
    const Interface::MetaDataByName& GetAllMetaData() const override { return byName; }

private:
    using MetaData = Interface::MetaDataByName::mapped_type::element_type;

    Interface::MetaDataByName byName;
};
