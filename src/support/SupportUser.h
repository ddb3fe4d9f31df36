#pragma once

#include <string>

namespace UserSupport {

// Who the player is for the people behind the game. Everybody who plays on this device has a record of his own.
class IUser {
public:
    virtual ~IUser() = default;
    virtual std::string Name() const = 0;  // that of his account, or else the one he gave here; empty: ask him
    virtual void SetName(std::string name) = 0;
    virtual const std::string& StoredMessage() const = 0;  // what he was writing when something came between
    virtual void SetStoredMessage(std::string message) = 0;
    virtual bool PrefersTranslation() const = 0;  // of what the staff writes
    virtual void SetPrefersTranslation(bool prefers) = 0;
};

}  // namespace UserSupport
