#include "game/standins/OfflineAccount.h"

namespace {

class OfflineAccount final : public IAccount {
public:
    explicit OfflineAccount(std::shared_ptr<IDeviceCache> devices) : devices(std::move(devices)) {}

    const std::optional<CloudUser>& GetCloudUser() const override { return nobody; }
    const std::optional<CloudDevice>& GetCloudDevice() const override { return devices->GetDevice(); }
    std::vector<CloudUser> GetFriendsUsers() const override { return {}; }
    bool IsUserLoggedIn() const override { return false; }
    bool IsPlatformSupported(std::string_view) const override { return false; }
    bool IsLoggedInToPlatform(std::string_view) const override { return false; }
    Routine DoLogin(std::string, EnumeratorResult<bool>) override { co_return; }
    Routine DoLogout(EnumeratorResult<bool>, LogoutOptions) override { co_return; }

private:
    std::shared_ptr<IDeviceCache> devices;
    std::optional<CloudUser> nobody;
};

class NoUserAuthentication final : public IAuthenticationProvider {
public:
    AuthenticationMode GetAuthorizationMode() const override { return AuthenticationMode::User; }
    bool IsAvailable() const override { return false; }
    std::string GetSecretPart() const override { return {}; }
};

}  // namespace

OfflineAccountSystem OfflineAccountSystemBuilder::Build() {
    const auto& [devices, authentication] = needed;
    authentication->Register(std::make_shared<NoUserAuthentication>());
    return {std::make_shared<OfflineAccount>(devices)};
}
