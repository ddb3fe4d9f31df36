#pragma once

// The store from which the game was installed.
class IStoreLauncher {
public:
    virtual ~IStoreLauncher() = default;
    virtual bool HasStore() const = 0;  // else nothing offers the way there
    virtual void OpenCurrentStore() = 0;
};

class NullStoreLauncher final : public IStoreLauncher {
public:
    bool HasStore() const override { return false; }
    void OpenCurrentStore() override {}
};
