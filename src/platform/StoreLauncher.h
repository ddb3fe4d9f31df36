#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "runtime/UrlHelper.h"

// The store from which the game was installed.
class IStoreLauncher {
public:
    virtual ~IStoreLauncher() = default;
    virtual bool HasStore() const = 0;  // when false, no button leads to the store
    virtual void OpenCurrentStore() = 0;
    virtual void OpenStoreForGameId(const std::string& package) = 0;  // the page of another game
};

// Names of packages come from servers, and become parts of addresses: nothing in them may lead elsewhere.
inline bool IsPackageName(std::string_view text) {
    constexpr std::string_view others = "._";
    return !text.empty() && std::ranges::all_of(text, [&](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || others.contains(c);
    });
}

// Pages of the web, from which games can be had.
class StorePage final : public IStoreLauncher {
public:
    // An empty address means that there is no page. The name of another game's package is appended to `otherGames`.
    explicit StorePage(std::string address = {}, std::string otherGames = {})
        : address(std::move(address)), otherGames(std::move(otherGames)) {}
    bool HasStore() const override { return URLHelper::IsWebAddress(address); }
    void OpenCurrentStore() override { URLHelper::OpenWebAddress(address); }
    void OpenStoreForGameId(const std::string& package) override {
        if (IsPackageName(package)) URLHelper::OpenWebAddress(otherGames + package);
    }

private:
    std::string address, otherGames;
};
