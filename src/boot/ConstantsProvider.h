#pragma once

#include <map>
#include <string>
#include <string_view>

// What was fixed when the game was built: identifiers, addresses of services, keys.
class IConstantsProvider {
public:
    virtual ~IConstantsProvider() = default;
    // Throws for a name that isn't a constant.
    virtual std::string GetConstantValue(std::string_view constantName) const = 0;
};

class ConstantsProvider final : public IConstantsProvider {
public:
    using Constants = std::map<std::string, std::string, std::less<>>;

    ConstantsProvider() = default;
    explicit ConstantsProvider(Constants constants) { AddConstants(constants); }
    void AddConstants(const Constants& added);
    std::string GetConstantValue(std::string_view constantName) const override;

private:
    Constants constants;
};
