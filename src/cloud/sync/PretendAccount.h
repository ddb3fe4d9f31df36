// A player who signs in and out as a test or a preview of a screen needs it.
#pragma once

#include "cloud/sync/IAccount.h"

class PretendAccount : public IAccount {
public:
    std::optional<CloudUser> user = CloudUser{.cloudId = "me", .displayName = "Kim Lee"};
    std::optional<CloudDevice> device = CloudDevice{.cloudId = "device"};
    std::vector<CloudUser> friends;
    std::optional<Profile> profile;
    SignInOutcome nextOutcome = SignInOutcome::Succeeded;
    bool isLoggedIn = true;

    const std::optional<CloudUser>& GetCloudUser() const override { return user; }
    const std::optional<CloudDevice>& GetCloudDevice() const override { return device; }
    std::vector<CloudUser> GetFriendsUsers() const override { return friends; }
    std::optional<ExternalUser> GetExternalUser() const override {
        if (!isLoggedIn || !user) return {};
        return ExternalUser{.displayName = user->displayName, .id = user->externalId, .accountType = "facebook"};
    }
    std::vector<ExternalUser> GetFriendsExternalUsers() const override {
        std::vector<ExternalUser> users;
        for (const CloudUser& one : friends) users.push_back({.displayName = one.displayName, .id = one.externalId});
        return users;
    }

    const std::optional<Profile>& GetProfile() const override { return profile; }
    Routine SynchronizeProfile(EnumeratorResult<std::optional<Profile>> result) override {
        result.value = profile;
        co_return;
    }
    Routine EnsureProfileExists(EnumeratorResult<std::optional<Profile>> result) override {
        if (!profile) profile = Profile{.name = GetFirstName()};
        result.value = profile;
        co_return;
    }
    Routine SetProfileInformation(std::string name, std::optional<Avatar>,
                                  EnumeratorResult<bool> isSuccessful) override {
        profile = Profile{.name = std::move(name)};
        isSuccessful.value = true;
        co_return;
    }

    bool IsUserLoggedIn() const override { return isLoggedIn; }
    bool IsPlatformSupported(std::string_view platform) const override { return platform == "facebook"; }
    bool IsLoggedInToPlatform(std::string_view platform) const override {
        return isLoggedIn && IsPlatformSupported(platform);
    }
    Routine DoLogin(std::string, EnumeratorResult<SignInOutcome> outcome) override {
        outcome.value = nextOutcome;
        if (nextOutcome != SignInOutcome::Succeeded) co_return;
        isLoggedIn = true;
        loggedIn.Raise();
    }
    Routine DoLogout(EnumeratorResult<SignInOutcome> outcome, LogoutOptions) override {
        outcome.value = nextOutcome;
        if (nextOutcome != SignInOutcome::Succeeded) co_return;
        isLoggedIn = false;
        loggedOut.Raise();
    }
    Routine DeleteUser(EnumeratorResult<DeleteUserResponse> result) override {
        isLoggedIn = false;
        result.value = {.logoutSucceeded = true, .deleteUserSucceeded = nextOutcome == SignInOutcome::Succeeded};
        co_return;
    }
    Routine Clear() override {
        user.reset();
        co_return;
    }
};
