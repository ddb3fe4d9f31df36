#pragma once

// Who has paid is spared what nobody asked for. The shop knows.
class IPayingUserProvider {
public:
    virtual ~IPayingUserProvider() = default;
    virtual bool IsPayingUser() const = 0;
};
