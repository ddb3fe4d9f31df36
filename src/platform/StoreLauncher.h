#pragma once

#include <string>

#include "runtime/UrlHelper.h"

// The store from which the game was installed.
class IStoreLauncher {
public:
    virtual ~IStoreLauncher() = default;
    virtual bool HasStore() const = 0;  // else nothing offers the way there
    virtual void OpenCurrentStore() = 0;
};

// A page of the web, from which the game can be had.
class StorePage final : public IStoreLauncher {
public:
    explicit StorePage(std::string address = {}) : address(std::move(address)) {}  // empty: there is none
    bool HasStore() const override { return URLHelper::IsWebAddress(address); }
    void OpenCurrentStore() override { URLHelper::OpenWebAddress(address); }

private:
    std::string address;
};
