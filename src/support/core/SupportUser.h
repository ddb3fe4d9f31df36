#pragma once

#include "cloud/sync/IAccount.h"
#include "runtime/LocalStorage.h"
#include "support/SupportUser.h"

namespace UserSupport {

class User final : public IUser {
public:
    explicit User(std::shared_ptr<IAccount> account) : account(std::move(account)) {}

    std::string Name() const override;
    void SetName(std::string name) override {
        Details().Name = std::move(name);
        Save();
    }
    const std::string& StoredMessage() const override { return Details().StoredMessage; }
    void SetStoredMessage(std::string message) override;
    void BeginSending(const std::string& letter) override;
    void EndSending(const std::string& letter, bool hasArrived) override;
    std::string TakeBackLetters() override;
    bool PrefersTranslation() const override { return Details().PrefersTranslation; }
    void SetPrefersTranslation(bool prefers) override {
        Details().PrefersTranslation = prefers;
        Save();
    }

    void Forget(const CloudUser& user);

private:
    struct UserDetails {
        std::string Name, StoredMessage;
        std::vector<std::string> OnTheirWay;  // letters that haven't arrived, as far as is known
        bool PrefersTranslation = true;

        static void Describe(auto& type) {
            type.Json("name", &UserDetails::Name)
                .Json("storedMessage", &UserDetails::StoredMessage)
                .Json("onTheirWay", &UserDetails::OnTheirWay)
                .Json("translation", &UserDetails::PrefersTranslation);
        }
    };

    UserDetails& Details() const;  // the details of the present player
    void Save();

    std::shared_ptr<IAccount> account;
    // The player's id in his external account; empty when nobody is signed in.
    mutable std::optional<std::string> owner;
    mutable UserDetails details;
    int sending = 0;  // the number of letters whose answers are awaited, whoever has written them
};

}  // namespace UserSupport
