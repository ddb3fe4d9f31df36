#pragma once

#include <string>

#include "base/Event.h"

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
    // Keeps a letter until it has arrived. If it doesn't, its writer gets it back; also when the game ends or another
    // player comes before that is known.
    virtual void BeginSending(const std::string& letter) = 0;
    virtual void EndSending(const std::string& letter, bool hasArrived) = 0;
    // Hands out the letters that haven't arrived, as one text. Empty while others are still on their way, so that all
    // come back in their order.
    virtual std::string TakeBackLetters() = 0;
    Event<> lettersReturned;                      // there are some to take back
    virtual bool PrefersTranslation() const = 0;  // whether the player wants letters from the staff to be translated
    virtual void SetPrefersTranslation(bool prefers) = 0;
};

}  // namespace UserSupport
