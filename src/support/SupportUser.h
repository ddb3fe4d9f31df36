#pragma once

#include <string>

namespace UserSupport {

// What the people behind the game know of the player. Each player on this device has a record of his own.
class IUser {
public:
    virtual ~IUser() = default;
    // The name in the player's account, or else the one that he has given here; when it is empty, ask him.
    virtual std::string Name() const = 0;
    virtual void SetName(std::string name) = 0;
    virtual const std::string& StoredMessage() const = 0;  // a text that the player has begun and not sent
    virtual void SetStoredMessage(std::string message) = 0;
    // Keeps a letter while it is on its way. If it hasn't arrived, it is put back in front of StoredMessage; also when
    // the game ends or another player comes before that is known, for the next time that its writer is here.
    virtual void BeginSending(const std::string& letter) = 0;
    virtual void EndSending(const std::string& letter, bool hasArrived) = 0;
    virtual bool PrefersTranslation() const = 0;  // whether the player wants letters from the staff to be translated
    virtual void SetPrefersTranslation(bool prefers) = 0;
};

}  // namespace UserSupport
